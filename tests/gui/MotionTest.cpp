/*
 * Compares the easing curves with tabulated values and the stored easing names with those of the
 * tween library. Both checks go through TweenEnumConverter, which turns a stored enum value into a
 * function or into the library's own value.
 */
#include "gui/motion/MaterialEasings.h"
#include "gui/motion/TweenEnumConverter.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

TEST(MotionTest, MaterialCurvesHaveTheirShapes) {
    struct Row {
        float x, standard, deceleration, acceleration, sharp;
    };
    for (auto [x, standard, deceleration, acceleration, sharp] :
         {Row{0, 0, 0, 0, 0}, Row{0.1f, 0.0259f, 0.3058f, 0.0184f, 0.0213f},
          Row{0.25f, 0.2366f, 0.5776f, 0.0986f, 0.1353f}, Row{0.5f, 0.7756f, 0.8392f, 0.3248f, 0.5f},
          Row{0.75f, 0.9594f, 0.9642f, 0.6301f, 0.8647f}, Row{0.9f, 0.9944f, 0.9946f, 0.8437f, 0.9787f},
          Row{1, 1, 1, 1, 1}}) {
        // Time and duration are both scaled by 3, so a curve that forgot to divide by the duration
        // would miss the table: x = 0.5 is passed as 1.5 of 3.
        auto at = [x = x](MaterialEasing easing) { return TweenEnumConverter::AsEaseFunction(easing)(x * 3, 3, 0, 0); };
        EXPECT_NEAR(at(MaterialEasing::Standard), standard, 1e-4) << x;
        EXPECT_NEAR(at(MaterialEasing::Deceleration), deceleration, 1e-4) << x;
        EXPECT_NEAR(at(MaterialEasing::Acceleration), acceleration, 1e-4) << x;
        EXPECT_NEAR(at(MaterialEasing::Sharp), sharp, 1e-4) << x;
    }
}

TEST(MotionTest, StoredEasesAreFoundByName) {
    auto &stored = TypeOf<Easing>(), &known = TypeOf<Ease>();
    // Matching by name keeps the check independent of the order in which either enum lists its
    // members.
    for (auto& [name, value] : stored.Members())
        EXPECT_EQ(static_cast<int64_t>(TweenEnumConverter::AsTweenEase(static_cast<Easing>(value))),
                  known.FindMember(name)->value);
    EXPECT_EQ(stored.Members().size(), 35u);
    // A number that is no member has to throw instead of passing through as some other ease.
    EXPECT_THROW(TweenEnumConverter::AsTweenEase(static_cast<Easing>(35)), ArgumentOutOfRangeException);
    EXPECT_EQ(TweenEnumConverter::AsTweenLoopType(Looping::Incremental), LoopType::Incremental);
}

}

}
