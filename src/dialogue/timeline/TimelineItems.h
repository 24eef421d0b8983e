/*
 * Declares the cues that a dialogue timeline can hold, each a TimelineItem with its settings as
 * public members. A cue does its work by overriding OnStart, and OnStop where something has to be
 * taken back; one that overrides neither only carries data. Start and duration come from the base,
 * so they aren't repeated here. Cues for an NPC share a base that supplies the speaker and a name,
 * and each kind decides which of the two it uses.
 */
#pragma once

#include "dialogue/timeline/Timeline.h"

namespace merivo {

class Animator;

class TimelineItemFadeIn final : public TimelineItem {
    TYPE(TimelineItemFadeIn, TimelineItem)
protected:
    void OnStart() override;
};

class TimelineItemFadeOut final : public TimelineItem {
    TYPE(TimelineItemFadeOut, TimelineItem)
protected:
    void OnStart() override;
};

class TimelineItemCallback final : public TimelineItem {
    TYPE(TimelineItemCallback, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemCallback>& type);

public:
    std::string method, arguments;

protected:
    void OnStart() override;
};

/// A cue for an NPC: the one who speaks, whatever the name says, unless the kind of cue looks for it.
class TimelineItemNPCBase : public TimelineItem {
    TYPE(TimelineItemNPCBase, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemNPCBase>& type);

public:
    // The facial animation and the mood search by it when they have no character yet, and the eye
    // movement passes it on. Body animation and gaze don't read it.
    std::string npcName;
    // Asks anew at each call, so it gives whoever speaks at that moment. It can be null, which
    // callers have to handle or pass on knowingly.
    Ref<Character> NPC() const { return CurrentCharacter(); }
};

// Moves the speaker's body, and for the length of the animation also the root if the character has
// a switch for that.
class TimelineItemPlayNPCAnimation final : public TimelineItemNPCBase {
    TYPE(TimelineItemPlayNPCAnimation, TimelineItemNPCBase)
    static void Describe(TypeBuilder<TimelineItemPlayNPCAnimation>& type);

public:
    std::string animationName;

protected:
    void OnStart() override;
    void OnStop() override;

private:
    // Found in OnStart and kept for OnStop; null when there was no speaker or no animator below
    // it.
    Ref<Animator> animator;
};

// Animates nothing by itself: it sends the character, the name and the times to subscribers.
class TimelineItemPlayNPCFacialAnimation final : public TimelineItemNPCBase {
    TYPE(TimelineItemPlayNPCFacialAnimation, TimelineItemNPCBase)
    static void Describe(TypeBuilder<TimelineItemPlayNPCFacialAnimation>& type);

public:
    std::string animationName;
    float blendTime = 0;

protected:
    void OnStart() override;
};

class TimelineItemSetLookAt final : public TimelineItemNPCBase {
    TYPE(TimelineItemSetLookAt, TimelineItemNPCBase)
    static void Describe(TypeBuilder<TimelineItemSetLookAt>& type);

public:
    // Handed on as text; this cue doesn't look up what it names.
    std::string target;

protected:
    void OnStart() override;
};

class TimelineItemSetNPCMood final : public TimelineItemNPCBase {
    TYPE(TimelineItemSetNPCMood, TimelineItemNPCBase)
    static void Describe(TypeBuilder<TimelineItemSetNPCMood>& type);

public:
    std::string mood, arguments; ///< the latter names the character that is meant, if it isn't the one of the cue
    // Goes into the event unchanged, without being limited to a range.
    float strength = 0;
    bool applyOnBody = false;

protected:
    void OnStart() override;

private:
    // The result of the search by name in OnStart, not the speaker.
    Ref<Character> character;
};

/// Shows what one of the cameras below the speaker sees, until the dialogue ends.
class TimelineItemSetCameraPreset final : public TimelineItem {
    TYPE(TimelineItemSetCameraPreset, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemSetCameraPreset>& type);

public:
    // Shared by all presets, which is how a new one finds the context of the former and replaces
    // it.
    static constexpr const char* ContextName = "TimeLineCam";
    // Has to equal the name of a camera below the speaker's object exactly.
    std::string cameraAngleName;
    float blendTime = 0;

protected:
    void OnStart() override;
};

class TimelineItemPlaySound final : public TimelineItem {
    TYPE(TimelineItemPlaySound, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemPlaySound>& type);

public:
    std::string soundName;

protected:
    void OnStart() override;
};

// The player has no body to animate. Documents may name these all the same.

class TimelineItemPlayPlayerAnimation final : public TimelineItem {
    TYPE(TimelineItemPlayPlayerAnimation, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemPlayPlayerAnimation>& type);

public:
    std::string animationName;
};

class TimelineItemPlayPlayerFacialAnimation final : public TimelineItem {
    TYPE(TimelineItemPlayPlayerFacialAnimation, TimelineItem)
    static void Describe(TypeBuilder<TimelineItemPlayPlayerFacialAnimation>& type);

public:
    std::string animationName;
};

// Only for code.

class TimelineItemNPCEyeMovement final : public TimelineItemNPCBase {
    TYPE(TimelineItemNPCEyeMovement, TimelineItemNPCBase)
public:
    std::string movement; ///< a `LookDirection`
    // Unlike the mood, this starts at half strength when the code that makes the cue sets none.
    float blendTime = 0, strength = 0.5f;

protected:
    void OnStart() override;
};

// Only carries its values: without an OnStart of its own it publishes nothing.
class TimelineItemPlayerEyeMovement final : public TimelineItem {
    TYPE(TimelineItemPlayerEyeMovement, TimelineItem)
public:
    std::string movement;
    float blendTime = 0;
};

}
