/*
 * Turns a character's gaze during dialogues. Alone with the learner, a character looks at the
 * player from the start; with more participants the gaze follows whoever talks or is spoken to,
 * and returns to the player when a node is selected. The handlers first ask TakesPartIn, because
 * the events reach all characters and not just those in the dialogue. The number of participants
 * is read anew for each event, so people who join later count.
 */
#include "app/scenario/characters/NpcDialogFocus.h"

#include "dialogue/DialogContext.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/solid/SolidStage.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "world/player/Player.h"

namespace merivo {

void NpcDialogFocus::Describe(TypeBuilder<NpcDialogFocus>& type) {
    type.Refers(&NpcDialogFocus::navigator).Refers(&NpcDialogFocus::eyes).Refers(&NpcDialogFocus::character);
}

void NpcDialogFocus::Created() {
    navigator = GetComponent<NPCNavigator>();
    eyes = GetComponent<EyesAndHead>();
    character = GetComponent<Character>();
    // Without a navigator or a character nothing is subscribed, so the handlers use both
    // unchecked. Eyes are optional and are checked in LookAt.
    if (!navigator || !character) return;
    EventBus::Subscribe(Bind<&NpcDialogFocus::HandleStart>(this));
    EventBus::Subscribe(Bind<&NpcDialogFocus::HandleTalk>(this));
    EventBus::Subscribe(Bind<&NpcDialogFocus::HandleSelected>(this));
    EventBus::Subscribe(Bind<&NpcDialogFocus::HandleEnd>(this));
}

static Ref<Character> FindParticipant(const DialogContext& context, const std::string& archetype) {
    // Participants are compared by archetype, and the first match counts. The result is empty if
    // nobody matches or the match is no Character.
    for (auto& participant : context.Participants())
        if (participant && participant->Archetype() == archetype) return As<Character>(participant);
    return {};
}

bool NpcDialogFocus::TakesPartIn(const DialogEvent& message) const {
    // Others direct those on a stage of their own, from where the learner can't be seen. They come there once made.
    return !SolidStage::Of(Host()) && FindParticipant(*message.GetDialogContext(), character->Archetype()) != nullptr;
}

// An empty target keeps the present gaze, and nobody is made to look at their own head. The second
// argument is true only if there are eyes and they can't reach the target; without eyes it is
// false.
void NpcDialogFocus::LookAt(const Ref<SceneObject>& target) {
    if (target && target != character->Head())
        navigator->LookAt(target, eyes && !eyes->CanGetIntoView(target->Position()));
}

void NpcDialogFocus::HandleStart(const DialogEvent::Start& message) {
    if (TakesPartIn(message) && message.GetDialogContext()->Participants().size() < 2) navigator->LookAtPlayer(true);
}

static Ref<SceneObject> PlayerHead() { return Player::Exists() ? Player::Instance()->Head() : nullptr; }

// Listeners look at the talker. The talker looks at the person addressed, or at the player if that
// name belongs to no participant. With nobody addressed, the player is the target only if the
// dialogue has fewer than two speakers. With two speakers the result is empty, and LookAt then
// changes nothing.
Ref<SceneObject> NpcDialogFocus::FindTarget(const DialogEvent::NpcBeganTalking& message) const {
    auto& talker = message.CurrentNpc();
    if (talker != character) return talker ? talker->Head() : nullptr;
    auto& context = *message.GetDialogContext();
    if (!IsNullOrWhiteSpace(message.TalkingTo())) {
        auto addressee = FindParticipant(context, message.TalkingTo());
        return addressee ? addressee->Head() : PlayerHead();
    }
    return context.GetDialog()->npcs.size() < 2 ? PlayerHead() : nullptr;
}

void NpcDialogFocus::HandleTalk(const DialogEvent::NpcBeganTalking& message) {
    if (!TakesPartIn(message)) return;
    if (message.GetDialogContext()->Participants().size() > 1) LookAt(FindTarget(message));
    else navigator->LookBackAtPlayer();
}

// In a group, the others' heads were the last targets, so the gaze has to be led back to the
// player here. A character alone with the learner needs no such step.
void NpcDialogFocus::HandleSelected(const DialogEvent::NodeSelected& message) {
    if (TakesPartIn(message) && message.GetDialogContext()->Participants().size() > 1) LookAt(PlayerHead());
}

void NpcDialogFocus::HandleEnd(const DialogEvent::End& message) {
    if (TakesPartIn(message)) navigator->StopLookAt();
}

void NpcClothingEnabler::Describe(TypeBuilder<NpcClothingEnabler>& type) {
    type.Field("sceneObjects", &NpcClothingEnabler::sceneObjects)
        .Method("Show", &NpcClothingEnabler::Show)
        .Method("Hide", &NpcClothingEnabler::Hide);
}

// Empty entries are skipped, so a gap in the list doesn't keep the remaining objects from being
// switched.
void NpcClothingEnabler::SetActive(bool isOn) {
    for (auto& object : sceneObjects)
        if (object) object->SetActive(isOn);
}

}
