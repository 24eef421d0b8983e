/*
 * Drives an EngineIntEvent through its life: adding and removing listeners, entries authored by
 * method name, nested and failing invocations, and listeners that remove themselves. Two labels
 * append their object's name, and in Show the value too, to one shared string, so the expected
 * text gives both the order and the number of calls. The fixture's Invoke raises the event and
 * hands back what was written, leaving the string empty for the next check.
 */
#include "foundation/events/EngineEvents.h"

#include "support/EngineTest.h"

namespace merivo {

namespace {

std::string heard;

class Label : public Component {
    TYPE(Label, Component)
    static void Describe(TypeBuilder<Label>& type) { type.Method("Show", &Label::Show); }

public:
    void Show(int value) { heard += Name() + std::to_string(value) + " "; }
    void Refresh() { heard += Name() + " "; }
};

struct EngineEventsTest : EngineTest {
    // The string outlives a single test, so each fixture starts by emptying it.
    EngineEventsTest() { heard.clear(); }
    std::string Invoke(int value = 0) {
        changed.Invoke(value);
        return std::exchange(heard, {});
    }
    Ref<Label> a = Object("a")->AddComponent<Label>(), b = Object("b")->AddComponent<Label>();
    EngineIntEvent changed;
};

TEST_F(EngineEventsTest, ListenersRunInTheirOrderAsOftenAsTheyWereAdded) {
    EXPECT_EQ(Invoke(), "");
    changed.AddListener(Bind<&Label::Refresh>(a));
    changed.AddListener(Bind<&Label::Refresh>(b));
    changed.AddListener(Bind<&Label::Refresh>(a));
    // The authored entry finds Show by the name registered in Describe. It was added last but runs
    // first: "b1" comes before the listeners' "a b a".
    changed.Authored().push_back({b, "Show", {}, false});
    EXPECT_EQ(Invoke(1), "b1 a b a ");
    // AddListener keeps duplicates, but Subscribe leaves one entry for an equal listener, behind
    // the others: "a b a" becomes "b a".
    changed.Subscribe(Bind<&Label::Refresh>(a));
    EXPECT_EQ(Invoke(2), "b2 b a ");
    // Destroying b silences both its authored entry and its listener. Unsubscribing Show for a,
    // which was not added, changes nothing.
    DestroyNow(b);
    changed.SetSubscribed(false, Bind<&Label::Show>(a));
    EXPECT_EQ(Invoke(), "a ");
    changed.SetSubscribed(false, Bind<&Label::Refresh>(a));
    EXPECT_EQ(Invoke(), "");
}

TEST_F(EngineEventsTest, AnInvocationGoesOverTheListAsItWasWhenItBegan) {
    bool isFirst = true;
    changed.AddListener([&](int value) {
        if (!std::exchange(isFirst, false)) return;
        changed.RemoveListener(Bind<&Label::Show>(a));
        changed.AddListener(Bind<&Label::Show>(b));
        // The nested call goes over the changed list and writes "b2", with isFirst already false
        // so that it doesn't nest again. The outer call then goes on with its old list and still
        // reaches a with 1.
        changed.Invoke(value + 1);
        heard += "| ";
    });
    changed.AddListener(Bind<&Label::Show>(a));
    EXPECT_EQ(Invoke(1), "b2 | a1 ");
    EXPECT_EQ(Invoke(3), "b3 ");
}

TEST_F(EngineEventsTest, AFailureEndsTheInvocationAndReachesWhoeverInvoked) {
    Action<int> fail = [] { throw FormatException(); };
    changed.AddListener(fail);
    changed.AddListener(Bind<&Label::Show>(a));
    // The throw leaves Invoke before a is reached, so the next call finds a single "a0" and no
    // leftover from this one.
    EXPECT_THROW(Invoke(), FormatException);
    changed.RemoveListener(fail);
    EXPECT_EQ(Invoke(), "a0 ");
}

TEST_F(EngineEventsTest, AOneTimeListenerLeavesAfterItsCallHoweverTheEventIsSeen) {
    IEngineEvent<int>& seen = changed;
    seen.AddOneTimeListener(Bind<&Label::Show>(a));
    // Removing the plain binding doesn't take away the one-time listener made from it, which is
    // why "a1" is still heard.
    seen.RemoveListener(Bind<&Label::Show>(a));
    int left = 3;
    seen.AddListenerUntilTrue([&](int) { return --left == 0; });
    EXPECT_EQ(Invoke(1), "a1 ");
    // The countdown goes 3, 2, 1, 0 over three invocations and then leaves. Had it stayed for all
    // six, left would have ended at -3.
    for (int i = 0; i < 5; i++) EXPECT_EQ(Invoke(2), "");
    EXPECT_EQ(left, 0);

    seen.AddOneTimeListener(Bind<&Label::Show>(b));
    EXPECT_TRUE(changed.HasListeners());
    DestroyNow(b);
    EXPECT_FALSE(changed.HasListeners()) << "its place can be given to others";
}

TEST_F(EngineEventsTest, AMissingFunctionGivesTheDefaultOfItsType) {
    EXPECT_FALSE(SafeInvoke(std::function<bool()>()));
    EXPECT_EQ(SafeInvoke(std::function<int()>([] { return 3; })), 3);
    Action<>()();
}

}

}
