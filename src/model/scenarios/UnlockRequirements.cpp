/*
 * Checks whether the learner has achieved what a part of the content asks for. A container asks
 * its requirements in order and stops at the first that isn't met. They look up their scenarios in
 * the catalogue at each check and test them with the same rules as scenario dependencies, through
 * ScenarioPlayerData::Satisfies, so nothing is remembered between calls. Next to the check, each
 * requirement writes itself down as a short text, and the container joins these into one hash.
 */
#include "model/scenarios/UnlockRequirements.h"

#include "engine/log/Console.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/Crypto.h"

namespace merivo {

namespace {

using Outcome = UnlockRequirementContainer::RequirementOutcome;

Outcome MetWhen(bool condition) { return condition ? Outcome::RequirementsMet : Outcome::RequirementsNotMet; }

std::string Number(PlaythroughRequirementType type) { return std::to_string(static_cast<int>(type)); }

/// An empty one until the first has come.
Ref<ScenarioData> Catalogue() {
    // Spares the callers a null check. The empty one isn't stored, so the next call looks for the
    // real one again.
    auto& data = ScenarioData::Data();
    return data ? data : New<ScenarioData>();
}

// Returns a copy, which outlives the catalogue when that was only made for this call.
std::vector<Ref<Scenario>> AllScenarios() { return Catalogue()->scenarios; }

auto Satisfies(PlaythroughRequirementType type) {
    return ScenarioPlayerData::Satisfies(UnlockRequirement::RequirementTypeAsDependencyType(type));
}

int CountOfScenarios(PlaythroughRequirementType type) {
    return static_cast<int>(std::ranges::count_if(AllScenarios(), Satisfies(type)));
}

// Adds up the stars of the best results, at most 5 for a scenario.
int CountOfStars() {
    int stars = 0;
    for (auto& scenario : AllScenarios()) stars += scenario->playerData.GetNumStars();
    return stars;
}

// Cuts off the fraction: 2 of 3 is 66, so a requirement of 67 isn't met. Without scenarios the
// result is 0, which only a requirement of 0 or less accepts.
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

DependencyType UnlockRequirement::RequirementTypeAsDependencyType(PlaythroughRequirementType type) {
    switch (type) {
        case PlaythroughRequirementType::Played:
            return DependencyType::Played;
        case PlaythroughRequirementType::Perfected:
            return DependencyType::Perfected;
        // Takes Certified, and also a number outside the enum.
        default:
            return DependencyType::Certified;
    }
}

// A scenario that doesn't exist makes the requirement invalid, so it isn't met. That is the
// opposite of ScenarioPlayerData::CheckDependency, where such a rule holds.
Outcome ScenarioUnlockRequirement::Check() const {
    auto scenario = Catalogue()->GetScenarioByResourceId(scenarioId);
    if (scenario) return MetWhen(Satisfies(requirementType)(scenario));
    Console::Warning("Dependency on a scenario which is null: " + scenarioId);
    return Outcome::InvalidRequirements;
}

Outcome ScenarioCategoryUnlockRequirement::Check() const {
    auto category = Catalogue()->GetCategory(scenarioCategoryId);
    // A category that exists but has no scenarios of its own counts as met, since there is nothing
    // left to do in it.
    if (category) return MetWhen(std::ranges::all_of(category->scenarios, Satisfies(requirementType)));
    Console::Warning("Dependency on a category which is null: " + scenarioCategoryId);
    return Outcome::InvalidRequirements;
}

// Met from the start when the number is 0.
Outcome NumberOfScenariosUnlockRequirement::Check() const {
    return MetWhen(CountOfScenarios(requirementType) >= numberOfScenarios);
}

Outcome PercentageOfScenariosUnlockRequirement::Check() const {
    // The whole is the catalogue as it is now. When scenarios are removed for lack of access, the
    // same achievements make a higher percentage.
    return MetWhen(Percentage(CountOfScenarios(requirementType), AllScenarios().size()) >= percentageOfScenarios);
}

Outcome NumberOfStarsUnlockRequirement::Check() const { return MetWhen(CountOfStars() >= numberOfStars); }

Outcome PercentageOfStarsUnlockRequirement::Check() const {
    // The whole is 5 stars for each scenario: with 4 scenarios and 15 stars, 15 of 20 gives 75.
    return MetWhen(Percentage(CountOfStars(), 5 * AllScenarios().size()) >= percentageOfStars);
}

// The number of the type and then the token: Certified with the token abc gives 1abc. The token is
// looked up in the catalogue, so the text is shorter while the scenario isn't there.
std::string ScenarioUnlockRequirement::GetHash() const {
    auto scenario = Catalogue()->GetScenarioByResourceId(scenarioId);
    return Number(requirementType) + (scenario ? scenario->scenarioToken : "");
}

// Joins the tokens in the order of the category, so the text changes when scenarios are added,
// removed or moved.
std::string ScenarioCategoryUnlockRequirement::GetHash() const {
    std::string text = Number(requirementType) + "-";
    if (auto category = Catalogue()->GetCategory(scenarioCategoryId))
        for (auto& scenario : category->scenarios) text += scenario->scenarioToken;
    return text;
}

// Perfecting 3 scenarios gives 3-2.
std::string NumberOfScenariosUnlockRequirement::GetHash() const {
    return std::to_string(numberOfScenarios) + "-" + Number(requirementType);
}

std::string PercentageOfScenariosUnlockRequirement::GetHash() const {
    return std::to_string(percentageOfScenarios) + "-" + Number(requirementType);
}

// The order of the requirements decides the outcome. An invalid one after one that isn't met is
// never reached, so the result is RequirementsNotMet and the container still counts as valid. An
// empty list is met.
Outcome UnlockRequirementContainer::RequirementsAreMetAndValid() const {
    // Without this, requirements on a scenario or a category would look into an empty catalogue,
    // log a warning and be called invalid, when they merely can't be checked yet.
    if (!requirements.empty() && !ScenarioData::Data()) return Outcome::RequirementsNotMet; // nobody knows yet
    for (auto& requirement : requirements)
        if (auto outcome = requirement->Check(); outcome != Outcome::RequirementsMet) return outcome;
    return Outcome::RequirementsMet;
}

// Depends on the order of the requirements, and through their texts on the catalogue at the time
// of the call.
std::string UnlockRequirementContainer::RequirementsHash() const {
    std::string text;
    for (auto& requirement : requirements) text += requirement->GetHash();
    return Crypto::ComputeMD5Hash(text);
}

}
