/*
 * Covers the apps that sign in through the page of a login service. The app opens the page at an
 * address with its redirect and its token, and the page returns an access token and perhaps the
 * wish to be remembered. The tests play the page through ScriptedWeb, refuse tokens, break the
 * connection and let content fail, and look at the error sheet and the way back from it. The last
 * one needs no page and checks the addresses that are built from the configuration and the
 * learner's pick.
 */
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/SignInTest.h"
#include "startup/login/LoginServiceLogic.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

/// An app whose sign-in is the login service's page.
struct LoginServiceTest : SignInTest {
    // Set before Open, which starts the app with this scene.
    LoginServiceTest() { scene = "Scenes/LoginService"; }
    std::string Redirect() { return LoginServiceLogic::SuccessUrl(); }
    /// The page comes at once, while the message still leaves.
    void TryAgain() {
        Tap("Error/Accept");
        // Both are awaited, as the old message would otherwise be taken for the next one.
        ASSERT_TRUE(RunUntil([&] { return web.IsOpen() && !Part("Error/Message"); }));
    }

    ScriptedWeb web;
};

TEST_F(LoginServiceTest, ThePageSignsInAndTheDeviceRemembersOnlyWhoWantsThat) {
    // The order counts: the round that asks to be remembered is the last, and the start after the
    // loop finds its copy on the device.
    for (std::string remember : {"no", "True"}) {
        Open();
        ASSERT_TRUE(RunUntil([&] { return web.IsOpen(); }));
        EXPECT_THAT(web.Address(), testing::StartsWith(server.Address() + "/login?redirect="));
        EXPECT_THAT(web.Address(), testing::HasSubstr("&access_token_name=accessToken&api_token=" + server.ApiToken()));
        EXPECT_THAT(web.UserAgent(), testing::EndsWith(" /quorlan_process"));
        web.Finish(server.Address() + "/login"); // its own pages mean nothing here
        web.Finish(Redirect() + "?accessToken=" + server.SignIn("kari") + "&remember_me=" + remember);
        EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
        EXPECT_FALSE(web.IsOpen());
        EXPECT_EQ(User::OfflineUser::IsAvailable(), remember == "True");
    }
    // The next time there is no page, but a question.
    Open();
    Tap("Return/Accept");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_FALSE(web.IsOpen());
}

TEST_F(LoginServiceTest, WhoIsRefusedSeesWhyAndCanTryAgain) {
    Open();
    ASSERT_TRUE(RunUntil([&] { return web.IsOpen(); }));
    // The server doesn't know this token, so its own message is shown.
    web.Finish(Redirect() + "?accessToken=old");
    ASSERT_TRUE(Sees("Error/Message"));
    EXPECT_EQ(TextOf("Error/Message"), "User credentials are unauthorized.");
    TryAgain();
    // The next message is one of the app's texts. Before they are loaded its token would be shown
    // instead.
    ASSERT_TRUE(RunUntil([] { return Texts::IsReady(); }));
    web.Fail(2, "no route");
    ASSERT_TRUE(Sees("Error/Message"));
    EXPECT_EQ(TextOf("Error/Message"), "We can’t reach the server. Have you got a connection?");
    server.Fail({.path = "/content/data-prod/Acme/Demo/Scenarios.xml", .times = 1, .status = 500});
    // Scenarios.xml fails once, so the first round may end with an error although the token was
    // good. The second finds the server well.
    for (int i = 0; i < 2 && !IsInside(); i++) {
        TryAgain();
        web.Finish(Redirect() + "?accessToken=" + server.SignIn("kari"));
        ASSERT_TRUE(RunUntil([&] { return IsInside() || Part("Error/Message"); }));
    }
    EXPECT_TRUE(IsInside());
    LogsOnly({"OnUserLoginFailed ApiRequestException<", "ApiRequestException<", "Texts.TryGet(", "The login page can'",
              "Download of '", "MissingResourceException: Scenarios (",
              "AccessMomentHandler ~ OnLoggedIn failed: MissingResourceException: Scenarios (",
              "CancelledException: OnLoggedIn failed.", "Already logged in, supplied token differs from the current t",
              "ResourceProvider ~ Resetting AccessMoment:OnLoggedIn"});
}

TEST_F(LoginServiceTest, WhoseOldLinkIsRefusedReadsThatInTheirLanguage) {
    const std::string texts = "/content/data-prod/Acme/Demo/Texts.xml";
    // The texts are held back until the error is on the screen, so its label has to change while
    // it is shown.
    server.Fail({.path = texts, .times = 1, .held = true});
    Open("acme-demo://open?accessToken=old");
    ASSERT_TRUE(RunUntil([&] { return Part("Error/Message") && CountRequests(texts) == 1; }));
    server.Release();
    EXPECT_TRUE(RunUntil([&] { return TextOf("Error/Accept/Label") == "Try again"; }));
    LogsOnly({"OnUserLoginFailed ApiRequestException<", "ApiRequestException<", "Texts.TryGet("});
}

TEST_F(LoginServiceTest, AppsForSeveralCompaniesRememberWhatWasPicked) {
    Open();
    // The settings are read, changed and set as a whole, with all others left as they are.
    auto config = App::AppConfig::Get();
    config.isPickerApp = true;
    config.productType = "training";
    App::AppConfig::SetConfig(config);
    EXPECT_THAT(LoginServiceLogic::LoginUrl(),
                testing::EndsWith("&product_type=training&pick_company=true&pick_product=true"));
    // The blanks and the ampersand of the name show that it is encoded: Fish%20%26%20Co. The
    // remembered pick takes the place of the two questions pick_company and pick_product.
    LoginServiceLogic::PickerInformation::RememberLoginInformation("Fish & Co", "shop", "key");
    std::string picked = "&company_name_key=Fish%20%26%20Co&picked_product=shop&api_token=key";
    EXPECT_THAT(LoginServiceLogic::LoginUrl(), testing::EndsWith(picked));
    EXPECT_THAT(LoginServiceLogic::LogoutUrl(), testing::EndsWith(picked + "&logout=true"));
    // Building the address for the logout has used the pick up: it is still in that address, but
    // forgotten afterwards. The login address has to be checked before it.
    EXPECT_FALSE(LoginServiceLogic::PickerInformation::HasPicked());
    EXPECT_EQ(LoginServiceLogic::PickerInformation::ApiToken(), "");
}

}

}
