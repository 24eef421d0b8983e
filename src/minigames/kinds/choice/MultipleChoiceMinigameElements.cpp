/*
 * Binds the fields of the multiple choice elements to their names in the content, and collects the
 * answers that are scored.
 */
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"

namespace merivo {

void MultipleChoiceMinigameElement::Describe(TypeBuilder<MultipleChoiceMinigameElement>& type) {
    type.Field("Question", &MultipleChoiceMinigameElement::question)
        .Field("NumCorrect", &MultipleChoiceMinigameElement::numCorrect)
        .Field("NumCorrectRequired", &MultipleChoiceMinigameElement::numCorrectRequired)
        .Field("Answers", &MultipleChoiceMinigameElement::answers);
}

// Keeps the order of the content and skips null entries. The result is empty if no answer is
// right, and it refers to the same answer objects.
std::vector<Ref<ResourceElement>> MultipleChoiceMinigameElement::ScoredAnswers() const {
    std::vector<Ref<ResourceElement>> correct;
    for (auto& answer : answers)
        if (answer && answer->isCorrect) correct.push_back(answer);
    return correct;
}

void MultipleChoiceImagesMinigameElement::Describe(TypeBuilder<MultipleChoiceImagesMinigameElement>& type) {
    type.Field("AnswerCount", &MultipleChoiceImagesMinigameElement::answerCount);
}

}
