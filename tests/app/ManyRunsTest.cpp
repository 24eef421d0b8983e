#include <malloc.h>
#include <unistd.h>

#include <fstream>

#include "PlayTest.h"
#include "engine/audio/AudioSource.h"
#include "engine/math/Random.h"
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
    static size_t Resident() {
        size_t all = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> all >> resident;
        return resident * sysconf(_SC_PAGESIZE);
    }
    void PlayOnce() {
        Random::Seed(7); // other quizzes would bring sounds and pictures that the app then keeps
        Begin("intro");
        ASSERT_TRUE(PlayToSummary());
        Run(4);
        Tap("SummaryPanel/Foot/Menu");
        ASSERT_TRUE(RunUntil([] { return IsMenuReady(); }));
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

/// RUNS=100 in the environment plays so many, and tells after each of objects, sounds, and the heap and all memory in
/// use.
TEST_F(ManyRunsTest, LeaveNothingBehind) {
    const char* wanted = std::getenv("RUNS");
    const size_t runs = wanted ? std::atoi(wanted) : UsualRuns;
    SignIn();
    secondsBetweenTaps = 0.1;
    tidiesUp = greets = false;
    for (int i = 0; i < 2; i++) PlayOnce();
    std::vector<Count> counts;
    // What a run leaves behind stays, also when least is in use. Each thread also keeps some of what it has freed, up
    // to 20 kB more with each of the first runs, and 150 kB come and go with a request.
    auto growth = [&] {
        auto least = [](auto begin, auto end) {
            return static_cast<int64_t>(std::ranges::min_element(begin, end, {}, &Count::memory)->memory);
        };
        const auto middle = counts.begin() + static_cast<ptrdiff_t>(counts.size() / 2);
        return (least(middle, counts.end()) - least(counts.begin(), middle)) / (counts.end() - middle);
    };
    constexpr int64_t limit = 40'000;
    // On a busy machine some things come for the first time now. With a leak, memory goes on growing.
    for (int attempt = 0; attempt == 0 || (attempt < 3 && growth() >= limit); attempt++) {
        counts = {Now()};
        while (counts.size() <= runs) {
            PlayOnce();
            if (HasFailure()) return;
            counts.push_back(Now());
            auto& now = counts.back();
            if (wanted)
                printf("%zu: %zu %zu %zu %zu\n", counts.size() + 1, now.objects, now.sources, now.memory, Resident());
        }
        EXPECT_EQ(counts.back().objects, counts.front().objects) << runs;
        EXPECT_EQ(counts.back().sources, counts.front().sources) << runs;
    }
    EXPECT_LT(growth(), limit) << runs << " runs";
}

}

}
