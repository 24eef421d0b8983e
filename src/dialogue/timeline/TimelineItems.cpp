/*
 * Turns the cues of a dialogue timeline into effects when they start. Fades, body animation,
 * camera presets and sounds act directly on the engine; callbacks, facial animation, gaze and mood
 * only fill an event and publish it, so the visible work is done by whoever subscribes. Cues for
 * an NPC take the speaker from NPC(), except the mood, which searches by name. Only the body
 * animation has something to take back in OnStop, and even its root motion is ended by a delay of
 * its own.
 */
#include "dialogue/timeline/TimelineItems.h"

#include "dialogue/DialogContext.h"
#include "dialogue/timeline/TimelineEvents.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/Fader.h"
#include "npc/IRootMotionSwitch.h"
#include "npc/characters/Character.h"
#include "services/content/VersionedResources.h"
#include "world/audio/AudioManager.h"
#include "world/cameras/VirtualCameraContext.h"

namespace merivo {

void TimelineItemFadeIn::OnStart() { Fader::FadeIn(duration); }
void TimelineItemFadeOut::OnStart() { Fader::FadeOut(duration); }

// The strings name the fields independently of the C++ members, so renaming a member here doesn't
// rename its field.
void TimelineItemCallback::Describe(TypeBuilder<TimelineItemCallback>& type) {
    type.Field("Method", &TimelineItemCallback::method).Field("Arguments", &TimelineItemCallback::arguments);
}

void TimelineItemCallback::OnStart() {
    auto message = New<TimelineItemCallbackEvent>();
    message->method = method;
    EventBus::Publish(message);
}

void TimelineItemNPCBase::Describe(TypeBuilder<TimelineItemNPCBase>& type) {
    type.Field("NPCName", &TimelineItemNPCBase::npcName);
}

void TimelineItemPlayNPCAnimation::Describe(TypeBuilder<TimelineItemPlayNPCAnimation>& type) {
    type.Field("AnimationName", &TimelineItemPlayNPCAnimation::animationName)
        .Refers(&TimelineItemPlayNPCAnimation::animator);
}

// Fires the animation's trigger and lets it move the character's root for as long as it plays. The
// length isn't known beforehand, so it is read from the animator shortly after the trigger, and a
// second delay then switches the root motion off again.
void TimelineItemPlayNPCAnimation::OnStart() {
    auto character = NPC();
    // Assigned even when nothing is found, so that OnStop never resets a trigger on the animator
    // of an earlier start.
    animator = character ? character->Host().FindBelow<Animator>() : nullptr;
    if (!animator) return;
    auto steps = character->GetComponent<IRootMotionSwitch>();
    // Before the trigger, so that the first movement of the animation already reaches the root.
    if (steps) steps->SetApplyAnimationToRoot(true);
    animator->SetTrigger(animationName);
    // The part before the first underscore is fired as a trigger too: "wave_short" sets
    // "wave_short" and "wave", while "wave" sets only itself.
    if (size_t kind = animationName.find('_'); kind != std::string::npos)
        animator->SetTrigger(animationName.substr(0, kind));

    // By then it has begun to blend into the animation, which tells how long that is.
    constexpr float untilBlending = 0.1f;
    // Without the switch there is no root motion to end, so nothing needs to be measured.
    if (!steps) return;
    Execute::Delayed(untilBlending, Bind(animator.Get(), [animator = animator, steps] {
                         auto* next = animator->NextState();
                         // No state is being blended in, or it has no length: there is nothing to
                         // wait for, and the root must not stay under the animation's control.
                         if (!next || next->length <= 0) return steps->SetApplyAnimationToRoot(false);
                         // A faster state ends sooner, and the time already waited counts as well:
                         // length 3 at speed 1.5 lasts 2 seconds, so this waits another 1.9. The
                         // lower bound of 0.01 keeps a speed of zero or less from dividing by zero
                         // or giving a negative time.
                         Execute::Delayed(next->length / std::max(next->speed, 0.01f) - untilBlending,
                                          Bind(animator.Get(), [steps] { steps->SetApplyAnimationToRoot(false); }));
                     }));
}

// A trigger that no transition has used yet would stay set and could start the animation after the
// cue is over. The root motion isn't touched here, it ends by the delays from OnStart.
void TimelineItemPlayNPCAnimation::OnStop() {
    if (animator) animator->ResetTrigger(animationName);
}

void TimelineItemPlayNPCFacialAnimation::Describe(TypeBuilder<TimelineItemPlayNPCFacialAnimation>& type) {
    type.Field("AnimationName", &TimelineItemPlayNPCFacialAnimation::animationName)
        .Field("BlendTime", &TimelineItemPlayNPCFacialAnimation::blendTime);
}

void TimelineItemPlayNPCFacialAnimation::OnStart() {
    auto message = New<TimelineItemPlayNPCFacialAnimationEvent>();
    message->character = NPC();
    // Without a speaker the name decides. That can fail as well, and the event then goes out with
    // no character.
    if (!message->character) message->character = Character::Tracker::TryGet(npcName);
    message->animationName = animationName;
    message->start = start;
    message->duration = duration;
    message->blendTime = blendTime;
    EventBus::Publish(message);
}

void TimelineItemSetLookAt::Describe(TypeBuilder<TimelineItemSetLookAt>& type) {
    type.Field("Target", &TimelineItemSetLookAt::target);
}

// Published even when there is no speaker, so subscribers have to expect an event without a
// character.
void TimelineItemSetLookAt::OnStart() {
    auto message = New<TimelineItemSetLookAtEvent>();
    message->character = NPC();
    message->target = target;
    message->duration = duration;
    EventBus::Publish(message);
}

TimelineItemSetNPCMoodEvent::TimelineItemSetNPCMoodEvent(Ref<Character> character, std::string mood,
                                                         std::string npcName, std::string arguments, bool applyOnBody,
                                                         float strength)
    : character(std::move(character)),
      mood(std::move(mood)),
      npcName(std::move(npcName)),
      arguments(std::move(arguments)),
      applyOnBody(applyOnBody),
      strength(strength) {}

void TimelineItemSetNPCMood::Describe(TypeBuilder<TimelineItemSetNPCMood>& type) {
    type.Field("Mood", &TimelineItemSetNPCMood::mood)
        .Field("Strength", &TimelineItemSetNPCMood::strength)
        .Field("Arguments", &TimelineItemSetNPCMood::arguments)
        .Field("ApplyOnBody", &TimelineItemSetNPCMood::applyOnBody)
        .Refers(&TimelineItemSetNPCMood::character);
}

void TimelineItemSetNPCMood::OnStart() {
    // The name in the arguments comes before the cue's own, which is tried when the first search
    // finds nobody. Who speaks at the moment plays no part. Both names travel with the event too,
    // so a subscriber still has them when no character was found.
    if (!arguments.empty()) character = Character::Tracker::Find(arguments);
    if (!character) character = Character::Tracker::Find(npcName);
    EventBus::Publish(New<TimelineItemSetNPCMoodEvent>(character, mood, npcName, arguments, applyOnBody, strength));
}

void TimelineItemSetCameraPreset::Describe(TypeBuilder<TimelineItemSetCameraPreset>& type) {
    type.Field("CameraAngleName", &TimelineItemSetCameraPreset::cameraAngleName)
        .Field("BlendTime", &TimelineItemSetCameraPreset::blendTime);
}

// Searches the cameras below the current participant's object and takes the first one with the
// right name. Without a context, a participant or an object it leaves the picture as it is.
void TimelineItemSetCameraPreset::OnStart() {
    Console::Log("SETTING CAMERA: " + cameraAngleName);
    auto participant = GetDialogContext() ? GetDialogContext()->CurrentParticipant() : nullptr;
    auto object = participant ? participant->GetSceneObject() : nullptr;
    if (!object) return;
    for (auto& camera : object->FindAllBelow<VirtualCamera>()) {
        if (camera->Name() != cameraAngleName) continue;
        // The new context takes the same name, so the former one has to go first. This happens
        // only after a match: a misspelt angle keeps the camera that is already showing.
        if (auto former = VirtualCameraContext::TryGet(ContextName)) former->Destroy(true);
        VirtualCameraContext::Create(ContextName, 200, {camera})->PushSelf();
        return;
    }
    // Reached only when no camera matched, because a match returns from within the loop.
    Console::Error("Camera Angle '" + cameraAngleName + "' not found on '" + object->Name() + "'", object);
}

void TimelineItemPlaySound::Describe(TypeBuilder<TimelineItemPlaySound>& type) {
    type.Field("SoundName", &TimelineItemPlaySound::soundName);
}

void TimelineItemPlaySound::OnStart() {
    // The clip may arrive after the cue has started, and the sound begins only then. The callback
    // captures nothing, so it doesn't need the cue to exist any longer.
    VersionedAudioClip::Get(soundName).Then([](const Ref<AudioClip>& clip) { AudioManager::Instance()->Play(clip); });
}

void TimelineItemPlayPlayerAnimation::Describe(TypeBuilder<TimelineItemPlayPlayerAnimation>& type) {
    type.Field("AnimationName", &TimelineItemPlayPlayerAnimation::animationName);
}

void TimelineItemPlayPlayerFacialAnimation::Describe(TypeBuilder<TimelineItemPlayPlayerFacialAnimation>& type) {
    type.Field("AnimationName", &TimelineItemPlayPlayerFacialAnimation::animationName);
}

// Translates the text into a LookDirection by the enum's member names. An unknown name throws
// before an event is made, so no subscriber sees a half-filled one.
void TimelineItemNPCEyeMovement::OnStart() {
    auto* direction = TypeOf<LookDirection>().FindMember(movement);
    if (!direction) throw ArgumentException("'" + movement + "' is no direction.", "Movement");
    auto message = New<TimelineItemNPCEyeMovementEvent>();
    // Both are handed on, the speaker and the name, and nothing here checks that they mean the
    // same character.
    message->nodeOwner = NPC();
    message->npc = npcName;
    message->lookDirection = static_cast<LookDirection>(direction->value);
    message->blendTime = blendTime;
    message->duration = duration;
    message->strength = strength;
    EventBus::Publish(message);
}

}
