#include "model/scenarios/UnlockRequirements.h"

#include "engine/log/Console.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/Crypto.h"

namespace merivo {

namespace {

RequirementOutcome MetWhen(bool condition) {
    return condition ? RequirementOutcome::RequirementsMet : RequirementOutcome::RequirementsNotMet;
}

std::string Number(DependencyType type) { return std::to_string(static_cast<int>(type)); }

const std::vector<Ref<Scenario>>& AllScenarios() { return ScenarioData::Data()->scenarios; }

int CountOfScenarios(DependencyType type) {
    return static_cast<int>(std::ranges::count_if(AllScenarios(), ScenarioPlayerData::Satisfies(type)));
}

int CountOfStars() {
    int stars = 0;
    for (auto& scenario : AllScenarios()) stars += scenario->playerData.GetNumStars();
    return stars;
}

int Percentage(int part, size_t whole) {
    return whole == 0 ? 0 : static_cast<int>(static_cast<float>(part) / static_cast<float>(whole) * 100);
}

}

void ScenarioUnlockRequirement::Describe(TypeBuilder<ScenarioUnlockRequirement>& type) {
    type.Field("ScenarioId", &ScenarioUnlockRequirement::scenarioId)
        .Field("RequirementType", &ScenarioUnlockRequirement::requirementType);
}

void ScenarioCategoryUnlockRequirement::Describe(TypeBuilder<ScenarioCategoryUnlockRequirement>& type) {
    type.Field("ScenarioCategoryId", &ScenarioCategoryUnlockRequirement::scenarioCategoryId)
        .Field("RequirementType", &ScenarioCategoryUnlockRequirement::requirementType);
}

void NumberOfScenariosUnlockRequirement::Describe(TypeBuilder<NumberOfScenariosUnlockRequirement>& type) {
    type.Field("NumberOfScenarios", &NumberOfScenariosUnlockRequirement::numberOfScenarios)
        .Field("RequirementType", &NumberOfScenariosUnlockRequirement::requirementType);
}

void PercentageOfScenariosUnlockRequirement::Describe(TypeBuilder<PercentageOfScenariosUnlockRequirement>& type) {
    type.Field("PercentageOfScenarios", &PercentageOfScenariosUnlockRequirement::percentageOfScenarios)
        .Field("RequirementType", &PercentageOfScenariosUnlockRequirement::requirementType);
}

void NumberOfStarsUnlockRequirement::Describe(TypeBuilder<NumberOfStarsUnlockRequirement>& type) {
    type.Field("NumberOfStars", &NumberOfStarsUnlockRequirement::numberOfStars);
}

void PercentageOfStarsUnlockRequirement::Describe(TypeBuilder<PercentageOfStarsUnlockRequirement>& type) {
    type.Field("PercentageOfStars", &PercentageOfStarsUnlockRequirement::percentageOfStars);
}

void UnlockRequirementContainer::Describe(TypeBuilder<UnlockRequirementContainer>& type) {
    type.Field("Requirements", &UnlockRequirementContainer::requirements);
}

RequirementOutcome ScenarioUnlockRequirement::Check() const {
    auto scenario = ScenarioData::Data()->GetScenarioByResourceId(scenarioId);
    if (scenario) return MetWhen(ScenarioPlayerData::Satisfies(requirementType)(scenario));
    Console::Warning("Dependency on a scenario which is null: " + scenarioId);
    return RequirementOutcome::InvalidRequirements;
}

RequirementOutcome ScenarioCategoryUnlockRequirement::Check() const {
    auto category = ScenarioData::Data()->GetCategory(scenarioCategoryId);
    if (category)
        return MetWhen(std::ranges::all_of(category->scenarios, ScenarioPlayerData::Satisfies(requirementType)));
    Console::Warning("Dependency on a category which is null: " + scenarioCategoryId);
    return RequirementOutcome::InvalidRequirements;
}

RequirementOutcome NumberOfScenariosUnlockRequirement::Check() const {
    return MetWhen(CountOfScenarios(requirementType) >= numberOfScenarios);
}

RequirementOutcome PercentageOfScenariosUnlockRequirement::Check() const {
    return MetWhen(Percentage(CountOfScenarios(requirementType), AllScenarios().size()) >= percentageOfScenarios);
}

RequirementOutcome NumberOfStarsUnlockRequirement::Check() const { return MetWhen(CountOfStars() >= numberOfStars); }

RequirementOutcome PercentageOfStarsUnlockRequirement::Check() const {
    return MetWhen(Percentage(CountOfStars(), 5 * AllScenarios().size()) >= percentageOfStars);
}

std::string ScenarioUnlockRequirement::GetHash() const {
    auto scenario = ScenarioData::Data()->GetScenarioByResourceId(scenarioId);
    return Number(requirementType) + (scenario ? scenario->scenarioToken : "");
}

std::string ScenarioCategoryUnlockRequirement::GetHash() const {
    std::string text = Number(requirementType) + "-";
    if (auto category = ScenarioData::Data()->GetCategory(scenarioCategoryId))
        for (auto& scenario : category->scenarios) text += scenario->scenarioToken;
    return text;
}

std::string NumberOfScenariosUnlockRequirement::GetHash() const {
    return std::to_string(numberOfScenarios) + "-" + Number(requirementType);
}

std::string PercentageOfScenariosUnlockRequirement::GetHash() const {
    return std::to_string(percentageOfScenarios) + "-" + Number(requirementType);
}

RequirementOutcome UnlockRequirementContainer::RequirementsAreMetAndValid() const {
    if (!requirements.empty() && !ScenarioData::Data())
        return RequirementOutcome::RequirementsNotMet; // nobody knows yet
    for (auto& requirement : requirements)
        if (auto outcome = requirement->Check(); outcome != RequirementOutcome::RequirementsMet) return outcome;
    return RequirementOutcome::RequirementsMet;
}

std::string UnlockRequirementContainer::RequirementsHash() const {
    std::string text;
    for (auto& requirement : requirements) text += requirement->GetHash();
    return Crypto::ComputeMD5Hash(text);
}

}
