/*
 * Turns tweens, unload operations and loadings into promises with AsPromise and checks how each
 * settles, then checks what is logged for rejections that nobody handles. A test makes the source,
 * adapts it, lets time pass with Run or Step and reads the state of the promise. The fixture holds
 * the box that the tweens move and that the loading yields.
 */
#include "foundation/execution/PromiseAdapters.h"

#include "engine/time/Tween.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct PromiseAdaptersTest : EngineTest {
    Ref<SceneObject> object = Object("Box");
    Ref<Tween> Move() {
        return Tweens::To(object, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, {1, 0, 0}, 0.5f);
    }
    // Marks the promise as handled first, so that an expected rejection doesn't reach the log as
    // an unhandled one. A promise that isn't rejected gives an empty text.
    static std::string ErrorOf(const Promise<>& promise) {
        promise.MarkHandled();
        return promise.IsRejected() ? TypeNameOf(promise.Error()) + ": " + MessageOf(promise.Error()) : "";
    }
};

TEST_F(PromiseAdaptersTest, ATweenResolvesAtItsEndAndIsCancelledWhenKilledBefore) {
    const std::string cancelled = "CancelledException: Tween was killed without being completed";
    auto played = Move(), killed = Move();
    auto whole = AsPromise(played), half = AsPromise(killed);
    Run(0.25);
    killed->Kill();
    EXPECT_EQ(ErrorOf(half), cancelled);
    EXPECT_TRUE(whole.IsPending());
    // 0.25 + 0.3 = 0.55 s, just beyond the 0.5 s of the move.
    Run(0.3);
    EXPECT_TRUE(whole.IsResolved());
    // Adapting a tween after it has ended or been killed gives a promise that is already settled
    // the same way.
    EXPECT_TRUE(AsPromise(played).IsResolved());
    EXPECT_EQ(ErrorOf(AsPromise(killed)), cancelled);
}

TEST_F(PromiseAdaptersTest, ALoadResolvesWhenItIsDone) {
    Ref<AsyncOperation> unload = Scenes::Unload(Scenes::Create("Level"));
    auto load = New<Loading<SceneObject>>([this] { return object; });
    auto unloaded = AsPromise(unload);
    auto loaded = AsPromise(load);
    EXPECT_TRUE(unloaded.IsPending());
    EXPECT_TRUE(loaded.IsPending());
    Step();
    EXPECT_TRUE(unloaded.IsResolved());
    // The promise of a loading yields the loading itself; the object is its result.
    EXPECT_EQ(loaded.Value()->Result(), object);
    EXPECT_TRUE(AsPromise(unload).IsResolved());
    EXPECT_EQ(AsPromise(load).Value(), load);
}

TEST_F(PromiseAdaptersTest, ARejectionThatNobodyHandlesIsLogged) {
    AutoListenToUnhandledExceptions();
    Promise<>("Load").Reject(InvalidOperationException("no file"));
    Promise<>().Reject(InvalidOperationException("no name"));
    // Catch counts as handling, so this rejection is absent from the log below.
    Promise<>::Rejected(InvalidOperationException("handled")).Catch([] {});
    Step();
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre("Uncaught exception of type InvalidOperationException within promise 'Load', "
                                     "exception log follows.",
                                     "InvalidOperationException: no file",
                                     "Uncaught exception of type InvalidOperationException within an unnamed promise.",
                                     "InvalidOperationException: no name"));
}

}

}
