/*
 * Lets a seeded random learner tap, drag, type and disturb the running app, then checks that a
 * scenario can still be brought to its summary. The test alternates rounds of PressAnything with
 * ComeToTheSummary; both go through PlayUntil and habit, and isSensible decides whether habit
 * means FindTheWay or chance. Watch follows the frames, checks logs and pictures and answers true
 * once the app is quitting, upon which the loops call StartOver. Now() counts on over these
 * starts, so time limits and looks need no reset.
 */
#include <ctime>
#include <deque>

#include "app/PlayTest.h"
#include "binding/scene/Storyboard.h"
#include "engine/device/AppLinks.h"
#include "engine/device/Closing.h"
#include "engine/device/Device.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/http/HttpRequest.h"
#include "engine/math/Random.h"
#include "engine/ui/Selectable.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

/// How those begin that come with what this learner does.
const std::initializer_list<std::string_view> Explained = {
    "Retrieving output from a 'Flow", "ExecutionMacroFluxNode.SelectExit", "MacroTemplateFluxNode.SelectExit",
    "PlayDialogue ", "Failed to start dialog ", "WalkCharacterNode ", "TeleportCharacterNode ", "Variable '",
    "ApplicationEventHelper.",
    "Unable to download audio with resource ID:", "Saving PlayerPrefs failed with error: ", "ApiRequestException<",
    // Of a scenario that was never fetched, without a network
    "MissingResourceException: ", "Somebody of the scenario ", "VersionHandler ~ AssetBundle '",
    "Dialog audio didn't actually play", "Universal actor: Configuring ", "DialogTagHandler: ",
    // Who leaves a run for the next at once, or opens the map while the view is on its way
    "The previous playthrough was not closed/finished", "Switching to virtual-camera failed: ",
    // A hotel's network answers the report of a run, and in place of a picture
    "JsonException: Invalid JSON in line 1, at byte 1 of 23.", "http://127.0.0.1:"};

/// Somebody who presses anything, anywhere, and comes to their senses now and then: from wherever that has led, a
/// scenario must still lead to its summary. In the environment, SEED=7 is another such learner, and MINUTES=60 of the
/// app's time take some minutes; each action is told then, and frames in which the app itself works for long.
struct RandomLearnerTest : PlayTest {
    RandomLearnerTest() {
        if (const char* wanted = std::getenv("SEED")) seed = std::atoi(wanted);
        if (const char* wanted = std::getenv("MINUTES")) minutes = std::atof(wanted);
        tells = std::getenv("MINUTES");
        chance.seed(seed);
        habit = [this] { return isSensible ? FindTheWay() : (PressAnything(), true); };
        Prepare();
    }
    // Called by the constructor and again by StartOver, so that each start of the app has the same
    // kind of clock, link opener and engine seed, with a newly drawn screen size.
    void Prepare() {
        Clock::SetRealTime([this] { return 1000 + Now(); });
        Device::SetUrlOpener([](auto&) {});
        Random::Seed(seed);
        HoldOtherwise();
    }
    void StartOver() {
        Did("starts the app");
        // Has to come before StartAgain: Now() adds the engine's own clock to earlier, and the
        // seconds of the ended run are to stay in the sum.
        earlier = Now();
        StartAgain();
        Prepare();
    }
    /// In seconds, over all starts.
    double Now() const { return earlier + Clock::UnscaledTime(); }

    // True once in count calls on average; count must not be zero, as it divides.
    bool OneIn(int count) { return chance() % count == 0; }
    // From 0 to 0.999 in steps of a thousandth and never 1, so AnyPlace stays short of the far
    // edges of the screen.
    float Share() { return static_cast<float>(chance() % 1000) / 1000; }
    // The list must not be empty, since its size divides, and must outlive the result, which
    // refers into it.
    template <class List>
    auto& OneOf(const List& list) {
        return list[chance() % std::size(list)];
    }
    Vector2 AnyPlace() { return Screen::Size() * Vector2{Share(), Share()}; }
    void Did(std::string what) {
        if (tells) printf("%.1f %s\n", Now(), what.c_str());
        done.push_back(std::move(what));
        if (done.size() > 40) done.pop_front();
    }

    // All that one can do to a device

    void PressAnything() {
        // What stands here more than once is chosen more often: of twelve entries three are
        // PlayForAWhile, a quarter of the choices, and one is DragAnywhere.
        static constexpr void (RandomLearnerTest::* Ways[])() = {
            &RandomLearnerTest::TapAnywhere,    &RandomLearnerTest::TapAnywhere,    &RandomLearnerTest::TapSomeControl,
            &RandomLearnerTest::TapSomeControl, &RandomLearnerTest::TapSomeControl, &RandomLearnerTest::DragAnywhere,
            &RandomLearnerTest::UseTwoFingers,  &RandomLearnerTest::PressSomeKey,   &RandomLearnerTest::PressSomeKey,
            &RandomLearnerTest::PlayForAWhile,  &RandomLearnerTest::PlayForAWhile,  &RandomLearnerTest::PlayForAWhile};
        // The second OneIn is asked only when the first fails: 0.05 s has a chance of 1/3, 2 s of
        // 2/3 * 1/3 = 2/9, and 0.4 s the remaining 4/9.
        secondsBetweenTaps = OneIn(3) ? 0.05 : OneIn(3) ? 2 : 0.4;
        // Drawing takes most of the time, and finds no more in each frame than in some.
        Renderer::SetPresent(OneIn(8) ? std::function<void()>([] {}) : nullptr);
        if (OneIn(60)) DoSomethingRare();
        else (this->*OneOf(Ways))();
    }
    void TapAnywhere() {
        Did("taps somewhere");
        finger.Press(AnyPlace());
        Pass(OneIn(5) ? 0.8 : 0.05);
        finger.Release();
        Pass(0);
    }
    static std::vector<Ref<Selectable>> ControlsWithinReach() {
        auto controls = Scenes::FindAllActive<Selectable>();
        std::erase_if(controls, [](auto& control) { return !control->IsWithinReach(); });
        return controls;
    }
    void TapSomeControl() {
        auto controls = ControlsWithinReach();
        if (controls.empty()) return TapAnywhere();
        Ref<Selectable> control = OneOf(controls);
        Did("taps " + control->Host().Path());
        // The reference is asked before each tap, because an earlier tap may have removed the
        // control.
        for (int times = OneIn(6) ? 3 : 1; times > 0 && control; times--) Tap(Ref<Component>(control));
    }
    void DragAnywhere() {
        Did("drags");
        // The way leads to a second place on the screen, so the whole drag stays on it; with 4
        // steps the finger is at 1/4, 2/4, 3/4 and then the end.
        const Vector2 from = AnyPlace(), way = AnyPlace() - from;
        const int steps = 2 + static_cast<int>(chance() % 20);
        finger.Press(from);
        for (int i = 1; i <= steps; i++) {
            finger.MoveTo(from + way * (static_cast<float>(i) / static_cast<float>(steps)));
            Pass(0);
        }
        OneIn(8) ? finger.Cancel() : finger.Release();
        Pass(0);
    }
    void UseTwoFingers() {
        Did("uses two fingers");
        auto second = ScriptedPointer::Finger(1);
        finger.Press(AnyPlace());
        second.Press(AnyPlace());
        for (int i = 0; i < 8; i++) {
            Pass(0);
            finger.MoveBy(Share() * 30 - 15, Share() * 30 - 15);
            second.MoveBy(Share() * 30 - 15, Share() * 30 - 15);
        }
        finger.Release();
        if (OneIn(2)) Pass(0);
        second.Release();
        Pass(0);
    }
    void PressSomeKey() {
        static constexpr Key Keys[] = {Key::Return, Key::Return,    Key::Escape, Key::Tab,   Key::Tab,      Key::Up,
                                       Key::Down,   Key::Left,      Key::Right,  Key::Space, Key::PageDown, Key::W,
                                       Key::Delete, Key::Backspace, Key::Digit1, Key::F1,    Key::Home,     Key::End};
        static constexpr const char* Texts[] = {"a", "kari", "Blåbær", "مرحبا", "😀", "+47 400 00 001", "\"<&{0}>"};
        if (OneIn(6)) {
            Did("types");
            keys.Type(OneOf(Texts));
        } else {
            const Key key = OneOf(Keys);
            Did("presses key " + std::to_string(static_cast<int>(key)));
            keys.Press(key);
            Pass(OneIn(5) ? 1.5 : 0);
            keys.Release(key);
        }
        Pass(0);
    }
    // Reached from habit, so this PlayUntil runs inside another one. isSensible makes the inner
    // one ask FindTheWay; left false, it would press anything again and could nest ever deeper.
    void PlayForAWhile() {
        Did("plays for a while");
        isSensible = true;
        PlayUntil([&, end = Clock::Time() + 3] { return Watch() || Clock::Time() >= end; }, 1);
        isSensible = false;
    }
    void DoSomethingRare() {
        static const std::string Links[] = {"acme-demo://open?scenario=intro", "acme-demo://open?talk=14",
                                            "acme-demo://open?quiz=hs-hazards", "acme-demo://open"};
        static const DemoServer::Failure Failures[] = {{.times = 4, .status = 500},
                                                       {.times = 4, .cutAfter = 0},
                                                       {.times = 4, .cutAfter = 500},
                                                       {.times = 4, .status = 200, .body = "<html>A hotel's network"},
                                                       {.times = 20, .delay = 0.3}};
        // Two of the ten cases bring the network back and one takes it away, so an outage ends
        // sooner, on average, than a new one begins.
        switch (chance() % 10) {
            case 0:
                Did("turns the device");
                return HoldOtherwise();
            case 1:
                Did("puts it aside");
                Engine::SetFocused(false);
                Engine::SetPaused(true);
                Input::Take({InputEvent::Interrupted});
                Pass(Share() * 20);
                Engine::SetPaused(false);
                return Engine::SetFocused(true);
            case 2:
                if (isOffline) return;
                Did("loses the network");
                isOffline = true;
                return server.Stop();
            case 3:
            case 4:
                return FindNetwork();
            case 5:
                Did("follows a link");
                AppLinks::Activated().Invoke(OneOf(Links));
                return;
            case 6:
                Did("closes the window");
                // The app may refuse to close and is then played on; otherwise Watch answers true
                // and the loops start the app over.
                if (Closing::Request()) Engine::Quit();
                return;
            case 7:
                Did("has a slow device");
                return Pass(2.5, 0.25);
            case 8:
                if (isOffline) return;
                Did("meets an unwell server");
                DemoServer::isMissed = true;
                return server.Fail(OneOf(Failures));
            case 9:
                Did("sets the clock");
                // The jump is drawn once, when the function is made, so the clock leaps and then
                // runs on evenly. It lies between -50,000 and 49,999 hours, nearly six years
                // either way; the cast comes first because unsigned numbers would wrap around
                // below zero.
                Clock::SetNow([jump = std::chrono::hours(static_cast<int>(chance() % 100'000) - 50'000)] {
                    return std::chrono::system_clock::now() + jump;
                });
        }
    }
    void FindNetwork() {
        if (!isOffline) return;
        Did("finds the network");
        isOffline = false;
        server.Start();
    }
    void HoldOtherwise() {
        static constexpr std::pair<int, int> Sizes[] = {{360, 640}, {640, 360}, {540, 960}, {768, 1024}, {1280, 800}};
        auto [width, height] = OneOf(Sizes);
        const int density = OneIn(3) ? 2 : 1;
        // A density of 2 doubles the pixels with it: 360 by 640 becomes 720 by 1280, a finer
        // screen of the same shape.
        Screen::Resize(width * density, height * density, static_cast<float>(density));
    }

    // What nobody should see

    void Pass(double seconds, double frame = 1 / 30.0) {
        // Steps at least once, so Pass(0) is one frame, enough for the app to notice a press or a
        // release before the next action.
        do {
            Step(frame);
            Watch();
        } while ((seconds -= frame) > 0);
    }
    /// After each frame. True when the app has ended.
    bool Watch() {
        // A finger that drags something takes several frames at once.
        const double used = (ProcessorTime() - frameStart) / std::max(1, Clock::FrameCount() - lastFrame);
        if (tells && used > 0.1) printf("%.1f took %.0f ms of the processor\n", Now(), used * 1000);
        // Asked before the checks below, so that only the first failure tells what was done;
        // HasFailure stays true for the rest of the test.
        const bool wasFine = !HasFailure();
        LogsOnly(Explained);
        if (Now() >= nextLook) LookAround();
        if (wasFine && HasFailure()) TellWhatWasDone();
        if (HttpClient::IsBusy() && Clock::FrameCount() % 4 == 0) DemoServer::LetAllCatchUp(); // as fast as a network
        // Read last, so that the pictures and checks above do not count as the app's work.
        frameStart = ProcessorTime();
        lastFrame = Clock::FrameCount();
        return Engine::IsQuitting();
    }
    static double ProcessorTime() {
        timespec time;
        // This is the time the thread has worked, not the time that has passed, so waiting or a
        // busy machine does not make a frame look slow.
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }
    void LookAround() {
        nextLook = Now() + 10;
        auto seen = Renderer::TakePicture();
        auto pixels = seen->Pixels();
        const size_t picture = std::hash<std::string_view>()(
            {reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof pixels[0]});
        if (std::exchange(lastPicture, picture) != picture) lastChange = Now();
        EXPECT_LT(Now() - lastChange, 120) << "nothing changes, whatever is pressed";
        if (!ShowsLittle(pixels)) lastSight = Now();
        // Looks are some 10 s apart, so two bare ones in a row, after 10 and 20 s, still pass, and
        // the third, after 30 s, fails.
        EXPECT_LT(Now() - lastSight, 25) << "there is nothing to see";
    }
    /// As from within a wall.
    static bool ShowsLittle(std::span<const Color32> pixels) {
        // Colours are told apart by the upper four bits of each channel, so that similar shades
        // count as one: 200, 100, 50 becomes 12 * 256 + 6 * 16 + 3 = 3171.
        std::map<int, size_t> counts;
        for (size_t i = 0; i < pixels.size(); i += 97)
            counts[(pixels[i].r >> 4) * 256 + (pixels[i].g >> 4) * 16 + (pixels[i].b >> 4)]++;
        size_t most = 0;
        for (auto& [color, count] : counts) most = std::max(most, count);
        // Each sample stands for 97 pixels. At 360 by 640 there are 2376 samples, and 2257 of one
        // colour are enough to exceed 95% of the picture.
        return most * 97 > pixels.size() * 0.95;
    }
    void TellWhatWasDone() {
        Look();
        printf("SEED=%d at %.1f, after:\n", seed, Now());
        for (auto& what : done) printf("    %s\n", what.c_str());
    }

    // The way back

    /// One of the three screens, or "" before the menu.
    static std::string Place() {
        auto board = Scenes::FindActive<Storyboard>();
        auto frame = board ? board->CurrentFrame() : nullptr;
        return frame ? frame->Name() : "";
    }
    // Answers true when it has pressed something itself, and false to leave this step to the play
    // of PlayTest.
    bool FindTheWay() {
        if (Place() == "Scenario" || OneIn(3)) return false; // the rest can be played, popups can be answered
        static constexpr std::string_view Ways[] = {
            "Accept",         "kari",      "Password/Submit", "Choice/UserCredentials",
            "Items/Language", "Foot/Next", "ScenarioCard"};
        auto controls = ControlsWithinReach();
        std::erase_if(controls, [](auto& control) {
            return std::ranges::none_of(Ways, [&](auto way) { return control->Host().Path().ends_with(way); });
        });
        // With a known control, one time in eight is still left to chance, which may lead out of a
        // dead end; without one it always is. Chance then taps any control or presses Escape, half
        // and half.
        if (!controls.empty() && !OneIn(8)) {
            Ref<Component> way = OneOf(controls);
            Did("goes on by " + way->Host().Path());
            Tap(way);
        } else if (OneIn(2)) {
            TapSomeControl();
        } else {
            Did("goes back");
            keys.Tap(Key::Escape);
        }
        return true;
    }
    // First undoes what a random round may have left behind: a stopped server, an odd pace of taps
    // and another way to present. The screen size and the clock stay as they are.
    void ComeToTheSummary() {
        Did("comes to their senses");
        FindNetwork();
        isSensible = true;
        secondsBetweenTaps = 0.5;
        Renderer::SetPresent(nullptr);
        bool hasArrived = false;
        // Fifteen minutes in all, however often the app ends meanwhile: PlayUntil returns when
        // Watch finds it quitting, and the next turn starts it over and goes on.
        for (double end = Now() + 15 * 60; !hasArrived && Now() < end;) {
            if (Engine::IsQuitting()) StartOver();
            PlayUntil([&] { return Watch() || (hasArrived = Place() == "Summary") || Now() >= end; }, 60);
        }
        EXPECT_TRUE(hasArrived) << "there is no way on";
        if (!hasArrived) TellWhatWasDone();
        isSensible = false;
    }

    // Separate from the engine's Random, so draws made there do not shift the learner's choices.
    // One draw more or less in this struct changes the choices after it under the same SEED.
    std::mt19937 chance;
    int seed = 1;
    double minutes = 1, earlier = 0;
    bool tells = false, isSensible = false, isOffline = false;
    std::deque<std::string> done;
    double frameStart = ProcessorTime(), nextLook = 0, lastChange = 0, lastSight = 0;
    size_t lastPicture = 0;
    int lastFrame = 0;
    ScriptedWeb web;
};

TEST_F(RandomLearnerTest, FindsAWayOnFromWhateverWasPressed) {
    Scenes::Load(0);
    while (Now() < minutes * 60) {
        // A round takes from 20 to just under 220 s, but no longer than the whole test is meant
        // to: with the default of one minute, 20 to 60 s.
        for (double end = Now() + std::min(minutes * 60, 20.0 + Share() * 200); Now() < end;) {
            if (Engine::IsQuitting()) StartOver();
            PlayUntil([&] { return Watch() || Now() >= end; });
        }
        ComeToTheSummary();
    }
    // Watch does not run any more, so what the app logs while it ends is checked separately
    // afterwards.
    EndEngine();
    LogsOnly(Explained);
}

}

}
