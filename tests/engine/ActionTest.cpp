/*
 * Checks when two bound Actions are equal, which decides what an Event can remove and what it does
 * not add twice. The panels bind methods through base and derived class and count the calls they
 * hear.
 */
#include "engine/events/Event.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct Panel : Component {
    TYPE(Panel, Component)
public:
    void Watch(Event<>& event) { event.AddListener(Bind<&Panel::Changed>(this)); }
    void WatchShown(Event<>& event) { event.AddListener(Bind<&Panel::Shown>(this)); }
    void Changed() { heard++; }
    virtual void Shown() { heard++; }
    int heard = 0;
};

struct SidePanel : Panel {
    TYPE(SidePanel, Panel)
public:
    void Leave(Event<>& event) {
        event.RemoveListener(Bind<&Panel::Changed>(this));
        event.RemoveListener(Bind<&SidePanel::Shown>(this));
    }
    // Ten, so that the sum tells which method ran: Changed adds 1 and this override 10, together
    // 11.
    void Shown() override { heard += 10; }
};

int called = 0;
void Call() { called++; }
void CallToo() { called++; }

TEST(ActionTest, TheSameMethodOfAnObjectIsEqualWhicheverClassBoundIt) {
    auto panel = New<SidePanel>();
    Event<> event;
    panel->Watch(event);
    panel->WatchShown(event);
    event.Invoke();
    EXPECT_EQ(panel->heard, 11);
    panel->Leave(event);
    event.Invoke();
    EXPECT_EQ(panel->heard, 11);
    EXPECT_NE(Action<>(Bind<&Panel::Changed>(panel)), Action<>(Bind<&Panel::Changed>(New<SidePanel>())));
}

TEST(ActionTest, APlainFunctionEqualsItself) {
    Event<> event;
    event.Subscribe(&Call);
    // Subscribed already, so the one Invoke below calls it once, not twice.
    event.Subscribe(&Call);
    event.Invoke();
    EXPECT_EQ(called, 1);
    EXPECT_NE(Action<>(&Call), Action<>(&CallToo));
    void (*none)() = nullptr;
    EXPECT_FALSE(Action<>(none));
}

}

}
