/*
 * Drives the face and gaze of one character from its mood and from the cues of the dialogue.
 * Started fetches the neighbouring components, applies the first mood and subscribes to the
 * events. A mood sets the eyes and a base expression and starts loops of small expressions, each
 * round of which schedules the next. Cues play expressions for a time or turn the eyes, and a cued
 * eye movement keeps chance glances away while it lasts. Who is talking and what was last pointed
 * at is shared by all faces.
 */
#include "npc/appearance/CharacterAnimations.h"

#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/audio/VoiceLevel.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "npc/appearance/Expressions.h"
#include "npc/characters/Character.h"
#include "services/config/App.h"
#include "world/audio/AudioManager.h"
#include "world/player/Player.h"

namespace merivo {

// Passed along with each look below, so that glances and cued looks behave alike.
constexpr float HeadLatency = 0.075f;

namespace {

/// What all faces know of the conversation.
struct Conversation {
    Ref<SceneObject> talker; ///< the head of whoever began last
    Ref<SceneObject> lookAt; ///< what the last cue pointed at
};
// The speaker's face writes the talker, and a listener's face reads it later in GlanceAt. Both
// entries stay until another event replaces them.
PerRun<Conversation> conversation;

// Gives the first match, or null. The pointer leads into the vector itself, and some callers keep
// it, so lists such as emphasizers mustn't be resized or replaced while it is in use.
template <class T>
const T* FindNamed(const std::vector<T>& all, std::string_view name,
                   StringComparison comparison = StringComparison::Ordinal) {
    for (auto& each : all)
        if (Equals(each.name, name, comparison)) return &each;
    return nullptr;
}

void WriteVerbose(const std::string& text) {
    if (Allow(App::GetDebugLevel(), DebugLevel::Verbose)) Console::Log(text);
}

}

void ExpressionSettings::Describe(TypeBuilder<ExpressionSettings>& type) {
    using S = ExpressionSettings;
    type.Field("whenTalking", &S::whenTalking)
        .Field("whenSilent", &S::whenSilent)
        .Field("isSpeechActivated", &S::isSpeechActivated)
        .Field("volumeTrigger", &S::volumeTrigger)
        .Field("triggerSound", &S::triggerSound)
        .Field("chance", &S::chance)
        .Field("playOneOfThese", &S::playOneOfThese)
        .Field("minTimeBetween", &S::minTimeBetween)
        .Field("maxTimeBetween", &S::maxTimeBetween)
        .Field("minStrength", &S::minStrength)
        .Field("maxStrength", &S::maxStrength)
        .Field("minDuration", &S::minDuration)
        .Field("maxDuration", &S::maxDuration)
        .Field("minBlendTime", &S::minBlendTime)
        .Field("maxBlendTime", &S::maxBlendTime);
}

void MoodSettings::Describe(TypeBuilder<MoodSettings>& type) {
    type.Field("strength", &MoodSettings::strength)
        .Field("lookAtPlayerRatio", &MoodSettings::lookAtPlayerRatio)
        .Field("alertness", &MoodSettings::alertness)
        .Field("confidence", &MoodSettings::confidence)
        .Field("eyeNervousness", &MoodSettings::eyeNervousness)
        .Field("baseExpression", &MoodSettings::baseExpression)
        .Field("autoExpression", &MoodSettings::autoExpression)
        .Field("twitchType", &MoodSettings::twitchType)
        .Field("emphasisType", &MoodSettings::emphasisType);
}

void Mood::Describe(TypeBuilder<Mood>& type) { type.Field("name", &Mood::name).Field("settings", &Mood::settings); }

void animation::Expression::Describe(TypeBuilder<Expression>& type) {
    type.Field("name", &Expression::name).Field("expressionSettings", &Expression::expressionSettings);
}

void ExpressionGroup::Describe(TypeBuilder<ExpressionGroup>& type) {
    type.Field("name", &ExpressionGroup::name).Field("expressions", &ExpressionGroup::expressions);
}

void TwitchType::Describe(TypeBuilder<TwitchType>& type) {
    type.Field("name", &TwitchType::name).Field("twitches", &TwitchType::twitches);
}

void Emphasis::Describe(TypeBuilder<Emphasis>& type) {
    type.Field("name", &Emphasis::name).Field("emphasizeExpressions", &Emphasis::emphasizeExpressions);
}

void CharacterAnimations::Describe(TypeBuilder<CharacterAnimations>& type) {
    using SetMoodByName = void (CharacterAnimations::*)(const std::string&);
    // Started relies on these two and uses them without a check, whereas voice and animator may be
    // missing. SetMood has two overloads, so the cast further down is needed to say which one is
    // meant.
    type.Needs<Expressions, EyesAndHead>()
        .Refers(&CharacterAnimations::activeExpressionLoops)
        .Refers(&CharacterAnimations::endOfEyeMovement)
        .Field("mood", &CharacterAnimations::mood)
        .Field("enableAutoExpressions", &CharacterAnimations::enableAutoExpressions)
        .Field("enableTwitching", &CharacterAnimations::enableTwitching)
        .Field("emphasizeSpeech", &CharacterAnimations::emphasizeSpeech)
        .Field("timelessExpressionsTimeout", &CharacterAnimations::timelessExpressionsTimeout)
        .Field("moods", &CharacterAnimations::moods)
        .Field("autoExpressions", &CharacterAnimations::autoExpressions)
        .Field("twitchTypes", &CharacterAnimations::twitchTypes)
        .Field("emphasizers", &CharacterAnimations::emphasizers)
        .Refers(&CharacterAnimations::character)
        .Refers(&CharacterAnimations::expressions)
        .Refers(&CharacterAnimations::voice)
        .Refers(&CharacterAnimations::eyes)
        .Method("SetMood", static_cast<SetMoodByName>(&CharacterAnimations::SetMood), {"mood"})
        .Method("PlayFacialExpression", &CharacterAnimations::PlayFacialExpression,
                {"name", "startTime", "duration", "blendTime"})
        .Method("StopActiveExpressionLoops", &CharacterAnimations::StopActiveExpressionLoops);
}

// The order counts: SetMood only notes the name as long as eyes is null, so the components come
// first. Setting expressions is also what a PlayFacialExpression called too early is waiting for.
void CharacterAnimations::Started() {
    character = GetComponent<Character>();
    expressions = GetComponent<Expressions>();
    voice = GetComponent<VoiceLevel>();
    eyes = GetComponent<EyesAndHead>();
    if (auto idle = expressions->GetIdle(); !idle.empty()) expressions->Run(idle, 1, 1);
    SetMood(mood);
    if (auto animator = GetComponent<Animator>()) {
        animator->Play("Idle", 0, Random::Range(0.0f, 1.0f));
        animator->Play("Sit", 1, Random::Range(0.0f, 1.0f));
    }
    EventBus::Subscribe<DialogEvent::NodeProcessing>(Bind<&CharacterAnimations::HandleNodeProcessing>(this));
    EventBus::Subscribe(Bind<&CharacterAnimations::HandleFacialAnimation>(this));
    EventBus::Subscribe(Bind<&CharacterAnimations::HandleMood>(this));
    EventBus::Subscribe(Bind<&CharacterAnimations::HandleEyeMovement>(this));
    EventBus::Subscribe(Bind<&CharacterAnimations::HandleNpcBeganTalking>(this));
    // This handler takes no message from which the event could be deduced, so its type is named
    // here.
    EventBus::Subscribe<DialogEvent::PlayerBeganTalking>(Bind<&CharacterAnimations::HandlePlayerBeganTalking>(this));
    EventBus::Subscribe(Bind<&CharacterAnimations::HandleLookAt>(this));
}

void CharacterAnimations::Destroyed() {
    // Null until the first cued eye movement.
    if (endOfEyeMovement) endOfEyeMovement->Cancel();
    StopActiveExpressionLoops();
}

// A character without a VoiceLevel counts as silent.
float CharacterAnimations::Loudness() const { return voice ? voice->Loudness() : 0; }

// Moods

void CharacterAnimations::SetMood(const std::string& name) { SetMood(FindNamed(moods, name)); }

void CharacterAnimations::SetMood(const Mood* wanted) {
    // An unknown name leaves the present mood as it is.
    if (!wanted) return;
    mood = wanted->name;
    if (!eyes) return; // it starts with it
    auto& settings = wanted->settings;
    // Has to come before the new loops are started, or those of the old mood would go on beside
    // them.
    StopActiveExpressionLoops();
    SetMoodProperties(settings);
    SetMoodBaseExpression(settings.baseExpression);
    if (enableAutoExpressions) SetAutoExpressions(settings.autoExpression);
    if (enableTwitching) SetTwitching(settings.twitchType);
    // Case doesn't matter here, unlike for moods, groups and twitch types. If none is found, the
    // pointer is null and speech isn't emphasized.
    currentEmphasizer = FindNamed(emphasizers, settings.emphasisType, StringComparison::OrdinalIgnoreCase);
}

void CharacterAnimations::SetMoodProperties(const MoodSettings& settings) {
    // Kept here as well as in the eyes, since GlanceAt throws its dice against it.
    lookAtPlayerRatio = settings.lookAtPlayerRatio;
    eyes->SetAlertness(settings.alertness);
    eyes->SetNervousness(settings.eyeNervousness);
    eyes->SetConfidence(settings.confidence);
    eyes->SetLookAtPlayerRatio(settings.lookAtPlayerRatio);
}

void CharacterAnimations::SetMoodBaseExpression(const std::string& name) {
    if (!moodExpression.empty()) expressions->StopPermanentBlend(moodExpression);
    // An expression that the face doesn't know counts as none, so the old one goes and nothing
    // takes its place.
    moodExpression = expressions->GetExpression(name) ? name : "";
    if (moodExpression.empty()) return;
    // The name is compared again because the mood may change within the frame: if A is set and
    // then B, the call for A finds B and does nothing.
    Execute::OnEndOfFrame(Bind(this, [this, name] {
        if (moodExpression == name) expressions->Run(name, 1, Random::Range(0.25f, 0.5f));
    }));
}

void CharacterAnimations::SetAutoExpressions(const std::string& groupName) {
    // An unknown group starts no loops and isn't reported.
    if (auto* group = FindNamed(autoExpressions, groupName))
        for (auto& expression : group->expressions) LoopExpression(expression);
}

void CharacterAnimations::SetTwitching(const std::string& twitchType) {
    auto* type = FindNamed(twitchTypes, twitchType);
    if (!type) {
        Console::Error("Could not find TwitchType \"" + twitchType + "\" on " + Host().Name(), this);
        // Falls back to "Normal" after the report; if that is missing too, the character doesn't
        // twitch.
        type = FindNamed(twitchTypes, "Normal");
    }
    if (!type) return;
    for (auto& twitch : type->twitches) LoopExpression(twitch);
}

bool CharacterAnimations::MayPlay(const ExpressionSettings& settings) const {
    float loudness = Loudness();
    // Above 0.01 the character counts as talking and whenTalking decides; at 0.01 or below
    // whenSilent does.
    if (loudness > 0.01f ? !settings.whenTalking : !settings.whenSilent) return false;
    auto trigger = settings.volumeTrigger;
    return !settings.isSpeechActivated || loudness > trigger.x || loudness < trigger.y;
}

// One round: play the expression if the moment allows it, then schedule the next round. When it
// may not play, the round just waits and asks again later. Strength, length and blend time are
// drawn anew each time.
void CharacterAnimations::LoopExpression(const animation::Expression& expression) {
    auto& settings = expression.expressionSettings;
    auto& name = expression.name;
    float pause = Random::Range(settings.minTimeBetween, settings.maxTimeBetween);
    if (MayPlay(settings)) {
        float duration = Random::Range(settings.minDuration, settings.maxDuration);
        float strength = Random::Range(settings.minStrength, settings.maxStrength);
        expressions->Run(name, strength, Random::Range(settings.minBlendTime, settings.maxBlendTime));
        // Has no handle, so stopping the loops doesn't cancel it and an expression already showing
        // still ends on time.
        Execute::Delayed(duration, Bind(this, [this, name] { expressions->StopPermanentBlend(name); }));
        auto& sounds = settings.playOneOfThese;
        if (settings.triggerSound && settings.chance <= Random::Range(0.0f, 1.0f) && !sounds.empty())
            AudioManager::Instance()->PlayClipByName(RandomElement(sounds));
        // Makes the pause count from the end of the expression: with a duration of 2 and a pause
        // of 3 the next round comes after 5.
        pause += duration;
    }
    // Stored under the name so that StopActiveExpressionLoops can cancel the coming round. The
    // next round gets the address of the expression, which therefore has to stay where it is in
    // its list while the loop runs.
    activeExpressionLoops[name] =
        Execute::Delayed(pause, Bind(this, [this, next = &expression] { LoopExpression(*next); }));
}

void CharacterAnimations::StopActiveExpressionLoops() {
    // The map is emptied before the first Cancel, so the member no longer holds handles of
    // cancelled rounds.
    for (auto& [name, next] : std::exchange(activeExpressionLoops, {})) next->Cancel();
}

void CharacterAnimations::EmphasizeSpeech() {
    // One emphasis at a time; further calls do nothing until the flag is cleared.
    if (!emphasizeSpeech || !currentEmphasizer || isEmphasizing) return;
    float loudness = Loudness();
    auto fits = [&](const animation::Expression& each) {
        auto trigger = each.expressionSettings.volumeTrigger;
        return trigger.x <= loudness && loudness <= trigger.y;
    };
    auto& all = currentEmphasizer->emphasizeExpressions;
    int count = static_cast<int>(std::ranges::count_if(all, fits));
    if (count == 0) return;
    // Must come out below count, or the search in the next line would find nothing to point to.
    int wanted = Random::Range(0, count);
    // Counts down over the fitting ones only, as wanted isn't touched when fits fails. With three
    // that fit and wanted at 1, the first lowers it to 0 and the second is chosen.
    auto chosen = std::ranges::find_if(all, [&](auto& each) { return fits(each) && wanted-- == 0; });
    isEmphasizing = true;
    expressions->Run(chosen->name, 1, 0.3f);
    // Fades out from 0.5 with a blend of 0.3, so it is done at about 0.8, before the flag allows
    // the next emphasis at 1.
    Execute::Delayed(0.5, Bind(this, [this, name = chosen->name] { expressions->Run(name, 0, 0.3f); }));
    Execute::Delayed(1, Bind(this, [this] { isEmphasizing = false; }));
}

// Cues of the dialogue

void CharacterAnimations::HandleFacialAnimation(const TimelineItemPlayNPCFacialAnimationEvent& message) {
    // Each face hears the cues for all characters and picks out its own. Without the first check,
    // a face with no character would answer to a cue with none.
    if (character && message.character == character)
        PlayFacialExpression(message.animationName, message.start, message.duration, message.blendTime);
}

void CharacterAnimations::PlayFacialExpression(const std::string& name, float startTime, float duration,
                                               float blendTime) {
    if (name.empty()) return;
    if (!expressions) { // the face hasn't started yet, and would forget it
        // Tries again with the same arguments once Started has set the component. They are
        // captured by value, because the caller's name may be gone by then.
        Execute::OnCondition([this] { return static_cast<bool>(expressions); },
                             Bind(this, [=, this] { PlayFacialExpression(name, startTime, duration, blendTime); }));
        return;
    }
    WriteVerbose("Played NPC Facial Animation: " + name + " - StartTime: " + Value(startTime).ToText() +
                 " Duration: " + Value(duration).ToText() + " BlendTime: " + Value(blendTime).ToText());
    // The first expression after the flag was set clears away all that were left standing, and the
    // exchange makes this happen once. Their own timers still run, but find their names gone in
    // EndFacialExpression.
    if (std::exchange(isReadyToClearLingeringExpressions, false))
        for (auto& lingering : std::exchange(lingeringExpressions, {})) {
            expressions->StopPermanentBlend(lingering);
            std::erase(activeExpressions, lingering);
        }
    expressions->StopPermanentBlend("Idle");
    // A blend time of 0 stands for none given and becomes 1.
    expressions->Run(name, 1, blendTime == 0 ? 1 : blendTime);
    activeExpressions.push_back(name);
    // A duration of 0 means that the cue names no end. Such an expression stays until the timeout,
    // unless a later one clears it first.
    bool isTimeless = duration == 0;
    if (isTimeless) lingeringExpressions.push_back(name);
    Execute::Delayed(isTimeless ? static_cast<float>(timelessExpressionsTimeout) : duration,
                     Bind(this, [this, name, isTimeless] { EndFacialExpression(name, isTimeless); }));
}

/// Takes out one of several.
static bool TakeFrom(std::vector<std::string>& names, const std::string& name) {
    // Removes a single entry, so a name that was played twice is still in the list after the first
    // one ends.
    auto found = std::ranges::find(names, name);
    if (found == names.end()) return false;
    names.erase(found);
    return true;
}

void CharacterAnimations::EndFacialExpression(const std::string& name, bool isTimeless) {
    // For a timeless expression that was cleared earlier there is nothing left to end. Timed ones
    // skip this test, as they were never in that list.
    if (isTimeless && !TakeFrom(lingeringExpressions, name)) return;
    expressions->StopPermanentBlend(name);
    TakeFrom(activeExpressions, name);
    // Idle returns only with the last one: if a smile lasts 2 and a frown 5, both from the start,
    // the smile's end changes nothing here and Idle comes back at 5.
    if (activeExpressions.empty()) expressions->Run("Idle", 1, 1);
}

void CharacterAnimations::HandleMood(const TimelineItemSetNPCMoodEvent& message) {
    if (!character || message.character != character) return;
    Console::Log("Setting Mood: " + message.mood + " on " + character->Archetype());
    SetMood(message.mood);
}

// Where it looks

void CharacterAnimations::GlanceAt(const Ref<Character>& addressee, float latestStart, float longest) {
    // The ratio is the chance of a glance: at 0 there is none, at 0.25 about one in four.
    if (Random::Range(0.0f, 1.0f) >= lookAtPlayerRatio) return;
    // A listener's latest start of 2 gives a delay between 0.3 and 2, a speaker's 0.5 one between
    // 0 and 0.5.
    float earliest = latestStart > 1 ? 0.3f : 0.0f; // a listener needs a moment
    const bool isAtTalker = !addressee;
    Execute::Delayed(
        Random::Range(earliest, latestStart), Bind(this, [=, this] {
            // Looked up only after the delay, so it doesn't matter whether the listener or the
            // speaker heard the event first. The flag is also read now, so a cued eye movement
            // that began in the meantime wins over the glance.
            auto target = isAtTalker ? conversation->talker : addressee ? addressee->Head() : nullptr;
            if (isInTaggedEyeMovement || !target) return;
            eyes->LookAt(target, Random::Range(1.5f, longest), HeadLatency);
            WriteVerbose(character->Archetype() + " looking at " + (isAtTalker ? "talker" : addressee->Archetype()));
        }));
}

void CharacterAnimations::HandleNpcBeganTalking(const DialogEvent::NpcBeganTalking& message) {
    if (!character) return;
    auto& talkingTo = message.TalkingTo();
    if (message.CurrentNpc() == character) {
        // Set even if the speaker talks to nobody that can be found; only the glance needs an
        // addressee.
        conversation->talker = character->Head();
        auto addressee = talkingTo.empty() ? nullptr : Character::Tracker::Find(talkingTo);
        if (addressee) GlanceAt(addressee, 0.5f, 5);
    } else if (EqualsIgnoringCase(talkingTo, character->Archetype())) {
        // No addressee means a look at the talker. Characters that neither speak nor are spoken to
        // do nothing.
        GlanceAt({}, 2, 4);
    }
}

void CharacterAnimations::HandlePlayerBeganTalking() {
    // All faces do this and write the same head, so the order among them doesn't matter.
    if (Player::Exists()) conversation->talker = Player::Instance()->Head();
}

void CharacterAnimations::HandleLookAt(const TimelineItemSetLookAtEvent& message) {
    if (EqualsIgnoringCase(message.target, "player")) {
        // For the player the gaze goes to the main camera. A target that isn't found, or has no
        // head, leaves the earlier one in place.
        if (auto camera = Camera::Main()) conversation->lookAt = &camera->Host();
    } else if (auto target = Character::Tracker::Find(message.target); target && target->Head()) {
        conversation->lookAt = target->Head();
    }
}

Vector3 CharacterAnimations::GetVectorForLookDirection(LookDirection direction) {
    // Target comes after the nine directions and has no place in the grid.
    if (direction == LookDirection::Target) return {};
    int place = static_cast<int>(direction); // three rows of three
    // Relies on the order of LookDirection. Right is 5, so x is 5 % 3 - 1 = 1 and y is 1 - 5 / 3 =
    // 0; DownLeft is 6 and gives -1, -1; Forward is 4 and gives 0, 0.
    return Vector3{static_cast<float>(place % 3 - 1), static_cast<float>(1 - place / 3), 0};
}

void CharacterAnimations::HandleEyeMovement(const TimelineItemNPCEyeMovementEvent& message) {
    if (!character || Character::Tracker::Find(message.npc) != character) return;
    // Otherwise the end of the earlier cue would free the eyes too soon: with cues of 5 at time 0
    // and at time 3, the flag would drop at 5 instead of 8.
    if (endOfEyeMovement) endOfEyeMovement->Cancel();
    isInTaggedEyeMovement = true;
    endOfEyeMovement = Execute::Delayed(message.duration, Bind(this, [this] { isInTaggedEyeMovement = false; }));
    if (message.lookDirection != LookDirection::Target) {
        // Without a head parent the character's own object serves, and without an eye root the
        // neck does, so there is a position to start from in any case.
        auto neck = eyes->HeadParent() ? eyes->HeadParent() : Ref<SceneObject>(&Host());
        auto root = eyes->EyeRoot() ? eyes->EyeRoot() : neck;
        // Straight above or below the neck, but at the height of the eyes, so that looking forward
        // is level. A strength of 1 then shifts the point ahead by half a unit along each axis of
        // the direction.
        Vector3 ahead{neck->Position().x, root->Position().y, neck->Position().z};
        eyes->LookAt(
            ahead + Host().Forward() + GetVectorForLookDirection(message.lookDirection) * (message.strength * 0.5f),
            message.duration, HeadLatency);
    } else if (conversation->lookAt) eyes->LookAt(conversation->lookAt, message.duration, HeadLatency);
    else eyes->LookAtPlayer(message.duration, HeadLatency);
    Console::Log("Setting LookDirection: " + Value(message.lookDirection).ToText() + " on " + character->Archetype());
}

}
