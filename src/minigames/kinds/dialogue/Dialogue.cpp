/*
 * Registers the element of the dialogue page and the classes of its page and stage with the type
 * system in one call, so a further type of this kind belongs in the list here.
 */
#include "minigames/kinds/dialogue/CharacterMeshes.h"
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"
#include "minigames/kinds/dialogue/DialogTagHandler.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/kinds/dialogue/DialogueMinigameElementControl.h"
#include "minigames/kinds/dialogue/DynamicDialogBackground.h"

namespace merivo {

void AddDialogueElements() {
    Types::Add<DialogueMinigameElement>();
    Types::Add<portrait::DialogueMinigameElementControl, portrait::CompetenceDialogPlayer, portrait::DialogTagHandler,
               portrait::DynamicDialogBackground, portrait::CharacterMeshes>();
}

}
