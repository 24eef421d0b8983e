#include "minigames/framework/content/MinigameContainer.h"

#include "foundation/extensions/Strings.h"

namespace merivo {

void MinigameElementBase::Describe(TypeBuilder<MinigameElementBase>& type) {
    type.Field("ErrorFeedbackToken", &MinigameElementBase::errorFeedbackToken)
        .Field("UniqueName", &MinigameElementBase::uniqueName);
}

std::string MinigameElementBase::PageName() const { return TrimSuffix(GetType().Name(), "MinigameElement"); }

std::string MinigameElementBase::Whereabouts() const {
    auto name = [](auto& record) {
        return "'" + (record.uniqueName.empty() ? record.resourceId : record.uniqueName) + "'";
    };
    return name(*this) + (container ? " of the quiz " + name(*container) : "");
}

std::optional<LocalizedString> MinigameElementBase::GetErrorFeedback() const {
    return TryGetData<LocalizedString>(errorFeedbackToken);
}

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
    for (auto& element : elements) // one may be missing, when the document was broken there
        if (element && element->container == this) element->container = nullptr;
}

void MinigameContainer::LinkElements() {
    for (auto& element : elements) element->container = this;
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
