/*
 * Draws elements from cyclical selectors, a weighted selector and the helpers of RandomEx, and
 * checks order, frequency and how much is drawn. A cyclical selector hands out its whole pool
 * before it begins again, and AsEnumerable yields what is left of the current cycle. The sequences
 * are lazy: an element is used up when a loop reaches it, which the tests follow through
 * Remaining.
 */
#include <set>

#include "foundation/extensions/CyclicalSelector.h"
#include "foundation/extensions/RandomEx.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct SelectorTest : EngineTest {
    // A fixed seed makes the random draws, and with them the tolerances below, the same in each
    // run.
    SelectorTest() { Random::Seed(7); }
};

TEST_F(SelectorTest, ASequentialSelectorGoesRoundInOrder) {
    // The second 'a' is dropped, so the pool is a, b, c. The fourth draw opens a new cycle with
    // 'a' and leaves b and c.
    SequencialCyclicalSelector<char> selector({'a', 'b', 'a', 'c'});
    std::string handedOut;
    for (int i = 0; i < 4; i++) handedOut += selector.GetNext();
    EXPECT_EQ(handedOut, "abca");
    EXPECT_EQ(selector.Remaining(), 2);
    for (char next : selector.AsEnumerable()) {
        EXPECT_EQ(next, 'b');
        break;
    }
    EXPECT_EQ(selector.Remaining(), 1) << "nobody asked for more";
    // The enumeration ends with the cycle and doesn't start the next one.
    for (char next : selector.AsEnumerable()) EXPECT_EQ(next, 'c');
    EXPECT_TRUE(selector.IsExhausted());
    selector.Reset();
    EXPECT_EQ(selector.GetNext(), 'a');
}

TEST_F(SelectorTest, ARandomSelectorNeverRepeatsAcrossCycles) {
    for (int size : {2, 3, 5}) {
        std::vector<int> pool(size);
        std::iota(pool.begin(), pool.end(), 0);
        RandomCyclicalSelector<int> selector(pool);
        // No pool contains -1, so the first round has nothing to collide with.
        int last = -1;
        std::set<std::vector<int>> cycles;
        for (int round = 0; round < 100; round++) {
            // In rounds 3, 10, 17 and so on the cycle is broken off after one draw. The element
            // drawn before Reset must not come first after it either.
            if (round % 7 == 3) last = selector.GetNext(), selector.Reset();
            auto first = selector.GetNext();
            EXPECT_NE(first, last);
            std::vector cycle{first};
            for (int next : selector.AsEnumerable()) cycle.push_back(next);
            last = cycle.back();
            EXPECT_THAT(cycle, testing::UnorderedElementsAreArray(pool));
            cycles.insert(cycle);
        }
        // Two elements have just 2 orders. Three have 6, which must all turn up in 100 rounds, and
        // five have 120, of which 6 are enough.
        EXPECT_GE(cycles.size(), size == 2 ? 2u : 6u);
        EXPECT_EQ(selector.GetPool(), pool);
    }
    // A pool of one can't avoid repeating itself: 4 + 4 = 8.
    RandomCyclicalSelector<int> single({4});
    EXPECT_EQ(single.GetNext() + single.GetNext(), 8);
}

TEST_F(SelectorTest, HeavierElementsComeMoreOften) {
    auto selector = RandomEx::WeightedRandomSelector<std::string>();
    // The weights are 1, 3 and 0, so "a" should get a quarter of the 4000 draws, about 1000.
    selector->With("a", 1)->With({"b", "never"}, [](auto& element) { return element == "b" ? 3.0f : 0.0f; });
    std::map<std::string, int> counts;
    for (auto element : selector->Stream() | std::views::take(4000)) counts[element]++;
    EXPECT_NEAR(counts["a"], 1000, 100);
    EXPECT_EQ(counts["never"], 0);
    selector->ModifyWeight("b", 0);
    EXPECT_EQ(selector->TotalWeight(), 1);
    selector->ModifyWeight("a", 2);
    EXPECT_EQ(selector->TotalWeight(), 2);
    EXPECT_EQ(selector->SelectWithout({"a", "b"}), "never") << "the only one counts whatever its weight";
    EXPECT_EQ(selector->RestrictSelectionTo({"b"})->Select(), "b");
    // Nothing is left to choose from, which gives an empty text and the log entry below.
    EXPECT_EQ(selector->RestrictSelectionTo({"x"})->Select(), "");
    EXPECT_THAT(TakeLog(), ElementsAre("None..."));
    // Two candidates whose weights add up to 0 give no stream, unlike a single one with weight 0.
    EXPECT_TRUE(selector->RestrictSelectionTo({"b", "never"})->Stream().empty());
}

TEST_F(SelectorTest, NumbersAreDrawnAsTheyAreAskedFor) {
    std::set<int> drawn;
    // The upper bound 5 is excluded.
    for (int number : RandomEx::Generate(2, 5, 100)) drawn.insert(number);
    EXPECT_THAT(drawn, ElementsAre(2, 3, 4));

    const std::vector<int> candidates{2, 3, 4};
    drawn.clear();
    for (int i = 0; i < 100; i++) drawn.insert(RandomEx::SelectFrom(candidates));
    EXPECT_THAT(drawn, ElementsAre(2, 3, 4));
}

TEST_F(SelectorTest, WhatIsDrawnIsDrawnOnceHoweverOftenItIsLookedAt) {
    SequencialCyclicalSelector<int> selector({1, 2, 3, 4, 5, 6});
    for (int number : selector.AsEnumerable() | std::views::take(1)) EXPECT_EQ(number, 1);
    EXPECT_EQ(selector.Remaining(), 5);
    std::vector<int> even;
    // The filter reads an element to test it and the loop reads it again. If reading drew a new
    // one, numbers would be lost.
    for (int number : selector.AsEnumerable() | std::views::filter([](int n) { return n % 2 == 0; }))
        even.push_back(number);
    EXPECT_THAT(even, ElementsAre(2, 4, 6));
}

}

}
