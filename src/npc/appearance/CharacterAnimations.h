#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/timeline/TimelineEvents.h"
#include "engine/scene/SceneObject.h"
#include "foundation/execution/Execute.h"

namespace merivo {

class EyesAndHead;
class Expressions;
class VoiceLevel;

/// When and how an expression plays by itself.
struct ExpressionSettings {
    static void Describe(TypeBuilder<ExpressionSettings>& type);
    bool whenTalking = false, whenSilent = false;
    bool isSpeechActivated = false;
    Vector2 volumeTrigger{0.5f, 1}; ///< the quietest and the loudest voice
    bool triggerSound = false;
    float chance = 0.5f; ///< of staying silent
    std::vector<std::string> playOneOfThese;
    float minTimeBetween = 0.5f, maxTimeBetween = 4;
    float minStrength = 0.5f, maxStrength = 1;
    float minDuration = 0.05f, maxDuration = 0.2f;
    float minBlendTime = 0.2f, maxBlendTime = 0.4f;
};

struct MoodSettings {
    static void Describe(TypeBuilder<MoodSettings>& type);
    float strength = 0;
    float lookAtPlayerRatio = 0, alertness = 0, confidence = 0, eyeNervousness = 0;
    std::string baseExpression, autoExpression, twitchType, emphasisType;
};

struct Mood {
    static void Describe(TypeBuilder<Mood>& type);
    std::string name;
    MoodSettings settings;
};

namespace animation {

/// One of a face that plays by itself, with the rules by which it comes.
struct Expression {
    static void Describe(TypeBuilder<Expression>& type);
    std::string name;
    ExpressionSettings expressionSettings;
};

}

/// Those of a mood.
struct ExpressionGroup {
    static void Describe(TypeBuilder<ExpressionGroup>& type);
    std::string name;
    std::vector<animation::Expression> expressions;
};

struct TwitchType {
    static void Describe(TypeBuilder<TwitchType>& type);
    std::string name;
    std::vector<animation::Expression> twitches;
};

/// What stresses loud words.
struct Emphasis {
    static void Describe(TypeBuilder<Emphasis>& type);
    std::string name;
    std::vector<animation::Expression> emphasizeExpressions;
};

/// Directs face, eyes and body of an NPC: by its mood, by how loud it speaks, and by the cues of the dialogue.
class CharacterAnimations final : public Component {
    TYPE(CharacterAnimations, Component)
    static void Describe(TypeBuilder<CharacterAnimations>& type);

public:
    /// One that the NPC doesn't have changes nothing.
    void SetMood(const std::string& name);
    /// Also one that isn't among its own. None changes nothing.
    void SetMood(const Mood* wanted);
    void PlayFacialExpression(const std::string& name, float startTime, float duration, float blendTime);
    void StopActiveExpressionLoops();
    static Vector3 GetVectorForLookDirection(LookDirection direction);

protected:
    void Started() override;
    void Update() override { EmphasizeSpeech(); }
    void Destroyed() override;

private:
    void SetMoodProperties(const MoodSettings& settings);
    void SetMoodBaseExpression(const std::string& name);
    void SetAutoExpressions(const std::string& groupName);
    void SetTwitching(const std::string& twitchType);
    void LoopExpression(const animation::Expression& expression);
    bool MayPlay(const ExpressionSettings& settings) const;
    void EmphasizeSpeech();
    void EndFacialExpression(const std::string& name, bool isTimeless);
    float Loudness() const;

    void HandleNodeProcessing() { isReadyToClearLingeringExpressions = true; }
    void HandleFacialAnimation(const TimelineItemPlayNPCFacialAnimationEvent& message);
    void HandleMood(const TimelineItemSetNPCMoodEvent& message);
    void HandleEyeMovement(const TimelineItemNPCEyeMovementEvent& message);
    void HandleNpcBeganTalking(const DialogEvent::NpcBeganTalking& message);
    void HandlePlayerBeganTalking();
    void HandleLookAt(const TimelineItemSetLookAtEvent& message);
    /// None is whoever talks by then.
    void GlanceAt(const Ref<Character>& addressee, float latestStart, float longest);

    std::string mood;
    bool enableAutoExpressions = true, enableTwitching = true, emphasizeSpeech = true;
    int timelessExpressionsTimeout = 10;
    std::vector<Mood> moods;
    std::vector<ExpressionGroup> autoExpressions;
    std::vector<TwitchType> twitchTypes;
    std::vector<Emphasis> emphasizers;

    Ref<Character> character;
    Ref<Expressions> expressions;
    Ref<VoiceLevel> voice;
    Ref<EyesAndHead> eyes;
    std::string moodExpression;
    float lookAtPlayerRatio = 0;
    const Emphasis* currentEmphasizer = nullptr; ///< the list doesn't change
    bool isEmphasizing = false;
    std::map<std::string, Ref<IDeferredExecution>> activeExpressionLoops;
    std::vector<std::string> activeExpressions, lingeringExpressions;
    bool isReadyToClearLingeringExpressions = false;
    bool isInTaggedEyeMovement = false;
    Ref<IDeferredExecution> endOfEyeMovement;
};

}
