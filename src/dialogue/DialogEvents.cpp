#include "dialogue/DialogEvents.h"

#include "dialogue/DialogContext.h"
#include "npc/characters/Character.h"

namespace merivo {

DialogEvent::NpcBeganTalking::NpcBeganTalking(const Ref<DialogContext>& dialogContext, Ref<DialogNode> dialogNode)
    : TalkingEvent(dialogContext, std::move(dialogNode)) {
    auto participant = dialogContext->CurrentParticipant();
    if (!participant) return;
    archetype = participant->Archetype();
    currentNpc = As<Character>(participant);
}

}
