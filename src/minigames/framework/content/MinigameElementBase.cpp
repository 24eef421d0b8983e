#include "minigames/framework/content/MinigameElementBase.h"

#include "minigames/framework/content/MinigameContainer.h"

namespace merivo {

void MinigameElementBase::Describe(TypeBuilder<MinigameElementBase>& type) {
    type.Field("ErrorFeedbackToken", &MinigameElementBase::errorFeedbackToken)
        .Field("UniqueName", &MinigameElementBase::uniqueName);
}

std::string MinigameElementBase::Whereabouts() const {
    auto name = [](auto& record) {
        return "'" + (record.uniqueName.empty() ? record.resourceId : record.uniqueName) + "'";
    };
    return name(*this) + (container ? " of the quiz " + name(*container) : "");
}

std::optional<LocalizedString> MinigameElementBase::GetErrorFeedback() const {
    return TryGetData<LocalizedString>(errorFeedbackToken);
}

}
