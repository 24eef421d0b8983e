/*
 * Sends the app's API requests to a demo server and checks answers, errors, copies on the device
 * and what reaches the log. The fixture starts the server and adds its configuration to the
 * resources; a test then signs in if it needs to, makes a request and steps the engine until the
 * promise settles. The session in API decides whose token and whose folder of copies are used.
 * Failures ordered from the server stay in force until their count is used up or Heal is called.
 * Further tests cover building addresses, changing requests and encryption, for which no answer is
 * awaited.
 */
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "services/backend/ApiWebRequestFactory.h"
#include "services/backend/Crypto.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/backend/requests/PlaythroughRequests.h"
#include "services/backend/requests/ProductRequests.h"
#include "services/backend/requests/UserRequests.h"
#include "services/config/App.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct ApiTest : EngineTest {
    DemoServer server;
    // The server is a member, so it is constructed before this body asks for its folder.
    ApiTest() { Resources::AddFolder(server.ConfigFolder()); }

    // Steps the engine until the promise settles, for at most ten seconds of real time. After that
    // it returns the promise still pending, so callers have to look at the result. A promise that
    // is settled already comes back without a step. It is marked as handled first, because the
    // tests inspect rejections themselves.
    template <class T>
    Promise<T> Settled(Promise<T> promise) {
        promise.MarkHandled();
        for (double end = Clock::RealTime() + 10; promise.IsPending() && Clock::RealTime() < end;) Step(0.001);
        return promise;
    }
    // Logs in by password and makes the answer's token the current session. Each name gets a
    // folder of its own below the data folder, which keeps the learners' copies apart.
    void SignInAs(const std::string& name) {
        auto request = New<LoginByPassword>();
        request->username = name;
        request->password = server.Password(name);
        request->companyNameKey = "Acme";
        auto answer = Settled(API::Request(request));
        API::SetSession({answer.Value().response->accessToken, Files::DataFolder() + "/" + name});
    }
};

TEST_F(ApiTest, ALearnerSignsInAndReportsARun) {
    SignInAs("kari");
    EXPECT_EQ(Settled(API::Request(New<UserSelfRequest>())).Value().response->username, "kari");
    EXPECT_EQ(Settled(API::Request(New<CompanyInfoRequest>())).Value().response->supportedLocales.All().size(), 2u);

    // Each request needs the one before: the access list gives the scenario's token, creating the
    // run gives its id, and stopping that run with a score of 80 makes 80 the high score in the
    // user's state.
    auto access = Settled(API::Request(New<ApplicationScenarioAccessRequest>()));
    std::string scenario = access.Value().response->at(0).token;
    auto run = Settled(API::Request(New<CreatePlaythroughRequest>(scenario, PlaythroughTags())));
    PlaythroughScore score{"Service", true, true, false, 100, 80, {}};
    Settled(API::Request(New<ModifyPlaythroughRequest>(
        run.Value().response->id, PlaythroughData::LifetimeState::Stopped, std::vector{score}, std::nullopt)));
    auto state = Settled(API::Request(New<UserStateRequest>()));
    EXPECT_EQ(state.Value().response->status->scenarios.at(0).second.highScore, 80);
}

TEST_F(ApiTest, OddAnswersAboutTheCompanyKeepNobodyOut) {
    // Starts the app afresh with the given answer about the company. Restart drops the resource
    // folders, so the server's has to be added again, and Heal removes the order of the previous
    // call before the new one is placed. Copies on the device survive this, on which the last
    // start below relies.
    auto start = [&](const std::string& company) {
        Restart();
        Resources::AddFolder(server.ConfigFolder());
        server.Heal();
        server.Fail({.path = "/api/v1/companies/current", .status = 200, .body = company});
        return Settled(App::Initialize());
    };
    EXPECT_TRUE(start("").IsRejected()) << "there is nobody to ask how to sign in";
    // Three fields have the wrong form: an object for the locales, an object among the steps and a
    // list for the default locale. Only these parts are left out, so the name, the tenant and the
    // steps "a" and "b" remain.
    EXPECT_TRUE(start(R"({"name": "Acme", "supported_locales": {}, "onboarding_steps": ["a", {}, "b"],
                          "default_locale": ["en"], "azure_tenant": "t"})")
                    .IsResolved());
    EXPECT_EQ(App::Info::Company()->name + App::Info::Company()->azureTenant, "Acmet");
    EXPECT_EQ(App::Info::Company()->onboardingSteps, (std::vector<std::string>{"a", "b"}));
    const char* doubled = R"({"name": "Shop", "supported_locales": [{"nb": "Norsk"}, {"nb": "Norsk"}]})";
    // Read strictly, the repeated name is an error. The start of the app drops the list instead
    // and goes on with no locales.
    EXPECT_THROW(JsonConverter::Deserialize<backend::Company>(doubled), JsonException);
    EXPECT_TRUE(start(doubled).IsResolved());
    EXPECT_TRUE(App::Info::Company()->supportedLocales.All().empty());
    // The same empty answer was rejected at first, when there was no copy. Now the copy of "Shop"
    // steps in.
    EXPECT_TRUE(start("").IsResolved());
    EXPECT_EQ(App::Info::Company()->name, "Shop") << "the last good answer";
    LogsOnly({"Left out: onboarding_steps[", "Left out: default_locale is no String.",
              "Left out: The name nb stands in the list twice."});
}

TEST_F(ApiTest, NoSecretReachesTheLog) {
    SignInAs("kari");
    Settled(API::Request(New<UserSelfRequest>()));
    Settled(API::Request(New<LogoutRequest>(API::CurrentSession().accessToken)));
    auto withCode = New<LoginBySmsCode>();
    withCode->code = "47114711";
    Settled(API::Request(withCode));
    // Its body has no blanks after most colons, and its token is an object with a brace inside a
    // string. Masking has to replace that whole object, not stop at the first brace, and must
    // leave token_type alone, whose name merely begins like a secret's.
    struct Compact : ApiRequest<ResponseHelper::Default> {
        Compact() : ApiRequest({"/signin", HttpMethod::Post, TokenRequirement::ApiToken}) {}
        std::string GetRequestBody() const override {
            return R"({"token":{"of":"4711}"},"token_type":"a", "code":"4711" })";
        }
    };
    Settled(API::Request(New<Compact>()));
    // Joined into one text so that a secret is found in whichever line it stands.
    std::string log;
    for (auto& line : TakeLog(true)) log += line + "\n";
    EXPECT_THAT(log, testing::HasSubstr("\"password\": \"***\""));
    EXPECT_THAT(log, testing::HasSubstr(R"({"token": "***","token_type":"a", "code": "***" })"));
    EXPECT_THAT(log, testing::HasSubstr("--header 'Authorization: ***'"));
    for (auto& secret :
         {server.Password("kari"), server.ApiToken(), API::CurrentSession().accessToken, *withCode->code})
        EXPECT_THAT(log, testing::Not(testing::HasSubstr(secret)));
}

TEST_F(ApiTest, FailuresSayWhatIsWrong) {
    // Takes any promise, since each request has its own response type, and gives the name of the
    // error's type.
    auto failure = [&](auto promise) { return TypeNameOf(Settled(promise).Error()); };
    // Nobody has signed in yet, so there is no access token to send.
    EXPECT_EQ(failure(API::Request(New<UserSelfRequest>())), "NoAccessTokenException");
    server.Fail({.path = "/api/v1/products/current", .times = 1, .status = 401});
    EXPECT_EQ(failure(API::Request(New<ProductInfoRequest>())), "InvalidApiTokenException");
    server.Fail({.path = "/api/v1/products/current", .times = 1, .status = 200, .body = "{"});
    EXPECT_EQ(failure(API::Request(New<ProductInfoRequest>())), "JsonException");

    server.Fail({.path = "/api/v1/products/current", .status = 200, .body = "{"});
    server.ForgetRequests();
    // An unreadable body is worth another try: the 3 counts all attempts, the first included, and
    // each leaves one line in the log.
    EXPECT_EQ(failure(API::RequestRetry(New<ProductInfoRequest>(), 3)), "JsonException");
    EXPECT_EQ(server.Requests().size(), 3u);
    EXPECT_EQ(TakeLog().size(), 3u);
    server.Heal();
    server.Fail({.path = "/api/v1/products/current", .status = 500});
    server.ForgetRequests();
    EXPECT_EQ(failure(API::RequestRetry(New<ProductInfoRequest>(), 3)),
              "ApiRequestException<ProductInfoRequest,Product>");
    // A status of 500 is not tried again, even though three attempts were allowed.
    EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(ApiTest, CopiesOnTheDeviceServeWithoutANetworkAndNeverAnotherLearner) {
    // This answer belongs to a learner, while the product's is asked for with the API token.
    auto ask = [&] { return Settled(API::RequestCache::RequestOrCached(New<UserStateRequest>())); };
    auto product = [&] { return Settled(API::RequestCache::RequestOrCached(New<ProductInfoRequest>())); };
    SignInAs("kari");
    // Both requests have to succeed once while the server is well, or there would be no copies to
    // fall back on.
    ask();
    product();
    server.Fail({.status = 500});
    EXPECT_TRUE(ask().IsResolved());
    EXPECT_EQ(product().Value().response->title, "Demo");
    // Kept because the next SetSession replaces the session that holds it.
    std::string kari = API::CurrentSession().accessToken;
    API::SetSession({"another", Files::DataFolder() + "/ola"});
    // The other session has its own folder, in which no copy lies, so the failure comes through.
    EXPECT_TRUE(ask().IsRejected());

    API::SetSession({kari, Files::DataFolder() + "/kari"});
    // Overwrites the copies with "null", which is valid JSON but no answer. Parsing alone would
    // not notice the damage.
    for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder()))
        if (file.is_regular_file()) Files::Write(file.path(), "null");
    EXPECT_TRUE(ask().IsRejected()) << "a damaged copy is no copy";
    EXPECT_EQ(TakeLog().size(), 1u);
}

TEST_F(ApiTest, ALateAnswerIsKeptForWhoeverAsked) {
    SignInAs("kari");
    auto kari = API::CurrentSession();
    // Holds the answer back for 0.2 seconds, so that the session can change between question and
    // answer.
    server.Fail({.path = "/api/v1/applications/current", .times = 1, .delay = 0.2});
    auto late = API::RequestCache::RequestOrCached(New<UserStateRequest>());
    // Lets the engine take one step while the first learner's session is still the current one.
    Step();
    SignInAs("olah");
    EXPECT_TRUE(Settled(late).IsResolved());
    // From here on only copies can answer. The late one must lie with the session that asked, so
    // the second learner finds nothing and the first does.
    server.Fail({.status = 500});
    auto ask = [&] { return Settled(API::RequestCache::RequestOrCached(New<UserStateRequest>())).IsResolved(); };
    EXPECT_FALSE(ask());
    API::SetSession(kari);
    EXPECT_TRUE(ask());
}

TEST_F(ApiTest, RememberedAnswersAreNotAskedForAgain) {
    Settled(API::Request(New<ProductInfoRequest>()));
    server.ForgetRequests();
    // Resolved without a single step: a remembered answer needs neither the engine nor the
    // network.
    EXPECT_TRUE(API::RequestOrCached(New<ProductInfoRequest>()).IsResolved());
    EXPECT_TRUE(server.Requests().empty());
    // Clears the results of this type of request only, so the product's stays.
    New<CompanyInfoRequest>()->ClearAllCachedResults();
    EXPECT_TRUE(New<ProductInfoRequest>()->CachedResult());
    int cleared = 0;
    ApiRequestDefinition::AddCacheClearingDelegate([&] { cleared++; });
    // Clears twice, yet the delegate counts 1: it is dropped once it has been called.
    for (int i = 0; i < 2; i++) ApiRequestDefinition::ClearAllCachedResponses();
    EXPECT_EQ(cleared, 1);
    // With the memory empty the request has to go out, so the promise is not settled at once.
    EXPECT_TRUE(API::RequestOrCached(New<ProductInfoRequest>()).IsPending());
}

TEST_F(ApiTest, AFreshAnswerTakesThePlaceOfTheCopy) {
    for (const char* title : {"Demo", "New", "Newer"}) {
        // Compares texts, not pointers. The first round takes the server's own answer, the later
        // ones order theirs for a single request.
        if (title != std::string("Demo"))
            server.Fail({.path = "/api/v1/products/current",
                         .times = 1,
                         .status = 200,
                         .body = R"({"id": 5, "title": ")" + std::string(title) + R"("})"});
        auto answer = Settled(API::RequestCache::RequestOrCached(New<ProductInfoRequest>()));
        EXPECT_EQ(answer.Value().response->title, title);
    }
    // With the server failing, the copy shows which answer was stored last: each fresh one has
    // replaced its forerunner.
    server.Fail({.status = 500});
    EXPECT_EQ(Settled(API::RequestCache::RequestOrCached(New<ProductInfoRequest>())).Value().response->title, "Newer");
}

/// Its path is the test's.
struct AnyRequest : ApiRequest<ResponseHelper::Default> {
    // The default parameters cover a value that needs encoding, one that is absent and a query
    // outside ASCII. Giving an empty list or another one replaces all three.
    explicit AnyRequest(
        std::string path,
        std::vector<RequestParameter> parameters = {RequestParameter::Segment("id", [] { return "a b/c"; }),
                                                    RequestParameter::Segment("none", [] { return std::nullopt; }),
                                                    RequestParameter::Query("q", [] { return "é"; })})
        : ApiRequest({std::move(path), HttpMethod::Get, TokenRequirement::None}, std::move(parameters)) {}
};

TEST_F(ApiTest, PathsTakeTheirParametersAndSayWhatIsWrongWithThem) {
    // Turns an exception into "parameter: message", so that one table can hold both addresses and
    // errors.
    auto address = [](const char* path) -> std::string {
        try {
            return New<AnyRequest>(path)->GetPopulatedRequestUrl();
        } catch (const ArgumentException& problem) {
            return problem.Parameter() + ": " + problem.Message();
        }
    };
    // A segment with a parameter is replaced whole: "no-{id}.json" becomes "a%20b%2Fc", without
    // the text around it. An absent value leaves its segment empty, a missing slash at the front
    // is added, and é is encoded as its two UTF-8 bytes, C3 and A9.
    for (auto [path, expected] :
         {std::pair("users/me/", "/users/me/?q=%C3%A9"),
          {"/users/{id}", "/users/a%20b%2Fc?q=%C3%A9"},
          {"/users/no-{id}.json/all", "/users/a%20b%2Fc/all?q=%C3%A9"},
          {"/users/{none}", "/users/?q=%C3%A9"},
          {"/users//{id}", "urlPath: Url-path invalid: [/users//{id}] the path has empty segment"},
          {"/{id}/", "urlPath: Url-path invalid: [/{id}/] the path has empty segment"},
          {"/u/{id", "urlPath: Url-path invalid: [/u/{id] invalid segment: {id"},
          {"/u/{i{d}}", "url: Nested url-parameters not supported '{'"},
          {"/u/id}", "url: Unexpected url-parameter scope end '}'"}})
        EXPECT_EQ(address(path), expected);
    auto scope = [](const char* value) { return RequestParameter::Query("scope", [value] { return value; }); };
    // Two parameters of one name are refused when the request is constructed, before an address is
    // built.
    EXPECT_THROW(AnyRequest("/users", {scope("a"), scope("b")}), DuplicatedUrlParamMember);
    EXPECT_THROW(UrlUtils::UrlSegmentParamSplit("/"), ArgumentException);
    EXPECT_EQ(ApiRequestPathAttribute::GetUrlPathSegmentParams("a/{id}/x{none}"),
              (std::vector<std::string>{"id", "none"}));
}

TEST_F(ApiTest, AddressesCarryTheirParameters) {
    // The field limit appears as "length" in the address, and the scenario ids, which are not set
    // here, still appear with an empty value.
    auto board = New<RequestLeaderboardsHighscore>();
    board->limit = 10;
    board->scope = backend::LeaderboardScope::Region;
    EXPECT_EQ(board->GetPopulatedRequestUrl(), "/leaderboards/high_score?length=10&scenario_ids=&scope=region");
    auto patch = New<PatchUserRequest>();
    // Blank, slash and plus all have to be encoded, or the id would split into segments or be read
    // differently.
    patch->userId = "a b/c+d";
    EXPECT_EQ(patch->GetPopulatedRequestUrl(), "/users/a%20b%2Fc%2Bd");
    EXPECT_EQ(New<UserSelfRequest>()->GetRequestBody(), "{}");
    EXPECT_THROW(ModifyPlaythroughRequest(0, {}, {}, {}), ArgumentOutOfRangeException);
}

// An answer with two sources: Describe takes the title from the JSON body, and ReadHeaders takes
// the length from the header named in the static field.
struct MeasuredProduct {
    static void Describe(TypeBuilder<MeasuredProduct>& type) { type.Field("title", &MeasuredProduct::title); }
    void ReadHeaders(const HttpRequest& answer) { ReadResponseHeader(answer, header, length); }
    std::string title;
    int length = 0;
    // Static because the request creates the answer itself, so a test can only choose the name
    // beforehand.
    static inline std::string header;
};

TEST_F(ApiTest, AnswersCanHaveValuesInTheirHeaders) {
    struct MeasuredRequest : ApiRequest<MeasuredProduct> {
        MeasuredRequest() : ApiRequest({"/products/current", HttpMethod::Get, TokenRequirement::ApiToken}) {}
    };
    MeasuredProduct::header = "Content-Length";
    Ref<HttpRequest> sent;
    // The second argument receives the HTTP request that was sent, whose body gives the length to
    // compare with.
    auto answer = Settled(API::Request(New<MeasuredRequest>(), sent));
    EXPECT_EQ(answer.Value().response->title, "Demo");
    EXPECT_EQ(answer.Value().response->length, sent->Body().size());
    // A header that is missing rejects the whole answer instead of leaving the length at 0,
    // although the body is fine.
    MeasuredProduct::header = "Absent";
    EXPECT_EQ(MessageOf(Settled(API::Request(New<MeasuredRequest>())).Error()),
              "Required response-header 'Absent' missing from response '" + sent->Url());
    EXPECT_EQ(TakeLog().size(), 1u);
}

// Replaces the body while the factory builds a request and, if told to, starts the request too
// early.
class Modifier final : public Shared, public IWebRequestModifier {
    TYPE(Modifier, Shared)
public:
    void ModifyRequest(const ApiRequestDefinition&, HttpRequest& request) override {
        request.SetUpload("changed", "text/plain");
        if (sends) request.Start();
    }
    bool sends = false;
};

TEST_F(ApiTest, RequestsCanBeChangedUntilTheyAreSent) {
    auto modifier = New<Modifier>();
    // Brings its own function for the access token, so nobody has to sign in.
    const ApiWebRequestFactory factory(API::GetUrl(), &API::Token, [] { return std::string("access"); }, modifier);
    EXPECT_EQ(factory.BuildRequest(New<UserSelfRequest>())->Upload(), "changed");
    modifier->sends = true;
    // The request was started inside the modifier, and the factory reports that rather than
    // handing out a request already on its way.
    EXPECT_THROW(factory.BuildRequest(New<UserSelfRequest>()), InvalidOperationException);
}

TEST_F(ApiTest, AScheduleIsActiveUntilItsEnd) {
    auto schedule = *JsonConverter::Deserialize<backend::ScheduleDetail>(
        R"({"id": 7, "token": "may", "description_short": {"en-US": "In spring"},
            "active_from": "2026-05-01T08:00:00Z", "active_to": "2026-06-01T08:00:00Z"})");
    EXPECT_EQ(schedule.ToText(), "Schedule [7|may] - 2026-05-01T08:00:00Z -> 2026-06-01T08:00:00Z | In spring");
    // The start belongs to the schedule and the end does not: on 1 May at 08:00:00 it is active,
    // on 1 June at 08:00:00 it no longer is.
    for (auto [now, isActive] : {std::pair{schedule.activeFrom, true}, {schedule.activeTo, false}}) {
        Clock::SetNow([now] { return now; });
        EXPECT_EQ(schedule.IsActive(), isActive);
    }
    // An empty function takes the fixed time away from the clock, which is shared.
    Clock::SetNow({});
}

TEST(CryptoTest, OnlyWhatIsGenuineOpens) {
    std::string cryptKey(32, 'c'), authKey(32, 'a');
    // The zeros at both ends and 0xFF show that input is treated as bytes, not as text that ends
    // at a zero.
    const Crypto::Bytes bytes{0, 0xFF, 0};
    Crypto::Bytes sealed = Crypto::SimpleEncrypt(bytes, cryptKey, authKey, "open");
    // Three bytes grow to 68, the first 4 being "open". Decryption has to be told the length of
    // that open part.
    EXPECT_EQ(sealed.size(), 4u + 16 + 16 + 32);
    EXPECT_EQ(Crypto::SimpleDecrypt(sealed, cryptKey, authKey, 4), bytes);
    // Uses i twice: one copy has the lowest bit of byte i flipped, the other keeps just the first
    // i bytes. Starting at 1 means the cut copy is not empty. Both have to give no result, without
    // an exception.
    for (size_t i = 1; i < sealed.size(); i++) {
        Crypto::Bytes changed = sealed, cut(sealed.begin(), sealed.begin() + i);
        changed[i] ^= 1;
        EXPECT_FALSE(Crypto::SimpleDecrypt(changed, cryptKey, authKey, 4)) << i;
        EXPECT_FALSE(Crypto::SimpleDecrypt(cut, cryptKey, authKey, 4)) << i;
    }
    // The same text and keys give a different result each time, so sealed texts cannot be compared
    // to find equal contents.
    EXPECT_NE(Crypto::SimpleEncrypt("x", cryptKey, authKey), Crypto::SimpleEncrypt("x", cryptKey, authKey));
    EXPECT_EQ(Crypto::SimpleDecrypt(Crypto::SimpleEncrypt("blåbær", cryptKey, authKey), cryptKey, authKey), "blåbær");
    // Text that cannot be decoded throws, whereas text that decodes but is not genuine, such as
    // "AAAA" below, gives an empty result.
    EXPECT_THROW(Crypto::SimpleDecrypt("?", cryptKey, authKey), FormatException);

    std::string password = "long enough!";
    EXPECT_EQ(Crypto::SimpleDecryptWithPassword(Crypto::SimpleEncryptWithPassword("x", password), password), "x");
    EXPECT_FALSE(Crypto::SimpleDecryptWithPassword("AAAA", password));
    sealed = Crypto::SimpleEncryptWithPassword(bytes, password, "open");
    // 84 bytes, 16 more than with ready keys for the same input.
    EXPECT_EQ(sealed.size(), 4u + 8 + 8 + 16 + 16 + 32);
    EXPECT_EQ(Crypto::SimpleDecryptWithPassword(sealed, password, 4), bytes);
    EXPECT_FALSE(Crypto::SimpleDecryptWithPassword(sealed, "another password", 4));
    // The length counts characters, not bytes: "blåbærsøt" has 9 characters in 12 bytes of UTF-8
    // and is refused, while the password above has 12 of both.
    for (const char* tooShort : {"short", "blåbærsøt"})
        EXPECT_THROW(Crypto::SimpleEncryptWithPassword("x", tooShort), ArgumentException) << tooShort;
    EXPECT_EQ(Crypto::ComputeSHA256Hash("abc"), "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD");
}

}

}
