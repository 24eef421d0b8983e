#pragma once

#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

/// Elements that are played together.
class MinigameContainer final : public ResourceElement {
    TYPE(MinigameContainer, ResourceElement)
    static void Describe(TypeBuilder<MinigameContainer>& type);

public:
    ~MinigameContainer() override;
    /// Its elements know it from then on.
    void LinkElements();

    std::string uniqueName;
    MediaElement name, info;
    std::vector<std::string> recommendedArticles, obligatoryArticles; ///< of the wiki, by their ids
    std::vector<Ref<MinigameElementBase>> elements;
    bool randomize = false;
};

struct MinigameContainerIndex {
    static void Describe(TypeBuilder<MinigameContainerIndex>& type);
    std::string containerResourceId, containerName;
};

struct MinigameResource {
    static void Describe(TypeBuilder<MinigameResource>& type);
    std::string versionName;
    VersionType type = VersionType::None;
};

/// Which containers there are, and the files that they need.
struct MinigameIndex {
    static void Describe(TypeBuilder<MinigameIndex>& type);
    std::vector<MinigameContainerIndex> containers;
    std::vector<MinigameResource> resources;
};

}
