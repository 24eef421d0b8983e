/*
 * Puts the shared workers under many short rounds, and checks that Run() returns after each index
 * was done once, also when jobs fail or call Run() themselves.
 */
#include "engine/core/Workers.h"

#include <gtest/gtest.h>

#include <random>
#include <stdexcept>

namespace merivo {

TEST(WorkersTest, EachJobIsDoneOnceHoweverRoundsFollowEachOther) {
    std::mt19937 chance(1);
    for (int round = 0; round < 20'000; round++) {
        // Mostly 0 to 11 jobs, so empty rounds occur too. A skipped job leaves 0, a repeated one
        // 2.
        std::vector<int> done(chance() % (round % 50 == 0 ? 2000 : 12));
        const auto length = chance() % 200;
        Workers::Get().Run(done.size(), [&](size_t i) {
            for (volatile unsigned step = 0; step < length;) step = step + 1;
            done[i]++;
        });
        ASSERT_EQ(std::ranges::count(done, 1), std::ssize(done)) << "round " << round;
        if (round % 16 == 0) std::this_thread::yield(); // some fall asleep meanwhile
    }
}

TEST(WorkersTest, AJobMayFailOrShareWorkItself) {
    for (int round = 0; round < 200; round++) {
        std::atomic<int> done = 0;
        auto work = [&](size_t i) {
            Workers::Get().Run(3, [&](size_t) { done++; });
            // Jobs 7, 17, 27 and 37 throw after their inner round, so all 40 * 3 = 120 are
            // counted.
            if (i % 10 == 7) throw std::runtime_error("one of them");
        };
        ASSERT_THROW(Workers::Get().Run(40, work), std::runtime_error);
        ASSERT_EQ(done, 120);
    }
}

}
