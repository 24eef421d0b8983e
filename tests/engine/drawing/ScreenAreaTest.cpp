/*
 * Adds random rectangles to a ScreenArea and checks after each one that its parts cover the new
 * rectangle and don't overlap each other. The fixed seed and the plain remainder give the same
 * rectangles in each run.
 */
#include <random>

#include <gtest/gtest.h>

#include "engine/drawing/ScreenArea.h"

namespace merivo {

/// Many places all over the screen used to be split and joined by turns until the stack was full.
TEST(ScreenAreaTest, CoversWhateverIsAddedWithoutOverlaps) {
    std::mt19937 random(1);
    auto below = [&](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
    for (int round = 0; round < 100; round++) {
        ScreenArea area;
        const int largest = 20 + below(400);
        for (int i = 0; i < 100; i++) {
            const IntRect added{below(1900), below(1000), 1 + below(largest), 1 + below(largest)};
            area.Add(added);
            int64_t covered = 0;
            for (auto& part : area.Parts()) {
                const IntRect shared = Overlap(part, added);
                // As the parts are disjoint, their shares of the new rectangle add up to its full
                // area only if no pixel is left out.
                covered += int64_t{shared.width} * shared.height;
                for (auto& other : area.Parts()) {
                    const IntRect both = Overlap(part, other);
                    ASSERT_TRUE(&part == &other || both.width == 0 || both.height == 0);
                }
            }
            ASSERT_EQ(covered, int64_t{added.width} * added.height);
        }
    }
}

}
