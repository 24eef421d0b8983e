#include "engine/resources/Resources.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"

namespace merivo {

namespace {

class PackagedFiles : public AssetSource {
public:
    std::optional<std::string> Read(const std::string& path, const std::vector<std::string>& endings) override {
        for (auto& ending : endings)
            if (auto file = Files::Join(Files::PackagedFolder(), path + ending))
                if (auto content = Files::Read(*file)) return content;
        return {};
    }
};
PerRun<PackagedFiles> package;

}

AssetSource& Resources::Package() { return *package; }

std::optional<std::string> Resources::LoadText(std::string_view path) {
    return package->Read(std::string(path), {".json", ".txt", ".xml", ".css", ".csv", ".html"});
}

Ref<AsyncOperation> Resources::UnloadUnused() {
    return New<LaterCall>([] { package->UnloadUnused(); });
}

}
