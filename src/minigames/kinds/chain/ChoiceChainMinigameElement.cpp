/*
 * Ties the stored fields of a chain to its members and works out what a perfect run is worth.
 */
#include "minigames/kinds/chain/ChoiceChainMinigameElement.h"

namespace merivo {

void ChoiceChainAnswerPair::Describe(TypeBuilder<ChoiceChainAnswerPair>& type) {
    type.Field("Correct", &ChoiceChainAnswerPair::correct).Field("Incorrect", &ChoiceChainAnswerPair::incorrect);
}

void ChoiceChainMinigameElement::Describe(TypeBuilder<ChoiceChainMinigameElement>& type) {
    type.Field("IsImageAnswers", &ChoiceChainMinigameElement::isImageAnswers)
        .Field("Question", &ChoiceChainMinigameElement::question)
        .Field("AnswerPairs", &ChoiceChainMinigameElement::answerPairs);
}

int ChoiceChainMinigameElement::FullScore() {
    std::vector<Ref<ResourceElement>> right;
    // Only right answers count: a chain of three pairs hands three answers to WorthOf, and the
    // wrong ones add nothing.
    for (auto& pair : answerPairs) right.push_back(pair->correct);
    return WorthOf(right);
}

}
