// Whatever the text, reading it ends with a record or a JsonException; and what was read can be written and read again.

#include "Content.h"
#include "engine/records/JsonConverter.h"

using namespace merivo;

namespace {

struct Document {
    Ref<Content> content;
    Value any;
    Vector3 place;
    std::map<std::string, Part> parts;
    static void Describe(TypeBuilder<Document>& type) {
        type.Field("content", &Document::content)
            .Field("any", &Document::any)
            .Field("place", &Document::place)
            .Field("parts", &Document::parts);
    }
};

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Types::Add<Circle>();
    try {
        auto document = JsonConverter::Deserialize<Document>({reinterpret_cast<const char*>(data), size});
        if (!document) return 0;
        std::string written = JsonConverter::Serialize(*document);
        if (JsonConverter::Serialize(*JsonConverter::Deserialize<Document>(written)) != written) __builtin_trap();
    } catch (const JsonException&) {
    }
    return 0;
}
