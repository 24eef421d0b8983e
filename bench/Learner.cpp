// What the minutes of a learner cost: the frames that take longest, and the processor while nothing is done. It plays
// as the tests do, and draws each frame; with WINDOW in the environment into a real one. `bench/figures.py` runs it
// beside the others.

#include <GLES3/gl3.h>

#include "PlayTest.h"
#include "app/shell/menu/ScenarioView.h"
#include "dialogue/views/DialogAlternativeSelectionView.h"
#include "engine/audio/Mixer.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Window.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "ui/components/LoadingScreen.h"

namespace merivo {

namespace {

/// In seconds.
struct Times {
    double clock, thread, process;

    static Times Now() {
        auto read = [](clockid_t which) {
            timespec time;
            clock_gettime(which, &time);
            return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
        };
        return {read(CLOCK_MONOTONIC), read(CLOCK_THREAD_CPUTIME_ID), read(CLOCK_PROCESS_CPUTIME_ID)};
    }
    Times operator-(const Times& other) const {
        return {clock - other.clock, thread - other.thread, process - other.process};
    }
};

std::vector<Times> frames;

struct Learner : PlayTest {
    Learner() {
        if (std::getenv("WINDOW")) {
            window.emplace("Merivo", 540, 960);
            for (int i = 0; i < 20; i++) window->TakeEvents();
        } else {
            // A window has all that before the first frame.
            GraphicsContext::Require();
            Renderer::Prepare();
            Renderer::SetPresent([this] {
                glFinish();
                pictures++;
            });
        }
        SetDensity(1.5f);
        secondsBetweenTaps = 0.3;
        tidiesUp = greets = false;
    }
    ~Learner() override {
        Renderer::SetPresent(nullptr);
        EndEngine();
        TakeLog();
        window.reset();
    }

    /// Those that took longest.
    static void TellFrames(const char* of, std::vector<Times> list) {
        auto tell = [&](const char* by, double Times::* part) {
            std::ranges::sort(list, std::greater(), part);
            printf("%s, longest of %zu frames by %s:", of, list.size(), by);
            for (size_t i = 0; i < std::min<size_t>(list.size(), 6); i++) printf(" %.0f", list[i].*part * 1000);
            printf(" ms\n");
        };
        tell("the clock", &Times::clock);
        tell("the main thread's processor", &Times::thread);
    }

    /// What the processor does in so many seconds of the app, as the window's loop calls it: half as often while
    /// nothing new is drawn.
    double Rest(double seconds) {
        auto before = Times::Now();
        bool isStill = false;
        for (double time = 0; time < seconds;) {
            const double frame = isStill ? 1 / 30.0 : 1 / 60.0;
            const int drawn = pictures;
            if (window) window->TakeEvents();
            Step(frame);
            const bool isNew = window ? !window->IsStill() : drawn != pictures;
            shown += isNew;
            isStill = !isNew || Renderer::IsCalm();
            time += frame;
        }
        return (Times::Now() - before).process / seconds;
    }

    std::optional<Window> window;
    int pictures = 0, shown = 0;
};

/// From the sign-in through a whole scenario, and back to the menu.
TEST_F(Learner, Opens) {
    std::vector<Times> ofTheShop, ofQuizzes;
    SignIn();
    Run(3);
    TellFrames("the menu comes", std::exchange(frames, {}));
    Begin("intro");
    Run(3);
    TellFrames("a scenario opens", std::exchange(frames, {}));

    habit = [&] {
        bool isQuiz = std::ranges::any_of(Scenes::FindAllActive<MinigamePanelBase>(),
                                          [](auto& panel) { return panel->AnyCurrentElement() != nullptr; });
        auto& list = isQuiz ? ofQuizzes : ofTheShop;
        list.insert(list.end(), frames.begin(), frames.end());
        frames.clear();
        return false;
    };
    EXPECT_TRUE(PlayUntil([] { return Frame() == "Summary"; }));
    TellFrames("walks and talks", ofTheShop);
    TellFrames("quiz pages", ofQuizzes);
    Run(5);
    Tap("SummaryPanel/Foot/Menu");
    EXPECT_TRUE(RunUntil([] { return ScenarioView::CanBeClicked() && !LoadingScreen::IsShown(); }));
    Run(2);
    TellFrames("the summary and the way back", frames);
}

TEST_F(Learner, Talks) {
    SignIn();
    Begin("intro");
    constexpr double seconds = 5;
    std::vector<double> shares;
    Ref<DialogNode> last;
    habit = [&] {
        for (auto& line : Scenes::FindAllActive<SelectableDialogNodeAlternative>()) {
            if (!line->IsInteractable() || !line->IsResponsive() || !line->Data() || line->Data() == last) continue;
            last = line->Data();
            Run(1);
            if (std::getenv("PICTURES")) Look();
            shown = 0;
            shares.push_back(Rest(seconds));
            printf("a talk waits: %.2f of a core, %.0f pictures a second\n", shares.back(), shown / seconds);
            break;
        }
        return false;
    };
    PlayUntil([&] { return shares.size() >= 8 || Frame() == "Summary"; });
    double sum = 0;
    for (double share : shares) sum += share;
    printf("talks that wait: %.2f of a core, at most %.2f\n", sum / shares.size(), *std::ranges::max_element(shares));
}

}

}

// The linker sends all calls of `Engine::Step` here: frames are timed wherever the learner's finger asks for them.
extern "C" void __real__ZN6merivo6Engine4StepEd(merivo::Engine*, double);
extern "C" void __wrap__ZN6merivo6Engine4StepEd(merivo::Engine* engine, double seconds) {
    auto before = merivo::Times::Now();
    __real__ZN6merivo6Engine4StepEd(engine, seconds);
    merivo::frames.push_back(merivo::Times::Now() - before);
}
