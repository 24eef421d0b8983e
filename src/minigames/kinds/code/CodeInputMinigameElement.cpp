/*
 * Describes the question, the answer and the words around it under the names that its data uses.
 */
#include "minigames/kinds/code/CodeInputMinigameElement.h"

namespace merivo {

void CodeInputMinigameElement::Describe(TypeBuilder<CodeInputMinigameElement>& type) {
    type.Field("Question", &CodeInputMinigameElement::question)
        .Field("Answer", &CodeInputMinigameElement::answer)
        .Field("Prefix", &CodeInputMinigameElement::prefix)
        .Field("Postfix", &CodeInputMinigameElement::postfix);
}

}
