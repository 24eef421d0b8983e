/*
 * Checks client rules that depend on time: the weekly closing hours, the budget of play time and
 * the time-out for a player who does nothing. Dates are parsed from text, the time-out runs on a
 * replaced clock, and limits arrive as downloaded settings.
 */
#include "ShellTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/client/Blockout.h"
#include "app/shell/client/PlayTime.h"
#include "foundation/events/EventBus.h"
#include "services/config/Settings.h"

namespace merivo {

namespace {

struct ClientRulesTest : ShellTest {};

TEST_F(ClientRulesTest, TheShopIsClosedInTheWeekThatBeganOnMonday) {
    struct {
        const char* time;
        bool isBlocked;
    } const cases[] = {
        {"Mon, 05 Jan 2026 01:30:00 GMT", true},  {"Mon, 05 Jan 2026 01:00:00 GMT", false},
        {"Mon, 05 Jan 2026 03:00:00 GMT", false}, {"Mon, 05 Jan 2026 02:59:59 GMT", true},
        {"Sun, 11 Jan 2026 01:30:00 GMT", false}, {"Tue, 06 Jan 2026 01:30:00 GMT", false},
    };
    for (auto& [text, isBlocked] : cases) {
        auto time = Blockout::ParseDate(text);
        ASSERT_TRUE(time) << text;
        // The window begins at hour 1 and lasts 2 hours, with both ends outside: 02:59:59 is
        // blocked, 01:00:00 and 03:00:00 are not.
        EXPECT_EQ(Blockout::WindowOf(*time, 1, 2).Contains(*time), isBlocked) << text;
    }
    // Sunday is the last day of its week, so the window lies six days back and not on the next
    // morning.
    auto sunday = *Blockout::ParseDate("Sun, 11 Jan 2026 23:00:00 GMT");
    EXPECT_EQ(Blockout::WindowOf(sunday, 1, 2).start, *Blockout::ParseDate("Mon, 05 Jan 2026 01:00:00 GMT"));
    for (auto* wrong : {"", "2026-01-05T01:30:00Z", "Mon, 05 Jan 2026 01:30:00 GMT and more", "Tue, 05 Foo 2026"})
        EXPECT_FALSE(Blockout::ParseDate(wrong)) << wrong;
}

TEST_F(ClientRulesTest, TimeIsShownInHoursMinutesAndSeconds) {
    // 400 is 6 * 60 + 40, and 5400 is 3600 + 30 * 60.
    EXPECT_EQ(PlayTimeTracker::ToText(400), "00h 06m 40s");
    EXPECT_EQ(PlayTimeTracker::ToText(5400), "01h 30m 00s");
    EXPECT_TRUE(PlayTimeTracker::HasTimeLeft()) << "nobody counts here";
}

TEST_F(ClientRulesTest, AnEnormousBudgetLocksNobodyOut) {
    // The largest int leaves no room for int arithmetic: an overflow would turn the budget
    // negative and make it seem used up.
    Settings::OnSettingsDownloaded(SettingsDocument({{"TotalPlayTime", std::numeric_limits<int>::max()}}));
    Object("Budget")->AddComponent<PlayTimeTracker>();
    Step();
    EXPECT_TRUE(PlayTimeTracker::Initialized());
    EXPECT_TRUE(PlayTimeTracker::HasTimeLeft());
}

TEST_F(ClientRulesTest, WhoLeavesTheAppDuringARunIsNotWaitedFor) {
    Settings::OnSettingsDownloaded(SettingsDocument({{"TimeOutInSeconds", 60}}));
    double time = 1000;
    Clock::SetRealTime([&] { return time; });
    std::string popups;
    EventBus::Subscribe([&](const Popup& popup) { popups += *popup.title + " "; });
    auto timeout = Object("Timeout")->AddComponent<ScenarioTimeout>();
    Step();
    EventBus::Publish(New<ModuleEvent::Started>(New<Scenario>()));
    // Twice 50 is more than the limit of 60, but the key in between starts the count again.
    Run(50);
    keys.Tap(Key::A);
    Run(50);
    EXPECT_EQ(popups, "") << "somebody is there";
    timeout->TellFocused(false);
    timeout->TellPaused(true);
    time += 5;
    Run(5); // somebody else has the keys, but the window is still seen
    timeout->TellPaused(false);
    timeout->TellFocused(true);
    // 50 idle, 5 away and 1 here make 56; counted twice, the interruption would make 61 and bring
    // the popup.
    Run(1);
    EXPECT_EQ(popups, "") << "one interruption counts once";
    timeout->TellPaused(true);
    // Another 5 away brings the 56 to 61, past the limit.
    time += 5;
    timeout->TellPaused(false);
    Run(0.1);
    EXPECT_EQ(popups, "timeout_header ");
    LogsOnly({"Texts.TryGet("});
}

}

}
