/*
 * Reads scenarios from their documents, picks the feedback for a result, finds what still blocks a
 * scenario and books finished runs. Dependencies name other scenarios or whole categories, which
 * are looked up in the current ScenarioData, so the answer depends on the catalogue that is loaded
 * at that moment. Progress is kept in the scenario's own playerData, and its change is announced
 * through playerDataUpdated.
 */
#include "model/scenarios/Scenario.h"

#include "foundation/extensions/Strings.h"
#include "model/scenarios/ScenarioData.h"

namespace merivo {

void ScenarioDependencyContainer::Describe(TypeBuilder<ScenarioDependencyContainer>& type) {
    type.Field("Dependencies", &ScenarioDependencyContainer::dependencies);
}

void ScenarioFeedback::Describe(TypeBuilder<ScenarioFeedback>& type) {
    type.Field("MinStars", &ScenarioFeedback::minStars)
        .Field("MaxStars", &ScenarioFeedback::maxStars)
        .Field("Feedback", &ScenarioFeedback::feedback)
        .Field("NextScenarioId", &ScenarioFeedback::nextScenarioId);
}

void Scenario::Describe(TypeBuilder<Scenario>& type) {
    type.Field("Id", &Scenario::id)
        .Field("ScenarioToken", &Scenario::scenarioToken)
        .Field("IsNew", &Scenario::isNew)
        .Field("Name", &Scenario::name)
        .Field("Description", &Scenario::description)
        .Field("Dependencies", &Scenario::dependencies)
        .Field("Feedbacks", &Scenario::feedbacks)
        .Field("Challenges", &Scenario::challenges)
        .Field("CanPlayWithHelp", &Scenario::canPlayWithHelp)
        .Field("DialogAffectsPercentage", &Scenario::dialogAffectsPercentage)
        .Field("Image", &Scenario::image)
        .Field("Tag", &Scenario::tag)
        .Field("MaxScore", &Scenario::maxScore)
        .Field("DurationInSeconds", &Scenario::durationInSeconds)
        .Field("CertifiedBadge", &Scenario::certifiedBadge)
        .Field("PerfectedBadge", &Scenario::perfectedBadge)
        .Field("StartLocation", &Scenario::startLocation)
        .Field("OverrideStarsToCertify", &Scenario::overrideStarsToCertify)
        .Field("HasNoHelpBonus", &Scenario::hasNoHelpBonus)
        .Field("HasPerfectDialogBonus", &Scenario::hasPerfectDialogBonus)
        .Field("HasAllCorrectBonus", &Scenario::hasAllCorrectBonus)
        .Field("HasQuickBonus", &Scenario::hasQuickBonus)
        .Field("Steps", &Scenario::steps)
        .AfterReading(&Scenario::FinishReading);
}

// A token of nothing but blanks becomes empty here, which makes IsPart() true.
void Scenario::FinishReading() { scenarioToken = Trim(scenarioToken); }

std::string Scenario::GetFeedbackForStars(int stars) const {
    // Both ends of a range count, and the first range that fits wins: with 0 to 2 before 2 to 4,
    // two stars give the text of the former.
    for (auto& each : feedbacks)
        if (each.minStars <= stars && stars <= each.maxStars) return each.feedback.text.Value();
    return {};
}

std::vector<Ref<Scenario>> Scenario::GetLockedDependencies() const {
    std::vector<Ref<Scenario>> blocking;
    auto& data = ScenarioData::Data();
    // Without a catalogue nothing can be looked up, so an empty list doesn't prove that the
    // scenario is open.
    if (!data) return blocking;
    for (auto& container : dependencies)
        for (auto& dependency : container.dependencies) {
            // A category id takes precedence over a scenario id and stands for all scenarios in
            // and below that category. An id that isn't found adds nothing: a missing scenario
            // comes as none and is passed over below, and a missing category leaves the list
            // empty. A scenario wanted by several dependencies is listed once.
            std::vector<Ref<Scenario>> wanted;
            if (dependency.categoryId.empty()) wanted.push_back(data->GetScenarioByResourceId(dependency.scenarioId));
            else if (auto category = data->GetCategory(dependency.categoryId)) wanted = category->GetAllScenarios();
            for (auto& scenario : wanted)
                if (scenario && !ScenarioPlayerData::CheckScenarioDependency(*scenario, dependency.dependencyType) &&
                    std::ranges::find(blocking, scenario) == blocking.end())
                    blocking.push_back(scenario);
        }
    return blocking;
}

void Scenario::UpdatePlayerData(int numCorrect, int numIncorrect, int score, int correctPercentage) {
    playerData.highscore = std::max(playerData.highscore, score);
    playerData.totalCorrectAnswers += numCorrect;
    // Right and wrong answers both count here: 7 right and 3 wrong add 7 to the line above and 10
    // to this one.
    playerData.totalAnswers += numCorrect + numIncorrect;
    playerData.tries++;
    playerData.totalScore += score;
    playerData.playCount++;
    // Only a better run goes through SetPercentage, so a weaker one can't lower the best
    // percentage.
    if (correctPercentage > playerData.maxPercentCorrect) playerData.SetPercentage(correctPercentage);
    // Comes last, so that listeners find all numbers of the run in place.
    playerDataUpdated.Invoke();
}

}
