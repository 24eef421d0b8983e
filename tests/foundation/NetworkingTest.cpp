/*
 * Sends requests to the fixture's server and checks how their outcome reaches a promise: as a
 * value, an error, a timeout, progress or a texture. A test starts a request, lets the engine run
 * until the promise is settled, then inspects it. The URL tests need neither engine nor server and
 * set two readers of query strings side by side, one that keeps the text raw and one that decodes
 * it.
 */
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/UrlUtility.h"
#include "foundation/networking/WebRequest.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::StartsWith;

struct NetworkingTest : EngineTest {
    // Runs the engine until the promise is no longer pending and marks it as handled, since
    // several tests expect a rejection. If the wait fails, the test is marked as failed but goes
    // on with a pending promise, as EXPECT_TRUE doesn't return.
    template <class T>
    Promise<T> Settle(Promise<T> promise) {
        EXPECT_TRUE(RunUntil([&] { return !promise.IsPending(); }));
        promise.MarkHandled();
        return promise;
    }
    std::string Body(const Ref<HttpRequest>& request) {
        return Settle(WebRequestPromiseExtensions::Promise(request)).Value()->Body();
    }

    DemoServer server;
};

TEST_F(NetworkingTest, OnlyJsonWithContentIsSent) {
    // Blanks and line ends around {} are ignored, and what is left counts as no content. A tab
    // isn't ignored, so the last text is sent with all its 3 bytes.
    const std::pair<const char*, const char*> cases[] = {
        {"", R"({"type":"","length":0})"},
        {" {}\r\n", R"({"type":"","length":0})"},
        {"{ }", R"({"type":"application/json","length":3})"},
        {"\t{}", R"({"type":"application/json","length":3})"},
    };
    for (auto& [json, received] : cases)
        EXPECT_EQ(Body(HttpRequestHelper::Post(server.Address() + "/test/echo", json)), received) << json;
}

TEST_F(NetworkingTest, AFailureTellsWhatTheServerSaidButNotWhatWasSent) {
    auto request = HttpRequestHelper::Post(server.Address() + "/test/fail", R"({"password": "1234"})");
    auto failed = Settle(WebRequestPromiseExtensions::Promise(request));
    // The response body is quoted in full, while the password from the request must not appear.
    std::string message = "[HTTP/1.1 500 Internal Server Error] POST " + server.Address() +
                          "/test/fail \n(Response-Body START)\nboom\n(Response-Body END)";
    EXPECT_TRUE(HandleAs<EngineWebException>(failed.Error(), [&](auto& exception) {
        EXPECT_EQ(exception.Message(), message);
        EXPECT_EQ(exception.StatusCode(), 500);
        EXPECT_EQ(exception.Request(), request);
    }));
    // The request is already finished, so a new promise for it is rejected at once, without
    // running the engine.
    EXPECT_TRUE(WebRequestPromiseExtensions::Promise(request).MarkHandled().IsRejected()) << "without another try";

    auto unreachable = Settle(WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get("http://127.0.0.1:1/")));
    EXPECT_TRUE(HandleAs<EngineWebException>(unreachable.Error(), [&](auto& exception) {
        // Nobody answered, so there is no status, hence -1, and no body section after the address.
        EXPECT_THAT(exception.Message(), testing::EndsWith("] GET http://127.0.0.1:1/ "));
        EXPECT_EQ(exception.StatusCode(), -1);
    }));
}

TEST_F(NetworkingTest, OnlyASilentServerIsATimeout) {
    for (const char* path : {"/test/slow", "/test/gateway"}) {
        auto request = HttpRequestHelper::Get(server.Address() + path);
        request->SetTimeout(0.2);
        Settle(WebRequestPromiseExtensions::Promise(request));
        // Both requests have the same limit, but one of them counts as timed out. The std::string
        // makes this a comparison of text instead of pointers.
        EXPECT_EQ(WebRequestPromiseExtensions::IsTimedOut(*request), path == std::string("/test/slow"));
    }
}

TEST_F(NetworkingTest, PromisesReportProgressUntilTheyAreSettled) {
    std::vector<float> shares;
    auto download = WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get(server.Address() + "/test/big"));
    download.OnProgress([&](float share) { shares.push_back(share); });
    EXPECT_TRUE(Settle(download).IsResolved());
    size_t count = shares.size();
    Run(0.1);
    EXPECT_EQ(shares.size(), count);
    ASSERT_FALSE(shares.empty());
    // Searches for a share that isn't followed by a larger one. Together with the two bounds
    // below, this puts all shares above 0 and at most at 1.
    EXPECT_TRUE(std::ranges::adjacent_find(shares, std::greater_equal()) == shares.end());
    EXPECT_GT(shares.front(), 0);
    EXPECT_LE(shares.back(), 1);
}

TEST_F(NetworkingTest, PicturesComeAsTextures) {
    auto picture = Settle(WebRequest<>::Media::FetchTexture2D(server.Address() + "/test/pixel.png"));
    ASSERT_TRUE(picture.IsResolved());
    EXPECT_EQ(picture.Value().value->Size(), (Vector2{2, 1}));
    EXPECT_EQ(picture.Value().value->Pixels()[0], Color32(Color::Red()));
    EXPECT_THROW(picture.Value().webRequest->Send(), InvalidOperationException);

    // Dropping the readable copy keeps the size but leaves no pixels to read.
    auto shown = HttpRequestHelper::GetTexture(server.Address() + "/test/pixel.png", ReadableCopy::Drop);
    Settle(WebRequestPromiseExtensions::Promise(shown));
    EXPECT_EQ(shown->GetTexture()->Size(), (Vector2{2, 1}));
    EXPECT_THAT(shown->GetTexture()->Pixels(), IsEmpty());

    auto missing = Settle(WebRequest<>::Media::FetchTexture2D(server.Address() + "/test/fail"));
    EXPECT_EQ(TypeNameOf(missing.Error()), "WebRequestException");
    EXPECT_THAT(MessageOf(missing.Error()), testing::EndsWith("] GET " + server.Address() + "/test/fail "))
        << "without what is no text";
    auto text = Settle(WebRequest<>::Media::FetchTexture2D(server.Address() + "/test/text"));
    EXPECT_EQ(TypeNameOf(text.Error()), "FormatException");
    EXPECT_EQ(TakeLog().size(), 1) << "the decoder's own line";
}

TEST(UrlTest, PlainParametersStayAsTheyStand) {
    // Parts are split at their first = and not decoded, so e keeps its %20, the second = and the
    // #. b has an empty value and c none; =d has no name before the = and is read whole as a name.
    // Empty and blank parts are skipped.
    EXPECT_THAT(UrlUtility::IterateUrlQueryParams("merivo://open?a=1&b=&c&=d&& &e=%20f=#g"),
                ElementsAre(Pair("a", "1"), Pair("b", ""), Pair("c", std::nullopt), Pair("=d", std::nullopt),
                            Pair("e", "%20f=#g")));
    EXPECT_THAT(UrlUtility::IterateUrlQueryParams("a=1"), ElementsAre(Pair("a", "1")));
    EXPECT_THAT(UrlUtility::IterateUrlQueryParams(" "), ElementsAre());
    EXPECT_THAT(UrlUtility::IterateUrlQueryParams("merivo://open?"), ElementsAre());

    UrlUtility::Value value;
    EXPECT_TRUE(UrlUtility::TryGetQueryParam("?a=1&a=2", "a", value));
    EXPECT_EQ(value, "1");
    EXPECT_TRUE(UrlUtility::TryGetQueryParam("?c", "c", value));
    EXPECT_EQ(value, std::nullopt);
    EXPECT_FALSE(UrlUtility::TryGetQueryParam("?a=1", "A", value));
    // A miss leaves an empty text, which differs from the nullopt of a name without =.
    EXPECT_EQ(value, "");
    EXPECT_THROW(UrlUtility::TryGetQueryParam("?a=1", " ", value), ArgumentOutOfRangeException);

    std::map<std::string, UrlUtility::Value> parameters;
    EXPECT_TRUE(UrlUtility::TryGetQueryParams("merivo://open", parameters)) << "all of it is one name";
    // A repeated name is an error when a map is filled, whereas the single lookup takes the first
    // value.
    EXPECT_THROW(UrlUtility::TryGetQueryParams("?a=1&a=2", parameters), ArgumentException);
}

TEST(UrlTest, EscapedParametersAreRead) {
    std::map<std::string, std::string> parameters;
    // A second ? separates like &, + becomes a blank, and g loses what follows its second =. The
    // incomplete %4 stays as it is, while %FF alone isn't valid UTF-8 and becomes U+FFFD.
    EXPECT_TRUE(
        HttpRequestHelper::TryGetUrlParams("https://x/cb?a=1?b=x%20%C3%A6&c=d+e&&f&=x&g=1=2&h=%4&i=%FFA", parameters));
    EXPECT_THAT(parameters, ElementsAre(Pair("", "x"), Pair("a", "1"), Pair("b", "x æ"), Pair("c", "d e"),
                                        Pair("f", ""), Pair("g", "1"), Pair("h", "%4"), Pair("i", "\uFFFDA")));
    // Without a ? there is no query here, whereas UrlUtility reads the same text as a parameter.
    EXPECT_FALSE(HttpRequestHelper::TryGetUrlParams("a=1", parameters));
    EXPECT_FALSE(HttpRequestHelper::TryGetUrlParams("https://x/?", parameters));
    // %61 decodes to a, so the same name comes twice.
    EXPECT_THROW(HttpRequestHelper::TryGetUrlParams("?a=1&%61=2", parameters), ArgumentException);
    EXPECT_THROW(HttpRequestHelper::TryGetUrlParams("", parameters), ArgumentNullException);
}

}
