/*
 * Sends questions through the event bus and checks who answers them and how they fail. A promise
 * event is published and settled later by whoever kept the message, while a reply request goes
 * along the enlisted handlers until one accepts it and completes or fails it. Clerk plays both
 * parts: it keeps the last event it was given and owns a handler for requests. Without a taker the
 * promise is rejected, and the tests compare the error's type and message as text.
 */
#include "foundation/events/Requests.h"

#include "foundation/events/PromiseEvent.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

class AskForConsent : public PromiseEvent<bool> {
    TYPE(AskForConsent, PromiseEvent<bool>)
};
class LoadScenario : public PromiseEvent<> {
    TYPE(LoadScenario, PromiseEvent<>)
};

/// A panel that answers questions with their length.
class Clerk : public Component {
    TYPE(Clerk, Component)
    static void Describe(TypeBuilder<Clerk>& type) { type.Refers(&Clerk::handler).Refers(&Clerk::asked); }

public:
    using Handler = DelegatedReplyRequestHandler<std::string, int>;
    // The first function decides whether a request is taken, the second runs once it has been.
    // Since a text starts with any empty prefix, a clerk whose accepted is untouched takes every
    // question.
    Ref<Handler> handler = New<Handler>([this](auto& question) { return question.Input().starts_with(accepted); },
                                        Bind(this, [this] { taken++; }));
    std::string accepted;
    int taken = 0;

    // Keeps the message instead of answering, so that a test can resolve it after Publish has
    // returned.
    void OnAsked(AskForConsent& message) { asked = &message; }
    Ref<AskForConsent> asked;
};

struct RequestsTest : EngineTest {
    Ref<Clerk> a = Object("a")->AddComponent<Clerk>(), b = Object("b")->AddComponent<Clerk>();
};

std::string ErrorOf(const auto& promise) {
    promise.MarkHandled();
    return promise.IsRejected() ? TypeNameOf(promise.Error()) + ": " + MessageOf(promise.Error()) : "";
}

TEST_F(RequestsTest, ASubscriberAnswersLater) {
    EventBus::Subscribe(Bind<&Clerk::OnAsked>(a));
    Promise<bool> answer = EventBus::Promise::Publish(New<AskForConsent>());
    EXPECT_TRUE(answer.IsPending());
    // Resolving the message settles the promise that Publish handed out.
    a->asked->Resolve(true);
    EXPECT_TRUE(answer.Value());
}

TEST_F(RequestsTest, AQuestionThatNobodyCanAnswerIsRejected) {
    const std::string noSubscribers = "InvalidOperationException: AskForConsent had no subscribers";
    EXPECT_EQ(ErrorOf(EventBus::Promise::Publish(New<AskForConsent>())), noSubscribers);
    EXPECT_EQ(ErrorOf(EventBus::Promise::Publish(New<LoadScenario>())),
              "InvalidOperationException: LoadScenario had no subscribers");
    // The log names the first event by its base type, whereas the rejection above names it
    // AskForConsent.
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre("No listeners for type PromiseEvent<bool>", "No listeners for type LoadScenario"));

    EventBus::Subscribe(Bind<&Clerk::OnAsked>(a));
    // A subscriber whose object is destroyed counts as none, although it never unsubscribed.
    DestroyNow(a);
    EXPECT_EQ(ErrorOf(EventBus::Promise::Publish(New<AskForConsent>())), noSubscribers);
}

TEST_F(RequestsTest, TheFirstHandlerThatAcceptsARequestTakesIt) {
    for (auto& clerk : {a, b, a}) clerk->handler->Enlist(); // a moves behind b
    b->accepted = "How";
    // With the order b, a, the clerk b declines "Who?" and it passes on to a. "How?" starts with
    // "How", so b takes it before a is asked.
    auto who = EventBus::RequestReply<int>(std::string("Who?"));
    auto how = EventBus::RequestReply(ReplyRequest<std::string, int>{"How?"});
    EXPECT_EQ(a->taken, 1);
    EXPECT_EQ(b->taken, 1);
    EXPECT_EQ(a->handler->Request()->Input(), "Who?");

    a->handler->Request()->Complete(4);
    b->handler->Request()->Fail(Failure(FormatException("too short")));
    EXPECT_EQ(who.Value(), 4);
    EXPECT_EQ(ErrorOf(how), "FormatException: too short");
    // A completed request stays with its handler.
    EXPECT_TRUE(a->handler->HasRequest());
}

TEST_F(RequestsTest, ARequestThatNobodyTakesIsRejected) {
    const std::string missing = "MissingReplyRequestHandlerException: An error occurred.";
    auto request = [] { return ErrorOf(EventBus::RequestReply<int>(std::string("Who?"))); };
    EXPECT_EQ(request(), missing);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("No listeners for type ReplyRequestEventMessage<String,int>"));

    a->accepted = "How";
    a->handler->Enlist();
    EXPECT_EQ(request(), missing) << "declined";
    a->handler->Suspend();
    EXPECT_EQ(request(), missing) << "suspended";
    // b accepts any question, so a rejection here can't come from declining; it shows that the
    // handler went with its object.
    b->handler->Enlist();
    DestroyNow(b);
    EXPECT_EQ(request(), missing) << "its panel is gone";
}

}

}
