#pragma once

#include "engine/promises/Promise.h"
#include "model/records/ResourceData.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

/// What the learner is told who has met a challenge at least so many times.
class ChallengeFeedback : public ResourceData {
    TYPE(ChallengeFeedback, ResourceData)
    static void Describe(TypeBuilder<ChallengeFeedback>& type);

public:
    int minLimit = 0;
    LocalizedString feedback;
};

/// What counts as meeting a challenge.
class ChallengeTrigger : public ResourceData {
    TYPE(ChallengeTrigger, ResourceData)
protected:
    ChallengeTrigger() = default;
};

class ManualChallengeTrigger : public ChallengeTrigger {
    TYPE(ManualChallengeTrigger, ChallengeTrigger)
};

class PerfectDialogueChallengeTrigger : public ChallengeTrigger {
    TYPE(PerfectDialogueChallengeTrigger, ChallengeTrigger)
    static void Describe(TypeBuilder<PerfectDialogueChallengeTrigger>& type);

public:
    std::vector<std::string> scoreCategories;
};

class ScoreCategoryChallengeTrigger : public ChallengeTrigger {
    TYPE(ScoreCategoryChallengeTrigger, ChallengeTrigger)
    static void Describe(TypeBuilder<ScoreCategoryChallengeTrigger>& type);

public:
    std::string scoreCategory;
};

class PerfectMinigameChallengeTrigger : public ChallengeTrigger {
    TYPE(PerfectMinigameChallengeTrigger, ChallengeTrigger)
};

/// A goal that the learner can reach again and again.
class Challenge : public ResourceData {
    TYPE(Challenge, ResourceData)
    static void Describe(TypeBuilder<Challenge>& type);

public:
    std::string identifier; ///< by which its view is found
    LocalizedString name, description;
    std::string icon;
    std::vector<Ref<ChallengeFeedback>> feedbacks;
    Ref<ChallengeTrigger> trigger;
    bool hasCombo = false, singleUseCombo = false;
    int comboCount = 0;                    ///< how many times make a combo
    std::string comboBonusScoreDefinition; ///< what it earns
};

/// All challenges of the content.
class Challenges {
public:
    static constexpr std::string_view ConsumerId = "982B7241-1631-4CF9-9DCC-C03EE9E7E458";

    /// Takes those of a document in place of all before.
    static Promise<> Initialize(const std::string& serializedChallengeData);
    static void ParseChallengeData(const std::string& challengeXml);

    // Whatever the case; the first one, or none.
    static Ref<Challenge> TryGetByIdentifier(const std::string& identifier);
    static Ref<Challenge> TryGetByResourceId(const std::string& resourceId);
};

}
