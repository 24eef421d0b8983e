/*
 * Ties the question, the answer and its alternatives to the field names the type system knows them
 * by.
 */
#include "minigames/kinds/text/UserInputMinigameElement.h"

namespace merivo {

void UserInputMinigameElement::Describe(TypeBuilder<UserInputMinigameElement>& type) {
    type.Field("Question", &UserInputMinigameElement::question)
        .Field("Answer", &UserInputMinigameElement::answer)
        .Field("Alternatives", &UserInputMinigameElement::alternatives);
}

}
