/*
 * Counts the minor page faults of this thread to see whether memory prepared by MemoryAhead::Keep
 * is ready when it is first written.
 */
#include "engine/core/MemoryAhead.h"

#include <gtest/gtest.h>
#include <malloc.h>
#include <sys/resource.h>

#include <thread>

namespace merivo {

static long Faults() {
    rusage usage;
    getrusage(RUSAGE_THREAD, &usage);
    return usage.ru_minflt;
}

TEST(MemoryAheadTest, AFrameThatSuddenlyNeedsMuchHasIt) {
    if (!mallopt(M_TOP_PAD, 128 << 10)) GTEST_SKIP() << "This allocator keeps nothing ready.";
    auto keep = [] {
        while (!MemoryAhead::Keep()) std::this_thread::yield();
    };
    keep();
    {
        std::vector<std::vector<char>> world(4, std::vector<char>(MemoryAhead::Size));
        keep();
    } // it has gone, and its memory with it
    keep();
    const long before = Faults();
    // Filling the vector touches its pages. Unprepared memory would cost about one fault for each
    // page; one in a hundred is allowed.
    std::vector<char> much(MemoryAhead::Size - 4096, 1);
    constexpr long pages = MemoryAhead::Size / 4096;
    EXPECT_LT(Faults() - before, pages / 100);
}

}
