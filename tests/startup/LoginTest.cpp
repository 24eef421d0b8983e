/*
 * Walks through the app's own sign-in screens by tapping, typing and letting time pass, against a
 * demo server that can fail, hold an answer back or stay silent. Each test opens the app, takes a
 * way in (password, code by mail or message, link, registration or the copy on the device) and
 * waits until the learner is inside. Open starts anew but keeps what the device has stored, so the
 * order of starts within a test matters. Late answers, double presses and missing networks get the
 * most attention. LogsOnly names the lines that a test may leave in the log; faults stay in force
 * until used up or healed.
 */
#include <filesystem>

#include "app/shell/overlays/LanguageSelector.h"
#include "engine/device/AppLinks.h"
#include "engine/drawing/Palette.h"
#include "engine/http/HttpRequest.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Toggle.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/config/App.h"
#include "startup/ApplicationQuitter.h"
#include "startup/SignInTest.h"
#include "startup/login/CountryCodeProgressiveDropdown.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

TEST_F(SignInTest, TheNameAndPasswordMustBelongTogether) {
    Open();
    Tap("Choice/UserCredentials");
    Write("Username/Field", "kari");
    Write("Secret/Field", "not-her-password");
    Tap("Password/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    EXPECT_EQ(TextOf("Notice/Body/Message"), "That name and password don’t match.");
    Tap("Notice/Head/Close");
    Run(0.5);
    EXPECT_FALSE(Part("Notices/Notice"));

    // The server has a bad moment, and the learner presses twice.
    server.Fail({.path = "/api/v1/oauth/token", .times = 1, .status = 500});
    // Fills in the name and the password of this learner in one tap, replacing the wrong ones.
    Tap("DemoLearners/kari");
    Tap("Password/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    EXPECT_EQ(TextOf("Notice/Body/Message"), "We can’t reach the server. Have you got a connection?");
    LogsOnly({"ApiRequestException<"});
    // The counts below start from zero, so that in round i exactly i requests are expected.
    server.ForgetRequests();
    // Held, the token request is still under way when the second press comes. Otherwise the answer
    // might be there first and the second press would test nothing.
    server.Fail({.path = "/api/v1/oauth/token", .held = true});
    // Then it has no time for the profile, refuses it, and a hotel's page comes in its place.
    server.Fail({.path = "/api/v1/users/me", .times = 1, .status = 503});
    server.Fail({.path = "/api/v1/users/me", .times = 1, .status = 401});
    server.Fail({.path = "/api/v1/users/me", .times = 1, .status = 200, .body = "<html>Welcome!"});
    // The three faults for the profile are used in turn: 503 in the first round, 401 in the
    // second, a page in place of JSON in the third. Each gives a token but no profile, so the
    // learner stays outside and sees a notice.
    for (int i = 1; i <= 3; i++) {
        Tap("Password/Submit");
        TapOn(Part("Password/Submit")->Rect());
        ASSERT_TRUE(RunUntil([&] { return CountRequests("/api/v1/oauth/token") == i; }));
        server.Release();
        ASSERT_TRUE(RunUntil([&] { return CountRequests("/api/v1/users/me") == i; }));
        // Counted again after the profile was asked for: a second token request would have arrived
        // by now.
        EXPECT_EQ(CountRequests("/api/v1/oauth/token"), i);
        ASSERT_TRUE(Sees("Notices/Notice"));
        Tap("Notice/Head/Close");
        Run(0.5);
    }
    server.Heal();
    Tap("Password/Submit");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Kari");

    // Neither the password nor the token may stand in any line, including those of the failed
    // attempts.
    for (auto& line : TakeLog(true))
        for (auto& secret : {server.Password("kari"), User::AccessToken()})
            EXPECT_EQ(line.find(secret), line.npos) << line;
}

TEST_F(SignInTest, WhoSignsOutDoesntWaitForTheBackendWhichHearsOfItAllTheSame) {
    Open("acme-demo://open?access=" + server.SignIn("kari"));
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    ApplicationQuitter::StaticForgetMeAndQuit();
    // Quitting has begun at once, while the sign-out goes on; the request to revoke the token is
    // checked after it has ended.
    EXPECT_TRUE(Engine::IsQuitting());
    EXPECT_TRUE(RunUntil([] { return !ApplicationQuitter::IsSigningOut(); }));
    EXPECT_EQ(CountRequests("/api/v1/oauth/revoke"), 1);
    EXPECT_FALSE(User::IsLoggedIn());
}

TEST_F(SignInTest, ACodeByMailSignsIn) {
    Open();
    Tap("Choice/TwoFactorEmail");
    Write("Contact/Email/Field", "ola@acme.example "); // as the keyboards of phones complete it
    // Applies to the first request alone. It hangs until it is released and then fails, while the
    // second one, sent after going back, succeeds in between.
    server.Fail({.path = "/api/v1/signin", .times = 1, .status = 500, .held = true});
    keys.Tap(Key::Return);
    Tap("Code/Head/Back");
    Tap("Contact/Send");
    // The address stands in the message without the blank that was typed behind it.
    auto isSent = [&] { return TextOf("Code/Instructions") == "We have sent a code to ola@acme.example."; };
    ASSERT_TRUE(RunUntil(isSent));
    server.Release();
    // The late failure gets time to arrive. It belongs to a question that was replaced and must
    // not change the message.
    Wait(0.5);
    EXPECT_TRUE(isSent()) << "the first question failed late";
    server.ForgetRequests();
    Run(0.5);
    const Vector3 place = Part("Proof/Submit")->Position();
    Look();
    // Long enough for the offer to send the code again to appear. It must not push the button away
    // from under a finger.
    PassTime(16);
    EXPECT_EQ(Part("Proof/Submit")->Position(), place) << "who is about to press it hits something else";
    Tap("Again/Resend");
    ASSERT_TRUE(RunUntil([&] { return CountRequests("/api/v1/signin") == 1; }));
    // The backend can tell a repeated request from a first one by this field.
    EXPECT_THAT(server.Requests().back()["body"].get<std::string>(), testing::HasSubstr(R"("resend": true)"));
    Tap("Digits/Field");
    Type(server.Code("ola@acme.example"));
    // The status says success, but the answer signs nobody in: the learner gets a notice and the
    // log an exception.
    server.Fail({.path = "/api/v1/oauth/token", .times = 1, .status = 200, .body = R"({"access_token": ""})"});
    keys.Tap(Key::Return);
    Tap("Notice/Head/Close");
    LogsOnly({"ArgumentNullException"});
    Tap("Contact/Send"); // it asks anew
    ASSERT_TRUE(RunUntil([&] { return TextOf("Code/Instructions").starts_with("We have sent"); }));
    // Read after the new sending, since the code from before may no longer be the current one.
    Write("Digits/Field", server.Code("ola@acme.example"));
    keys.Tap(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Ola");
}

TEST_F(SignInTest, ALateAnswerSignsNobodyIn) {
    Open();
    server.Fail({.path = "/api/v1/oauth/token", .times = 1, .held = true});
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    // This wish belongs to the first learner. It is switched on before the attempt is given up,
    // and must be off again for the next.
    Tap("KeepSignedIn/Switch");
    Tap("Password/Submit");
    Tap("Password/Head/Back");

    // Somebody else takes the tablet.
    Tap("Choice/UserCredentials");
    // The answer to the abandoned attempt arrives while somebody else looks at an empty form.
    // Neither the screen nor the user may change.
    server.Release();
    Wait(0.5);
    EXPECT_FALSE(IsInside());
    EXPECT_FALSE(User::IsLoggedIn());
    Tap("DemoLearners/olah");
    Tap("Password/Submit");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Ola");
    EXPECT_FALSE(User::OfflineUser::IsAvailable()) << "that was the wish of the first one";
}

TEST_F(SignInTest, ACodeByTextMessageSignsIn) {
    Open();
    Tap("Choice/UserCredentials");
    Tap("Instead/Sms");
    Run(0.5);
    RunUntil([] {
        // The dropdown has nothing to choose from until the list of countries has come from the
        // server.
        auto countries = Scenes::FindActive<CountryCodeProgressiveDropdown>();
        return countries && countries->HasCountryCodeContent();
    });
    Tap("Country/Field");
    Run(0.5);
    // The third entry of the list, which is +45 in the demo product.
    TapOn(Scenes::FindAllActive<SelectableCountryCode>()[2]);
    Run(0.1);
    EXPECT_EQ(Part("Country/Field")->GetComponent<InputField>()->GetText(), "+45");
    // Digits alone are enough: leaving the field puts the plus in front, so 44 becomes +44.
    Write("Country/Field", "44");
    Press(Key::Tab);
    Run(0.1);
    EXPECT_EQ(Part("Country/Field")->GetComponent<InputField>()->GetText(), "+44");
    EXPECT_EQ(Scenes::FindActive<CountryCodeProgressiveDropdown>()->SelectedCountryCode(), "+44");
    // The number brings its own country, which wins over the +44 in the other field. It is one
    // digit short of Kari's, so nobody is found.
    Write("Number/Field", "+47 400 00 00");
    Tap("Contact/Send");
    ASSERT_TRUE(RunUntil([&] { return TextOf("Code/Instructions").starts_with("We don’t know"); }));
    LogsOnly({"Failed with"});
    // A leading 00 means the same as a plus: 0047 400 00 001 is shown as +47 400 00 001.
    Write("Number/Field", "0047 400 00 001");
    Tap("Contact/Send");
    ASSERT_TRUE(RunUntil([&] { return TextOf("Code/Instructions") == "We have sent a code to +47 400 00 001."; }))
        << TextOf("Code/Instructions");
    // The sentence on the screen follows the language without being asked for again. English is
    // last because the checks below compare english words.
    for (auto [language, words] : {std::pair("norwegian", "Vi har sendt"), std::pair("english", "We have sent")}) {
        App::State::SetLanguage(language);
        EXPECT_TRUE(RunUntil([&] { return TextOf("Code/Instructions").starts_with(words); })) << language;
    }

    Write("Digits/Field", "000000");
    Tap("Proof/Submit");
    ASSERT_TRUE(RunUntil([&] { return TextOf("Code/Instructions").starts_with("This code is wrong, or too old"); }));
    // The six zeros are still in the field. A tap into it followed by typing must replace them
    // all, not insert among them.
    Tap("Digits/Field"); // in its middle
    Type(server.Code("+4740000001"));
    EXPECT_EQ(Part("Digits/Field")->GetComponent<InputField>()->GetText(), server.Code("+4740000001"));
    Look();
    Tap("Proof/Submit");
    // What is streamed here is evaluated when the check fails and not otherwise, so the picture is
    // taken at the moment of the failure.
    ASSERT_TRUE(RunUntil([&] { return IsInside(); })) << TextOf("Code/Instructions") << (Look(), "");
    EXPECT_EQ(User::Info()->firstName, "Kari");
}

TEST_F(SignInTest, ANumberWithItsCountryCanBeSentHoweverLateTheCountriesCome) {
    // Without the list nothing can tell where the country ends in +45 400 00 001, so the button
    // stays off. Once it arrives the number is split between the two fields and can be sent.
    server.Fail({.path = "*/country_codes", .held = true});
    Open();
    Tap("Choice/TwoFactorSms");
    Write("Number/Field", "+45 400 00 001");
    EXPECT_FALSE(Part("Contact/Send")->GetComponent<Selectable>()->TakesInput());
    server.Release();
    EXPECT_TRUE(RunUntil([&] { return Part("Contact/Send")->GetComponent<Selectable>()->TakesInput(); }));
    EXPECT_EQ(Part("Country/Field")->GetComponent<InputField>()->GetText(), "+45");
    EXPECT_EQ(Part("Number/Field")->GetComponent<InputField>()->GetText(), "400 00 001");
}

TEST_F(SignInTest, WhoWantsToStaySignedInIsWelcomedBack) {
    // Gives kari a picture, which the question at her return is to show.
    server.Send("PATCH", "/api/v1/users/me", R"({"user": {"avatar_id": 31}})",
                {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + server.SignIn("kari")});
    Open();
    // A fatal failure in a helper ends the helper and not the test, hence the macro around it.
    ASSERT_NO_FATAL_FAILURE(SignInToStay());

    // Reading the copy fails for now, as it does while too many files are open.
    const std::string copy = Files::DataFolder() + "/Cache/User.json";
    std::filesystem::rename(copy, copy + ".away");
    // A directory under the name of the file: it exists but can't be read as one. A missing file
    // would be another case, that of nobody having stayed signed in.
    std::filesystem::create_directory(copy);
    Open();
    EXPECT_TRUE(Sees("Password/Head/Back"));
    // True means that the directory was there until now, so the app didn't delete what it couldn't
    // read. It has to go before the file gets its name back.
    EXPECT_TRUE(std::filesystem::remove(copy)) << "it is still there";
    std::filesystem::rename(copy + ".away", copy);
    LogsOnly({"Can't read ", "The copy of the sign-in can't be read"});

    // The first round may fetch the picture from the server. From then on the server refuses it,
    // and the second round has to show the one on the device.
    for (int i = 0; i < 2; i++) {
        Open();
        ASSERT_TRUE(RunUntil([&] { return TextOf("Question/Accept/Label") == "Continue as Kari"; }));
        EXPECT_TRUE(Sees("Question/Face/Picture"));
        server.Fail({.path = "/pages/avatars/*", .status = 500}); // from now on the device has it
        Run(0.5);
        Look();
        Tap("Question/Accept");
        ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
        EXPECT_EQ(User::Info()->firstName, "Kari");
    }

    Open();
    Tap("Question/Reject");
    // Straight to the way that was taken the last time; from there back to the choice.
    Tap("Password/Head/Back");
    EXPECT_TRUE(Sees("Choice/TwoFactorSms"));
    // Declining the question also forgets the learner on this device.
    EXPECT_FALSE(User::OfflineUser::IsAvailable());

    // A link brings somebody in while the app asks.
    AppLinks::Activated().Invoke("acme-demo://open?access=" + server.SignIn("olah"));
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Ola");
}

TEST_F(SignInTest, WithoutANetworkThoseWhoStaySignedInGetInAndOthersLearnWhy) {
    server.Stop();
    Open();
    ASSERT_TRUE(Sees("Notices/Notice"));
    EXPECT_EQ(TextOf("Notice/Body/Message"), "You need to be connected to the internet to use this app.");
    // They learn it too when it was known before the sign-in was there.
    Tap("Notice/Head/Close");
    Run(0.5);
    // The same scene once more, with the missing network already known. The notice must not depend
    // on seeing the change.
    Scenes::Load(0);
    ASSERT_TRUE(Sees("Notices/Notice"));
    // In the hotel there is a network, with a page for guests in place of everything.
    server.Start();
    server.Fail({.status = 200, .body = "<html>Welcome!"});
    // Every request is answered with 200 and a page. That isn't the backend, so the notice has to
    // stay.
    PassTime(5);
    ASSERT_TRUE(Part("Notices/Notice"));
    server.Heal();
    PassTime(2);
    // The way in appears without a tap, as the app keeps looking for the server by itself.
    EXPECT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_TRUE(RunUntil([&] { return !Part("Notices/Notice"); }));
    ASSERT_NO_FATAL_FAILURE(SignInToStay());

    // The copy on the device is all there is now, and it has to be enough to get in.
    server.Stop();
    Open();
    Tap("Question/Accept");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Kari");

    // The backend is under repair.
    server.Start();
    // The server can be reached, but each question to the backend is refused. That is no reason to
    // keep a known learner out.
    server.Fail({.path = "/api/*", .status = 503});
    Open();
    Tap("Question/Accept");
    EXPECT_TRUE(RunUntil([&] { return IsInside() || Part("Notices/Notice"); }));
    EXPECT_TRUE(IsInside());
    server.Heal();

    // It accepts everything and never answers: nor does the content server, which is asked after it.
    server.Fail({.silent = true});
    Open();
    // Silence is recognised by waiting, and two servers are asked one after the other, so it takes
    // this long until the question may be expected.
    PassTime(32);
    ASSERT_TRUE(Part("Question/Accept"));
    Tap("Question/Accept");
    PassTime(5);
    EXPECT_TRUE(IsInside());
    LogsOnly({"Failed to download '", "VersionHandler ~ Offline and no '", "CheckApiService", "Texts.TryGet(",
              "CheckContentService", "VersionHandler: the manifest", "VersionHandler ~ Operating with no '",
              "Something went wrong while trying to download the logo or background: EngineWebException: [",
              "EngineWebException: [", "UserGlobalVariablesClient.Load(", "UserScheduleVariablesClient.Load("});
}

TEST_F(SignInTest, WhoStaysSignedInReadsWhyNothingComesAndGetsIn) {
    Open();
    ASSERT_NO_FATAL_FAILURE(SignInToStay());

    // The network is there at first.
    for (auto path : {"/api/v1/products/*", "/api/v1/companies/*", "/api/v1/users/*", "/pages/*"})
        server.Fail({.path = path, .silent = true});
    Open();
    // The requests of the first visit count too, as the server wasn't told to forget them.
    ASSERT_TRUE(RunUntil([&] { return CountRequests("/api/v1/companies/current") == 2; }));
    PassTime(8);
    EXPECT_TRUE(Part("Waiting/ProgressRing"));
    EXPECT_EQ(TextOf("Notice/Body/Message"), "We can’t reach the server. Have you got a connection?");
    // The notice goes by itself as soon as the app stops waiting and offers to continue.
    ASSERT_TRUE(HurryUntil([&] { return Part("Question/Accept") && !Part("Notices/Notice"); }, 20));
    Tap("Question/Accept");
    EXPECT_TRUE(HurryUntil([&] { return IsInside(); }, 10));
    LogsOnly({"EngineWebException: [", "Something went wrong while trying to download the logo or background: "});
}

TEST_F(SignInTest, ACompanysNewLogoTakesThePlaceOfTheOldOne) {
    const std::string product = DemoServer::DemoProduct(), company = *Files::Read(product + "/backend/company.json");
    // Tells the logos apart by the width of their texture: the photo is 1080 wide, the real logo
    // 432.
    auto shows = [&](float width) {
        return RunUntil([&] {
            auto picture = Part("Brand/Logo");
            return picture && picture->GetComponent<RawImage>()->GetTexture()->Width() == width;
        });
    };
    // The first one is a photo of another size.
    server.Write("pages/old.jpg", *Files::Read(product + "/pages/background.jpg"));
    // The change is made in a copy, as the original text is written back below. The 8 is the
    // length of logo.png.
    server.Write("backend/company.json", std::string(company).replace(company.find("logo.png"), 8, "old.jpg"));
    Open();
    ASSERT_TRUE(shows(1080));
    server.Write("backend/company.json", company);
    Open();
    EXPECT_TRUE(shows(432));
    server.Fail({.path = "/pages/*", .silent = true});
    // The pages give no answer this time. The new logo has to come from the device, which shows
    // that it has replaced the old one there as well.
    Open();
    EXPECT_TRUE(shows(432)) << "from the device";
}

TEST_F(SignInTest, ACompanyWithoutALogoLeavesNoEmptyPlaceForIt) {
    server.Fail({.path = "/pages/logo.png", .status = 404});
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_FALSE(Part("Screen/Brand"));
    server.Heal();
    Open();
    EXPECT_TRUE(RunUntil([&] { return bool(Part("Brand/Logo")); }));
    LogsOnly({"EngineWebException: [", "Something went wrong while trying to download the logo or background: "});
}

TEST_F(SignInTest, TheCompanysColoursAreSeen) {
    // The letters on the button follow its colour: white on red, dark on the bright yellow.
    for (auto [button, letters] : {std::pair("#FF0000", Color::White()), {"#FFD400", *Color::Parse("#1D2B3E")}}) {
        const std::string company = *Files::Read(DemoServer::DemoProduct() / "backend/company.json");
        // Two colours are replaced, that of the button and that of the ground, each 7 characters
        // with its #. The loop starts from the product's own file, so the first round leaves
        // nothing behind for the second.
        std::string colored = std::string(company).replace(company.find("#2456B8"), 7, button);
        server.Write("backend/company.json", colored.replace(colored.find("#F7F3EB"), 7, "#101820"));
        Open();
        Tap("Choice/UserCredentials");
        ASSERT_TRUE(Sees("Password/Submit"));
        EXPECT_EQ(Color(Part("Password/Submit")->GetComponent<Graphic>()->GetColor()), *Color::Parse(button));
        EXPECT_EQ(Color(Part("Password/Submit/Label")->GetComponent<Graphic>()->GetColor()), letters);
        EXPECT_EQ(Color(Part("Screen")->GetComponent<Graphic>()->GetColor()), *Color::Parse("#101820"));
        // On and off again: the track has to return to its resting colour and not keep the
        // company's.
        for (int i = 0; i < 2; i++) Tap("KeepSignedIn/Switch");
        Run(0.3);
        EXPECT_EQ(Color(Part("KeepSignedIn/Switch/Track")->GetComponent<Graphic>()->GetColor()),
                  Palette::Find("disabled-switch"))
            << "off again";
        EXPECT_EQ(Palette::Find("paper"), Color::Parse("#F7F3EB")) << "the ground of the pages behind the sign-in";
    }
}

TEST_F(SignInTest, WhatIsAwaitedIsShownUntilAllOfItIsThere) {
    server.Stop();
    Open();
    ASSERT_TRUE(Sees("Offline"));
    server.Start();
    // The backend is back while the content isn't. Being online alone must not take the sign for
    // waiting away.
    server.Fail({.path = "/content/*", .status = 503});
    ASSERT_TRUE(HurryUntil([] { return !App::State::IsOffline(); }));
    // Gives the sign the time to vanish wrongly before it is looked for.
    Run(1);
    EXPECT_TRUE(Part("Offline"));
    server.Heal();
    ASSERT_TRUE(HurryUntil([&] { return Part("Choice/UserCredentials") && !Part("Offline"); }));
    EXPECT_FALSE(Part("Notices/Notice"));
    LogsOnly({"Failed to download '", "VersionHandler ~ Offline and no '", "CheckApiService", "CheckContentService"});
}

TEST_F(SignInTest, NoRingFlashesUpWhenAllIsThere) {
    Open();
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    Tap("Password/Submit");
    // This ring is meant to be seen, first there and then gone. The one that follows it is the one
    // that must stay invisible.
    ASSERT_TRUE(RunUntil([&] { return bool(Part("Download/ProgressRing")); }));
    ASSERT_TRUE(RunUntil([&] { return !Part("Download/ProgressRing"); }));
    // Looks after each single step, since a flash would be over by the time a longer run ends. The
    // ring may exist as long as it is fully transparent.
    for (; !IsInside(); Step()) {
        auto ring = Part("Waiting/ProgressRing");
        ASSERT_TRUE(!ring || CanvasGroup::At(*ring).alpha == 0);
    }
}

TEST_F(SignInTest, WhoWaitsForContentThatCantBeReadHearsOfIt) {
    // The content server answers, and with success, but what it sends isn't a manifest. That has
    // to be treated like a missing network.
    server.Fail({.method = "GET", .path = "/content/*", .status = 200, .body = "<html>Under repair"});
    Open();
    PassTime(9);
    EXPECT_TRUE(Part("Notices/Notice"));
    EXPECT_TRUE(Part("Offline"));
    server.Heal();
    ASSERT_TRUE(HurryUntil([&] { return Part("Choice/UserCredentials") && !Part("Offline"); }));
    LogsOnly({"VersionHandler: the manifest", "VersionHandler ~ Offline and no '"});
}

TEST_F(SignInTest, BadMomentsOfTheServerPass) {
    const std::string content = "/content/data-prod/Acme/Demo/";
    // A refusal of the app's key, once. After the notice is closed the next attempt gets through.
    server.Fail({.path = "/api/v1/companies/current", .times = 1, .status = 401});
    Open();
    Tap("Notice/Head/Close");
    EXPECT_TRUE(Sees("Choice/UserCredentials"));

    // Drops what the first start has stored, so that no copy can cover for the failures below.
    Files::Delete(Files::DataFolder());
    // Three kinds of failure in one start: a refusal, silence, and a missing file of texts. Each
    // happens once, and the app has to ask again by itself; no button is tapped until all is
    // there.
    server.Fail({.path = "/api/v1/companies/current", .times = 1, .status = 503});
    server.Fail({.path = "/api/v1/products/current", .times = 1, .silent = true});
    server.Fail({.path = content + "Texts.xml", .times = 1, .status = 500});
    Open();
    ASSERT_TRUE(Sees("Notices/Notice"));
    PassTime(40);
    ASSERT_TRUE(Part("Choice/UserCredentials"));
    EXPECT_FALSE(Part("Notices/Notice"));

    // The same after the sign-in, where other content is loaded. The notice comes, and the learner
    // still gets inside without a tap.
    server.Fail({.path = content + "Scenarios.xml", .times = 1, .status = 500});
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    Tap("Password/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    PassTime(10);
    EXPECT_TRUE(IsInside());
    LogsOnly({"OnInvalidApiKey(", "ApiRequestException<", "Texts.TryGet(", "Download of '",
              "MissingResourceException: Texts (",
              "AccessMomentHandler ~ BeforeLogin failed: MissingResourceException: Texts (",
              "Preload error!CancelledException: BeforeLogin failed.",
              "ResourceProvider ~ Resetting AccessMoment:BeforeLogin", "MissingResourceException: Scenarios (",
              "AccessMomentHandler ~ OnLoggedIn failed: MissingResourceException: Scenarios (",
              "Preload error!CancelledException: OnLoggedIn failed.",
              "ResourceProvider ~ Resetting AccessMoment:OnLoggedIn"});
}

TEST_F(SignInTest, ALinkWhoseTokenNobodyAnswersForLeadsToTheOtherWays) {
    server.Fail({.path = "/api/v1/users/me", .times = 1, .held = true});
    Open("acme-demo://open?access=" + server.SignIn("olah"));
    ASSERT_TRUE(RunUntil([&] { return CountRequests("/api/v1/users/me") > 0; }));
    // After 5 seconds there is just the ring. 13 more, 18 in all, and the notice explains the
    // waiting.
    PassTime(5);
    EXPECT_TRUE(Part("Waiting/ProgressRing"));
    PassTime(13);
    EXPECT_EQ(TextOf("Notice/Body/Message"), "We can’t reach the server. Have you got a connection?");
    // The answer comes now and the link leads no further. The other ways in are there, and it is
    // kari who signs in, not olah from the link.
    server.Release();
    PassTime(60);
    Tap("Choice/UserCredentials");
    Tap("DemoLearners/kari");
    Tap("Password/Submit");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->firstName, "Kari");
    LogsOnly({"OnUserLoginFailed ApiRequestException<", "ApiRequestException<"});
}

TEST_F(SignInTest, ANewLearnerRegistersAndIsAskedStepByStep) {
    Open();
    Tap("Choice/Register");
    Write("FirstName/Field", "Nora");
    Write("LastName/Field", "Berg");
    Write("Email/Field", "nora@acme.example");
    // A tap on the words works like one on the switch. The start without a network at the end
    // depends on it.
    Tap("Details/KeepSignedIn/Label");
    Tap("Details/Submit");
    ASSERT_TRUE(Sees("Proof/Digits"));
    Write("Digits/Field", server.Code("nora@acme.example"));
    Tap("Proof/Submit");

    Write("Name/Field", "a.b/c");
    // The form of the name is judged on the device, so the message is there at once. Whether it is
    // taken has to be asked, and is awaited.
    EXPECT_EQ(TextOf("Name/Error"), "Please leave out dots and slashes ('.', '/')");
    Write("Name/Field", "kari");
    ASSERT_TRUE(RunUntil([&] { return TextOf("Name/Error") == "Somebody else has this name."; }));
    // The answer for olah, a taken name, is held until nora was found free. When it comes it must
    // not be applied to the newer name.
    server.Fail({.path = "/api/v1/users/usernameavailable/olah", .times = 1, .held = true});
    Write("Name/Field", "olah");
    Write("Name/Field", "nora");
    ASSERT_TRUE(Sees("Name/Free"));
    server.Release();
    Wait(0.5);
    EXPECT_TRUE(Part("Name/Free")) << "the other name's answer came late";
    // The question fails once. Closing the notice has the app ask again, and karin turns out to be
    // free without being typed anew.
    server.Fail({.path = "/api/v1/users/usernameavailable/karin", .times = 1, .status = 500});
    Write("Name/Field", "karin");
    Tap("Notice/Head/Close");
    ASSERT_TRUE(Sees("Name/Free"));
    Tap("Name/Field");
    keys.Tap(Key::End);
    Type("a");
    Run(0.1);
    // karina differs from the name that was checked, so the mark goes at once. With the last
    // letter removed it is karin again.
    EXPECT_FALSE(Part("Name/Free")) << "nobody has looked whether it is";
    Press(Key::Backspace);
    ASSERT_TRUE(Sees("Name/Free"));
    EXPECT_FALSE(Part("Username/Anonymous")) << "that is asked once, after the policy";
    Look();
    // Held as well, so that the button can be seen at work before the failure arrives.
    server.Fail({.method = "PATCH", .times = 1, .status = 500, .held = true});
    Tap("Username/Continue");
    EXPECT_TRUE(Part("Username/Continue/Icon")) << "one sees that it is on its way";
    server.Release();
    Tap("Notice/Head/Close");
    LogsOnly({"ApiRequestException<", "Patching failed, try again?"});
    // The lists don't come at first either.
    server.Fail({.path = "/pages/positions.json", .times = 1, .status = 500});
    Tap("Username/Continue");
    // Waits for the failure and takes it out of the log in one go, so that it isn't left over for
    // the later check.
    ASSERT_TRUE(RunUntil([&] { return !TakeLog().empty(); }));
    Tap("Notice/Head/Close");

    Tap("Department/Field");
    Tap("Bryggen");
    Tap("Position/Field");
    Tap("Apprentice");
    Tap("Work/Continue");
    Tap("Agree/Switch");
    Tap("Policy/Continue");
    ASSERT_TRUE(Sees("Anonymity/Continue"));
    Tap("Anonymity/Anonymous/Row/Switch");
    Tap("Anonymity/Continue");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_EQ(User::Info()->username, "karin");
    EXPECT_EQ(User::Info()->department, "Bryggen");
    EXPECT_TRUE(User::Info()->isAnonymous);
    auto profile = server.Send("GET", "/api/v1/users/me", "",
                               {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + User::AccessToken()});
    // The same choices are looked up at the server, as the app's own copy alone wouldn't show that
    // they were sent.
    EXPECT_EQ(profile.Content()["username"], "karin");
    EXPECT_EQ(profile.Content()["position"], "Apprentice");
    EXPECT_EQ(profile.Content()["anonymous"], true);
    EXPECT_EQ(profile.Content()["required_onboarding_steps"].size(), 0u);

    // Without the server the steps can't be looked up. The copy on the device has to know that
    // they are done.
    server.Stop();
    Open();
    Tap("Question/Accept");
    EXPECT_TRUE(RunUntil([&] { return IsInside() || Part("Username/Continue"); }));
    EXPECT_TRUE(IsInside()) << "nobody is asked twice";
    EXPECT_EQ(User::Info()->username, "karin");
    LogsOnly({"Failed to download '", "VersionHandler ~ Operating with no '", "CheckApiService", "CheckContentService",
              "Something went wrong while trying to download the logo or background: EngineWebException: [",
              "EngineWebException: [", "UserGlobalVariablesClient.Load(", "UserScheduleVariablesClient.Load("});
}

TEST_F(SignInTest, NewLearnersReadWhatKeepsThemFromSigningUp) {
    Open();
    Tap("Choice/Register");
    Write("FirstName/Field", "Nora");
    Write("Email/Field", "nora@acme");
    EXPECT_FALSE(Part("Email/Error")) << "she hasn't finished";
    // Going to another field is what brings the error; while the address is being typed there is
    // none. Correcting it removes the error at once.
    Tap("LastName/Field");
    EXPECT_EQ(TextOf("Email/Error"), "Something is missing. It should look like name@example.com.");
    Write("Email/Field", "nora@acme.example");
    EXPECT_FALSE(Part("Email/Error"));
    Tap("Details/Submit");
    Write("Digits/Field", "1234");
    Tap("Proof/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    LogsOnly({"ApiRequestException<"});
    // Leads back to the details, which are still filled in: the next tap sends them as they are.
    Tap("Proof/Restart");
    Tap("Details/Submit");
    EXPECT_TRUE(Sees("Proof/Digits"));
}

TEST_F(SignInTest, ByPhoneANewLearnerRegistersToo) {
    // The argument has quotes of its own, as it becomes part of a JSON list.
    RegisterByPhone(R"("position_and_department")");
    Open();
    Tap("Choice/Register");
    Write("FirstName/Field", "Nora");
    Write("LastName/Field", "Berg");
    // The number is taken, so the first attempt is refused. The next number is free but meets a
    // failing server, and the third attempt, unchanged, gets through.
    Write("Number/Field", "400 00 001"); // which is Kari's
    Tap("Details/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    Look();
    Tap("Notice/Head/Close");
    Write("Number/Field", "400 00 077");
    server.Fail({.method = "POST", .times = 1, .status = 500});
    Tap("Details/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    Tap("Notice/Head/Close");
    LogsOnly({"ApiRequestException<"});
    server.ForgetRequests();
    Tap("Details/Submit");
    // A second press right after the first. It must not disturb the way to the code.
    pointer.Press();
    Step();
    pointer.Release();
    ASSERT_TRUE(Sees("Proof/Digits"));
    Write("Digits/Field", "000000");
    Tap("Proof/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    Look();
    Tap("Notice/Head/Close");
    LogsOnly({"ApiRequestException<"});
    // The field for the country was left alone, and the server still knows the number with its
    // +47.
    Write("Digits/Field", server.Code("+4740000077"));
    Tap("Proof/Submit");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); })) << "the company has no positions to choose from";
    EXPECT_EQ(User::Info()->firstName, "Nora");
    LogsOnly({"There are no departments or positions"});
}

TEST_F(SignInTest, ACompanyWithoutPolicyKeepsNobodyOut) {
    // The step is required, but the company has no policy to show. It is passed over with a line
    // in the log, while the question about anonymity is still asked.
    RegisterByPhone(R"("privacy")");
    Open();
    Tap("Choice/Register");
    Write("FirstName/Field", "Nora");
    Write("Number/Field", "400 00 077");
    Tap("Details/KeepSignedIn/Label");
    Tap("Details/Submit");
    ASSERT_TRUE(Sees("Proof/Digits"));
    Write("Digits/Field", server.Code("+4740000077"));
    Tap("Proof/Submit");
    Tap("Anonymity/Anonymous/Row/Switch");
    Tap("Anonymity/Continue");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    LogsOnly({"The company Acme requires the privacy step"});
    Open();
    Tap("Question/Accept");
    // The switch isn't touched this time and stands as it was left, which the profile below
    // confirms.
    Tap("Anonymity/Continue");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
    EXPECT_TRUE(User::Info()->isAnonymous) << "as chosen the last time";
    LogsOnly({"The company Acme requires the privacy step"});
    auto profile = server.Send("GET", "/api/v1/users/me", "",
                               {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + User::AccessToken()});
    // The step stays open at the server, so it comes up again once there is a policy.
    EXPECT_EQ(profile.Content()["required_onboarding_steps"].size(), 1u) << "nobody has agreed to anything";

    server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme", "default_locale": "en-US",
        "supported_login_flows": ["sms_verification"], "privacy_policies": [{"locale": "english", "text_url": ""},
        {"locale": "default", "text_url": "{server}/pages/policy?v=2"}]})");
    std::string policy = "<!DOCTYPE html>"; // whatever it is, it is the policy
    // Twelve paragraphs make the text longer than the card, which is what the hint for more
    // depends on.
    for (int i = 0; i < 12; i++) policy += "<b>Your data</b> stays here.\n\n";
    server.Write("pages/policy", policy);
    Open();
    Tap("Question/Accept");
    ASSERT_TRUE(Sees("Agree/Switch")) << "there is something to agree to by now";
    Run(0.7);
    ASSERT_TRUE(Part("Card/More")) << "one sees that it goes on";
    Look();
    // While the end hasn't been seen, a tap on the switch scrolls on and agrees to nothing. The
    // second tap switches.
    TapOn(Part("Agree/Switch")->Rect()); // which leads to the rest
    Tap("Agree/Switch");
    Look();
    EXPECT_FALSE(Part("Card/More"));
    server.ForgetRequests();
    Tap("Title/Decline");
    EXPECT_TRUE(RunUntil([&] { return TextOf("Notice/Body/Message") == "You must accept to use the app."; }));
    EXPECT_TRUE(RunUntil([] { return Engine::IsQuitting(); }));
    // The requests were forgotten just before the refusal, so any that is counted here would have
    // been caused by it.
    EXPECT_EQ(CountRequests("/api/v1/users/me"), 0) << "that isn't told to anybody";
}

TEST_F(SignInTest, AKeyboardIsEnough) {
    Open();
    GoTo("Choice/TwoFactorEmail");
    Press(Key::Return);
    Run(0.5);
    EXPECT_EQ(Focus::Selected(), Part("Contact/Email/Field")) << "one can type at once";
    Press(Key::Escape); // out of the field
    Press(Key::Escape); // and back
    GoTo("Choice/UserCredentials");
    Press(Key::Return);
    GoTo("Username/Field");
    Type("kari");
    // Return in the name's field leads to the password, and in that field it sends the form.
    Press(Key::Return);
    Type("not-her-password");
    Press(Key::Return);
    ASSERT_TRUE(Sees("Notices/Notice"));
    Look();
    Run(0.5);
    Press(Key::Escape);
    Run(0.5);
    EXPECT_FALSE(Part("Notices/Notice"));
    GoTo("Secret/Field");
    // Typing after arriving in the field replaces the wrong password that is still in it.
    Type(server.Password("kari"));
    GoTo("KeepSignedIn/Switch");
    Press(Key::Return);
    GoTo("Password/Submit");
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));

    Open();
    GoTo("Question/Accept");
    Press(Key::Return);
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));

    Open();
    GoTo("Question/Reject");
    Press(Key::Return);
    ASSERT_TRUE(Sees("Username/Field"));
    Run(0.5);
    Press(Key::Escape);
    Press(Key::Escape);
    GoTo("Choice/TwoFactorSms");
    Press(Key::Return);
    GoTo("Number/Field");
    // Without a country: the number is completed to +47, under which the server keeps the code.
    Type("40000001");
    Press(Key::Return);
    // There is no code until the request has arrived, and typing before that would enter nothing.
    ASSERT_TRUE(RunUntil([&] { return !server.Code("+4740000001").empty(); }));
    GoTo("Digits/Field");
    Type(server.Code("+4740000001"));
    Press(Key::Return);
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

TEST_F(SignInTest, WhoForgotThePasswordChoosesANewOne) {
    Open();
    Tap("Choice/UserCredentials");
    // Left in the form on purpose: after the change the field has to be empty.
    Write("Secret/Field", "not-her-password");
    Tap("Instead/Forgot");
    Write("Login/Field", "kari");
    keys.Tap(Key::Return);
    ASSERT_TRUE(Sees("NewPassword/Proof"));
    Write("Code/Field", "000000");
    Write("NewPassword/Proof/Secret/Field", "fish and bread");
    // The second text differs from the first, which is said under the field and keeps the button
    // off. Retyping the first one makes them equal, though it was the second that looked wrong.
    Write("Repeat/Field", "bread and fish");
    EXPECT_EQ(TextOf("Repeat/Error"), "The two are not the same.");
    EXPECT_FALSE(Part("Save/Submit")->GetComponent<Selectable>()->TakesInput());
    Look();
    Tap("NewPassword/Proof/Secret/Field");
    Type("bread and fish"); // in place of what nobody can read
    // Now the wrong code is the one thing in the way. The passwords stay in their fields, so that
    // afterwards just the code is written anew.
    Tap("Save/Submit");
    ASSERT_TRUE(Sees("Notices/Notice"));
    Tap("Notice/Head/Close");
    Write("NewPassword/Proof/Code/Field", server.Code("kari"));
    Tap("Save/Submit");
    ASSERT_TRUE(Sees("Username/Field"));
    EXPECT_EQ(Part("Password/Secret/Field")->GetComponent<InputField>()->GetText(), "") << "the old one is over";
    Write("Username/Field", "kari");
    Write("Password/Secret/Field", "bread and fish");
    Tap("Password/Submit");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

TEST_F(SignInTest, WhoCantReadTheCompanysLanguageFindsTheirs) {
    hasLanguage = false;
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_EQ(TextOf("Choice/Head/Headline"), "Choose how to sign in");
    Tap("Language/Change");
    ASSERT_TRUE(Sees("Items/Language"));
    Run(0.5);
    Look();
    // Finds the button by its language, as its label is in that language itself.
    for (auto& button : Scenes::FindAllActive<LanguageButton>())
        if (button->Language() == "norwegian") TapOn(button);
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_EQ(TextOf("Choice/Head/Headline"), "Hvordan vil du logge inn?");
    // The choice has outlived the start and wins over the company's language.
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_EQ(TextOf("Choice/Head/Headline"), "Hvordan vil du logge inn?");
    App::State::SetLanguage("english");
    EXPECT_TRUE(RunUntil([&] { return TextOf("UserCredentials/Label") == "User name and password"; }));
    // The scene that asks for the language has nothing to ask any more and goes on by itself.
    scene = "Scenes/Language";
    Open();
    EXPECT_TRUE(RunUntil([&] { return IsInside(); })) << "nobody is asked twice";
}

TEST_F(SignInTest, WhoseCompanyHasNoWayToSignInReadsWhomToAskUntilItHasOne) {
    server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme", "default_locale": "nb-NO",
        "supported_locales": [{"nb-NO": "Norwegian"}], "supported_login_flows": ["by_horoscope"]})");
    Open();
    ASSERT_TRUE(Sees("Notices/Notice"));
    EXPECT_THAT(TextOf("Notice/Body/Message"), testing::HasSubstr("please contact"));
    EXPECT_FALSE(Part("Forms/Choice")) << "there is nothing to choose";
    // Gives the company ways in that the app knows.
    RegisterByPhone();
    // Long enough for the app to ask the backend again instead of using its last answer.
    PassTime(31); // what the backend has just said counts for a while
    Tap("Notice/Head/Close");
    EXPECT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_FALSE(TakeLog().empty());
}

TEST_F(SignInTest, AWayInThatThisVersionDoesntKnowIsLeftOut) {
    // The unknown way stands between two known ones, so the test also shows that those behind it
    // are still read.
    server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme", "default_locale": "en-US",
        "supported_login_flows": ["company_username_password", "by_horoscope", "email_verification"]})");
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    EXPECT_TRUE(Part("Choice/TwoFactorEmail"));
    EXPECT_FALSE(Part("Choice/TwoFactorSms"));
    EXPECT_EQ(TakeLog(), std::vector<std::string>{"Unknown loginflow: by_horoscope"});
}

TEST_F(SignInTest, WhoGoesBackFromTheOnlyWayInIsOfferedItAgain) {
    server.Write("backend/company.json", R"({"id": "1", "name_key": "Acme", "name": "Acme", "default_locale": "en-US",
        "supported_login_flows": ["company_username_password"]})");
    Open();
    // No choice was tapped: with one way in its form opens directly, and after going back it has
    // to come again.
    Tap("DemoLearners/kari");
    Tap("Password/Head/Back");
    Run(1);
    Tap("DemoLearners/kari");
    Tap("Password/Submit");
    ASSERT_TRUE(RunUntil([&] { return IsInside(); }));
}

TEST(EmailValidationTest, TellsAddressesFromOtherTexts) {
    // One character more than the 64 that may stand before the @ of a mail address. The last check
    // gives it a domain, so that its length is the one thing wrong.
    std::string longName(65, 'a');
    // The check is lenient on purpose with these: a dot at the end, two dots in the domain,
    // letters beyond ASCII and a blank pass.
    for (auto* email : {"a@b.co", "a@b.c.", "a@123.com", "a@b..co", "ø@ås.no", "a b@b.co"})
        EXPECT_TRUE(EmailValidation::IsValid(email)) << email;
    // Turned down are a missing part, a last label of digits, a dot at either end of the name or
    // two in a row in it, a hyphen at the edge of the domain, an underscore in it, and a second @.
    for (std::string email : {"", "@", "a", "a@b", "a@b.23", "a@1.23", ".a@b.co", "a.@b.co", "a..b@b.co", "a@-b.co",
                              "a@b.co-", "a@b_c.co", "a@b@c.co", "a@.co", longName.c_str()})
        EXPECT_FALSE(EmailValidation::IsValid(email)) << email;
    EXPECT_FALSE(EmailValidation::IsValid(longName + "@b.co"));
}

}
