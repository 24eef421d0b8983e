#pragma once

#include "engine/events/Event.h"
#include "model/records/MediaElement.h"
#include "model/records/ResourceElement.h"
#include "model/scenarios/ScenarioChallenge.h"
#include "model/scenarios/ScenarioPlayerData.h"
#include "model/scenarios/ScenarioSteps.h"

namespace merivo {

/// All of them must hold.
struct ScenarioDependencyContainer {
    static void Describe(TypeBuilder<ScenarioDependencyContainer>& type);
    std::vector<ScenarioDependency> dependencies;
};

/// What the learner is told after a run that ended with so many stars.
struct ScenarioFeedback {
    static void Describe(TypeBuilder<ScenarioFeedback>& type);
    int minStars = 0, maxStars = 0;
    MediaElement feedback;
    std::string nextScenarioId;
};

/// A lesson that the learner can play, with its unlock rules and the learner's progress.
class Scenario : public ResourceElement {
    TYPE(Scenario, ResourceElement)
    static void Describe(TypeBuilder<Scenario>& type);

public:
    Scenario() : playerData(*this) {}

    std::string GetName() const { return name.Value(); }
    /// Empty when there is none.
    std::string GetFeedbackForStars(int stars) const;
    bool IsLocked() const { return playerData.isLocked; }
    /// A single talk or quiz, played by those who write it. The backend never hears of it.
    bool IsPart() const { return scenarioToken.empty(); }
    /// Those that still keep it locked.
    std::vector<Ref<Scenario>> GetLockedDependencies() const;

    /// After a run.
    void UpdatePlayerData(int numCorrect, int numIncorrect, int score, int correctPercentage);
    /// Its progress or its lock has changed.
    Event<>& PlayerDataUpdated() { return playerDataUpdated; }

    int id = 0;
    std::string scenarioToken; ///< the name by which the backend knows it
    LocalizedString name, description;
    std::vector<ScenarioDependencyContainer> dependencies; ///< one of them must hold
    std::vector<ScenarioFeedback> feedbacks;
    std::vector<Ref<ScenarioChallenge>> challenges;
    std::vector<Ref<ScenarioStep>> steps;
    int maxScore = 0; ///< what counts as 100 %
    int durationInSeconds = 0;
    int overrideStarsToCertify = 0; ///< below 1 that of the catalogue counts
    std::string image, certifiedBadge, perfectedBadge, tag, startLocation;
    bool isNew = false, canPlayWithHelp = false, dialogAffectsPercentage = false;
    bool hasNoHelpBonus = false, hasPerfectDialogBonus = false, hasAllCorrectBonus = false, hasQuickBonus = false;

    ScenarioPlayerData playerData;

private:
    friend class ScenarioPlayerData;
    void FinishReading();
    void OnDependencyUpdate() { playerData.OnDependencyUpdate(); }

    Event<> playerDataUpdated;
};

}
