#include "minigames/kinds/dialogue/DialogueMinigameElement.h"

namespace merivo {

void DialogueMinigameElement::Describe(TypeBuilder<DialogueMinigameElement>& type) {
    type.Field("DialogueId", &DialogueMinigameElement::dialogueId)
        .Field("Background", &DialogueMinigameElement::background);
}

}
