/*
 * Binds the two content fields of a dialogue page to their names and takes its full score from its
 * dialogue, 0 when there is none.
 */
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"

#include "dialogue/DialogResult.h"
#include "dialogue/model/Dialogs.h"

namespace merivo {

void DialogueMinigameElement::Describe(TypeBuilder<DialogueMinigameElement>& type) {
    type.Field("DialogueId", &DialogueMinigameElement::dialogueId)
        .Field("Background", &DialogueMinigameElement::background);
}

int DialogueMinigameElement::FullScore() {
    auto dialog = Dialogs::GetDialog(dialogueId);
    return dialog ? DialogResult(*dialog).Best() : 0;
}

}
