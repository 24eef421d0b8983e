/*
 * Checks how tweens move an object's values over stepped time: delays, eases, loops, sequences,
 * and the ways they end. Most tests start one with Move(), which leads the object's x to a goal,
 * and read it back with X() after steps of chosen length. Callbacks made by Say() append words to
 * one string, so the order of completion and kill shows as text. The last test works without a
 * scene and samples the ease functions themselves.
 */
#include "engine/time/Tween.h"

#include "engine/math/Random.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct TweenTest : EngineTest {
    Ref<SceneObject> object = Object("A");
    std::string said;
    Action<> Say(std::string word) {
        return [this, word] { said += word; };
    }
    // Leads y and z to 0 along with x. It reads and writes through the object's own getter and
    // setter, so the start is wherever the object is when the tween begins.
    Ref<ValueTween<Vector3>> Move(float x, float duration) {
        return Tweens::To(object, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, {x, 0, 0}, duration);
    }
    float X() { return object->LocalPosition().x; }
};

TEST_F(TweenTest, ItReadsItsStartAfterItsDelay) {
    Move(10, 1)->SetEase(Ease::Linear)->SetDelay(0.5f)->OnComplete(Say("complete "))->OnKill(Say("kill"));
    Step(0.25);
    // Moved during the delay, so the tween has to start from 2: half of the way to 10 is then 6,
    // where a start read too early would give 5.
    object->SetLocalPosition({2, 0, 0});
    Step(0.25);
    Step(0.5);
    EXPECT_NEAR(X(), 6, 1e-4);
    Step(0.6);
    EXPECT_EQ(X(), 10);
    EXPECT_EQ(said, "complete kill");
}

TEST_F(TweenTest, AnEaseCanBeAFunctionAndATargetTheObjectItself) {
    auto tween = Tweens::To(*object, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, {8, 0, 0}, 1);
    // Gives a quarter of the way for any time before the middle, so X is 8 * 0.25 = 2 after 0.3
    // seconds.
    tween->SetEase([](float time, float, float, float) { return time < 0.5f ? 0.25f : 1; });
    Step(0.3);
    EXPECT_EQ(X(), 2);
    EXPECT_TRUE(tween->IsActive());
    Tweens::Kill(object.Get());
    EXPECT_FALSE(tween->IsActive());
}

TEST_F(TweenTest, KillingTellsInsideTheCallAndCompletingGoesToTheEnd) {
    auto killed = Move(10, 1)->OnComplete(Say("complete "))->OnKill(Say("kill "));
    Step(0.5);
    float before = X();
    // The kill callback has run when this returns, and the value stays where it was. Complete()
    // below jumps to the goal first and tells of both.
    killed->Kill();
    EXPECT_EQ(said, "kill ");
    Step();
    EXPECT_EQ(X(), before);
    EXPECT_FALSE(killed->IsComplete());
    auto completed = Move(10, 1)->OnComplete(Say("complete "))->OnKill(Say("kill "));
    completed->Complete();
    EXPECT_EQ(X(), 10);
    EXPECT_EQ(said, "kill complete kill ");
    EXPECT_FALSE(completed->IsActive());
}

TEST_F(TweenTest, ItEndsWithItsTarget) {
    Move(10, 1)->OnKill(Say("kill"));
    Step(0.5);
    float before = X();
    DestroyNow(object);
    EXPECT_EQ(said, "kill");
    Step(0.5);
    // The place of a destroyed object can still be read, and nothing may write to it any more.
    EXPECT_EQ(X(), before);
}

TEST_F(TweenTest, OneWithoutATargetFailsWhereItIsMade) {
    const Ref<SceneObject> none;
    EXPECT_THROW(Tweens::To(none, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {}, 1),
                 NullReferenceException);
    // Lets some frames pass to show that the failed call left nothing behind that would play.
    Run(0.1);
}

TEST_F(TweenTest, LoopsRestartGoBackOrAddUp) {
    struct {
        LoopType type;
        float after;
    } cases[] = {{LoopType::Restart, 5}, {LoopType::Yoyo, 5}, {LoopType::Incremental, 25}};
    for (auto& [type, after] : cases) {
        object->SetLocalPosition({});
        auto tween = Move(10, 1)->SetEase(Ease::Linear)->SetLoops(3, type);
        Step(1.25);
        // After 1.25 rounds Restart is a quarter into a new way, Yoyo a quarter back from 10, and
        // Incremental a quarter beyond 10. After 2.5 rounds Incremental has 20 behind it and 5
        // more.
        EXPECT_NEAR(X(), type == LoopType::Yoyo ? 7.5f : type == LoopType::Restart ? 2.5f : 12.5f, 1e-4);
        Step(1.25);
        EXPECT_NEAR(X(), after, 1e-4);
        Step(1);
        EXPECT_TRUE(tween->IsComplete());
    }
}

TEST_F(TweenTest, FromStartsElsewhereAtOnceAndComesBack) {
    object->SetLocalPosition({3, 0, 0});
    // From() takes effect at once, in spite of the delay. The goal becomes the place where the
    // object stood, 3, and not the 0 given to Move().
    Move(0, 1)->From({8, 0, 0})->SetDelay(1);
    EXPECT_EQ(X(), 8);
    Step(1);
    Step(1);
    EXPECT_EQ(X(), 3);
}

TEST_F(TweenTest, ItCanBeLedElsewhereFromWhereItBegan) {
    object->SetLocalPosition({2, 0, 0});
    auto tween = Move(10, 1);
    tween->SetEase(Ease::Linear);
    Step(0.5);
    // Goes back to 2, where the tween first began, and not on from the 6 it has reached. Half of
    // the new 2 seconds then gives 3.
    tween->RestartTo({4, 0, 0}, 2);
    EXPECT_EQ(X(), 2);
    Step(1);
    EXPECT_NEAR(X(), 3, 1e-4);
    Step(1);
    EXPECT_EQ(X(), 4);
    EXPECT_FALSE(tween->IsActive());
}

TEST_F(TweenTest, ASequencePlaysItsPartsInTheirPlaces) {
    auto sequence = Tweens::Sequence(object);
    // The first move takes second 0 to 1, the callback comes at 1, the pause lasts until 2, and
    // the move back runs from 2 to 3. Join() starts the scaling together with that last move, at
    // 2, so it is done at 2.5.
    sequence->Append(Move(10, 1)->SetEase(Ease::Linear)->OnComplete(Say("a")))
        ->AppendCallback(Say("-"))
        ->AppendInterval(1)
        ->Append(Move(0, 1)->SetEase(Ease::Linear))
        ->Join(Tweens::To(object, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {2, 2, 2}, 0.5f)
                   ->OnComplete(Say("s")));
    sequence->OnComplete(Say("!"));
    Step(0.5);
    EXPECT_NEAR(X(), 5, 1e-4);
    Step(1);
    EXPECT_EQ(X(), 10);
    EXPECT_EQ(said, "a-");
    Step(1);
    EXPECT_NEAR(X(), 5, 1e-4);
    EXPECT_EQ(object->LocalScale().x, 2);
    Step(1);
    EXPECT_EQ(said, "a-s!");
}

TEST_F(TweenTest, EachRoundOfASequenceIsLikeTheFirst) {
    auto sequence = Tweens::Sequence(object);
    sequence->Append(Move(10, 1)->SetEase(Ease::Linear))
        ->Append(Move(0, 1)->SetEase(Ease::Linear))
        ->AppendCallback(Say("."));
    // Without this the sequence would be gone after its third round and could not be restarted.
    sequence->SetLoops(3)->SetAutoKill(false);
    auto play = [&] {
        // Steps of 0.5 fall exactly on the borders between parts and rounds, where a callback
        // could easily be lost or called twice; three dots mean once a round.
        for (float x : {5, 10, 5, 0, 5, 10, 5, 0, 5, 10, 5, 0}) {
            Step(0.5);
            EXPECT_NEAR(X(), x, 1e-4);
        }
        EXPECT_EQ(std::exchange(said, {}), "...");
    };
    play();
    sequence->Restart();
    play();
    sequence->Restart();
    Step(1.5);
    sequence->Rewind();
    EXPECT_EQ(X(), 0);
}

TEST_F(TweenTest, AListenerMayEndItsTweenOrSendItBack) {
    auto ended = Move(10, 1)->OnComplete(Say("complete "))->SetAutoKill(false);
    // Completes the tween from inside its own update. The completion must be told once, also after
    // the next step.
    ended->OnUpdate([&] { ended->Complete(); });
    Step(0.1);
    Step(0.1);
    EXPECT_EQ(X(), 10);
    EXPECT_EQ(said, "complete ");
    auto sentBack = Move(20, 1);
    sentBack->OnUpdate([&] { sentBack->Rewind(); });
    Step(0.1);
    EXPECT_EQ(X(), 10);
    EXPECT_FALSE(sentBack->IsPlaying());
}

TEST_F(TweenTest, TheEndOfASequenceIsTheEndOfItsParts) {
    for (bool isCompleted : {false, true}) {
        auto part = Move(10, 1);
        auto sequence = Tweens::Sequence(object);
        sequence->Append(part);
        Step(0.5);
        EXPECT_TRUE(part->IsActive());
        // The part ends either way, by the sequence running out at 1.5 seconds or by being killed
        // halfway.
        if (isCompleted) Step(1);
        else sequence->Kill();
        EXPECT_FALSE(part->IsActive()) << "its target would keep it for as long as it lives";
    }
}

TEST_F(TweenTest, ScaledTimeStandsStillAndUnscaledGoesOn) {
    Clock::SetTimeScale(0);
    auto scaled = Move(10, 1);
    Step(1);
    EXPECT_EQ(X(), 0);
    // Ended first, so that the movement below can come from the unscaled tween alone.
    scaled->Kill();
    Move(10, 1)->SetUnscaled();
    Step(1);
    EXPECT_EQ(X(), 10);
}

TEST_F(TweenTest, PunchAndShakeComeBack) {
    Random::Seed(1);
    auto get = [this] { return object->LocalPosition(); };
    auto set = [this](Vector3 value) { object->SetLocalPosition(value); };
    object->SetLocalPosition({5, 0, 0});
    Tweens::Punch(object, get, set, {2, 0, 0}, 1);
    Step(0.01);
    EXPECT_GT(X(), 5);
    Run(1);
    EXPECT_EQ(X(), 5);
    Tweens::Punch(object, get, set, {2, 0, 0}, 1, 0)->SetEase(Ease::Linear);
    // After a sixth of a second the value is 1 of 2 units out, so the first swing takes a third of
    // a second.
    Step(1 / 6.0);
    EXPECT_NEAR(X(), 6, 1e-3) << "half of the first swing, evenly";
    Run(1);
    Tweens::Shake(object, get, set, {2, 2, 0}, 1);
    Run(0.1);
    EXPECT_NE(X(), 5);
    Run(1);
    EXPECT_EQ(X(), 5);
}

TEST(EaseTest, EveryEaseStartsAtNothingAndEndsWhole) {
    for (int i = 0; i <= static_cast<int>(Ease::InOutFlash); i++) {
        // The eases from Flash on get 3 as their first parameter, the ones before it 1.70158. The
        // loop relies on InOutFlash being the last ease.
        EaseParameters parameters{i >= static_cast<int>(Ease::Flash) ? 3 : 1.70158f, 0};
        auto at = [&](float time) { return Evaluate(static_cast<Ease>(i), time, parameters); };
        // Asked just inside the ends, where a value set apart for exactly 0 or 1 can't hide a
        // jump.
        EXPECT_NEAR(at(0.0001f), 0, 0.02) << i;
        EXPECT_NEAR(at(0.9999f), 1, 0.02) << i;
        // Walks the curve in thousandths and allows no leap of 0.08 or more. The last comparison
        // asks for a time of 1 or a hair beyond.
        for (float time = 0; time < 1; time += 0.001f)
            EXPECT_LT(std::abs(at(time + 0.001f) - at(time)), 0.08) << i << " at " << time;
    }
}

}

}
