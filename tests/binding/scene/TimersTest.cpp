/*
 * Checks the countdown, the promise timers and the control of the time scale by keys. All three
 * run on the engine's clock, so the tests move time themselves with Run and Step and look at the
 * results in between. The countdown and the time scale are reached through static functions,
 * though the countdown's changes are heard on its component.
 */
#include "binding/scene/ObservableTimer.h"
#include "binding/scene/PromiseTimers.h"
#include "binding/scene/TimeController.h"
#include "engine/time/Clock.h"
#include "support/Devices.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using TimersTest = EngineTest;

TEST_F(TimersTest, ACountdownAnnouncesItsTextOnceASecondAndRunsOnBelowZero) {
    auto timer = Object("Timer")->AddComponent<ObservableTimer>();
    std::vector<std::string> texts;
    timer->PropertyChanged().AddListener([&](const Ref<Shared>&, const PropertyChangedEventArgs& change) {
        if (change.PropertyName() == "TimeLeftString") texts.push_back(ObservableTimer::TimeLeftString());
    });
    ObservableTimer::ResetTimer(90);
    Run(0.5);
    EXPECT_EQ(ObservableTimer::TimeLeftSeconds(), 90) << "it does not run yet";
    ObservableTimer::StartTimer();
    // Eight quarter seconds take the time from 90 to 88. The text is announced just when it
    // changes, hence three texts and not eight.
    for (int i = 0; i < 8; i++) Step(0.25);
    EXPECT_THAT(texts, testing::ElementsAre("01 : 30", "01 : 29", "01 : 28"));
    ObservableTimer::PauseTimer();
    // While paused, even a whole second changes nothing.
    Step(1);
    EXPECT_EQ(ObservableTimer::TimeLeftSeconds(), 88);
    EXPECT_NEAR(ObservableTimer::TimerProgress(), 88 / 90.0, 1e-6);

    ObservableTimer::ResetTimer(1);
    TakeLog(true);
    // Two seconds past zero the end has still been logged a single time.
    Run(3);
    EXPECT_TRUE(ObservableTimer::IsOvertime());
    EXPECT_THAT(TakeLog(true), testing::ElementsAre("ObservableTimer ~ time ran out."));
}

TEST_F(TimersTest, TimesAreShownAsMinutesAndSeconds) {
    // Fractions are cut off, minutes wrap at 60, so a full hour shows zeros, and a negative time
    // shows without its sign. The huge value must still give a readable text.
    for (auto [seconds, text] :
         {std::pair(75.9f, "01 : 15"), {3600.0f, "00 : 00"}, {-5.0f, "00 : 05"}, {1e30f, "44 : 00"}}) {
        ObservableTimer::SetTotalTimeSeconds(seconds);
        EXPECT_EQ(ObservableTimer::TotalTimeString(), text);
    }
}

TEST_F(TimersTest, PromiseTimersAreUpdatedAcrossScenes) {
    auto timer = PromiseTimers::Create(), other = PromiseTimers::Create();
    // Create has registered the timer already, as the other one shows, which runs without Add. If
    // it were updated twice a step, 0.4 seconds would count as 0.8 and end the wait too early.
    PromiseTimers::Add(timer);
    auto wait = timer->WaitFor(0.5);
    int asked = 0;
    other->WaitUntil([&] {
        // The timer removes itself in the middle of its own update. The condition is still false
        // then, but it is not asked again in the second step.
        PromiseTimers::Remove(other);
        return ++asked > 5;
    });
    Scenes::Unload(Scenes::Active());
    Step(0.4);
    EXPECT_TRUE(wait.IsPending());
    Step(0.1);
    EXPECT_TRUE(wait.IsResolved());
    EXPECT_EQ(asked, 1);
}

TEST_F(TimersTest, TheTimeScaleFollowsTheKeysOnceTheSequenceWasTyped) {
    Object("Time")->AddComponent<TimeController>();
    ScriptedKeyboard keys;
    ScriptedPointer mouse;
    auto type = [&](std::string_view text) {
        for (char character : text) {
            keys.Tap(KeyFor(character));
            Run(0.05);
        }
    };
    auto scrollUp = [&] {
        mouse.Scroll(1);
        Step();
    };
    // The wrong letter breaks the sequence, and typing just the rest afterwards doesn't complete
    // it, so scrolling has no effect yet.
    type("vellox");
    type("mar.kipt");
    scrollUp();
    EXPECT_EQ(Clock::TimeScale(), 1);
    type("vellomar.kipt");
    scrollUp();
    scrollUp();
    // Each notch multiplies the scale by 1.05, and two of them give 1.05 * 1.05 = 1.1025.
    EXPECT_NEAR(Clock::TimeScale(), 1.1025, 1e-5);
    keys.Tap(Key::End);
    Run(0.05);
    // End has set the highest scale, and scrolling further can't pass 4.
    scrollUp();
    EXPECT_EQ(Clock::TimeScale(), 4);
    keys.Tap(Key::Home);
    Run(0.05);
    EXPECT_EQ(Clock::TimeScale(), 1);
}

}

}
