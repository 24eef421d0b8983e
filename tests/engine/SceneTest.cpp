/*
 * Drives small scenes step by step and checks which component hooks run and in what order, and how
 * routines, promises, references and places behave. Diary components append their object's name
 * and a short mark to one shared string, which Said() hands over and empties, so an expected text
 * covers what happened since the previous call. The routines between the tests write to the same
 * string or to a counter in the test. Several lambdas hold the test's locals by reference, so they
 * must have run, or be taken away, before the test body ends.
 */
#include "engine/time/Routine.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRect.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

std::string entries;

/// Says which of its hooks run.
class Diary : public Component {
    TYPE(Diary, Component)
    static void Describe(TypeBuilder<Diary>& type) {
        type.Field("friend", &Diary::other).Field("clicked", &Diary::clicked).Method("Note", &Diary::Note);
    }

public:
    void Note() { Say("!"); }
    Ref<Diary> other;
    Event<> clicked;
    // Run after the entry is written, so a hook that throws or destroys its own object still shows
    // up in the text.
    std::function<void()> onCreated, onDisabled, onDestroyed;

protected:
    void Created() override {
        Say("c");
        if (onCreated) onCreated();
    }
    void Enabled() override { Say("e"); }
    void Started() override { Say("s"); }
    void Update() override { Say("u"); }
    void LateUpdate() override { Say("l"); }
    void Disabled() override {
        // Tells two ways of being disabled apart: a component that was switched off itself says
        // "D", while deactivating the object or destroying leaves IsEnabled() true and gives "d".
        Say(IsEnabled() ? "d" : "D");
        if (onDisabled) onDisabled();
    }
    void Destroyed() override {
        // A component still counts as alive inside its own Destroyed(); "dead?" would spoil the
        // expected texts.
        Say(IsAlive() ? "x" : "dead?");
        if (onDestroyed) onDestroyed();
    }

private:
    void Say(const char* word) { entries += Name() + word + " "; }
};

// Says the same as its base, but its order of -10 puts its hooks before those of a plain Diary,
// even one higher up in the tree.
class EarlyDiary : public Diary {
    TYPE(EarlyDiary, Diary)
    static void Describe(TypeBuilder<EarlyDiary>& type) { type.Order(-10); }
};

struct SceneTest : EngineTest {
    // Diaries still write while their scene is taken down, after the last Said() of a test, so the
    // shared text has to start afresh.
    SceneTest() { entries.clear(); }
    std::string Said() { return std::exchange(entries, {}); }
};

TEST_F(SceneTest, HooksRunInTheirOrderThroughALife) {
    auto object = Object("A");
    auto diary = object->AddComponent<Diary>();
    EXPECT_EQ(Said(), "Ac Ae ");
    Step();
    Step();
    EXPECT_EQ(Said(), "As Au Al Au Al ");
    // Switching the component off and on gives "AD Ae", doing the same to the object "Ad Ae". The
    // steps in between add nothing, and no second "s" follows, because Started() comes once in a
    // life.
    diary->SetEnabled(false);
    Step();
    diary->SetEnabled(true);
    object->SetActive(false);
    Step();
    object->SetActive(true);
    EXPECT_EQ(Said(), "AD Ae Ad Ae ");
    Destroy(object);
    EXPECT_TRUE(IsAlive(object)) << "until the end of the step";
    Step();
    EXPECT_EQ(Said(), "Au Al Ad Ax ");
    EXPECT_FALSE(IsAlive(object));
    EXPECT_FALSE(IsAlive(diary));
    EXPECT_EQ(diary->ToText(), "A (Diary)") << "plain data outlives the object";
}

TEST_F(SceneTest, InactiveObjectsAreCreatedWhenTheyFirstGetActiveAndElseNeverDestroyed) {
    auto parent = Object("P");
    parent->SetActive(false);
    auto child = Object("C", parent);
    child->AddComponent<Diary>();
    // Inactive itself, so it sleeps on when its parent wakes. As it never had Created(), it gets
    // no Destroyed() either.
    auto never = Object("N", parent);
    never->SetActive(false);
    never->AddComponent<Diary>();
    EXPECT_EQ(Said(), "");
    parent->SetActive(true);
    EXPECT_EQ(Said(), "Cc Ce ");
    DestroyNow(parent);
    EXPECT_EQ(Said(), "Cd Cx ");
}

TEST_F(SceneTest, WhoIsDestroyedByItsOwnEndHasOnlyOne) {
    auto object = Object("A");
    auto diary = object->AddComponent<Diary>();
    // DestroyNow() runs Disabled(), which asks for the same destruction again. The inner call must
    // not repeat the hooks: one "Ad", one "Ax".
    diary->onDisabled = [&] { DestroyNow(diary); };
    DestroyNow(diary);
    EXPECT_EQ(Said(), "Ac Ae Ad Ax ");
    object->AddComponent<Diary>()->onDisabled = [&] { DestroyNow(object); };
    DestroyNow(object);
    EXPECT_EQ(Said(), "Ac Ae Ad Ax ");
}

TEST_F(SceneTest, ACopyWakesByExecutionOrderThenDepthFirst) {
    auto root = Object("R");
    // The originals stay silent this way, and the text below holds just the hooks of the copy,
    // which is inactive too until it is told otherwise.
    root->SetActive(false);
    root->AddComponent<Diary>();
    Object("A", root)->AddComponent<EarlyDiary>();
    Object("B", root)->AddComponent<Diary>();
    auto copy = Instantiate(root);
    copy->SetActive(true);
    // A comes first for its order, though it is a child; R and B share an order and go parent
    // first. Created() and Enabled() come as a pair for each diary, whereas a step takes one phase
    // through all three before the next.
    EXPECT_EQ(Said(), "Ac Ae Rc Re Bc Be ");
    Step();
    EXPECT_EQ(Said(), "As Rs Bs Au Ru Bu Al Rl Bl ");
}

TEST_F(SceneTest, ACreatedHookMayDeactivateItsObjectAndTheOthersAreCreatedAllTheSame) {
    auto object = Object("A");
    object->SetActive(false);
    object->AddComponent<Diary>()->onCreated = [&] { object->SetActive(false); };
    object->AddComponent<Diary>();
    object->SetActive(true);
    EXPECT_EQ(Said(), "Ac Ac ");
}

TEST_F(SceneTest, ADisabledHookMayBringItsObjectBack) {
    auto object = Object("A");
    auto first = object->AddComponent<Diary>();
    object->AddComponent<Diary>();
    // Runs before the second diary has heard of the deactivation. By then the object is active
    // again, so the second gets neither "d" nor "e".
    first->onDisabled = [&] { object->SetActive(true); };
    Said();
    object->SetActive(false);
    // The lambda holds a local by reference, and the diary is disabled once more when the scene is
    // taken down after the test.
    first->onDisabled = nullptr;
    EXPECT_EQ(Said(), "Ad Ae ") << "the second one has missed nothing";
    Step();
    EXPECT_EQ(Said(), "As As Au Au Al Al ");
}

TEST_F(SceneTest, HooksOfTheEndCantMoveWhatHasEndedToOthers) {
    auto parent = Object("A"), child = Object("B", parent), pool = Object("Pool");
    auto roots = Scenes::Active()->RootObjects().size();
    // Tries both ways out, to another parent and to the top of the scene. Both must fail, so the
    // scene loses exactly one root, A.
    child->AddComponent<Diary>()->onDestroyed = [&] {
        child->SetParent(pool.Get());
        child->SetParent(nullptr);
    };
    DestroyNow(parent);
    EXPECT_TRUE(pool->Children().empty());
    EXPECT_EQ(Scenes::Active()->RootObjects().size(), roots - 1);
}

TEST_F(SceneTest, WhatAnotherComponentNeedsIsDestroyedOnlyWithIt) {
    auto image = Object("A")->AddComponent<Image>();
    // The rectangle came along with the image, which needs it, so this is refused with a log
    // entry. Once the image is gone, the same request works.
    DestroyNow(Ref<UiRect>(&image->Rect()));
    LogsOnly({"A (UiRect) can't be destroyed alone: "});
    DestroyNow(image);
    DestroyNow(Ref<UiRect>(image->Host().Rect()));
    EXPECT_TRUE(image->Host().Components().empty());
}

TEST_F(SceneTest, ACopyRefersToItselfAndKeepsAuthoredListenersOnly) {
    auto root = Object("R"), child = Object("C", root), outside = Object("O");
    auto diary = root->AddComponent<Diary>();
    // One reference stays inside the tree that is copied, the next leads out of it. The copy has
    // to turn the first to its own child and keep the second as it is.
    diary->other = child->AddComponent<Diary>();
    diary->other->other = outside->AddComponent<Diary>();
    diary->clicked.Authored().push_back({diary->other, "Note", {}, false});
    diary->clicked.AddListener([] { entries += "run-time "; });
    auto copy = Instantiate(diary);
    copy->other->Host().SetName("Copy");
    EXPECT_EQ(copy->other, copy->Host().Children()[0]->GetComponent<Diary>());
    EXPECT_EQ(copy->other->other, diary->other->other);
    Said();
    copy->clicked.Invoke();
    EXPECT_EQ(Said(), "Copy! ");
    diary->clicked.Invoke();
    EXPECT_EQ(Said(), "C! run-time ");
}

TEST_F(SceneTest, AnExceptionEndsOnlyItsOwnHook) {
    auto object = Object("A");
    object->SetActive(false);
    // The empty reference throws out of Created() after "Ac" was written. The exception ends in
    // the log and Enabled() follows as usual.
    object->AddComponent<Diary>()->onCreated = [] { Ref<Diary>()->Note(); };
    object->SetActive(true);
    EXPECT_EQ(Said(), "Ac Ae ");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("NullReferenceException: A reference to a Diary is empty."));
}

// Leaves a number at each stop to show how far it has come. Just a reference to the counter is
// kept, so the counter has to outlive the routine.
Routine Count(int& count) {
    count = 1;
    co_await Wait::NextFrame();
    count = 2;
    co_await Wait::Seconds(0.5);
    count = 3;
    co_await Wait::EndOfFrame();
    count = 4;
}

Routine Outer(std::string& heard, Promise<int> promise, int& count) {
    heard += std::to_string(co_await promise);
    co_await Count(count);
    heard += "done";
    try {
        // The failed promise throws its exception out of co_await, where the routine can catch it
        // like any other.
        co_await Promise<>::Rejected(FormatException("bad"));
    } catch (const FormatException& e) {
        heard += e.Message();
    }
}

TEST_F(SceneTest, ARoutineWaitsForFramesTimesPromisesAndOthers) {
    auto diary = Object("A")->AddComponent<Diary>();
    int count = 0;
    std::string heard;
    Promise<int> promise;
    auto run = diary->StartRoutine(Outer(heard, promise, count));
    Step();
    EXPECT_EQ(count, 0);
    promise.Resolve(7);
    Step();
    EXPECT_EQ(count, 1);
    Step();
    EXPECT_EQ(count, 2);
    // 0.4 seconds are too few for the wait of 0.5, and 0.1 more are enough. That step also reaches
    // the end of its frame and finishes Outer(), so the count goes from 2 to 4 at once.
    Step(0.4);
    EXPECT_EQ(count, 2);
    Step(0.1);
    EXPECT_EQ(count, 4) << "the end of the frame belongs to the same step";
    EXPECT_TRUE(run->IsOver());
    EXPECT_EQ(heard, "7donebad");

    run = diary->StartRoutine(Count(count));
    diary->SetEnabled(false);
    Step();
    EXPECT_EQ(count, 2) << "a disabled component keeps its routines";
    diary->Host().SetActive(false);
    EXPECT_TRUE(run->IsOver());
}

Routine SwitchOff(Ref<SceneObject> object) {
    object->SetActive(false);
    co_await Wait::NextFrame();
    entries += "went on";
}

TEST_F(SceneTest, ARoutineEndsAlsoWhenItsFirstStepDeactivatesItsObject) {
    auto object = Object("A");
    // The first stretch runs inside StartRoutine(), so the object is inactive before the caller
    // holds the handle, and the routine is already stopped.
    auto run = object->AddComponent<UiRect>()->StartRoutine(SwitchOff(object));
    EXPECT_EQ(run->State(), RoutineState::Stopped);
    Step();
    Step();
    EXPECT_EQ(Said(), "");
}

// Takes the word by value: the routine is still waiting when the caller's temporary is gone, and a
// reference would dangle.
Routine SayAtTheEnd(std::string word) {
    co_await Wait::EndOfFrame();
    entries += word;
}

Routine WaitForItsOwnEnd(Ref<SceneObject> object) {
    // Destroys the object the routine runs on and then reports success; the routine must not be
    // resumed for it.
    auto end = Wait::Until([object] {
        DestroyNow(object);
        return true;
    });
    co_await end;
    entries += "went on";
}

TEST_F(SceneTest, ARoutineEndsAlsoInsideItsOwnConditionAndWhateverItsListenersDo) {
    auto object = Object("A");
    auto host = object->AddComponent<Diary>();
    auto run = host->StartRoutine(WaitForItsOwnEnd(object));
    run->Stopped().AddListener([] { throw FormatException("bad"); });
    Step();
    EXPECT_EQ(run->State(), RoutineState::Failed) << "its component is gone";
    // "Au" without "Al": the condition is asked after Update(), and the diary is gone before
    // LateUpdate().
    EXPECT_EQ(Said(), "Ac Ae As Au Ad Ax ");

    object = Object("B");
    run = object->AddComponent<Diary>()->StartRoutine(SayAtTheEnd(""));
    run->Stopped().AddListener([] { throw FormatException("bad"); });
    Said();
    object->SetActive(false);
    EXPECT_EQ(Said(), "Bd ");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("FormatException: bad", "FormatException: bad"));
}

Routine Catch(Promise<> promise) {
    try {
        co_await promise;
    } catch (const FormatException& e) {
        entries += e.Message();
    }
}

TEST_F(SceneTest, ARoutineHandlesWhatIsRejectedAfterItsTurn) {
    Promise<> promise;
    Promises::UnhandledRejection().AddListener([] { entries += "unhandled"; });
    Object("A")->AddComponent<UiRect>()->StartRoutine(Catch(promise));
    // Rejects after the routine had its turn in this step, so the error is picked up one step
    // later. That delay must not count as unhandled.
    Engine::AtEndOfFrame([promise] { promise.Reject(FormatException("bad")); });
    Step();
    Step();
    EXPECT_EQ(Said(), "bad");
}

TEST_F(SceneTest, AllWhoWaitForTheEndOfTheFrameStandInOneLine) {
    auto object = Object("A");
    auto host = object->AddComponent<UiRect>();
    Engine::AtEndOfFrame([] { entries += "1"; });
    host->StartRoutine(SayAtTheEnd("2"));
    // A routine runs to its co_await at once and so joins the line when it is started. What is
    // added while the line is worked off, like "5", waits for the next frame.
    Engine::AtEndOfFrame([] {
        entries += "3";
        Engine::AtEndOfFrame([] { entries += "5"; });
    });
    host->StartRoutine(SayAtTheEnd("4"));
    Step();
    EXPECT_EQ(Said(), "1234");
    Step();
    EXPECT_EQ(Said(), "5");
}

TEST_F(SceneTest, PlacesFollowTheirParents) {
    auto parent = Object("P"), child = Object("C", parent);
    parent->SetLocalPosition({10, 0, 0});
    parent->SetLocalRotation(Quaternion::Euler({0, 90, 0}));
    parent->SetLocalScale({2, 2, 2});
    // Scaled by 2 the place is (0, 0, 6), turned by 90 degrees (6, 0, 0), and moved by 10 it is
    // (16, 0, 0). Leaving the parent keeps that place and turns the scale of 2 into the child's
    // own.
    child->SetLocalPosition({0, 0, 3});
    EXPECT_NEAR(Distance(child->Position(), {16, 0, 0}), 0, 1e-4);
    child->SetParent(nullptr);
    EXPECT_NEAR(Distance(child->Position(), {16, 0, 0}), 0, 1e-4);
    EXPECT_NEAR(child->LocalScale().x, 2, 1e-4);
    parent->SetLocalScale({1, 1, 0});
    child->SetParent(parent.Get());
    EXPECT_FALSE(std::isnan(child->Position().x)) << "a flat parent is normal in an interface";
}

TEST_F(SceneTest, ARectangleHangsBetweenItsAnchors) {
    auto screen = Object("Screen"), panel = Object("Panel", screen);
    auto outer = screen->AddComponent<UiRect>(), inner = panel->AddComponent<UiRect>();
    outer->SetSizeDelta({200, 100});
    inner->SetAnchorMin({0, 0});
    inner->SetAnchorMax({1, 0.5f});
    inner->SetOffsetMin({10, 20});
    inner->SetOffsetMax({-30, -5});
    // The anchors span x from -100 to 100 and y from -50 to 0. The offsets pull that in to -90..70
    // and -30..-5, which makes 160 by 25.
    EXPECT_EQ(inner->Size(), Vector2(160, 25));
    EXPECT_EQ(inner->WorldCorners()[0], Vector3(-90, -30));
    EXPECT_EQ(inner->WorldCorners()[2], Vector3(70, -5));
    inner->SetPivot({0, 0});
    EXPECT_EQ(inner->Size(), Vector2(160, 25));
    EXPECT_NE(inner->WorldCorners()[0], Vector3(-90, -30)) << "the rectangle moves with its pivot";
    outer->SetSizeDelta({300, 100});
    EXPECT_EQ(inner->Size(), Vector2(260, 25));
}

TEST_F(SceneTest, RingsOfReferencesGoAFrameAfterTheirObjects) {
    Diary* raw;
    std::weak_ptr<int> captured;
    {
        auto a = Object("A")->AddComponent<Diary>(), b = Object("B")->AddComponent<Diary>();
        a->other = b;
        b->other = a;
        auto token = std::make_shared<int>();
        captured = token;
        // The listener holds its own component, a second ring beside the one between a and b. The
        // token shows when the captures are let go.
        a->clicked.AddListener([a, token] {});
        raw = a.Get();
        Destroy(&a->Host());
        Destroy(&b->Host());
    }
    Step();
    // The pointer is good here only because the ring still holds its diary; after the next step it
    // must not be read.
    EXPECT_TRUE(raw->other.Get()) << "for one more frame";
    Step();
    EXPECT_TRUE(captured.expired());
}

/// Looks at what was said once the test is over.
struct EndOfTestTest : SceneTest {
    // Runs before the destructors of the base fixtures, so the diary must have had its Destroyed()
    // by then.
    ~EndOfTestTest() override { EXPECT_THAT(Said(), testing::EndsWith("Ax ")); }
};

TEST_F(EndOfTestTest, FixturesHearOfTheEndWhileTheyAreWhole) { Object("A")->AddComponent<Diary>(); }

}

}
