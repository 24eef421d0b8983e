/*
 * Describes a pair by its two halves, and the element by its question and its list of pairs.
 */
#include "minigames/kinds/connect/ConnectMinigameElement.h"

namespace merivo {

void ConnectAnswer::Describe(TypeBuilder<ConnectAnswer>& type) {
    type.Field("Left", &ConnectAnswer::left).Field("Right", &ConnectAnswer::right);
}

void ConnectMinigameElement::Describe(TypeBuilder<ConnectMinigameElement>& type) {
    type.Field("Question", &ConnectMinigameElement::question).Field("Answers", &ConnectMinigameElement::answers);
}

}
