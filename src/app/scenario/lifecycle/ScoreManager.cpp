/*
 * Keeps the points of a run from its start to its report, and follows finished dialogues for a
 * streak bonus. A module's start resets the scores and opens a playthrough, score events add
 * points while canScore is set, and the module's end stops the counting, updates the player's data
 * and sends the entries to the backend. The entries in ScenarioScores are the source; currentScore
 * is a copy that ShowScore has to renew after points change. The streak catcher shares none of
 * this and works from dialogue events.
 */
#include "app/scenario/lifecycle/ScoreManager.h"

#include <ranges>

#include "app/AppUtils.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/scenario/hud/ScoreDisplay.h"
#include "app/scenario/scene/MapViewManager.h"
#include "dialogue/DialogContext.h"
#include "engine/log/Console.h"
#include "engine/math/Numbers.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "model/scenarios/ScoreUtility.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/backend/Playthrough.h"
#include "services/config/Settings.h"
#include "services/content/VersionedResources.h"
#include "ui/feedback/FloatyNotification.h"
#include "ui/feedback/StreakBonus.h"
#include "world/audio/AudioManager.h"

namespace merivo {

// Finds the entry of a category or appends one. The reference holds only until another category is
// added, as a growing vector may move its entries.
PlaythroughScore& ScenarioScores::Entry(const char* category) {
    auto known = std::ranges::find(subScores, category, [](auto& entry) { return entry.scoreCategory.value_or(""); });
    if (known != subScores.end()) return *known;
    subScores.emplace_back().scoreCategory = category;
    return subScores.back();
}

void ScenarioScores::AddScore(int score) {
    auto& total = Entry(ScoreCategory);
    // Negative scores are taken off without a floor, so the total can fall below zero.
    total.total += score;
    total.max = maxScore;
    total.affectsHighScore = total.affectsPercentage = true;
}

void ScenarioScores::AddTimeData(int playTime) {
    auto& time = Entry("TimeData");
    time.total = time.max = playTime;
    time.affectsNone = true;
}

// Sums every entry, time included: 300 points and 120 seconds give 420.
int ScenarioScores::CurrentScore() const {
    int sum = 0;
    for (auto& entry : subScores) sum += entry.total;
    return sum;
}

void ScoreManager::Describe(TypeBuilder<ScoreManager>& type) {
    type.Refers(&ScoreManager::currentPlaythrough)
        .Property("CurrentScore", &ScoreManager::CurrentScore)
        .Property("CurrentScorePercent", &ScoreManager::CurrentScorePercent)
        .Property("CurrentStars", &ScoreManager::CurrentStars);
}

void ScoreManager::OnAwake() {
    EventBus::Subscribe(Bind<&ScoreManager::HandleModuleStarted>(this));
    EventBus::Subscribe(Bind<&ScoreManager::HandleModuleEnded>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&ScoreManager::HandleModuleReset>(this));
    EventBus::Subscribe(Bind<&ScoreManager::HandleScoreEvent>(this));
}

Promise<std::vector<std::string>> ScoreManager::DownloadSounds(const std::string& category) {
    std::vector<std::string> names;
    std::vector<Promise<Ref<AudioClip>>> clips;
    std::string list = RemoveWhiteSpace(Settings::GetValueOr<std::string>(category, ""));
    // A setting of "a, b,,c" gives a, b and c: blanks are gone by now and empty parts are skipped.
    for (auto name : std::views::split(list, ','))
        if (!name.empty()) clips.push_back(VersionedAudioClip::Get(names.emplace_back(name.begin(), name.end())));
    return Promises::All(clips).Then([names](const std::vector<Ref<AudioClip>>&) { return names; });
}

void ScoreManager::OnStart() {
    for (auto [category, names] : {std::pair("ScoreUp", &ScoreManager::scoreUpSoundNames),
                                   std::pair("ScoreDown", &ScoreManager::scoreDownSoundNames)})
        DownloadSounds(category)
            .Then(this, [this, names](const std::vector<std::string>& found) { this->*names = found; })
            .Catch([](const std::exception_ptr&) {}); // points are silent then
}

float ScoreManager::CurrentScorePercent() const {
    constexpr int MaxScoreBeforeAnyRun = 1000;
    // Without a maximum the fallback prevents a division by zero: 250 points then count as 0.25.
    int maxScore = scores.MaxScore() > 0 ? scores.MaxScore() : MaxScoreBeforeAnyRun;
    return static_cast<float>(CurrentScore()) / static_cast<float>(maxScore);
}

int ScoreManager::CurrentStars() const {
    if (scores.MaxScore() <= 0) return 0;
    return ScoreUtility::StarsFromScoreAndMaxStarsThresholdScore(CurrentScore(), scores.MaxScore());
}

void ScoreManager::StartScoring(const Ref<Scenario>& scenario) {
    auto self = Self();
    self->scores = ScenarioScores(scenario->maxScore);
    self->ShowScore();
    self->canScore = true;
    // Cleared even if no new one is started, else the end of a part would report to the
    // playthrough before it.
    self->currentPlaythrough = {};
    if (scenario->IsPart() || scenario->IsLocked()) return; // somebody only looks at it
    // A run that can't be reported is still one to play.
    Console::Guard(self, [&] { self->currentPlaythrough = Playthrough::Start(scenario->scenarioToken); });
}

void ScoreManager::AddScore(const ScoreEventMessage& score) {
    Self()->scores.AddScore(score.Score());
    Self()->ShowScore();
}

void ScoreManager::PlayScoreSound(const ScoreEventMessage& score) {
    int value = score.Definition()->Value();
    auto& sounds = value > 0 ? Self()->scoreUpSoundNames : Self()->scoreDownSoundNames;
    // RandomElement needs something to pick from, and the list stays empty until the downloads are
    // done, or for good if they failed.
    if (value == 0 || sounds.empty()) return;
    AudioManager::Instance()->PlayVersionedSoundPromise(RandomElement(sounds)).Catch([](const std::exception_ptr&) {});
}

// The first that applies wins: a screen place as given, a world place raised by 0.2 if the map
// shows from near, the dialogue's place for this value, and last the spot of the click.
static EventLocation PlaceForPoints(const ScoreEventMessage& message) {
    constexpr float OverFace = 0.2f;
    if (auto& place = message.Location()) {
        // What is checked once a button was pressed shows its points where it stands, not over that button.
        if (place->Type() == EventLocation::LocationType::Screen)
            return EventLocation::Screen(place->Position().Flat());
        if (MapViewManager::Exists() && MapViewManager::Instance()->ShowsFromNear())
            return EventLocation::World(place->Position() + Vector3{0, OverFace, 0});
    }
    return DialogueSelectionView::PlaceForPoints(message.Definition()->Value()).value_or(EventLocation::ScreenClick());
}

void ScoreManager::HandleScoreEvent(const ScoreEventMessage& message) {
    // Points outside a run are dropped here; AddScore itself doesn't ask.
    if (!canScore) return;
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log("Score event received: " + message.ToText());
    AddScore(message);
    PlayScoreSound(message);
    EventBus::Publish(New<FloatyScoreNotification>(ScoreEventMessage(message.Definition(), PlaceForPoints(message))));
}

void ScoreManager::SetScore(int value) {
    auto self = Self();
    self->scores.ResetScores();
    self->scores.AddScore(value);
    self->ShowScore();
    ScoreBar::ShowScore(value); // it counts what floats up, and nothing did
}

void ScoreManager::HandleModuleEnded(const ModuleEvent::Ended& message) {
    if (!canScore) return; // it was left before it began
    // A run that was left scores 0, so this has to come before score and stars are read below; its
    // time is still added.
    if (message.wasQuit) {
        scores.ResetScores();
        ShowScore();
    }
    StopScoring();
    int score = CurrentScore(), stars = CurrentStars();
    const float percent = CurrentScorePercent() * 100;
    // With 796 of 1000 points percent is 79.6 and rounds to 80; if a star begins at 80, the step
    // below takes it back to 79.
    auto percentage = Truncated(std::nearbyint(percent));
    // Rounded up to the next star, it would show one in the menu that neither the summary nor the backend gives.
    if (ScoreUtility::StarsFromPercentage(percentage) > ScoreUtility::StarsFromPercentage(Truncated(percent)))
        percentage--;
    // Added after the score was shown for the last time, as ShowScore would count the seconds as
    // points.
    scores.AddTimeData(message.playTimeInSeconds);
    auto& scenario = message.Scenario();
    if (scenario->IsLocked()) return;
    // Read before UpdatePlayerData below stores this run's result, so the event can tell whether
    // the certificate is new.
    bool wasCertified = scenario->playerData.IsCertified();
    if (scenario->playerData.IsCertified(stars))
        EventBus::Publish(New<ModuleEvent::Certified>(scenario, !wasCertified));
    scenario->UpdatePlayerData(0, 0, score, percentage);
    PostPlaythrough();
}

void ScoreManager::PostPlaythrough() {
    // Null for a part, a locked scenario or a start that failed; nothing is sent then.
    if (auto& playthrough = Self()->currentPlaythrough) playthrough->Finish(Self()->scores.SubScores());
}

void PerfectDialogueStreakBonusCatcher::Describe(TypeBuilder<PerfectDialogueStreakBonusCatcher>& type) {
    type.Refers(&PerfectDialogueStreakBonusCatcher::view);
}

void PerfectDialogueStreakBonusCatcher::RegisterStreakBonus(std::vector<std::string> categories,
                                                            Ref<StreakBonusView> view) {
    auto self = Self();
    self->perfectDialogueScoreCategories = std::move(categories);
    self->view = std::move(view);
}

void PerfectDialogueStreakBonusCatcher::OnAwake() {
    using Self = PerfectDialogueStreakBonusCatcher;
    EventBus::Subscribe(Bind<&Self::HandleStart>(this));
    EventBus::Subscribe(Bind<&Self::HandleSelected>(this));
    EventBus::Subscribe(Bind<&Self::HandleEnd>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&Self::HandleReset>(this));
}

// Several dialogues can be open at once, so results gets an entry for each start and loses it at
// the matching end.
void PerfectDialogueStreakBonusCatcher::HandleStart(const DialogEvent::Start& message) {
    results.emplace_back(*message.GetDialogContext()->GetDialog(), perfectDialogueScoreCategories);
}

void PerfectDialogueStreakBonusCatcher::HandleSelected(const DialogEvent::NodeSelected& message) {
    for (auto& result : results) result.Count(message);
}

void PerfectDialogueStreakBonusCatcher::HandleEnd(const DialogEvent::End& message) {
    // Whoever hears of a result may begin the next dialogue.
    for (auto& result : std::exchange(results, {})) {
        // Results of other dialogues go back to the list; the ended one moves the row on if
        // perfect, rewinds it if not, and leaves it alone if HasPoints is false.
        if (!result.IsOf(message)) results.push_back(std::move(result));
        else if (view && result.HasPoints()) result.IsPerfect() ? view->Progress() : view->Rewind(true);
    }
}

void PerfectDialogueStreakBonusCatcher::HandleReset() {
    perfectDialogueScoreCategories.clear();
    // Without a view HandleEnd changes nothing, so dialogues light no row until the next
    // registration.
    view = {};
    results.clear();
}

}
