/*
 * Works out the highest score of an element, its error text and its description for the log. The
 * score runs from `ScoredAnswers` through the limit of `GetNumAnswers` to `WorthOf`, which adds up
 * what the scoring definitions say.
 */
#include "minigames/framework/content/MinigameElementBase.h"

#include "minigames/framework/MinigameScorer.h"
#include "minigames/framework/content/MinigameContainer.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

void MinigameElementBase::Describe(TypeBuilder<MinigameElementBase>& type) {
    type.Field("ErrorFeedbackToken", &MinigameElementBase::errorFeedbackToken)
        .Field("UniqueName", &MinigameElementBase::uniqueName);
}

std::string MinigameElementBase::Whereabouts() const {
    // Serves the element and its container alike; the id stands in where the unique name is empty.
    auto name = [](auto& record) {
        return "'" + (record.uniqueName.empty() ? record.resourceId : record.uniqueName) + "'";
    };
    return name(*this) + (container ? " of the quiz " + name(*container) : "");
}

int MinigameElementBase::FullScore() {
    auto answers = ScoredAnswers(); // some of them may not be asked for
    // With three right answers and two asked for, the first two count. Without the minimum,
    // `resize` would pad a short list with empty references, and each of those would be scored as
    // the element itself.
    answers.resize(std::min(answers.size(), static_cast<size_t>(GetNumAnswers())));
    return WorthOf(answers);
}

int MinigameElementBase::WorthOf(const std::vector<Ref<ResourceElement>>& answers) {
    int total = 0;
    // An empty answer is passed on as it is, because it stands for the element.
    for (auto& answer : answers) total += MinigameExtensions::GetCorrectScoringDef(this, answer)->Value();
    return total;
}

std::optional<LocalizedString> MinigameElementBase::GetErrorFeedback() const {
    return TryGetData<LocalizedString>(errorFeedbackToken);
}

}
