/*
 * Notes who is speaking at the moment an NPC's line begins; the archetype stays empty when the
 * context has no current participant.
 */
#include "dialogue/DialogEvents.h"

#include "dialogue/DialogContext.h"
#include "npc/characters/Character.h"

namespace merivo {

DialogEvent::NpcBeganTalking::NpcBeganTalking(const Ref<DialogContext>& dialogContext, Ref<DialogNode> dialogNode)
    : TalkingEvent(dialogContext, std::move(dialogNode)) {
    if (auto participant = dialogContext->CurrentParticipant()) archetype = participant->Archetype();
    currentNpc = dialogContext->CurrentCharacter();
}

}
