/*
 * Limits how long learners play, in two independent ways. PlayTimeTracker subtracts the seconds
 * spent in the schedule from a configured total, adds the length of each run when it ends, and
 * locks the cards once nothing is left. ScenarioTimeout counts the seconds without input during a
 * run and leaves for the main menu when they reach the limit. The tracker's numbers lie in a
 * per-run state, so that its static queries need no instance.
 */
#include "app/shell/client/PlayTime.h"

#include <limits>

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/menu/ScenarioView.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/CompositeFormat.h"
#include "services/backend/DataStore.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"
#include "services/config/Settings.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"

namespace merivo {

namespace {

struct PlayTimeState {
    Ref<PlayTimeTracker> tracker;
    bool isInitialized = false;
    int left = 0, total = 0;
};
PerRun<PlayTimeState> playTimeState;

// Without a login nothing counts as spent and SetSpent drops its value, so the whole total is
// left.
int Spent() {
    return User::IsLoggedIn() ? User::Variables()->Schedule()->GetInt(PlayTimeTracker::PrefTimeSpentKey) : 0;
}
void SetSpent(int seconds) {
    if (User::IsLoggedIn()) User::Variables()->Schedule()->CountTo(PlayTimeTracker::PrefTimeSpentKey, seconds);
}

}

void PlayTimeTracker::Describe(TypeBuilder<PlayTimeTracker>& type) {
    type.Property("TimeLeftString", &PlayTimeTracker::timeLeftString);
}

bool PlayTimeTracker::Initialized() { return playTimeState->isInitialized; }
std::string PlayTimeTracker::GetTimeLeftString() { return ToText(playTimeState->left); }
// Time only runs out where a tracker exists and a limit was read. Without a limit the total stays
// 0 and so does what is left, but isInitialized stays false and the answer is still true.
bool PlayTimeTracker::HasTimeLeft() {
    return !playTimeState->tracker || !playTimeState->isInitialized || playTimeState->left > 0;
}

std::string PlayTimeTracker::ToText(int seconds) {
    auto two = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    // 90061 seconds are 25 hours, 1 minute and 1 second; the remainder by 24 turns them into "01h
    // 01m 01s".
    return two(seconds / 3600 % 24) + "h " + two(seconds / 60 % 60) + "m " + two(seconds % 60) + "s";
}

void PlayTimeTracker::Created() {
    playTimeState->tracker = this;
    EventBus::Subscribe(Bind<&PlayTimeTracker::HandleEnded>(this));
}

void PlayTimeTracker::Started() {
    if (DataStore::IsForTesters()) MainMenu::AddLogoButtonAction(Bind<&PlayTimeTracker::ClearTimePref>(this));
    auto total = Settings::TryGetValue<float>(TotalPlayTimeKey);
    if (!total) return; // this client sets no limit
    playTimeState->total = Truncated(*total);
    UpdateTracker();
    // Set only after the numbers are computed, because DisclaimerPopper waits for this flag and
    // then reads the time left.
    playTimeState->isInitialized = true;
    OpenCards();
}

void PlayTimeTracker::UpdateTracker() {
    // A run may last longer than what was left: with a total of 3600 and 4000 spent this gives 0,
    // not -400.
    playTimeState->left = std::max(0, playTimeState->total - Spent());
    timeLeftString.Set(this, GetTimeLeftString());
    if (Allow(DebugFilter(), DebugLevel::Verbose))
        Console::Log("Tracker updated: " + std::to_string(playTimeState->left) + "/" +
                         std::to_string(playTimeState->total) + " " + GetTimeLeftString(),
                     this);
}

void PlayTimeTracker::OpenCards() {
    LoadingScreen::WhenGone(Bind(this, [] {
        // A run that goes on has closed them.
        if (!ModuleManager::CurrentModule()) ScenarioView::SetCanBeClicked(HasTimeLeft());
    }));
}

void PlayTimeTracker::HandleEnded(const ModuleEvent::Ended& message) {
    UpdateTracker(); // the log has what was left before the run, too
    // With a total of 3600 and 3000 spent, a run of 900 seconds stores 3900. The update that
    // follows finds 0 left, so the cards are locked and the disclaimer appears once the loading
    // screen is gone.
    SetSpent(Spent() + message.playTimeInSeconds);
    UpdateTracker();
    LoadingScreen::WhenGone(Bind(this, [] {
        ScenarioView::SetCanBeClicked(HasTimeLeft());
        if (!HasTimeLeft()) DisclaimerPopper::Pop();
    }));
}

void PlayTimeTracker::ClearTimePref() {
    SetSpent(0);
    UpdateTracker();
    ScenarioView::SetCanBeClicked(true);
    Popup::ShowMessage("Clear Play Time", "Play Time has been cleared.", "OK").MarkHandled();
}

void DisclaimerPopper::Describe(TypeBuilder<DisclaimerPopper>& type) { type.Method("Test", &DisclaimerPopper::Test); }

void DisclaimerPopper::Pop() {
    // Where no limit is set the condition never becomes true, and no disclaimer appears.
    Execute::OnCondition(&PlayTimeTracker::Initialized, [] {
        Popup::ShowMessage(Texts::Get("disclaimer_header"),
                           Texts::GetFilled("disclaimer_body", {PlayTimeTracker::GetTimeLeftString()}),
                           Texts::Get("disclaimer_button"))
            .MarkHandled();
    });
}

bool ScenarioTimeout::IsInteracting() { return Input::AnyHeld() || !Input::Touches().empty(); }

void ScenarioTimeout::Created() {
    EventBus::Subscribe<ModuleEvent::Started>(Bind<&ScenarioTimeout::HandleStarted>(this));
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&ScenarioTimeout::HandleEnded>(this));
}

void ScenarioTimeout::Started() {
    timeoutSeconds = Truncated(Settings::GetValueOr("TimeOutInSeconds", std::numeric_limits<float>::max()));
}

void ScenarioTimeout::HandleStarted() {
    isActive = true;
    inactiveSeconds = inactiveBefore = 0;
    // If the run starts while the app is away, only the absence from here on counts as inactive.
    awaySince = Clock::RealTime();
}

void ScenarioTimeout::Update() {
    if (!isActive) return;
    if (IsInteracting()) {
        inactiveSeconds = 0;
        return;
    }
    inactiveSeconds += Clock::DeltaTime();
    if (inactiveSeconds < timeoutSeconds) return;
    // Cleared before leaving, so that the next frame doesn't end the run and show the popup a
    // second time.
    isActive = false;
    ModuleManager::ExitToMainMenu(true, timeoutSeconds);
    Popup::ShowMessage(Texts::Get("timeout_header"), Texts::Get("timeout_body"), Texts::Get("timeout_button"))
        .MarkHandled();
}

static std::string Seconds(double value) { return Value(static_cast<float>(value)).ToText(); }

void ScenarioTimeout::SetAway(bool isNowAway) {
    // A phone tells of one interruption in two ways.
    if (std::exchange(isAway, isNowAway) == isNowAway) return;
    const double now = Clock::RealTime();
    if (isNowAway) {
        awaySince = now;
        // Kept because Update may go on adding to inactiveSeconds while the app is away.
        inactiveBefore = inactiveSeconds;
        if (isActive)
            Console::Log(CompositeFormat("PAUSING! Time now {0}, Inactive at {1}",
                                         {Seconds(Clock::Time()), Seconds(inactiveSeconds)}),
                         this);
        return;
    }
    // Replaces whatever Update has added meanwhile. Someone inactive for 20 seconds who leaves at
    // 100 and returns at 160 has 20 + 160 - 100 = 80 seconds. The next Update compares that with
    // the limit.
    inactiveSeconds = inactiveBefore + now - awaySince;
    if (isActive)
        Console::Log(CompositeFormat("UNPAUSE! Time now {0}, Inactive for {1}, Inactive total {2}",
                                     {Seconds(now), Seconds(now - awaySince), Seconds(inactiveSeconds)}),
                     this);
}

}
