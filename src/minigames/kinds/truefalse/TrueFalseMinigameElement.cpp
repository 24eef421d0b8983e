/*
 * Ties the question and its answer to the field names of the type system.
 */
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"

namespace merivo {

void TrueFalseMinigameElement::Describe(TypeBuilder<TrueFalseMinigameElement>& type) {
    type.Field("Question", &TrueFalseMinigameElement::question).Field("Answer", &TrueFalseMinigameElement::answer);
}

}
