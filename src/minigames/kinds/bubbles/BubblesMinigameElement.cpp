/*
 * Works out how many answers a bubbles element asks for and the full score for giving them.
 */
#include "minigames/kinds/bubbles/BubblesMinigameElement.h"

#include "engine/log/Console.h"

namespace merivo {

void BubblesMinigameElement::Describe(TypeBuilder<BubblesMinigameElement>& type) {
    type.Field("Question", &BubblesMinigameElement::question)
        .Field("NumCorrect", &BubblesMinigameElement::numCorrect)
        .Field("IsImageAnswers", &BubblesMinigameElement::isImageAnswers)
        .Field("NumCorrectRequired", &BubblesMinigameElement::numCorrectRequired)
        .Field("Answers", &BubblesMinigameElement::answers);
}

int BubblesMinigameElement::GetNumAnswers() const {
    if (isImageAnswers) Console::Warning("Required num answers for bubbles images ignores NumCorrectRequired");
    return !isImageAnswers && numCorrectRequired != 0 ? numCorrectRequired : CountCorrect();
}

// Caps the right answers at the number asked for: with five right and three required, the first
// three count. The min also keeps resize from adding null entries when more are required than
// exist.
int BubblesMinigameElement::FullScore() {
    std::vector<Ref<ResourceElement>> right;
    for (auto& answer : answers)
        if (answer && answer->isCorrect) right.push_back(answer);
    right.resize(std::min(right.size(), static_cast<size_t>(GetNumAnswers())));
    return WorthOf(right);
}

}
