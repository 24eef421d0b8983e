#include "model/scenarios/ScenarioPlayerData.h"

#include "model/scenarios/ScenarioData.h"
#include "model/scenarios/ScoreUtility.h"

namespace merivo {

void ScenarioDependency::Describe(TypeBuilder<ScenarioDependency>& type) {
    type.Field("ScenarioId", &ScenarioDependency::scenarioId)
        .Field("CategoryId", &ScenarioDependency::categoryId)
        .Field("DependencyType", &ScenarioDependency::dependencyType);
}

int ScenarioPlayerData::GetNumStars() const { return ScoreUtility::StarsFromPercentage(maxPercentCorrect); }

bool ScenarioPlayerData::IsCertified(int numStars) const {
    if (scenario.overrideStarsToCertify >= 1) return numStars >= scenario.overrideStarsToCertify;
    auto& data = ScenarioData::Data();
    return numStars >= (data && data->scenarioConfig ? data->scenarioConfig->numStarsToCertify : 4);
}

void ScenarioPlayerData::TakePercentage(int percentage) {
    percentage = std::min(percentage, 100); // a run can earn more than the scenario asks for; perfect is 100
    if (percentage <= maxPercentCorrect) return;
    maxPercentCorrect = percentage;
    stars = ScoreUtility::StarsFromPercentage(percentage);
}

bool ScenarioPlayerData::CheckScenarioDependency(const Scenario& scenario, DependencyType type) {
    switch (type) {
        case DependencyType::Played:
            return scenario.playerData.HasPlayed();
        case DependencyType::Certified:
            return scenario.playerData.IsCertified();
        case DependencyType::Perfected:
            return scenario.playerData.maxPercentCorrect == 100;
    }
    return true;
}

bool ScenarioPlayerData::CheckDependency(const ScenarioDependency& dependency) {
    auto holds = [&](auto& scenario) { return CheckScenarioDependency(*scenario, dependency.dependencyType); };
    auto& data = ScenarioData::Data();
    if (!dependency.scenarioId.empty()) {
        auto scenario = data->GetScenarioByResourceId(dependency.scenarioId);
        return !scenario || holds(scenario);
    }
    if (dependency.categoryId.empty()) return true;
    auto category = data->GetCategory(dependency.categoryId);
    return !category || std::ranges::all_of(category->GetAllScenarios(), holds);
}

void ScenarioPlayerData::CheckScenarioLock() {
    StopWaiting();
    auto& alternatives = scenario.dependencies;
    bool hasRules = std::ranges::any_of(alternatives, [](auto& each) { return !each.dependencies.empty(); });
    bool isOpen = std::ranges::any_of(
        alternatives, [](auto& each) { return std::ranges::all_of(each.dependencies, CheckDependency); });
    SetLocked(hasRules && !isOpen);
    if (!hasRules || isOpen) return;

    auto blocking = scenario.GetLockedDependencies();
    if (blocking.empty()) return;
    lockedDependency = blocking.front();
    lockedDependency->playerDataUpdated.AddListener(Bind<&Scenario::OnDependencyUpdate>(&scenario));
}

void ScenarioPlayerData::StopWaiting() {
    if (!lockedDependency) return;
    lockedDependency->playerDataUpdated.RemoveListener(Bind<&Scenario::OnDependencyUpdate>(&scenario));
    lockedDependency = nullptr;
}

void ScenarioPlayerData::SetLocked(bool value) {
    if (isLocked == value) return;
    isLocked = value;
    scenario.playerDataUpdated.Invoke();
}

}
