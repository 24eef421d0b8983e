/*
 * Drives HttpRequest against a DemoServer and checks what a request reports afterwards: status,
 * error, headers, body, progress and the file it wrote. Most tests make a request, configure it,
 * start it and let frames pass until IsDone; nothing completes unless frames run. Faults are
 * arranged on the server with Fail before the request that should meet them and removed with Heal,
 * so the order of these calls matters. Tests of long silences replace the engine's clock with a
 * variable they advance themselves. The getaddrinfo defined here takes the place of the system's,
 * so that one host name can hang.
 */
#include <dlfcn.h>
#include <netdb.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

// Atomic because the lookup that sets it may run on another thread than the test waiting for it.
static std::atomic<bool> isLookingUp = false;

/// The name of one host takes its time, as all do where the name server is silent.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    // A null name is legal for getaddrinfo and must not reach string_view, which would read
    // through it.
    if (name && std::string_view(name) == "silent.test") {
        // Raised before the sleep, so the test can act while the lookup is still under way.
        isLookingUp = true;
        // Twice the three seconds the test allows, so anything that waits for the lookup to return
        // is noticed.
        std::this_thread::sleep_for(std::chrono::seconds(6));
        return EAI_AGAIN;
    }
    // RTLD_NEXT finds the definition that comes after this one in the search order. Calling
    // getaddrinfo by its name here would only enter this function again.
    static const auto lookUp = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return lookUp(name, service, hints, found);
}

namespace merivo {

using testing::HasSubstr;
using testing::IsEmpty;

struct HttpTest : EngineTest {
    // A path with a leading slash goes to the demo server. Everything else is passed on untouched,
    // the empty string included, so tests can hand over malformed addresses and other schemes.
    Ref<HttpRequest> Request(const std::string& path, const std::string& method = "GET") {
        return New<HttpRequest>(method, path.starts_with('/') ? server.Address() + path : path);
    }
    /// Starts it and lets frames pass until it has ended.
    Ref<HttpRequest> Finish(Ref<HttpRequest> request) {
        // The request must not have been started yet, as a second Start throws. If it does not end
        // in time, the expectation fails but the request is still returned.
        request->Start();
        EXPECT_TRUE(RunUntil([&] { return request->IsDone(); })) << request->Url();
        return request;
    }
    std::vector<std::string> FilesIn(const std::string& folder) {
        std::vector<std::string> names;
        // The iterator gives its entries in no particular order, so a comparison of several names
        // would have to sort them first.
        for (auto& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
        return names;
    }

    DemoServer server;
    std::string file = Files::DataFolder() + "/videos/Intro.mp4";
};

TEST_F(HttpTest, ThisMachineIsReachedWithoutAProxy) {
    // Nothing answers at port 1, so a request sent through this proxy would fail. Receiving
    // "hello" therefore shows that the proxy was passed by. The variable goes again before the
    // expectation, as it belongs to the whole process.
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    auto request = Finish(Request("/test/text"));
    unsetenv("http_proxy");
    EXPECT_EQ(request->Body(), "hello") << request->Error();
}

TEST_F(HttpTest, EveryOutcomeIsASuccessAnHttpFailureOrANetworkFailure) {
    struct Case {
        std::string address;
        int status;
        std::string error, body;
    };
    // The error column is a part of the expected message, and an empty one means no error at all.
    // Status -1 stands for the cases without a usable HTTP answer: a refused connection, a scheme
    // that is not accepted, even as the target of a redirect, or an address that cannot be parsed.
    const Case cases[] = {
        {"/test/text", 200, "", "hello"},
        {"/test/fail", 500, "HTTP/1.1 500 Internal Server Error", "boom"},
        {"/test/gateway", 504, "HTTP/1.1 504 Gateway Timeout", ""},
        {"/test/redirect?to=/test/text", 200, "", "hello"},
        {"/test/redirect?to=file:///etc/hostname", -1, "\"file\"", ""},
        {"http://127.0.0.1:1/", -1, "Failed to connect", ""},
        {"ftp://127.0.0.1/", -1, "\"ftp\"", ""},
        {"http://[::", -1, "URL", ""},
        {"", -1, "URL", ""},
    };
    for (auto& expected : cases) {
        auto request = Finish(Request(expected.address));
        EXPECT_EQ(request->Status(), expected.status) << expected.address;
        // The two kinds of failure exclude each other: 500 is an HTTP error only, -1 a network
        // error only, and 200 is neither.
        EXPECT_EQ(request->IsNetworkError(), expected.status < 0);
        EXPECT_EQ(request->IsHttpError(), expected.status >= 400);
        EXPECT_THAT(request->Error(), HasSubstr(expected.error));
        // HasSubstr of an empty text matches anything, so this line is what makes an unexpected
        // error on a success show up.
        EXPECT_EQ(request->Error().empty(), expected.error.empty());
        EXPECT_EQ(request->Body(), expected.body) << expected.address;
    }
}

TEST_F(HttpTest, SendsAnyMethodWithItsHeadersAndBody) {
    auto request = Request("/test/echo", "CREATE");
    // The explicit length keeps the zero byte inside: brace, quote, a, quote, zero, brace are 6
    // bytes. Without it the string would end after 4, and the echoed length would tell.
    request->SetUpload(std::string("{\"a\"\0}", 6), "application/json");
    request->SetHeader("X-Name", "Kari\r\nX-Evil: 1");
    // An empty value still sends the header, with nothing in it, instead of leaving it out.
    request->SetHeader("X-None", "");
    EXPECT_EQ(Finish(request)->Body(), R"({"type":"application/json","length":6})");
    // Header names are found whatever their case.
    EXPECT_EQ(request->Header("Content-TYPE"), "application/json");
    auto headers = server.Requests().at(0)["headers"];
    EXPECT_EQ(headers["X-Name"], "KariX-Evil: 1") << "a line break begins no other header";
    EXPECT_EQ(headers["X-None"], "");
    EXPECT_FALSE(headers.contains("Accept")) << "nobody has set it";

    // A POST without an upload announces a body of length 0 and no type.
    EXPECT_EQ(Finish(Request("/test/echo", "POST"))->Body(), R"({"type":"","length":0})");
    EXPECT_THAT(Finish(Request("/test/text", "HEAD"))->Body(), IsEmpty());
}

TEST_F(HttpTest, AddressesMayBeWrittenAsPeopleDo) {
    // Characters that may not stand in an address are escaped byte by byte in UTF-8, so å becomes
    // %C3%A5 and the line break %0D%0A. Escapes already present, %20 and %41, stay as they are and
    // are not escaped a second time.
    Finish(Request("/test/Blå dør\r\n{1}%20x?a=ø&b=%41"));
    auto received = server.Requests().at(0);
    EXPECT_EQ(received["path"], "/test/Bl%C3%A5%20d%C3%B8r%0D%0A%7B1%7D%20x");
    EXPECT_EQ(received["query"], "a=%C3%B8&b=%41");
}

TEST_F(HttpTest, ATimeoutBeginsWithTheTransferAndSaysSo) {
    std::vector<Ref<HttpRequest>> silent;
    // Eight unanswered requests take all the places there are. The ninth gets its turn when one of
    // them times out after 5 seconds, later than its own 4 seconds would allow if they counted
    // from Start.
    for (int i = 0; i < 8; i++) {
        silent.push_back(Request("/test/slow"));
        silent.back()->SetTimeout(5);
        silent.back()->Start();
    }
    auto late = Request("/test/text"); // waits for one of them to end
    late->SetTimeout(4);
    late->Start();
    EXPECT_TRUE(HurryUntil([&] { return late->IsDone() && silent.back()->IsDone(); }));
    EXPECT_EQ(late->Body(), "hello");
    EXPECT_EQ(silent[0]->Status(), -1);
    EXPECT_THAT(silent[0]->Error(), HasSubstr("timeout"));
}

TEST_F(HttpTest, AnAnswerThatCameWhileTheAppStoodStillCounts) {
    // The answer is ready after 0.3 seconds, well within the 1.1 allowed, but no frame looks at it
    // until 1.2 seconds have passed. The timeout must not win over an answer that is already
    // there.
    server.Fail({.path = "/test/text", .delay = 0.3});
    auto question = Request("/test/text");
    question->SetTimeout(1.1);
    question->Start();
    // The request has to reach the server before the thread sleeps, or there would be no answer to
    // find afterwards.
    RunUntil([&] { return !server.Requests().empty(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    EXPECT_TRUE(RunUntil([&] { return question->IsDone(); }));
    EXPECT_EQ(question->Body(), "hello");
}

TEST_F(HttpTest, AStalledDownloadEndsAndKeepsNobodyWaitingMeanwhile) {
    server.Fail({.path = "/test/big", .stallAfter = 1000});
    double time = 0;
    // From here on engine time moves only where the test adds to it, so none of the downloads can
    // time out before that.
    Clock::SetRealTime([&] { return time; });
    std::vector<Ref<HttpRequest>> stalled;
    for (int i = 0; i < 20; i++) {
        stalled.push_back(Request("/test/big"));
        // Even ones are in the foreground and odd ones in the background, so both kinds are
        // stalled when the question is asked.
        stalled.back()->SetInBackground(i % 2);
        stalled.back()->Start();
    }
    auto question = Request("/test/text");
    question->SetTimeout(5);
    EXPECT_EQ(Finish(question)->Body(), "hello");
    // Makes sure the first download has received some of its bytes, so the jump in time falls into
    // the middle of a transfer.
    EXPECT_TRUE(RunUntil([&] { return stalled[0]->Progress() > 0; }));
    time += 100; // the app stood still: that says nothing about the server
    Step();
    EXPECT_FALSE(stalled[0]->IsDone());
    // Now the time passes in frames of a tenth of a second, and silence spread over many frames
    // does count against the server.
    EXPECT_TRUE(RunUntil([&] {
        time += 0.1;
        return stalled[0]->IsDone();
    }));
    EXPECT_THAT(stalled[0]->Error(), HasSubstr("timeout"));
}

TEST_F(HttpTest, AServerThatDripsCountsAsSilent) {
    double time = 0;
    Clock::SetRealTime([&] { return time; });
    auto download = Request("/test/drip");
    download->Start();
    EXPECT_TRUE(RunUntil([&] {
        // Each frame takes about 10 real milliseconds but counts as 100, so the clock runs roughly
        // ten times too fast while the server still gets real time to send.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        time += 0.1;
        return download->IsDone();
    }));
    EXPECT_LT(time, 40);
    EXPECT_THAT(download->Error(), HasSubstr("timeout"));
}

TEST_F(HttpTest, ASilentServerIsWaitedForOnce) {
    double time = 0;
    Clock::SetRealTime([&] { return time; });
    // Returns the simulated seconds from the start of a request to its end. Each round of the loop
    // adds a tenth of a second, whether the request ends by an answer or by giving up.
    auto secondsUntilGivenUp = [&](bool isInBackground = false) {
        auto download = Request("/test/text");
        download->SetInBackground(isInBackground);
        download->Start();
        double start = time;
        while (!download->IsDone()) {
            DemoServer::LetAllCatchUp();
            Step();
            time += 0.1;
        }
        return time - start;
    };
    server.Fail({.silent = true});
    // The order of these calls is the test, since each depends on what the earlier ones found out.
    // The first wait takes the full 15 seconds, the next in the foreground only 3 because the
    // server is known to be silent, while the background keeps its 15. One answer after Heal
    // restores the full patience.
    EXPECT_NEAR(secondsUntilGivenUp(), 15, 1.5);
    EXPECT_NEAR(secondsUntilGivenUp(), 3, 1.5);
    EXPECT_NEAR(secondsUntilGivenUp(true), 15, 1.5) << "nobody waits for it";
    server.Heal();
    EXPECT_LT(secondsUntilGivenUp(), 3);
    server.Fail({.silent = true});
    EXPECT_NEAR(secondsUntilGivenUp(), 15, 1.5) << "it had come back";
}

TEST_F(HttpTest, WhatSomebodyWaitsForPassesTheBackground) {
    std::vector<Ref<HttpRequest>> later;
    // Ten slow requests occupy the places open to the background, so another one in the background
    // is still waiting after a tenth of a second. Moving it to the foreground after its Start is
    // enough to let it pass them.
    for (int i = 0; i < 10; i++) {
        later.push_back(Request("/test/slow"));
        later.back()->SetInBackground(true);
        later.back()->Start();
    }
    auto wanted = Request("/test/text");
    wanted->SetInBackground(true);
    wanted->Start();
    Run(0.1);
    EXPECT_FALSE(wanted->IsDone());
    wanted->SetInBackground(false);
    EXPECT_TRUE(RunUntil([&] { return wanted->IsDone(); }));
}

TEST_F(HttpTest, RedirectsAreFollowedAsFarAsAllowed) {
    auto unfollowed = Request("/test/redirect?to=/test/text");
    // With a limit of 0 the redirect itself is the answer. Status 302 lies below 400 and so is not
    // a failure.
    unfollowed->SetRedirectLimit(0);
    EXPECT_EQ(Finish(unfollowed)->Status(), 302);
    EXPECT_EQ(unfollowed->Header("Location"), "/test/text");
    EXPECT_FALSE(unfollowed->HasFailed());

    // The target is itself a redirect, so reaching the text takes two steps. The second one
    // exceeds the limit of 1.
    auto limited = Request("/test/redirect?to=/test/redirect?to=/test/text");
    limited->SetRedirectLimit(1);
    EXPECT_EQ(Finish(limited)->Error(), "Redirect limit exceeded");
    EXPECT_EQ(limited->Status(), -1);
}

TEST_F(HttpTest, RedirectsCarryCredentialsOnlyToTheSameHost) {
    DemoServer stranger;
    // An empty target makes a redirect within the same server; the other leads to the stranger,
    // whose address differs.
    for (const std::string& target : {std::string(), stranger.Address()}) {
        auto request = Request("/test/redirect?to=" + target + "/test/text", "POST");
        request->SetHeader("API-Token", "secret");
        request->SetUpload("{}", "application/json");
        EXPECT_EQ(Finish(request)->Body(), "hello");
    }
    // The server's entry 0 is the POST that was redirected and entry 1 what followed it. The
    // stranger saw nothing but the followed request.
    auto known = server.Requests().at(1), foreign = stranger.Requests().at(0);
    EXPECT_TRUE(known["headers"].contains("API-Token"));
    EXPECT_FALSE(foreign["headers"].contains("API-Token"));
    // After a plain redirect the POST goes on as a GET without its body.
    EXPECT_EQ(foreign["method"], "GET");
    EXPECT_EQ(foreign["body"], "");

    // These two statuses ask for the same method and body again. That is done within the same
    // host, but towards another one the request fails, so the body never gets there.
    for (const char* status : {"307", "308"}) {
        for (const std::string& target : {std::string(), stranger.Address()}) {
            auto request =
                Request("/test/redirect?status=" + std::string(status) + "&to=" + target + "/test/echo", "POST");
            request->SetUpload("my password", "text/plain");
            EXPECT_EQ(Finish(request)->HasFailed(), !target.empty());
        }
    }
    // Still only the one request from the first loop.
    EXPECT_EQ(stranger.Requests().size(), 1u);
}

TEST_F(HttpTest, ABodyReplacesItsFileOnlyAsAWhole) {
    auto download = [&](const std::string& path) {
        auto request = Request(path);
        request->SetFile(file);
        return Finish(request);
    };
    EXPECT_EQ(download("/test/text")->Status(), 200);
    EXPECT_EQ(Files::Read(file), "hello");

    // The text of an error page is found in the body and does not go into the file.
    EXPECT_EQ(download("/test/fail")->Body(), "boom");
    server.Fail({.path = "/test/big", .cutAfter = 600'000});
    EXPECT_EQ(download("/test/big")->Status(), -1);
    server.Heal();
    // Cuts the connection within the head, where the 600'000 above cut it within the body.
    server.Fail({.path = "/test/big", .cutsHead = true});
    EXPECT_EQ(download("/test/big")->Status(), -1);
    EXPECT_EQ(Files::Read(file), "hello") << "after an error page and cut transfers";

    server.Heal();
    // The leftover is twice as long as the new body of 1 << 20 bytes. Appending to it, or writing
    // over it without shortening it, would leave question marks in the result.
    Files::Write(file + ".part1", std::string(2 << 20, '?')); // as a killed run leaves it
    download("/test/big");
    EXPECT_EQ(Files::Read(file), std::string(1 << 20, 'x'));
    // Partial files have to be gone by the end, the leftover included.
    EXPECT_THAT(FilesIn(Files::DataFolder() + "/videos"), testing::ElementsAre("Intro.mp4"));
}

TEST_F(HttpTest, AnAnnouncedSizeMayBeWrongButNotByFar) {
    // Too small and too large announcements both pass, such as 900'000 for a body of 1'048'576
    // bytes. What fails is a body far beyond its announcement.
    for (auto [path, announced, isGood] : {std::tuple("/test/text", 3, true),
                                           {"/test/text", 3000, true},
                                           {"/test/big", 900'000, true},
                                           {"/test/huge", 1000, false}}) {
        auto request = Request(path);
        request->SetFile(file);
        request->SetExpectedSize(announced);
        EXPECT_EQ(Finish(request)->HasFailed(), !isGood) << path << " " << announced << " " << request->Error();
    }
    // The order of the rows matters: the failed last one must leave the file of the one before it.
    EXPECT_EQ(Files::Read(file), std::string(1 << 20, 'x'));
}

TEST_F(HttpTest, TwoDownloadsOfOneFileDontMix) {
    // All three write to the same file at the same time and succeed. What remains has to be one
    // whole body of the big download, neither a mixture nor the "hello" of the request started
    // last.
    std::vector<Ref<HttpRequest>> requests{Request("/test/big"), Request("/test/big"), Request("/test/text")};
    for (auto& request : requests) {
        request->SetFile(file);
        request->Start();
    }
    for (auto& request : requests) {
        EXPECT_TRUE(RunUntil([&] { return request->IsDone(); }));
        EXPECT_FALSE(request->HasFailed()) << request->Error();
    }
    EXPECT_EQ(Files::Read(file), std::string(1 << 20, 'x'));
}

TEST_F(HttpTest, ReportsHowFarADownloadIs) {
    // 600'000 of 1'048'576 bytes are about 0.57, which the bounds 0.5 and 0.6 enclose. The fault
    // applies once, so the second download of the same path runs to its end.
    server.Fail({.path = "/test/big", .times = 1, .stallAfter = 600'000});
    auto stalled = Request("/test/big");
    stalled->Start();
    EXPECT_TRUE(RunUntil([&] { return stalled->Progress() >= 0.5; }));
    EXPECT_LT(stalled->Progress(), 0.6);
    EXPECT_FALSE(stalled->IsDone());
    stalled->Cancel();
    EXPECT_EQ(Finish(Request("/test/big"))->Progress(), 1);
}

TEST_F(HttpTest, ACompressedAnswerIsWorthWhatIsInIt) {
    // The gzip coding has to be undone, whereas a name that is no compression leaves the body as
    // it came, also in a list of several.
    for (std::string encoding : {"gzip", "utf-8", "aws-chunked", "aws-chunked,gzip"})
        for (std::string expect : {"", "100-continue"}) { // the server says so before it answers
            server.Fail({.path = "/test/text", .times = 1, .encoding = encoding});
            auto request = Request("/test/text");
            request->SetHeader("Expect", expect);
            EXPECT_EQ(Finish(request)->Body(), "hello") << encoding;
        }
    // A single byte cannot be a whole deflate stream, so the transfer is complete but its content
    // is not. That has to be an error instead of a shortened body.
    server.Fail({.path = "/test/text", .times = 1, .body = "\x1f", .encoding = "deflate"});
    EXPECT_EQ(Finish(Request("/test/text"))->Error(), "The answer ends before its end");

    auto download = [&](const std::string& path, int64_t announced) {
        auto request = Request(path);
        request->SetFile(file);
        request->SetExpectedSize(announced);
        return request;
    };
    constexpr int64_t size = 1 << 20; // and a thousandth of it on the way
    // The compressed body is about a thousand bytes long, so 600 of them are a little more than
    // half, hence the bounds 0.4 and 0.7.
    server.Fail({.path = "/test/big", .times = 1, .encoding = "gzip", .stallAfter = 600});
    auto stalled = download("/test/big", size);
    stalled->Start();
    EXPECT_TRUE(RunUntil([&] { return stalled->Progress() > 0.4; }));
    EXPECT_LT(stalled->Progress(), 0.7);
    stalled->Cancel();
    server.Fail({.path = "/test/big", .times = 1, .encoding = "gzip", .cutAfter = 600});
    EXPECT_TRUE(Finish(download("/test/big", size))->HasFailed());
    // No download in this test has succeeded so far, so the target must not exist at all.
    EXPECT_FALSE(Files::Exists(file));
    // Without a number of times the fault stays, so it covers both of the following downloads.
    server.Fail({.path = "/test/*", .encoding = "gzip"});
    EXPECT_EQ(Finish(download("/test/big", size))->Error(), "");
    EXPECT_EQ(Files::Read(file), std::string(size, 'x'));
    EXPECT_TRUE(Finish(download("/test/huge", 1000))->HasFailed()) << "a few bytes can become a full disk";
}

TEST_F(HttpTest, RunsToItsEndWhenNobodyHoldsItAndTellsOnce) {
    int completions = 0;
    {
        // This is the only reference the test holds, and it ends with the block while the request
        // is still running. The request has to be kept alive elsewhere until its listeners are
        // told.
        auto request = Request("/test/text", "POST");
        request->Completed().AddListener([&](const Ref<HttpRequest>& ended) {
            EXPECT_EQ(ended->Body(), "hello");
            completions++;
            throw Exception("a listener's own trouble");
        });
        request->Start();
        EXPECT_THROW(request->Start(), InvalidOperationException);
        EXPECT_THROW(request->SetUpload("", ""), InvalidOperationException);
    }
    EXPECT_TRUE(RunUntil([&] { return completions > 0; }));
    // Gives a second notification the frames it would need to appear.
    Run(0.1);
    EXPECT_EQ(completions, 1);
    // The listener's exception ends up in the log, once, and does not stop the frame.
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Exception: a listener's own trouble"));
}

TEST_F(HttpTest, ACancelledRequestTellsThoseWhoWait) {
    auto request = Request("/test/slow");
    bool isTold = false;
    request->Completed().AddListener([&] { isTold = true; });
    request->Start();
    Run(0.1);
    request->Cancel();
    // Listeners hear of the end in a later frame, so the code that calls Cancel is not entered
    // again in the middle of its own work.
    EXPECT_FALSE(isTold) << "inside the call";
    Step();
    EXPECT_TRUE(isTold);
    EXPECT_TRUE(request->IsNetworkError());
}

TEST_F(HttpTest, NobodyWaitsForTheNameOfAHostToGiveUpOrToLeave) {
    // With a proxy set, the proxy would look the name up and the slow lookup above would not be
    // reached.
    unsetenv("http_proxy");
    for (bool leaves : {false, true}) {
        isLookingUp = false;
        auto request = Request("http://silent.test/");
        request->Start();
        // Without a lookup under way, the measured time would prove nothing, so the test stops
        // here if none begins.
        ASSERT_TRUE(RunUntil([] { return isLookingUp.load(); }));
        const auto start = std::chrono::steady_clock::now();
        // Either the request is cancelled, or the whole engine ends while the lookup still sleeps.
        // The second comes last, as no frame can run after it.
        if (leaves) EndEngine();
        else request->Cancel();
        if (!leaves) Step();
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
    }
}

// A run must not be reported twice because the first answer was lost.
TEST_F(HttpTest, NeverRepeatsWhatTheServerMayHaveActedOn) {
    Finish(Request("/test/text")); // leaves an open connection behind
    // Makes the count below start from nothing, without the request that opened the connection.
    server.ForgetRequests();
    // The server has received the request when it closes the connection without an answer. Sending
    // it again on a new connection would make the count 2.
    server.Fail({.path = "/test/echo", .times = 1, .cutAfter = 0});
    EXPECT_EQ(Finish(Request("/test/echo", "POST"))->Status(), -1);
    EXPECT_EQ(server.Requests().size(), 1);
}

TEST_F(HttpTest, LocalAddressesReachOnlyTheAppsOwnFolders) {
    Files::Write(Files::DataFolder() + "/a #1?%20.txt", "mine");
    // The rest of a local address is taken literally: # and ? do not split it, and %20 stays three
    // characters.
    EXPECT_EQ(Finish(Request("file://" + Files::DataFolder() + "/a #1?%20.txt"))->Body(), "mine");
    EXPECT_EQ(Finish(Request("file:///" + Files::DataFolder() + "/a #1?%20.txt"))->Body(), "mine");
    // A file missing inside the folder gives 404, like a page a server does not have, while a
    // place outside gives -1.
    EXPECT_EQ(Finish(Request("file://" + Files::DataFolder() + "/b.txt"))->Status(), 404);

    // The link lies inside the folder but leads out of it, so what counts is where a path really
    // ends.
    std::filesystem::create_symlink("/etc", Files::DataFolder() + "/link");
    // The last path is joined without a slash. The result begins with the text of the folder's
    // name yet names a neighbour, so comparing the beginnings of texts would not be enough.
    for (const char* path : {"/../../etc/hostname", "/link/hostname", "x/../../etc/hostname"})
        EXPECT_EQ(Finish(Request("file://" + Files::DataFolder() + path))->Status(), -1) << path;
    EXPECT_EQ(Finish(Request("file:///etc/hostname"))->Status(), -1);
    EXPECT_EQ(Finish(Request("file:"))->Status(), -1);
}

}
