/*
 * Plays the sign-in through a company's own web page, first with a scripted page, then with a real
 * one. The app opens an address that carries a state; the page comes back to the redirect address
 * with a code and that state, and the app exchanges the code at the backend. The tests act as the
 * page: they get a code from the demo directory, hand over redirects, failures and late answers,
 * and count the exchanges. OpenPage has to come first, since the state is read from the address
 * the app opened.
 */
#include "engine/ui/CanvasGroup.h"
#include "startup/SignInTest.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

/// Somebody whose company has a page of its own to sign in.
struct CompanyPageTest : SignInTest {
    // Goes from the choice to the page. An address in the scripted web is the sign that the app
    // has asked for it.
    void OpenPage() {
        Tap("Choice/AzureActiveDirectory");
        ASSERT_TRUE(RunUntil([&] { return !web.Address().empty(); }));
        Run(0.5);
    }
    /// What the page must give back.
    std::string State() { return web.Address().substr(web.Address().find("&state=") + 7); }
    std::string Redirect() { return server.Address() + "/api/redirect"; }
    /// As the directory's page makes one.
    std::string Code() {
        // Signs kari in at the directory by its form. The answer is a redirect, and the code is
        // cut from its location header: all that follows the five characters of code=, so it has
        // to be the last parameter.
        auto answer = server.Send("POST", "/directory/acme/oauth2/authorize?redirect_uri=" + Redirect(),
                                  "username=kari&password=" + server.Password("kari"),
                                  {"Content-Type: application/x-www-form-urlencoded"});
        std::string address = answer.headers["location"];
        return address.substr(address.find("code=") + 5);
    }
    // The button is there before it can be used, merely transparent; finding it isn't enough.
    bool CanTryAgain() { return Part("Company/Retry")->GetComponent<CanvasGroup>()->Alpha() > 0; }
    void TryAgain() {
        ASSERT_TRUE(RunUntil([&] { return CanTryAgain(); }));
        Tap("Company/Retry");
        Run(0.5);
    }
    int CodesExchanged() {
        int count = 0;
        // Each comparison adds 0 or 1. The count is of requests that reached the server, whatever
        // the answer.
        for (auto& request : server.Requests()) count += request["path"] == "/api/v1/authorize/azure_ad_oauth2";
        return count;
    }

    // The tests report through it what a browser would: an address that was reached, or an error.
    ScriptedWeb web;
};

TEST_F(CompanyPageTest, OneCodeSignsInAndLeavesNothingInTheLog) {
    Open();
    OpenPage();
    EXPECT_THAT(web.Address(), testing::StartsWith(server.Address() + "/directory/acme/oauth2/authorize?client_id="));
    EXPECT_TRUE(Part("Sheet/Waiting"));
    // Reaching the page's own address means that it has loaded. It ends the waiting and signs
    // nobody in.
    web.Finish(web.Address());
    Step();
    EXPECT_FALSE(Part("Sheet/Waiting"));
    std::string code = Code(), state = State();
    // A browser may report the same redirect twice. A code is good for one exchange, so the second
    // report must not start another.
    for (int i = 0; i < 2; i++) web.Finish(Redirect() + "?code=" + code + "&state=" + state);
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(CodesExchanged(), 1);
    for (auto& line : TakeLog(true)) {
        EXPECT_THAT(line, testing::Not(testing::HasSubstr(code)));
        EXPECT_THAT(line, testing::Not(testing::HasSubstr(state)));
    }
}

TEST_F(CompanyPageTest, SomebodyElsesCodeIsNotTaken) {
    Open();
    OpenPage();
    // The code is genuine, but the state isn't the one this sign-in sent. The page closes and the
    // code isn't exchanged.
    web.Finish(Redirect() + "?code=" + Code() + "&state=another");
    ASSERT_TRUE(RunUntil([&] { return CanTryAgain(); }));
    // Time for an exchange to show up at the server, if there were one, before the count.
    Run(0.5);
    EXPECT_EQ(CodesExchanged(), 0);
    EXPECT_FALSE(web.IsOpen());
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("belongs to another sign-in")));
}

TEST_F(CompanyPageTest, EachDeadEndHasAWayOn) {
    Open();
    OpenPage();
    web.Fail(7, "no route");
    Run(1);
    // The picture has to reach more than 28 units below the upper edge of the sheet, so that no
    // gap opens between them.
    float edge = Part("Side/Company")->Rect()->WorldCorners()[1].y;
    EXPECT_LT(Part("Stage/Picture")->Rect()->WorldCorners()[0].y, edge - 28) << "nothing empty above the lowest sheet";
    TryAgain();
    EXPECT_EQ(TakeLog(), std::vector<std::string>{"WebView Error:7 : no route"});

    Tap("Page/Sheet/Close");
    OpenPage();

    server.Fail({.path = "/api/v1/authorize/azure_ad_oauth2", .times = 1, .status = 500});
    // The code is invented, which doesn't matter: the server answers this one exchange with 500
    // before anyone looks at it.
    web.Finish(Redirect() + "?code=1&state=" + State());
    ASSERT_TRUE(RunUntil([&] { return TextOf("Company/Status") == "That didn’t work. Please try again."; }));
    LogsOnly({"ApiRequestException<"});
    Tap("Company/Head/Back");
    OpenPage();

    // The directory says no, and the learner chooses again.
    web.Finish(Redirect() + "?error=access_denied&error_description=You%20may%20not.");
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    // The description comes from the address with its percent signs decoded, and is shown in place
    // of the app's own words.
    EXPECT_EQ(TextOf("Body/Message"), "You may not.");
    LogsOnly({"access_denied:You may not."});
}

TEST_F(CompanyPageTest, ThePageCanBeClosedAlsoWhenItIsTheOnlyWayIn) {
    // With a single way in there is no choice to tap, and the page opens by itself.
    server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme", "default_locale": "en-US",
        "supported_login_flows": ["azure_ad_oauth2"]})");
    Open();
    Tap("Page/Sheet/Close");
    TryAgain();
    EXPECT_TRUE(Part("Page/Sheet/Close"));
}

TEST_F(CompanyPageTest, ALateAnswerSignsInNobody) {
    Open();
    OpenPage();
    // The exchange hangs at the server while the learner goes back and opens the page anew. When
    // it is released, its answer belongs to the attempt that was given up and must not sign anyone
    // in, though a page is open again.
    server.Fail({.path = "/api/v1/authorize/azure_ad_oauth2", .held = true});
    web.Finish(Redirect() + "?code=" + Code() + "&state=" + State());
    Run(0.5);
    Tap("Company/Head/Back");
    ASSERT_TRUE(Sees("Choice/AzureActiveDirectory"));
    OpenPage();
    server.Release();
    Wait(0.5);
    EXPECT_FALSE(IsInside());
}

/// With the real page, in a real browser.
struct RealCompanyPageTest : SignInTest {
    void AwaitPage() {
        ASSERT_TRUE(RunUntil([&] { return CountRequests("/directory/acme/oauth2/authorize") > 0; }));
        ASSERT_TRUE(RunUntil([&] { return !Part("Sheet/Waiting"); }));
        // It has loaded before it can be seen, and until then takes no fingers.
        ASSERT_TRUE(RunUntil([&] {
            Look();
            return At(93, 392) == Color32(0x24, 0x56, 0xB8); // its button
        }));
    }
    // Expects the focus in the field for the name. Tab leads on to the password, and Return sends
    // the form.
    void FillIn() {
        keys.Type("kari");
        keys.Tap(Key::Tab);
        keys.Type(server.Password("kari"));
        Wait(0.2);
        Look();
        keys.Tap(Key::Return);
        EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
    }
};

TEST_F(RealCompanyPageTest, SomebodySignsInWithAFinger) {
    Open();
    Tap("Choice/AzureActiveDirectory");
    AwaitPage();
    pointer.Press(270, 630); // the field for the name
    Wait(0.1);
    pointer.Release();
    Wait(0.2);
    FillIn();
}

// No pointer is used from the choice to the end, so the page must take the keyboard over from the
// app.
TEST_F(RealCompanyPageTest, ThePageHasTheKeyboard) {
    Open();
    GoTo("Choice/AzureActiveDirectory");
    Press(Key::Return);
    AwaitPage();
    FillIn(); // its first field has the focus
}

}

}
