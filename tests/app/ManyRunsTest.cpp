#include <malloc.h>

#include <chrono>

#include "PlayTest.h"
#include "app/shell/menu/ScenarioView.h"
#include "engine/audio/AudioSource.h"

namespace merivo {

namespace {

struct ManyRunsTest : PlayTest {
    struct Count {
        size_t objects, sources, memory;
    };
    static Count Now() {
        return {Scenes::FindAllActive<Component>(Inactive::Include).size(),
                Scenes::FindAllActive<AudioSource>(Inactive::Include).size(),
                mallinfo2().uordblks + mallinfo2().hblkhd};
    }
    void PlayOnce() {
        Begin("intro");
        ASSERT_TRUE(PlayToSummary());
        Run(4);
        Tap("SummaryPanel/Foot/Menu");
        ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && ScenarioView::CanBeClicked(); }));
        Run(4);
        server.ForgetRequests();
        TakeLog();
    }
};

/// As many as fit into a minute; RUNS=50 in the environment plays so many.
TEST_F(ManyRunsTest, LeaveNothingBehind) {
    const char* wanted = std::getenv("RUNS");
    const int most = wanted ? std::atoi(wanted) : 50;
    const auto start = std::chrono::steady_clock::now();
    SignIn();
    secondsBetweenTaps = 0.1;
    tidiesUp = greets = false;
    for (int i = 0; i < 3; i++) PlayOnce();
    const Count third = Now();
    int runs = 3;
    while (runs < most && (wanted || std::chrono::steady_clock::now() - start < std::chrono::seconds(50))) {
        PlayOnce();
        runs++;
        if (wanted) printf("%d: %zu %zu %zu\n", runs, Now().objects, Now().sources, Now().memory);
        if (HasFailure()) return;
    }
    const Count last = Now();
    EXPECT_EQ(last.objects, third.objects) << runs;
    EXPECT_EQ(last.sources, third.sources) << runs;
    // A request that is just under way holds a buffer as large as that.
    EXPECT_TRUE(RunUntil([&] { return Now().memory < third.memory + 100'000; }))
        << runs << " runs: " << third.memory << " to " << Now().memory;
}

}

}
