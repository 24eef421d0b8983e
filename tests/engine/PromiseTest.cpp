/*
 * Checks how promises pass values and failures along a chain, when handlers run, and what becomes
 * of promises whose owner or last holder goes away. Copies of a promise share one state, which the
 * tests use to settle a promise after handing it to a chain or a combinator. Handlers mostly
 * append to one text, so its content shows both which of them ran and in which order. No frames
 * are needed, as settling runs the handlers at once.
 */
#include "engine/promises/Promise.h"

#include <gtest/gtest.h>

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct PromiseTest : testing::Test {
    ~PromiseTest() override { runs::End(); }
    std::string said;
    // The returned handler takes no value, which Then accepts even on a promise that has one.
    auto Say(std::string word) {
        return [this, word] { said += word; };
    }
};

TEST_F(PromiseTest, HandlersRunInOrderInsideResolveAndAtOnceAfterIt) {
    Promise<int> promise;
    promise.Then(Say("a"));
    promise.Then([&](int value) { said += std::to_string(value); });
    EXPECT_EQ(said, "");
    promise.Resolve(7);
    EXPECT_EQ(said, "a7");
    promise.Resolve(8);
    promise.Then([&](int value) { said += std::to_string(value); });
    EXPECT_EQ(said, "a77") << "settling again changes nothing";
}

TEST_F(PromiseTest, AHandlerMayReturnAValueOrAnotherPromise) {
    Promise<std::string> later;
    // The 2 becomes 4, then the third promise waits for the one the handler returned. When that
    // one gets "four", the last handler gives its length, 4.
    auto length = Promise<int>::Resolved(2)
                      .Then([](int value) { return value * 2; })
                      .Then([&](int) { return later; })
                      .Then([](const std::string& text) { return text.size(); });
    EXPECT_TRUE(length.IsPending());
    later.Resolve("four");
    EXPECT_EQ(length.Value(), 4u);
}

TEST_F(PromiseTest, ASequenceOfManyStepsThatAreDoneAtOnceStaysFlat) {
    int done = 0;
    Promise<> gate;
    // Step 0 counts 1 and step 1 waits at the gate without counting. The other 199'998 then run
    // inside one Resolve, 199'999 in all; a nested call for each would exhaust the stack.
    std::vector<std::function<Promise<>()>> steps(200'000, [&] { return done++, Promise<>::Resolved(); });
    steps[1] = [&] { return gate; };
    auto all = Promises::Sequence(steps);
    EXPECT_EQ(done, 1);
    gate.Resolve();
    EXPECT_EQ(done, 199'999);
    EXPECT_TRUE(all.IsResolved());

    // The second step would set the count to 0, so a count that is not 0 shows it was never
    // called.
    steps = {[&] { return Promise<>::Rejected(FormatException("bad")); }, [&] { return done = 0, Promise<>(); }};
    EXPECT_EQ(MessageOf(Promises::Sequence(steps).MarkHandled().Error()), "bad");
    EXPECT_NE(done, 0) << "nothing follows a failure";
}

TEST_F(PromiseTest, AChainOfManyStaysFlat) {
    constexpr int many = 40'000;
    // Of every four links two add 1, one directly and one through another promise, while Finally
    // and the unused Catch let the value pass. 40'000 links therefore turn 0 into 20'000.
    auto chain = [&](Promise<int> first) {
        for (int i = 0; i < many; i++)
            first = i % 4 == 0   ? first.Then([](int value) { return Promise<int>::Resolved(value + 1); })
                    : i % 4 == 1 ? first.Finally([] {})
                    : i % 4 == 2 ? first.Catch<FormatException>([] { return 0; })
                                 : first.Then([](int value) { return value + 1; });
        return first;
    };
    Promise<int> first, failing;
    auto last = chain(first), failed = chain(failing);
    // Attached to the first promise after the chain was, so it speaks only when the whole chain
    // has run.
    first.Then(Say("after"));
    last.Then([&](int value) { said += std::to_string(value) + " "; });
    first.Resolve(0);
    EXPECT_EQ(said, "20000 after") << "what stands behind a handler comes before the next one";
    // The type differs from the one the links catch, so the failure passes all of them and reaches
    // the end.
    failing.Reject(InvalidOperationException("bad"));
    EXPECT_EQ(MessageOf(failed.MarkHandled().Error()), "bad");
    // The chain is dropped unsettled, so taking apart its 40'000 links must not nest either.
    chain(Promise<int>()); // and nobody ever settles it
}

TEST_F(PromiseTest, CatchPicksByTypeAndLetsOthersPass) {
    auto failed = Promise<>::Rejected(FormatException("bad"));
    auto end =
        failed.Catch<OverflowException>([&] { said += "no"; }).Catch<FormatException>([&](const FormatException& e) {
            said += e.Message();
        });
    EXPECT_EQ(said, "bad");
    EXPECT_TRUE(end.IsResolved());

    auto repaired = Promise<int>::Rejected(FormatException()).Catch([] { return 5; });
    EXPECT_EQ(repaired.Value(), 5);
}

TEST_F(PromiseTest, ARejectHandlerCountsAsHandlingOnlyWhereNoValueIsMissing) {
    auto ignore = [](const std::exception_ptr&) {};
    // Promise<> has no value to supply, so ignoring the failure settles it. With Promise<int> the
    // next handler would lack its int, so the failure stays.
    EXPECT_TRUE(Promise<>::Rejected(FormatException()).Then([] {}, ignore).IsResolved());
    EXPECT_TRUE(Promise<int>::Rejected(FormatException()).Then([](int) {}, ignore).IsRejected());
}

TEST_F(PromiseTest, NobodyIsLeftWaitingForADestroyedOwner) {
    auto panel = New<Object>();
    Promise<> click, answer;
    answer.OwedBy(panel.Get());
    // The handler is tied to the panel. When the panel goes, the promise behind the handler is
    // rejected at once, although the click itself is still pending.
    auto next = click.Then(panel, Say("never"));
    DestroyNow(panel);
    EXPECT_EQ(said, "");
    EXPECT_EQ(TypeNameOf(next.Error()), "OwnerGoneException") << "though nobody ever clicks";
    EXPECT_EQ(TypeNameOf(answer.Error()), "OwnerGoneException");
}

TEST_F(PromiseTest, AllRaceAndSequence) {
    Promise<int> a, b;
    auto all = Promises::All(std::vector{a, b});
    auto first = Promises::Race(std::vector{a, b});
    b.Resolve(2);
    EXPECT_TRUE(all.IsPending());
    a.Resolve(1);
    // The values stand in the order of the promises given, although b was settled first; the race
    // goes to b for the same reason.
    EXPECT_EQ(all.Value(), (std::vector{1, 2}));
    EXPECT_EQ(first.Value(), 2);
    EXPECT_TRUE(Promises::All({}).IsResolved());

    Promise<> step;
    // Both steps return the same promise. Settling it ends the first and lets the second, already
    // settled when it starts, pass directly.
    auto sequence = Promises::Sequence({[&] { return said += "1", step; }, [&] { return said += "2", step; }});
    EXPECT_EQ(said, "1");
    step.Resolve();
    EXPECT_EQ(said, "12");
    EXPECT_TRUE(sequence.IsResolved());
}

TEST_F(PromiseTest, WhatWaitsForAPromiseThatNeverSettlesGoesWithIt) {
    auto value = std::make_shared<int>(1);
    {
        Promise<std::shared_ptr<int>> settled, never;
        auto all = Promises::All(std::vector{settled, never});
        settled.Resolve(value);
        // The pending combination holds the value already delivered. With the block its promises
        // go, and a cycle between them would keep the count above 1.
        EXPECT_GT(value.use_count(), 1);
    }
    EXPECT_EQ(value.use_count(), 1);
}

TEST_F(PromiseTest, OnlyTheEndOfAChainIsReportedAndOnlyOnce) {
    Promises::UnhandledRejection().AddListener(
        [&](const promises::Unhandled& rejection) { said += rejection.promiseName; });
    Promise<> load("Load"), handled("Handled");
    // The failure of Load moves on to Next, which is the end of that chain and the one reported.
    // Handled gets its Catch after the rejection but before the report, which is early enough.
    load.Then([] {}).SetName("Next");
    handled.Reject(FormatException());
    load.Reject(FormatException());
    handled.Catch([] {});
    Promises::ReportUnhandled();
    Promises::ReportUnhandled();
    EXPECT_EQ(said, "Next");
}

TEST_F(PromiseTest, AResolverThatThrowsRejects) {
    Promise<int> promise([](const Promise<int>&) { throw FormatException("bad"); });
    EXPECT_EQ(MessageOf(promise.Error()), "bad");
    promise.MarkHandled();
}

TEST_F(PromiseTest, AHandlerMayDropTheLastCopyOfASettledPromise) {
    auto promise = Promise<std::shared_ptr<int>>::Resolved(std::make_shared<int>(7));
    promise.Then([&](const std::shared_ptr<int>& value) {
        // The value is a reference into the promise's own state, so that state has to outlive the
        // handler even when the last copy outside is dropped. The weak pointer checks this before
        // the value is read.
        std::weak_ptr watched = value;
        promise = nullptr;
        ASSERT_FALSE(watched.expired());
        said = std::to_string(*value);
    });
    EXPECT_EQ(said, "7");
}

}

}
