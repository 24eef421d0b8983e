/*
 * Carries what a timeline cue asks for to whoever listens on the event bus. The messages hold data
 * only and act on nothing themselves; `TimelineCallback`, for example, compares `method` with its
 * own name and then invokes its event. Most fields are public with neutral defaults, to be filled
 * in before the message is published.
 */
#pragma once

#include "foundation/events/EventMessage.h"
#include "npc/LookDirection.h"

namespace merivo {

class Character;

/// A cue for whoever animates the characters.
class TimelineEvent : public EventMessage {
    TYPE(TimelineEvent, EventMessage)
};

class TimelineItemCallbackEvent final : public TimelineEvent {
    TYPE(TimelineItemCallbackEvent, TimelineEvent)
public:
    std::string method;
};

class TimelineItemPlayNPCFacialAnimationEvent final : public TimelineEvent {
    TYPE(TimelineItemPlayNPCFacialAnimationEvent, TimelineEvent)
public:
    Ref<Character> character;
    std::string animationName;
    float start = 0, duration = 0, blendTime = 0;
};

class TimelineItemSetLookAtEvent final : public TimelineEvent {
    TYPE(TimelineItemSetLookAtEvent, TimelineEvent)
public:
    Ref<Character> character;
    std::string target;
    float duration = 0;
};

class TimelineItemSetNPCMoodEvent final : public TimelineEvent {
    TYPE(TimelineItemSetNPCMoodEvent, TimelineEvent)
public:
    // All values have to be given here, since the members are const and cannot be changed once the
    // message is made.
    TimelineItemSetNPCMoodEvent(Ref<Character> character, std::string mood, std::string npcName, std::string arguments,
                                bool applyOnBody, float strength);
    const Ref<Character> character;
    const std::string mood, npcName, arguments;
    const bool applyOnBody;
    const float strength;
};

class TimelineItemNPCEyeMovementEvent final : public TimelineEvent {
    TYPE(TimelineItemNPCEyeMovementEvent, TimelineEvent)
public:
    Ref<Character> nodeOwner;
    std::string npc;
    LookDirection lookDirection = LookDirection::Forward;
    float blendTime = 0, duration = 0, strength = 0;
};

// Names no character, duration or strength, unlike its NPC counterpart: only a direction and the
// time to blend into it.
class TimelineItemPlayerEyeMovementEvent final : public TimelineEvent {
    TYPE(TimelineItemPlayerEyeMovementEvent, TimelineEvent)
public:
    LookDirection lookDirection = LookDirection::Forward;
    float blendTime = 0;
};

}
