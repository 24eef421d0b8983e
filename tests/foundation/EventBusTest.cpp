/*
 * Publishes messages on the static EventBus and checks who hears them, in what order and how
 * often. Delivery goes by the message's actual class, first to that class's handlers and then to
 * those of its bases, each group in order of subscription. The listeners write into one shared
 * string, which Heard returns and empties. Other tests cover what ends a delivery or forbids it: a
 * handler that throws, a message published twice, and publications nested too deeply.
 */
#include "foundation/events/EventBus.h"

#include "support/EngineTest.h"

namespace merivo {

namespace {

class Moved : public EventMessage {
    TYPE(Moved, EventMessage)
public:
    bool AllowRepublish() const override { return mayRepeat; }
    bool mayRepeat = false;
};

class Jumped : public Moved {
    TYPE(Jumped, Moved)
public:
    explicit Jumped(int height = 0) : height(height) {}
    int height;
};

class Alarm : public EventMessage {
    TYPE(Alarm, EventMessage)
public:
    bool RequiresSubscribers() const override { return true; }
    // Has to be set before publishing, because the callback for an unheard message writes through
    // it without a null check.
    std::string* story = nullptr;

protected:
    void OnPublishedWithNoSubscribers() override { *story += "unheard "; }
};

std::string received;

class Listener : public Component {
    TYPE(Listener, Component)
public:
    void OnMoved(const Moved&) { received += Name() + ":moved "; }
    void OnJumped(Jumped& message) { received += Name() + ":jumped" + std::to_string(message.height) + " "; }
    void OnAny(const EventMessage&) { received += Name() + ":any "; }
    void Refresh() { received += Name() + ":refresh "; }
};

struct EventBusTest : EngineTest {
    // The string is shared by all tests of the file, so it is cleared before each.
    EventBusTest() { received.clear(); }
    std::string Heard() { return std::exchange(received, {}); }
    Ref<Listener> a = Object("a")->AddComponent<Listener>(), b = Object("b")->AddComponent<Listener>();
};

TEST_F(EventBusTest, AMessageReachesTheHandlersOfItsClassThenThoseOfItsBases) {
    EventBus::Subscribe(Bind<&Listener::OnAny>(a));
    EventBus::Subscribe(Bind<&Listener::OnMoved>(a));
    EventBus::Publish(New<Jumped>(1));
    EXPECT_EQ(Heard(), "a:moved a:any ");

    EventBus::Subscribe(Bind<&Listener::OnJumped>(a));
    // Refresh takes no message from which the class could be deduced, so Jumped is named
    // explicitly.
    EventBus::Subscribe<Jumped>(Bind<&Listener::Refresh>(b));
    // The reference is to the base class, yet the handlers of Jumped still come first: the
    // object's class decides, not the pointer's type.
    EventBus::Publish(Ref<Moved>(New<Jumped>(2)));
    EXPECT_EQ(Heard(), "a:jumped2 b:refresh a:moved a:any ");
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(Heard(), "a:moved a:any ");
}

TEST_F(EventBusTest, AHandlerIsHeldOnceAndLeavesByAnEqualOne) {
    EventBus::Subscribe(Bind<&Listener::OnMoved>(a));
    EventBus::Subscribe(Bind<&Listener::OnMoved>(b));
    // Subscribing an equal handler again doesn't add a second entry but moves it to the end, hence
    // b before a.
    EventBus::SetSubscribed(true, Bind<&Listener::OnMoved>(a));
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(Heard(), "b:moved a:moved ");

    EventBus::SetSubscribed(false, Bind<&Listener::OnMoved>(b));
    DestroyNow(a);
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(Heard(), "");
}

TEST_F(EventBusTest, AChangeDuringADeliveryCountsFromTheNextOne) {
    // In the first delivery a is still heard and b isn't, since the list was fixed when the
    // delivery began. In the second this handler runs again, but b is already held and so is still
    // heard once per class.
    EventBus::Subscribe([&](const Moved&) {
        EventBus::Unsubscribe(Bind<&Listener::OnMoved>(a));
        EventBus::Subscribe(Bind<&Listener::OnMoved>(b));
        EventBus::Subscribe(Bind<&Listener::OnAny>(b)); // a new channel, which a running delivery must survive
    });
    EventBus::Subscribe(Bind<&Listener::OnMoved>(a));
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(Heard(), "a:moved ");
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(Heard(), "b:moved b:any ");
}

TEST_F(EventBusTest, AOneTimeHandlerLeavesWhenItReturns) {
    int calls = 0;
    EventBus::SubscribeOnce([&](const Moved&) {
        // The first call throws, which doesn't count as returning, so the handler stays. The
        // second publishes from inside itself while still subscribed, which makes the third call.
        // Both then return, and the last publication reaches nobody.
        if (++calls == 1) throw FormatException("too early");
        if (calls == 2) EventBus::Publish(New<Moved>());
    });
    EXPECT_THROW(EventBus::Publish(New<Moved>()), Exception);
    EventBus::Publish(New<Moved>());
    EventBus::Publish(New<Moved>());
    EXPECT_EQ(calls, 3) << "the failed call, the next, and the one inside it";
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
TEST_F(EventBusTest, APredicateHearsMessagesUntilItIsContent) {
    int calls = 0;
    EventBus::SubscribeUntilTrue<Moved>([&](const Moved&) { return ++calls == 2; });
    for (int i = 0; i < 4; i++) EventBus::Publish(New<Moved>());
    EXPECT_EQ(calls, 2);
    EXPECT_THROW(EventBus::SubscribeUntilTrue<Moved>(nullptr), ArgumentNullException);
}
#pragma GCC diagnostic pop

TEST_F(EventBusTest, AMessageIsPublishedOnceUnlessItAllowsMore) {
    auto message = New<Moved>();
    // A publication counts even with no handler subscribed, so the second attempt is refused.
    EventBus::Publish(message);
    try {
        EventBus::Publish(message);
        FAIL();
    } catch (const InvalidOperationException& exception) {
        EXPECT_EQ(exception.Message(), "Republishing message Moved not allowed");
    }
    message->mayRepeat = true;
    EventBus::Subscribe(Bind<&Listener::OnMoved>(a));
    EventBus::Publish(message);
    EXPECT_EQ(Heard(), "a:moved ");
    EXPECT_THROW(EventBus::Publish(Ref<Moved>()), ArgumentNullException);
}

TEST_F(EventBusTest, AFailureKeepsTheMessageFromOthersAndNamesItsClass) {
    // Handlers of Jumped run before those of its base, so this throw keeps the message from a. The
    // publisher gets a wrapping exception with the original as its inner one.
    EventBus::Subscribe([](const Jumped&) { throw FormatException("bad height"); });
    EventBus::Subscribe(Bind<&Listener::OnMoved>(a));
    try {
        EventBus::Publish(New<Jumped>());
        FAIL();
    } catch (const Exception& exception) {
        EXPECT_EQ(exception.Message(),
                  "An event-handler of type Jumped threw an exception. Fix this exception to allow events "
                  "of this type to be fired.");
        EXPECT_EQ(TypeNameOf(exception.Inner()), "FormatException");
    }
    EXPECT_EQ(Heard(), "");
}

TEST_F(EventBusTest, TwentyPublicationsNestAndOneMoreIsALoop) {
    int deepest = 20, depth = 0;
    EventBus::Subscribe([&](const Moved&) {
        // The handler publishes again until depth reaches deepest. With 20 the innermost handler
        // simply returns, while with 21 the twentieth handler asks for a twenty-first publication,
        // and that one is refused.
        if (++depth < deepest) EventBus::Publish(New<Moved>());
        depth--;
    });
    EventBus::Publish(New<Moved>());
    deepest = 21;
    try {
        EventBus::Publish(New<Moved>());
        FAIL();
    } catch (...) {
        auto cause = std::current_exception();
        int wraps = 0;
        // Peels off one wrapper per round until the cause is no longer a plain Exception. The
        // refused publication throws unwrapped, and each of the 20 handlers it passes through adds
        // one layer.
        for (std::exception_ptr inner; TypeNameOf(cause) == "Exception"; cause = inner, wraps++)
            HandleAs<Exception>(cause, [&](auto& exception) { inner = exception.Inner(); });
        EXPECT_EQ(TypeNameOf(cause), "EventNestingTooDeepException");
        EXPECT_EQ(wraps, 20);
    }
    // The throw skipped every depth-- on its way out, so the counter still stands at 20. The
    // publication below also shows that the bus's own nesting count has come back down, as 20
    // levels fit again.
    depth = 0;
    deepest = 20;
    EXPECT_NO_THROW(EventBus::Publish(New<Moved>()));
}

TEST_F(EventBusTest, OnlyAMessageThatNobodyEverWantedIsUnheard) {
    // The story is local to the call, which is enough because the message writes to it, if at all,
    // during Publish.
    auto publish = [] {
        std::string story;
        auto alarm = New<Alarm>();
        alarm->story = &story;
        EventBus::Publish(alarm);
        return story;
    };
    // Unsubscribing a handler that was never there doesn't count as interest in the class, so the
    // message is still unheard. A subscription that has since ended does count, and the second
    // message passes in silence.
    EventBus::Unsubscribe([](const Alarm&) {});
    EXPECT_EQ(publish(), "unheard ");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("No listeners for type Alarm"));

    EventBus::Subscribe<Alarm>(Bind<&Listener::Refresh>(a));
    EventBus::Unsubscribe<Alarm>(Bind<&Listener::Refresh>(a));
    EXPECT_EQ(publish(), "");
}

}

}
