#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

class Scenario;

/// What the learner must have done with a scenario.
enum class DependencyType { Played = 0, Certified = 1, Perfected = 2 };

/// Other scenarios that must have been done: one, or all of a category.
struct ScenarioDependency {
    static void Describe(TypeBuilder<ScenarioDependency>& type);
    std::string scenarioId, categoryId; ///< resource ids
    DependencyType dependencyType = DependencyType::Played;
};

/// How the learner stands in a scenario.
class ScenarioPlayerData {
public:
    static void Describe(TypeBuilder<ScenarioPlayerData>& type);
    explicit ScenarioPlayerData(Scenario& scenario) : scenario(scenario) {}
    ScenarioPlayerData(const ScenarioPlayerData&) = delete;

    Scenario& GetScenario() const { return scenario; }

    int GetNumStars() const;
    /// Whether the best result is good enough.
    bool IsCertified() const { return IsCertified(GetNumStars()); }
    /// Whether a result with so many stars would be.
    bool IsCertified(int numStars) const { return numStars >= StarsToCertify(); }
    int StarsToCertify() const;
    bool HasPlayed() const { return playCount > 0; }
    /// That of the best run, with its stars.
    void SetPercentage(int percentage);

    /// What must have been done for it; none when it is about something that doesn't exist.
    static std::vector<Ref<Scenario>> ScenariosOf(const ScenarioDependency& dependency);
    static bool CheckScenarioDependency(const Scenario& scenario, DependencyType type);
    /// The same for searches.
    static auto Satisfies(DependencyType type) {
        return [type](auto& scenario) { return CheckScenarioDependency(*scenario, type); };
    }
    /// One on something that doesn't exist holds.
    static bool CheckDependency(const ScenarioDependency& dependency);
    /// Finds out whether the scenario is locked. While it is, progress in any scenario that could open it has this
    /// checked again.
    void CheckScenarioLock();
    void OnDependencyUpdate() { CheckScenarioLock(); }
    /// The first scenario that keeps it locked.
    Ref<Scenario> LockedDependency() const;
    /// Before the scenario leaves the catalogue: scenarios that wait for each other would never go.
    void StopWaiting();

    int tries = 0; ///< since the catalogue was loaded
    int highscore = 0, totalScore = 0, totalCorrectAnswers = 0, totalAnswers = 0;
    int maxPercentCorrect = 0, currentPlacement = 0, playCount = 0, stars = 0;
    bool isLocked = false;

private:
    void SetLocked(bool value);
    void ListenTo(const Ref<Scenario>& other);

    Scenario& scenario;
    std::vector<Ref<Scenario>> lockedDependencies; ///< those that it listens to
};

}
