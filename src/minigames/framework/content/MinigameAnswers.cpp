/*
 * Names the document fields of the answer types and counts the right answers in a list.
 */
#include "minigames/framework/content/MinigameAnswers.h"

namespace merivo {

void CompetenceAnswer::Describe(TypeBuilder<CompetenceAnswer>& type) {
    type.Field("Alternative", &CompetenceAnswer::alternative);
}

void MultipleChoiceAnswer::Describe(TypeBuilder<MultipleChoiceAnswer>& type) {
    type.Field("IsCorrect", &MultipleChoiceAnswer::isCorrect);
}

int CountCorrect(const std::vector<Ref<MultipleChoiceAnswer>>& answers) {
    // An empty reference counts as not right, so lists with gaps are fine here.
    return static_cast<int>(std::ranges::count_if(answers, [](auto& answer) { return answer && answer->isCorrect; }));
}

}
