/*
 * Brings the catalogue in line with the learner who is signed in. First the scenarios are cut down
 * to those the backend lists as accessible, then ApplyUserState fills in the progress of what is
 * left. That progress comes from the scorecards of the backend, with the learner's own runs added
 * where the cards may lack them. Locks are checked last, because they depend on the progress of
 * other scenarios. Answers arrive later than the questions, so those that change the catalogue are
 * dropped when another learner has signed in meanwhile.
 */
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scenarios/ScenariosSettings.h"
#include "services/backend/Api.h"
#include "services/backend/ReportedRuns.h"
#include "services/backend/User.h"
#include "services/backend/requests/ProductRequests.h"

namespace merivo {

namespace {

/// Whether the learner who asked is still the one who is signed in.
auto StillSignedIn() {
    // The folder is copied when the question is asked and compared when the answer comes, so the
    // check must be made before the request goes out.
    return [learner = API::CurrentSession().cacheFolder] { return learner == API::CurrentSession().cacheFolder; };
}

// Overwrites what was there, so it has to come before the runs that are added on top. Fields that
// the card doesn't fill, such as tries, keep their values.
void Take(const backend::Scorecard& card, ScenarioPlayerData& progress) {
    progress.highscore = card.highScore;
    progress.totalScore = card.totalScore;
    progress.maxPercentCorrect = std::min(card.percentage, 100);
    progress.playCount = card.playCount;
    progress.stars = card.stars;
}

/// A run that the progress of the backend lacks. False when it changes nothing: there was a better one, or the same.
bool Take(const Playthrough::ScoreInfo& run, ScenarioPlayerData& progress) {
    // Must be strictly higher, so taking the same run twice counts it once. With a highscore of
    // 50, a total of 120 and 2 plays, a run of 70 gives 70, 190 and 3; the second time 70 > 70
    // fails and nothing changes.
    const bool isBest = run.totalScore > progress.highscore;
    // Lets a finished run with a score of 0 count as played. Afterwards playCount is 1, so this
    // holds once at most.
    const bool isFirst = run.hasEnded && !progress.HasPlayed() && progress.highscore == 0;
    if (!isBest && !isFirst) return false;
    if (isBest) {
        progress.highscore = run.totalScore;
        progress.SetPercentage(run.totalPercentageScore);
    }
    progress.totalScore += run.totalScore;
    progress.playCount++;
    return true;
}

/// Those of the learner that the progress of the backend may lack.
std::vector<Playthrough::ScoreInfo> OwnRuns() {
    // Runs that the backend has confirmed come first, then those still to be reported.
    auto runs = ReportedRuns::Of(User::Id());
    for (auto& run : Playthrough::GetUnreportedPlaythroughScoreInfos()) runs.push_back(run);
    return runs;
}

/// A view that fails doesn't keep the others from hearing of their scenarios.
void Announce(Scenario& scenario, const std::string& progress) {
    try {
        scenario.PlayerDataUpdated().Invoke();
    } catch (...) {
        Console::Log("Failed to invoke PlayerDataUpdated on scenarioData " + std::to_string(scenario.id) + " " +
                     scenario.scenarioToken + " " + progress + "\n -> " + TypeNameOf(std::current_exception()) + ": " +
                     MessageOf(std::current_exception()));
    }
}

}

Promise<> ScenarioData::ResolveUserScenarioAccessAndProgress() {
    return Promise<>::Resolved()
        .Then([] {
            // Has to come before the access check, since KeepScenarios takes scenarios out and
            // never puts one back.
            ReloadForLearner();
            return ResolveApplicationScenarioAccess();
        })
        .Then([] { return ResolveUserState(); })
        .Catch([](const std::exception_ptr& failure) { Console::Exception(failure); });
}

Promise<> ScenarioData::ResolveApplicationScenarioAccess() {
    auto settings = Settings::TryGet<ScenariosSettings>();
    if (settings && settings->ignoreScenarioAccess) return Promise<>::Resolved();
    return API::RequestCache::RequestOrCached(New<ApplicationScenarioAccessRequest>())
        .Then([isCurrent = StillSignedIn()](const auto& answer) {
            // Dropping the answer is no failure: the chain goes on and asks for the state of
            // whoever is signed in by then.
            if (!isCurrent()) return;
            // A missing list must not pass for an empty one, which would remove every scenario.
            if (!answer.response) throw FormatException("The list of accessible scenarios is missing.");
            std::unordered_set<std::string> tokens;
            for (auto& item : *answer.response) tokens.insert(item.token);
            Data()->KeepScenarios(tokens);
        });
}

void ScenarioData::KeepScenarios(const std::unordered_set<std::string>& tokens) {
    // Goes over a copy, because Remove erases from the list itself.
    for (auto& scenario : std::vector(scenarios)) {
        const bool hasToken = !scenario->scenarioToken.empty();
        if (hasToken && tokens.contains(scenario->scenarioToken)) continue;
        // Scenarios without a token go as well, but don't count as withheld from the learner. With
        // only token a allowed, b is removed and sets the flag, and one without a token is removed
        // silently.
        if (hasToken) hasNonAccessibleScenarios = true;
        Remove(scenario);
    }
}

// The reference must not point into one of the lists that are erased from, as the elements move
// while it is still being read. KeepScenarios passes one from its copy.
void ScenarioData::Remove(const Ref<Scenario>& scenario) {
    scenario->playerData.StopWaiting();
    std::erase(scenarios, scenario);
    // Also from categories that are not shown now.
    for (auto& category : GetAllOriginalCategories())
        if (std::erase(category->scenarios, scenario)) std::erase(category->scenarioIds, scenario->id);

    // A copy, so that the categories can be taken out of their parents while the loop runs.
    const auto shown = GetAllCategories();
    for (auto& category : shown) {
        if (!category->scenarios.empty() || !category->subCategories.empty()) continue;
        // A category is taken from the first shown one that holds it. When none does, it stands at
        // the top and goes from the top list and from the root.
        auto holds = [&category](auto& each) { return std::ranges::count(each->subCategories, category) > 0; };
        // What this leaves empty above it stays until another scenario goes.
        if (auto parent = std::ranges::find_if(shown, holds); parent != shown.end())
            std::erase((*parent)->subCategories, category);
        else {
            std::erase(categories, category);
            if (rootCategory) std::erase(rootCategory->subCategories, category);
        }
    }
}

Promise<> ScenarioData::ResolveUserState() {
    // The learner and the confirmed runs are noted when the question is asked. Runs confirmed
    // while it is under way are not in that list, so they aren't forgotten with it.
    const int learner = User::Id();
    return API::RequestCache::RequestOrCached(New<UserStateRequest>())
        .Then([=, isCurrent = StillSignedIn(), reported = ReportedRuns::Of(learner)](const auto& answer) {
            // What was confirmed before the question is in the answer, unless that is the copy of an older one.
            if (answer.request && answer.response) ReportedRuns::Forget(learner, reported);
            // Checked only after forgetting, which concerns the learner who asked and is right
            // even when another one is signed in now.
            if (!isCurrent()) return;
            try {
                // An answer without a state counts as one without cards, so the learner's own runs
                // are still added and the locks still checked.
                Data()->ApplyUserState(answer.response.value_or(backend::UserStatusWrapper()));
            } catch (...) {
                Console::Error("Failed updating player data: " + MessageOf(std::current_exception()));
            }
        })
        .Catch([](const std::exception_ptr& failure) {
            // Without an answer ApplyUserState doesn't run, so progress and locks stay as they
            // were. The failure ends here and doesn't reach the caller.
            Console::Error("Could not find player data: " + MessageOf(failure));
        });
}

void ScenarioData::ApplyUserState(const backend::UserStatusWrapper& userState) {
    std::vector<std::string> unknown;
    const auto runs = OwnRuns();
    if (auto* cards = userState.Scenarios())
        for (auto& [token, card] : *cards) {
            if (auto scenario = GetScenario(token)) {
                Take(card, scenario->playerData);
                // Added before the announcement, so that views hear once, of the card and the runs
                // together.
                for (auto& run : runs)
                    if (run.scenarioToken == token) Take(run, scenario->playerData);
                Announce(*scenario, JsonConverter::Serialize(card));
            } else unknown.push_back(token);
        }
    if (!unknown.empty()) Console::Warning("No data found for: " + Join(", ", unknown));
    // The backend has no card for what was never reported.
    for (auto& run : runs)
        if (auto scenario = GetScenario(run.scenarioToken); scenario && Take(run, scenario->playerData))
            Announce(*scenario, std::to_string(run.totalScore));
    // Waits until all progress is in, as a lock may depend on any other scenario. The copy keeps
    // the loop steady while listeners react to a changed lock.
    for (auto& scenario : std::vector(scenarios)) scenario->playerData.CheckScenarioLock();
    Console::Log("Done processing user data.");
    AnnounceUpdate();
}

}
