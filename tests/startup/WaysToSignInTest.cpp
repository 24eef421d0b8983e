/*
 * Runs three tests for each of six ways to sign in: one goes straight in, one turns back while a
 * request is open, and one meets a failing network first. Begin fills in the first form, FillIn
 * goes on to the last key, Confirm presses that key or plays the browser's part, and
 * AnswerQuestions handles what a newly registered learner is asked. The Way parameter supplies the
 * request paths to disturb and the first name to expect at the end. A test sets up failures on the
 * server just before the Confirm that should run into them.
 */
#include "engine/ui/Toggle.h"
#include "services/backend/replies/UserInfo.h"
#include "startup/SignInTest.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

/// One way to sign in, by keyboard alone.
struct Way {
    // Serves as the test's suffix, as the part below "Choice/" to press, and as the key by which
    // the steps below branch.
    const char* name;
    const char* question; ///< the first request, which can be given up
    // The same as the question where a single request is enough.
    const char* answer;   ///< the one that lets the learner in
    const char* learner;
    // Null for the ways that need no code; FillIn and TypeCode go by that.
    const char* codeGoesTo = nullptr; ///< where the code comes between them
};
// GoogleTest finds this by the argument's type and prints the name in place of the raw bytes.
void PrintTo(const Way& way, std::ostream* out) { *out << way.name; }

struct WayToSignInTest : SignInTest, testing::WithParamInterface<Way> {
    /// Up to the key that sends the first request.
    void Begin() {
        // A string, so that the comparisons below look at the text and not at pointers.
        const std::string way = GetParam().name;
        // Both ways to register use the same button, so this has to come before Open to make the
        // form ask for a number.
        if (way == "RegisterWithPhone") RegisterByPhone();
        Open();
        GoTo("Choice/" + (way == "RegisterWithPhone" ? "Register" : way));
        Press(Key::Return);
        if (way == "UserCredentials") {
            GoTo("Username/Field");
            Type("kari");
            GoTo("Secret/Field");
            Type(server.Password("kari"));
        } else if (way == "TwoFactorSms") {
            GoTo("Number/Field");
            // Typed without a country code, while the server files the code under "+4740000001".
            Type("40000001");
        } else if (way == "TwoFactorEmail") {
            GoTo("Contact/Email/Field");
            Type("ola@acme.example");
        } else if (way == "Register") {
            GoTo("FirstName/Field");
            Type("Nora");
            GoTo("LastName/Field");
            Type("Berg");
            GoTo("Email/Field");
            Type("nora@acme.example");
        } else if (way == "RegisterWithPhone") {
            GoTo("FirstName/Field");
            Type("Nora");
            GoTo("Number/Field");
            Type("40000077");
        } else {
            // There is no form to fill in here. The sign-in page counts as open once the web view
            // has an address, and Confirm needs that address for its state.
            ASSERT_TRUE(RunUntil([&] { return !web.Address().empty(); }));
            Run(0.5);
        }
    }
    /// Up to the key that sends the last one.
    void FillIn() {
        Begin();
        // With a code to come, this key sends the first request and leaves the last one to
        // Confirm. Otherwise the filled form itself waits for Confirm.
        if (GetParam().codeGoesTo) Press(Key::Return);
        TypeCode();
    }
    void TypeCode() {
        auto* receiver = GetParam().codeGoesTo;
        if (!receiver) return;
        // The message is written while the server handles the request, so the code may be missing
        // for a while.
        ASSERT_TRUE(RunUntil([&] { return !server.Code(receiver).empty(); }));
        GoTo("Digits/Field");
        Type(server.Code(receiver));
    }
    void Confirm() {
        if (GetParam().name != std::string("AzureActiveDirectory")) return Press(Key::Return);
        // Signs in on the directory's page as a browser would and takes the redirect from the
        // answer. The app's own state, all that follows the 7 characters of "&state=", is handed
        // back with it, so that the reply belongs to the request that the app made.
        auto answer = server.Send(
            "POST", "/directory/acme/oauth2/authorize?redirect_uri=" + server.Address() + "/api/redirect",
            "username=kari&password=" + server.Password("kari"), {"Content-Type: application/x-www-form-urlencoded"});
        web.Finish(answer.headers["location"] + "&state=" + web.Address().substr(web.Address().find("&state=") + 7));
    }
    /// What new learners are asked, or nothing.
    void AnswerQuestions() {
        // Those who register by phone get in without these questions.
        if (GetParam().name != std::string("Register")) return;
        GoTo("Name/Field");
        Type("nora");
        Press(Key::Return); // before anybody can know whether the name is free
        ASSERT_TRUE(Sees("Department/Field"));
        for (auto* field : {"Department/Field", "Position/Field"}) {
            GoTo(field);
            Press(Key::Return);
            Run(0.3);
            // Down moves to an entry of the list that the first Return opened, and the next Return
            // takes it.
            Press(Key::Down);
            Press(Key::Return);
        }
        GoTo("Work/Continue");
        Press(Key::Return);
        // The switch can't be used until the policy has been scrolled through, so each round turns
        // one more page. Part gives nothing as long as the policy isn't there.
        ASSERT_TRUE(RunUntil([&] {
            Press(Key::PageDown);
            auto agree = Part("Agree/Switch");
            return agree && agree->GetComponent<Toggle>()->IsInteractable();
        }));
        GoTo("Agree/Switch");
        Press(Key::Return);
        GoTo("Policy/Continue");
        Press(Key::Return);
        GoTo("Anonymity/Continue");
        Press(Key::Return);
    }

    ScriptedWeb web;
};

TEST_P(WayToSignInTest, LeadsInByKeyboardAlone) {
    std::string policy;
    // Long enough that it has to be scrolled before anybody can agree. It must be in place before
    // the app asks for it.
    for (int i = 0; i < 60; i++) policy += "We keep your name, and the points that you made.\n\n";
    server.Write("pages/privacy-english.txt", policy);
    FillIn();
    Confirm();
    AnswerQuestions();
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, GetParam().learner);
}

TEST_P(WayToSignInTest, EndsWhenTheLearnerGoesBack) {
    Begin();
    // The server carries the request out but keeps the answer back, so it can arrive after the
    // learner has left.
    server.Fail({.path = GetParam().question, .held = true});
    // Only requests from here on may count in the check below.
    server.ForgetRequests();
    Confirm();
    Run(0.5);
    // The ways lie at different depths, so it goes back until the choice is there, four times at
    // most.
    for (int i = 0; i < 4 && !Part("Choice/UserCredentials"); i++) {
        Press(Key::Escape);
        Run(0.6);
    }
    EXPECT_TRUE(Sees("Choice/UserCredentials"));
    // The request must have reached the server, or Release would have no late answer to let go.
    ASSERT_TRUE(RunUntil([&] { return CountRequests(GetParam().question) > 0; }));
    server.Release();
    Wait(0.5);
    EXPECT_TRUE(Part("Choice/UserCredentials"));
    EXPECT_FALSE(User::IsLoggedIn());
    EXPECT_FALSE(Part("Notices/Notice")) << "it's over";
}

/// Neither a server that refuses nor one that accepts and never answers keeps anybody waiting.
TEST_P(WayToSignInTest, GoesOnWhenTheNetworkIsBack) {
    Begin();
    // The ways report a failure in different places: a notice, the line above the code, or the
    // status of the company page.
    auto isTold = [&] {
        const std::string text = "That didn’t work. Please try again.";
        return Part("Notices/Notice") || TextOf("Code/Instructions") == text || TextOf("Company/Status") == text;
    };
    auto askInVain = [&](const std::string& path, const std::string& button) {
        // Each order serves one request: first a refusal, told within a second, then a silence,
        // for which the app needs up to 16 seconds to give up.
        server.Fail({.path = path, .times = 1, .status = 502});
        server.Fail({.path = path, .times = 1, .silent = true});
        for (double patience : {1, 16}) {
            Confirm();
            PassTime(patience);
            EXPECT_TRUE(isTold()) << path;
            if (Part("Notices/Notice")) {
                // A broken network must not be blamed on the learner's code.
                EXPECT_NE(TextOf("Notice/Body/Message"),
                          "This code is wrong, or too old by now. Look once more, or go back and get a new one.");
                Press(Key::Escape);
            }
            // Puts the focus back where the next Confirm can press Return. The company page has no
            // such button, so there it goes back and opens the sign-in page anew, which also gives
            // Confirm a fresh address.
            GoTo(button);
            if (button != "Company/Head/Back") continue;
            Press(Key::Return);
            GoTo("Choice/AzureActiveDirectory");
            Press(Key::Return);
            Run(0.5);
        }
    };
    const std::string way = GetParam().name;
    askInVain(GetParam().question, way == "UserCredentials"        ? "Password/Submit"
                                   : way == "AzureActiveDirectory" ? "Company/Head/Back"
                                   : way.starts_with("Register")   ? "Details/Submit"
                                                                   : "Contact/Send");
    // Both failures are used up, so this try gets through.
    Confirm();
    if (GetParam().codeGoesTo) {
        TypeCode();
        // The same again for the second request. The code is typed once and stays in its field
        // through all the tries.
        askInVain(GetParam().answer, "Proof/Submit");
        Confirm();
    }
    AnswerQuestions();
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, GetParam().learner);
    // The failures provoked above leave entries in the log; others would still fail the test.
    LogsOnly({"ApiRequestException<", "Failed with"});
}

INSTANTIATE_TEST_SUITE_P(
    , WayToSignInTest,
    testing::Values(
        Way{"UserCredentials", "/api/v1/oauth/token", "/api/v1/oauth/token", "Kari"},
        Way{"TwoFactorSms", "/api/v1/signin", "/api/v1/oauth/token", "Kari", "+4740000001"},
        Way{"TwoFactorEmail", "/api/v1/signin", "/api/v1/oauth/token", "Ola", "ola@acme.example"},
        Way{"Register", "/api/v1/users/register/email", "/api/v1/users/confirm/email", "Nora", "nora@acme.example"},
        Way{"RegisterWithPhone", "/api/v1/users/register/phone", "/api/v1/users/confirm/phone", "Nora", "+4740000077"},
        Way{"AzureActiveDirectory", "/api/v1/authorize/azure_ad_oauth2", "/api/v1/authorize/azure_ad_oauth2", "Kari"}),
    [](auto& info) { return std::string(info.param.name); });

}

}
