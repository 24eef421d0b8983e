/*
 * Names the document fields of containers and of their index, and keeps the link from elements
 * back to their container. Elements are shared and may outlive the container, yet they hold it by
 * a plain pointer. So `LinkElements` sets that pointer once the elements are there, and the
 * destructor takes it back.
 */
#include "minigames/framework/content/MinigameContainer.h"

namespace merivo {

void MinigameContainer::Describe(TypeBuilder<MinigameContainer>& type) {
    type.Field("UniqueName", &MinigameContainer::uniqueName)
        .Field("Name", &MinigameContainer::name)
        .Field("Info", &MinigameContainer::info)
        .Field("RecommendedArticles", &MinigameContainer::recommendedArticles)
        .Field("ObligatoryArticles", &MinigameContainer::obligatoryArticles)
        .Field("Elements", &MinigameContainer::elements)
        .SkipsBadItems()
        .Field("Randomize", &MinigameContainer::randomize);
}

MinigameContainer::~MinigameContainer() {
    // An element that another container has linked since then keeps that link; only pointers to
    // this container are cleared.
    for (auto& element : elements) // one may be missing, when the document was broken there
        if (element && element->Container() == this) MinigameElementBase::SetContainer(*element, nullptr);
}

// An element knows one container, so the last one to link it wins. Elements added after this call
// stay without a link until it is called again.
void MinigameContainer::LinkElements() {
    for (auto& element : elements) MinigameElementBase::SetContainer(*element, this);
}

void MinigameContainerIndex::Describe(TypeBuilder<MinigameContainerIndex>& type) {
    type.Field("ContainerResourceId", &MinigameContainerIndex::containerResourceId)
        .Field("ContainerName", &MinigameContainerIndex::containerName);
}

void MinigameResource::Describe(TypeBuilder<MinigameResource>& type) {
    type.Field("VersionName", &MinigameResource::versionName).Field("Type", &MinigameResource::type);
}

void MinigameIndex::Describe(TypeBuilder<MinigameIndex>& type) {
    type.Field("Containers", &MinigameIndex::containers).Field("Resources", &MinigameIndex::resources);
}

}
