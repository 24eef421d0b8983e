#include <malloc.h>

#include "PlayTest.h"
#include "app/shell/menu/ScenarioView.h"
#include "engine/audio/AudioSource.h"
#include "support/Sounds.h"

namespace merivo {

namespace {

struct ManyRunsTest : PlayTest {
    struct Count {
        size_t objects, sources, memory;
    };
    static Count Now() {
        // The app keeps the sounds heard last, whichever they were. A long one takes their place, and leaves.
        BeepClip(600);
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
        LogsOnly(FlowLines);
    }
};

// The sanitizers look for leaks themselves, and play ten times as long.
#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#define LEAKS_ARE_FOUND
#endif
#endif
#ifdef LEAKS_ARE_FOUND
constexpr size_t UsualRuns = 1;
#else
constexpr size_t UsualRuns = 4;
#endif

/// RUNS=50 in the environment plays so many, and tells of each.
TEST_F(ManyRunsTest, LeaveNothingBehind) {
    const char* wanted = std::getenv("RUNS");
    const size_t runs = wanted ? std::atoi(wanted) : UsualRuns;
    SignIn();
    secondsBetweenTaps = 0.1;
    tidiesUp = greets = false;
    for (int i = 0; i < 2; i++) PlayOnce();
    const Count second = Now();
    std::vector<int64_t> growth;
    while (growth.size() < runs) {
        const auto before = static_cast<int64_t>(Now().memory);
        PlayOnce();
        if (HasFailure()) return;
        growth.push_back(static_cast<int64_t>(Now().memory) - before);
        if (wanted)
            printf("%zu: %zu %zu %zu %+lld\n", growth.size(), Now().objects, Now().sources, Now().memory,
                   static_cast<long long>(growth.back()));
    }
    EXPECT_EQ(Now().objects, second.objects) << growth.size();
    EXPECT_EQ(Now().sources, second.sources) << growth.size();
    // Some memory is taken once, and some given back every few runs. What each run leaves behind is in the middle: some
    // 10 kB, and never 20, also on a busy machine.
    std::ranges::nth_element(growth, growth.begin() + growth.size() / 2);
    EXPECT_LT(growth[growth.size() / 2], 30'000) << growth.size() << " runs";
}

}

}
