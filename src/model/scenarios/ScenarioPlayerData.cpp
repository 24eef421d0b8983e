/*
 * Works out how many stars a result is worth, whether it certifies, and whether the scenario is
 * locked. CheckScenarioLock goes through the alternatives of the scenario and asks CheckDependency
 * about their rules, which turns a rule into scenarios with ScenariosOf and tests them with
 * Satisfies. While locked, the scenario listens to those in lockedDependencies, and a change in
 * one of them starts the check again. SetLocked tells the scenario's own listeners in turn, so
 * opening one scenario can open the next.
 */
#include "model/scenarios/ScenarioPlayerData.h"

#include "model/scenarios/ScenarioData.h"
#include "model/scenarios/ScoreUtility.h"

namespace merivo {

void ScenarioDependency::Describe(TypeBuilder<ScenarioDependency>& type) {
    type.Field("ScenarioId", &ScenarioDependency::scenarioId)
        .Field("CategoryId", &ScenarioDependency::categoryId)
        .Field("DependencyType", &ScenarioDependency::dependencyType);
}

void ScenarioPlayerData::Describe(TypeBuilder<ScenarioPlayerData>& type) {
    type.Field("tries", &ScenarioPlayerData::tries)
        .Field("highscore", &ScenarioPlayerData::highscore)
        .Field("total_score", &ScenarioPlayerData::totalScore)
        .Field("total_correct_answers", &ScenarioPlayerData::totalCorrectAnswers)
        .Field("max_percent_correct", &ScenarioPlayerData::maxPercentCorrect)
        .Field("total_answers", &ScenarioPlayerData::totalAnswers);
}

// Worked out from the best percentage each time; the field stars isn't read here.
int ScenarioPlayerData::GetNumStars() const { return ScoreUtility::StarsFromPercentage(maxPercentCorrect); }

// An override of 1 or more wins over the catalogue; 0 or less means there is none. The fallback of
// 4 stars takes a best result of 80 percent, by the table in ScoreUtility.
int ScenarioPlayerData::StarsToCertify() const {
    if (scenario.overrideStarsToCertify >= 1) return scenario.overrideStarsToCertify;
    auto& data = ScenarioData::Data();
    return data && data->scenarioConfig ? data->scenarioConfig->numStarsToCertify : 4;
}

void ScenarioPlayerData::SetPercentage(int percentage) {
    maxPercentCorrect = std::min(percentage, 100); // a run can earn more than the scenario asks for; perfect is 100
    stars = ScoreUtility::StarsFromPercentage(percentage);
}

bool ScenarioPlayerData::CheckScenarioDependency(const Scenario& scenario, DependencyType type) {
    switch (type) {
        case DependencyType::Played:
            return scenario.playerData.HasPlayed();
        case DependencyType::Certified:
            return scenario.playerData.IsCertified();
        // Can ask for exactly 100 because the percentage is capped there wherever it is stored.
        case DependencyType::Perfected:
            return scenario.playerData.maxPercentCorrect == 100;
    }
    // Reached by a number outside the enum, which then asks for nothing.
    return true;
}

std::vector<Ref<Scenario>> ScenarioPlayerData::ScenariosOf(const ScenarioDependency& dependency) {
    auto& data = ScenarioData::Data();
    if (!data) return {};
    // A scenario id wins over a category id, even when no such scenario exists: the result is then
    // empty and the category isn't tried.
    if (!dependency.scenarioId.empty()) {
        auto scenario = data->GetScenarioByResourceId(dependency.scenarioId);
        return scenario ? std::vector{scenario} : std::vector<Ref<Scenario>>();
    }
    auto category = dependency.categoryId.empty() ? nullptr : data->GetCategory(dependency.categoryId);
    return category ? category->GetAllScenarios() : std::vector<Ref<Scenario>>();
}

bool ScenarioPlayerData::CheckDependency(const ScenarioDependency& dependency) {
    return std::ranges::all_of(ScenariosOf(dependency), Satisfies(dependency.dependencyType));
}

// Open when all rules of at least one alternative hold. With {A, B} or {C}, C alone is enough, and
// so are A and B together. An alternative without rules holds at once, so it opens the scenario
// whatever the others ask.
void ScenarioPlayerData::CheckScenarioLock() {
    // Comes first, so that no listener of the last check stays on a scenario that no longer
    // matters.
    StopWaiting();
    auto& alternatives = scenario.dependencies;
    bool hasRules = std::ranges::any_of(alternatives, [](auto& each) { return !each.dependencies.empty(); });
    bool isOpen = std::ranges::any_of(
        alternatives, [](auto& each) { return std::ranges::all_of(each.dependencies, CheckDependency); });
    SetLocked(hasRules && !isOpen);
    if (!hasRules || isOpen) return;

    // These are listed before the ones found below, so LockedDependency prefers them.
    for (auto& other : scenario.GetLockedDependencies()) ListenTo(other);
    // A rule that names both a scenario and a category is listed with the category, but it is the scenario that counts.
    for (auto& alternative : alternatives)
        for (auto& dependency : alternative.dependencies)
            for (auto& other : ScenariosOf(dependency))
                if (!Satisfies(dependency.dependencyType)(other)) ListenTo(other);
}

Ref<Scenario> ScenarioPlayerData::LockedDependency() const {
    return lockedDependencies.empty() ? nullptr : lockedDependencies.front();
}

// A scenario named by two rules is listed and listened to once, so the single removal in
// StopWaiting undoes it.
void ScenarioPlayerData::ListenTo(const Ref<Scenario>& other) {
    if (std::ranges::count(lockedDependencies, other)) return;
    lockedDependencies.push_back(other);
    other->playerDataUpdated.AddListener(Bind<&Scenario::OnDependencyUpdate>(&scenario));
}

void ScenarioPlayerData::StopWaiting() {
    for (auto& other : std::exchange(lockedDependencies, {}))
        other->playerDataUpdated.RemoveListener(Bind<&Scenario::OnDependencyUpdate>(&scenario));
}

void ScenarioPlayerData::SetLocked(bool value) {
    // Without a change nothing is announced. Otherwise scenarios that wait for each other could
    // set off each other's checks without end.
    if (isLocked == value) return;
    isLocked = value;
    scenario.playerDataUpdated.Invoke();
}

}
