/*
 * Signs learners in and out against a DemoServer and checks what is kept, sent and shown for each
 * of them: runs, online variables, avatars and the copy for signing in offline. Most tests get a
 * token from the server, sign in, change something while Fail bends the server's answers, and then
 * go on after Heal, often with StartAgain in between to show what survives a restart. Requests
 * need several steps to finish, so Until waits for a condition and Settled for a promise before
 * anything is compared. Failures that a test provokes leave lines in the log, which it then
 * accounts for with TakeLog or LogsOnly.
 */
#include <filesystem>

#include "engine/device/AppLinks.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "foundation/events/EventBus.h"
#include "services/backend/Analytics.h"
#include "services/backend/Api.h"
#include "services/backend/ApiEnvironment.h"
#include "services/backend/Avatars.h"
#include "services/backend/OnlineVariablesClient.h"
#include "services/backend/Playthrough.h"
#include "services/backend/PrivateFile.h"
#include "services/backend/User.h"
#include "services/backend/requests/ProductRequests.h"
#include "services/config/App.h"
#include "startup/login/LoginServiceLogic.h"
#include "support/LearnerTest.h"

namespace merivo {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using Json = DemoServer::Json;

namespace {

// The first learner's run and variables are still unsent when the second signs in, which is when
// they could most easily be mixed up. The second must see none of them, and the first must find
// them all on coming back.
TEST_F(LearnerTest, TwoLearnersOfOneDeviceNeverMeet) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    SignIn(kari);
    std::string folder = User::CachePath();
    // Without a count the failure lasts until Heal, so run 70 stays in the queue through the
    // change of learners.
    server.Fail({.path = "/api/v1/playthroughs", .status = 500});
    Play(70);
    User::Variables()->Global()->SetString("secret", "of kari");
    User::Variables()->Schedule()->SetString("secret", "of kari");
    Settled(AvatarUtils::DownloadAvatarData());
    EXPECT_EQ(AvatarUtils::AvatarSets().size(), 3u);

    SignIn(ola); // without a sign-out in between
    EXPECT_NE(User::CachePath(), folder);
    // Run 70 still waits on the device, yet this is true: the answer is about the learner who is
    // signed in now.
    EXPECT_TRUE(IsAllReported());
    EXPECT_FALSE(Playthrough::Current());
    EXPECT_FALSE(User::Variables()->Global()->HasKey("secret"));
    EXPECT_FALSE(User::Variables()->Schedule()->HasKey("secret"));
    EXPECT_THAT(AvatarUtils::AvatarSets(), IsEmpty());
    User::Variables()->Global()->SetInt("mine", 1);
    server.Heal();
    // The whole list of names is compared, so a "secret" that slipped into this table along with
    // "mine" would be noticed too.
    EXPECT_TRUE(Until([&] { return Variables(ola)["names"] == Json{"mine"}; }));
    // The server takes runs again by now. Had run 70 been sent with the second learner's token, it
    // would show up here.
    EXPECT_THAT(FinishedRuns(), IsEmpty());

    // Held past the sign-out so that the client can be torn down a second time and asked to
    // refresh afterwards. Neither may do harm, and the refresh has to be resolved at once instead
    // of waiting for an answer.
    auto variables = As<OnlineVariablesClient>(User::Variables());
    Settled(User::LogOut());
    variables->TearDown(); // once more
    EXPECT_TRUE(variables->RefreshAll().IsResolved());
    EXPECT_EQ(User::Id(), -1);
    EXPECT_EQ(User::Hash(), "0");
    StartAgain();
    SignIn(kari);
    // Both the run and the variables come back after a restart, although another learner has
    // signed in and out on the device in the meantime.
    EXPECT_TRUE(Until([&] { return IsAllReported() && Variables(kari)["names"] == Json{"secret"}; }));
    EXPECT_EQ(FinishedRuns()[70].size(), 1u);
    EXPECT_EQ(TakeLog().size(), 1u) << "about the other token";
}

TEST_F(LearnerTest, WhoSignsOutLeavesNoRunOnTheDeviceThatCanBeReported) {
    SignIn(server.SignIn("kari"));
    // Two failures for two runs: each report fails once, so both runs wait for their next try when
    // the sign-out begins.
    server.Fail({.path = "/api/v1/playthroughs", .times = 2, .status = 500});
    for (int score : {70, 75}) Play(score);
    // Fifty steps of 0.02 add up to 1 on the test's clock. Letting the server catch up before each
    // step ensures that its answers are there to be handled.
    for (int i = 0; i < 50; i++) { // both fail, and wait for their next try
        DemoServer::LetAllCatchUp();
        Step(0.02);
    }
    const double before = time;
    Settled(LoginServiceLogic::LogOut());
    // Signing out has to send the waiting runs itself, and both must have arrived within 3 seconds
    // of the clock. After it there is no token left to send them with.
    EXPECT_LT(time, before + 3);
    EXPECT_FALSE(User::IsLoggedIn());
    EXPECT_EQ(FinishedRuns().size(), 2u);

    SignIn(server.SignIn("kari"));
    // A silent server neither takes nor refuses the run, so this time the sign-out has to give up
    // by itself.
    server.Fail({.path = "/api/v1/playthroughs", .silent = true});
    Play(80);
    const double late = time;
    Settled(LoginServiceLogic::LogOut());
    EXPECT_LT(time, late + 5) << "a server that never answers holds nobody up";
    EXPECT_FALSE(User::IsLoggedIn());
    LogsOnly({"The previous playthrough was not closed/finished"}); // nobody has heard of its end
}

// The cache folder changes with the user name, as the comparison at the end shows. The unsent run
// must not depend on that folder, or a new name would cut the learner off from it.
TEST_F(LearnerTest, WhatWaitsOutlivesANewName) {
    std::string kari = server.SignIn("kari");
    SignIn(kari);
    std::string folder = User::CachePath();
    server.Fail({.path = "/api/v1/playthroughs", .status = 500});
    Play(70);
    server.Send("PATCH", "/api/v1/users/me", R"({"username": "karin"})",
                {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + kari});
    // The name was changed behind the app's back, so the restart and the next sign-in are what
    // make the device learn of it.
    StartAgain();
    server.Heal();
    SignIn(kari);
    EXPECT_NE(User::CachePath(), folder);
    EXPECT_TRUE(Until([&] { return FinishedRuns()[70].size() == 1; }));
}

// Two answers meant for the first learner, the list of avatars and the end of the sign-out, arrive
// while the second is already signed in. They may neither sign the second learner out nor replace
// or empty the avatars.
TEST_F(LearnerTest, WhatComesLateForOneLearnerLeavesTheNextAlone) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    SignIn(kari);
    server.Fail({.path = "/api/v1/avatars", .times = 1, .delay = 1});
    auto avatars = AvatarUtils::DownloadAvatarData();
    server.Fail({.path = "/api/v1/oauth/revoke", .times = 1, .delay = 1});
    auto out = User::LogOut();
    // The server delays its answers in real time, so steps alone would not do. The pauses take
    // about 100 ms in all, far less than the delay of one second, and both answers are still on
    // their way when the next learner signs in.
    for (int i = 0; i < 5; i++) Step(), std::this_thread::sleep_for(std::chrono::milliseconds(20));
    SignIn(ola);
    Settled(AvatarUtils::DownloadAvatarData());
    // The late answers are awaited only after the second learner has everything, so that whatever
    // they might spoil is there to be spoilt.
    Settled(out);
    Settled(avatars);
    EXPECT_TRUE(User::Info()) << "she stays signed in";
    EXPECT_EQ(AvatarUtils::AvatarSets().size(), 3u);
    EXPECT_EQ(TakeLog().size(), 1u) << "about the other token";
}

TEST_F(LearnerTest, WithoutANetworkOnlyTheOwnerOfTheCopyGetsIn) {
    std::string token = server.SignIn("kari");
    User::OfflineUser::SetEnabled(true);
    SignIn(token);
    User::Variables()->Global()->SetBool("seen", true);
    // The server is never told of this name. If it shows up after the sign-in without a network,
    // it can only come from the copy that KeepProfile writes.
    User::Info()->username = "karin";
    User::OfflineUser::KeepProfile();
    Play(5);
    Step();
    // Looks for the token in plain text in each file that the app has left in its data folder.
    // Folders are skipped, as they have no content to read.
    for (auto& file : std::filesystem::recursive_directory_iterator(Files::DataFolder())) {
        if (!file.is_regular_file()) continue;
        EXPECT_THAT(*Files::Read(file.path()), Not(HasSubstr(token))) << file.path();
    }
    for (auto& line : TakeLog(true)) EXPECT_THAT(line, Not(HasSubstr(token)));
    // The token has to be in the decrypted copy. Otherwise the search above would have succeeded
    // just because it was stored nowhere.
    auto copy = User::OfflineUser::EncryptionHelper::Decrypt(*Files::Read(User::OfflineUser::CachingFile()));
    EXPECT_THAT(copy.value_or(""), HasSubstr(token)) << "nothing else stands in the file";

    server.Stop();
    StartAgain();
    // The copy is there and the token is right, but StartAgain has dropped the wish to stay signed
    // in. That is why SetEnabled is called again after each start that needs the copy.
    EXPECT_TRUE(Settled(User::Initialize(token)).IsRejected()) << "without the wish to stay signed in";
    User::OfflineUser::SetEnabled(true);
    // With the server stopped there is nobody to refuse a wrong token, so the copy itself has to
    // open for its own token alone.
    EXPECT_TRUE(Settled(User::Initialize("anything")).IsRejected());
    SignIn(token);
    EXPECT_EQ(User::Info()->username, "karin");
    EXPECT_TRUE(User::Variables()->Global()->GetBool("seen"));
    // The run with 5 points was never reported while the server was up, or at least not confirmed
    // before the restart, so it must still be listed from the device.
    EXPECT_EQ(Playthrough::GetUnreportedPlaythroughScoreInfos().at(0).totalScore, 5);

    server.Start();
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    StartAgain();
    User::OfflineUser::SetEnabled(true);
    server.Fail({.path = "/api/v1/users/me", .status = 401});
    // Refusing some other token says nothing about the owner of the copy, so the copy stays. Once
    // the same 401 answers the owner's token, the copy has to go.
    Settled(User::Initialize("anything"));
    EXPECT_TRUE(User::OfflineUser::IsAvailable());
    Settled(User::Initialize(token));
    EXPECT_FALSE(User::OfflineUser::IsAvailable()) << "the backend has revoked it";
    LogsOnly({"OnUserLoginFailed ApiRequestException<"});
}

/// Each in its place: a gateway that knows no such address, one that lets nobody through, the page of a hotel's
/// network.
TEST_F(LearnerTest, OnlyTheBackendItselfRefusesWhoWasRemembered) {
    const std::string token = server.SignIn("kari");
    User::OfflineUser::SetEnabled(true);
    SignIn(token);
    using Failure = DemoServer::Failure;
    // Four answers that look like a refusal or a success but don't have the form of the backend's
    // own. Each must be treated like a missing network, so that the learner gets in with the copy.
    for (Failure gateway : {Failure{.status = 404},
                            {.status = 403},
                            {.status = 401, .body = "<html>Your room number?"},
                            {.status = 200, .body = R"({"error":"Try later"})"}}) {
        StartAgain();
        User::OfflineUser::SetEnabled(true);
        // Clears the failure of the previous round, which would otherwise still be in force for
        // the same address.
        server.Heal();
        gateway.path = "/api/v1/users/me";
        server.Fail(gateway);
        SignIn(token);
        EXPECT_TRUE(User::OfflineUser::IsInUse());
    }
    server.Heal();
    StartAgain();
    // The text "made-up" has 7 characters, which is the length that the log complains about. A bad
    // API token in the launch address is no word against the learner, so the copy must outlive
    // this sign-in.
    AppLinks::SetLaunchAddress("acme-demo://open?apiToken=made-up");
    User::OfflineUser::SetEnabled(true);
    SignIn(token);
    EXPECT_TRUE(User::OfflineUser::IsAvailable());
    LogsOnly({"Supplied API-Token has unexpected length: 7"});

    StartAgain();
    User::OfflineUser::SetEnabled(true);
    // The same status as one of the gateways above, but with a JSON message in the body. This
    // counts as the backend's own word, and the sign-in is rejected although a copy lies on the
    // device.
    server.Fail({.path = "/api/v1/users/me", .status = 403, .body = R"({"message": "This account is closed"})"});
    EXPECT_TRUE(Settled(User::Initialize(token)).IsRejected());
    LogsOnly({"OnUserLoginFailed ApiRequestException<"});
}

// The second learner signs in after a restart without SetEnabled, that is, without the wish to
// stay signed in. This must remove the copy of the first learner as well, not just refrain from
// writing a new one.
TEST_F(LearnerTest, WhoDoesNotStaySignedInLeavesNoCopyOfAnybody) {
    User::OfflineUser::SetEnabled(true);
    SignIn(server.SignIn("kari"));
    StartAgain();
    EXPECT_TRUE(User::OfflineUser::IsAvailable());
    SignIn(server.SignIn("olah"));
    EXPECT_FALSE(User::OfflineUser::IsAvailable());
}

TEST_F(LearnerTest, WhatBelongsToOneServerNeverReachesAnother) {
    DemoServer qa;
    // Adds the address of the second server to the settings of the first, so that one file
    // describes both and the launch address alone decides between them.
    auto settings = Json::parse(*Files::Read(server.ConfigFolder() + "/Config/DeploymentSettings.json"));
    settings["qaApiHost"] = qa.Address();
    const std::string folder = Files::DataFolder() + "/package";
    // The order matters: the settings, the resource folder and the launch address have to be in
    // place before ApiEnvironment::Init chooses the server from them, and all of this has to
    // follow StartAgain, which begins anew.
    auto startWith = [&](const std::string& address) {
        StartAgain();
        Files::Write(folder + "/Config/DeploymentSettings.json", settings.dump());
        Resources::AddFolder(folder);
        AppLinks::SetLaunchAddress(address);
        ApiEnvironment::Init();
        User::OfflineUser::SetEnabled(true);
    };
    startWith("");
    const std::string token = server.SignIn("kari");
    SignIn(token);
    server.Fail({.path = "/api/v1/playthroughs", .status = 500});
    // The star covers the table of the schedule, whose address ends in /7, as well as the global
    // one. Only saving fails; the tables can still be fetched.
    server.Fail({.method = "POST", .path = "/api/v1/users/me/prefs*", .status = 500});
    Play(70);
    User::Variables()->Schedule()->CountTo("seconds", 60);
    // Long enough for the save to be tried and to fail, so that the count of 60 is left on the
    // device.
    Run(2);
    LogsOnly({"Saving PlayerPrefs failed", "ApiRequestException<"});

    startWith("acme-demo://open?env=QA&apiToken=" + qa.ApiToken());
    EXPECT_FALSE(User::OfflineUser::IsAvailable());
    // The learner has the same name on both servers, so neither the name nor the device tells the
    // two apart. The run and the count of the first server must stay hidden all the same.
    SignIn(qa.SignIn("kari"));
    EXPECT_TRUE(IsAllReported());
    EXPECT_EQ(User::Variables()->Schedule()->GetInt("seconds"), 0);
    LogsOnly({"API => Changing project backend environment: Production -> QA"});

    server.Heal();
    startWith("");
    SignIn(token);
    // Back on the first server, what was left behind is found again and delivered: the 60 seconds
    // to the table of schedule 7, and run 70 exactly once.
    EXPECT_TRUE(Until([&] { return IsAllReported() && Variables(token, "/7")["values"] == Json{"60"}; }));
    EXPECT_EQ(FinishedRuns()[70].size(), 1u);
}

TEST_F(LearnerTest, ASilentNetworkIsWaitedForOnce) {
    std::string token = server.SignIn("kari");
    User::OfflineUser::SetEnabled(true);
    SignIn(token);
    // In the first round the connection is cut before any of the answer arrives; in the second
    // somebody answers, but with a web page. Both lead to the copy, but they differ in whether
    // asking further is worthwhile.
    for (DemoServer::Failure profile : {DemoServer::Failure{.cutAfter = 0}, {.status = 200, .body = "<html>Hotel"}}) {
        StartAgain();
        User::OfflineUser::SetEnabled(true);
        profile.path = "/api/v1/users/me";
        server.Fail(profile);
        // Names no address, so that whatever is asked besides the profile stays without an answer.
        server.Fail({.silent = true});
        // The check of the services meets the silent network as well. It has to be over before the
        // clock is read, or its waiting would be counted as part of the sign-in.
        EXPECT_TRUE(Until(&ServiceMonitor::HasCheckedContentServiceAvailability));
        const double start = time;
        SignIn(token);
        // Less than a single timeout for the whole sign-in: having met the silence once, the app
        // must not wait it out again for each further request.
        EXPECT_LT(time - start, API::Timeout);
        EXPECT_TRUE(User::OfflineUser::IsInUse());
        bool isAsked = profile.body.has_value(); // somebody answers, after all
        // After a cut connection the request is settled at once without waiting for the network.
        // After the web page it is still pending, because a network that answers at all is worth
        // asking.
        EXPECT_EQ(API::RequestCache::RequestOrCached(New<ProductInfoRequest>()).IsPending(), isAsked);
        server.Heal();
    }
    LogsOnly({"Check"}); // of the services
}

TEST_F(LearnerTest, AReportIsSentAgainOnceItHasFailedAndNeverWhileItIsUnderWay) {
    SignIn(server.SignIn("kari"));
    server.ForgetRequests();
    // The answer takes half a second of real time, while the steps below pass much faster. The
    // report is therefore still under way when the clock jumps.
    server.Fail({.path = "/api/v1/playthroughs", .times = 1, .delay = 0.5});
    Play(1);
    for (int i = 0; i < 10; i++) Step();
    // A jump of a minute makes any wait for another try seem over. A queue that went by the clock
    // alone would send the same start a second time.
    time += 60;
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    int starts = 0;
    // The comparison counts as 1 or 0, so this adds up the requests that start a run.
    for (auto& request : server.Requests()) starts += request["path"] == "/api/v1/playthroughs";
    EXPECT_EQ(starts, 1);
    // The other half of the rule: a report that has failed must be tried again, and the run must
    // still end up on the server just once.
    server.Fail({.path = "/api/v1/playthroughs", .times = 1, .status = 500});
    Play(2);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    EXPECT_EQ(FinishedRuns()[2].size(), 1u);
}

TEST_F(LearnerTest, ARunWhoseStartWasTakenButNeverConfirmedIsStillOneRun) {
    const std::string token = server.SignIn("kari");
    SignIn(token);
    server.ForgetRequests();
    // The server takes the start but the connection ends before its answer, so the device cannot
    // know whether the run exists.
    server.Fail({.method = "POST", .path = "/api/v1/playthroughs", .times = 1, .cutAfter = 0});
    Play(1);
    // The restart may come only after the request has reached the server. Otherwise there would be
    // no start that was taken and not confirmed.
    EXPECT_TRUE(Until([&] { return !server.Requests().empty(); }));
    StartAgain();
    SignIn(token);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    Play(2);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    // The server numbers its runs. If the repeated start had created another run, the first would
    // have used up 1 and 2, and this one would be found at /3.
    EXPECT_THAT(FinishedRuns()[2], testing::ElementsAre("/api/v1/playthroughs/2"));
}

TEST_F(LearnerTest, TheTokenGivenLastDecidesWhoSignsIn) {
    // Done first so that the requests of this check don't mix with those that are delayed and
    // counted below.
    EXPECT_TRUE(Until(&ServiceMonitor::HasCheckedContentServiceAvailability));
    server.Fail({.path = "/api/v1/users/me", .times = 1, .delay = 0.1});
    auto first = User::Initialize(server.SignIn("kari"));
    Step();
    auto second = User::Initialize(server.SignIn("olah"));
    // Both callers get the same promise. It is settled by the token given last, so the first
    // caller also learns how the later sign-in ended.
    EXPECT_EQ(first, second);
    Settled(first);
    // Outlasts the delay of 0.1 seconds, so that the answer for the first token has arrived before
    // the name is looked at.
    std::this_thread::sleep_for(std::chrono::milliseconds(150));
    Step();
    EXPECT_EQ(User::Info()->username, "olah");
    server.ForgetRequests();
    // Signing in again with the token in use is resolved on the spot, without a single request.
    EXPECT_TRUE(User::Initialize(User::AccessToken()).IsResolved());
    EXPECT_THAT(server.Requests(), IsEmpty());

    StartAgain();
    server.Write("backend/product.json", R"({"id": 5, "schedule": {"id": 0}, "scenarios": []})");
    // Whatever the earlier sign-in has stored goes too, so that nothing on the device can stand in
    // for the product with the invalid schedule.
    Files::Delete(Files::DataFolder());
    EXPECT_TRUE(Settled(User::Initialize(server.SignIn("olah"))).IsRejected());
    EXPECT_FALSE(User::IsLoggedIn());
    LogsOnly({"OnUserLoginFailed ArgumentOutOfRangeException: Invalid schedule id", "CheckContentService"});
}

TEST_F(LearnerTest, AFailedFetchNeverWipesWhatTheBackendHas) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    User::Variables()->Global()->SetFloat("half", 1.5f);
    User::Variables()->Global()->Set("list", std::vector{1, 2});
    server.ForgetRequests();
    EXPECT_TRUE(Until([&] { return Variables(token)["names"].size() == 2; }));
    int posts = 0;
    for (auto& request : server.Requests()) posts += request["method"] == "POST";
    // Two variables set one after the other travel in one save.
    EXPECT_EQ(posts, 1);

    StartAgain();
    Files::Delete(Files::DataFolder()); // another device
    // The status says success but the body is no table. If this were taken for an empty table, the
    // next save would wipe "half" and "list" on the backend.
    server.Fail({.path = "/api/v1/users/me/prefs", .times = 2, .status = 200, .body = "<html>"});
    SignIn(token);
    auto variables = User::Variables()->Global();
    EXPECT_FALSE(variables->HasKey("half"));
    // Set while the device doesn't yet know what the backend has. The value has to wait and then
    // be added to the fetched table: "half" and "list" come first in the result, and "new" after
    // them.
    variables->SetInt("new", 3);
    EXPECT_TRUE(Until([&] { return variables->HasKey("half"); }));
    EXPECT_TRUE(Until([&] { return Variables(token)["names"] == Json::parse(R"(["half", "list", "new"])"); }));
    EXPECT_EQ(variables->GetFloat("half"), 1.5f);
    EXPECT_EQ(variables->Get<std::vector<int>>("list"), (std::vector{1, 2}));
    // A stored 1.5 is not an integer, and asking for one throws instead of rounding. A name that
    // is absent yields the given default, as the next line shows.
    EXPECT_THROW(variables->GetInt("half"), FormatException);
    EXPECT_TRUE(variables->GetBool("absent", true));
    EXPECT_EQ(TakeLog().size(), 1u);
    variables->Set("word", std::string("plain")); // as `SetString` writes it
    EXPECT_EQ(variables->GetString("word"), "plain");
    EXPECT_EQ(variables->Get<std::string>("word"), "plain");

    variables->Purge();
    variables->Refresh();
    // The backup holds what is still to be saved, so its disappearance tells that the emptied
    // table has been delivered.
    EXPECT_TRUE(Until([&] { return !Preferences::Has("OnlinePrefsBackup" + std::to_string(User::Id())); }));
    EXPECT_THAT(Variables(token)["names"], IsEmpty());
}

TEST_F(LearnerTest, ATableThatWasEmptiedWithoutTheBackendStaysEmptyUntilAnotherDeviceSaves) {
    const std::string token = server.SignIn("kari");
    // The first round has no other device, so the emptied table must win over the "old" that the
    // backend still holds. In the second another device saves "old" again later, and that must
    // win.
    for (bool isSavedElsewhere : {false, true}) {
        SignIn(token);
        User::Variables()->Schedule()->SetInt("old", 1);
        EXPECT_TRUE(Until([&] { return Variables(token, "/7")["names"] == Json{"old"}; }));
        // Names no method, so both fetching and saving fail and the backend learns nothing of the
        // Purge.
        server.Fail({.path = "/api/v1/users/me/prefs/7", .status = 500});
        User::Variables()->Schedule()->Purge();
        User::Variables()->Schedule()->Refresh();
        Step();
        StartAgain();
        server.Heal();
        if (isSavedElsewhere) {
            // The stamp has to be later than that of the Purge, which happened just now. An hour
            // leaves no doubt about the order.
            std::time_t inAnHour = std::time(nullptr) + 60 * 60;
            char stamp[30];
            std::strftime(stamp, sizeof stamp, "%d/%m/%Y %H:%M:%S.000", std::localtime(&inAnHour));
            Json table = {{"TimeStamp", stamp}, {"Names", {"old"}}, {"Values", {"2"}}};
            server.Send("POST", "/api/v1/users/me/prefs/7", Json{{"data", table.dump()}}.dump(),
                        {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
        }
        SignIn(token);
        // Without the other device the variable is gone, and GetInt returns 0 for a missing name.
        EXPECT_EQ(User::Variables()->Schedule()->GetInt("old"), isSavedElsewhere ? 2 : 0);
        // Waits for an empty table in the first round (true != false) and for one with a name in
        // it in the second (false != true).
        EXPECT_TRUE(Until([&] { return Variables(token, "/7")["names"].empty() != isSavedElsewhere; }));
        StartAgain();
    }
    LogsOnly({"Saving PlayerPrefs failed", "ApiRequestException<"});
}

TEST_F(LearnerTest, TheProductHasVariablesThatAllLearnersShare) {
    // There is no learner yet whose token could be sent along, so the value has to wait on the
    // device and go out after the sign-in.
    Data::Product::Variables()->Global()->SetInt("visitors", 1); // before anybody is signed in
    EXPECT_FALSE(Data::Product::Variables()->Schedule());
    EXPECT_FALSE(Data::Product::Variables()->BySchedule(7));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Not implemented yet!"));
    SignIn(server.SignIn("kari"));
    auto isSaved = [&] {
        for (auto& request : server.Requests())
            if (request["method"] == "POST" && request["path"] == "/api/v1/products/current/prefs") return true;
        return false;
    };
    EXPECT_TRUE(Until(isSaved));
    StartAgain();
    // With the device wiped and another learner signed in, the value can only come from the
    // backend.
    Files::Delete(Files::DataFolder());
    SignIn(server.SignIn("olah"));
    auto shared = Data::Product::Variables()->Global();
    EXPECT_TRUE(Until([&] { return shared->GetInt("visitors") == 1; }));
}

TEST_F(LearnerTest, TheLaterOfTwoDevicesWins) {
    std::string token = server.SignIn("kari");
    struct Case {
        const char *saved, *left, *expected;
    };
    // Days come before months: 01/02 is the first of February and beats 02/01, the second of
    // January, although it is smaller as text. Equal stamps go to the backend. A stamp from 2099
    // lies in the future and loses against a plausible one, whichever side it is on.
    for (auto& [saved, left, expected] : {Case{"01/02/2024 10:00:00.000", "02/01/2024 10:00:00.000", "theirs"},
                                          Case{"01/02/2024 10:00:00.000", "01/02/2024 10:00:00.000", "theirs"},
                                          Case{"31/12/2023 10:00:00.000", "01/01/2024 10:00:00.000", "ours"},
                                          // One of them had a wrong clock.
                                          Case{"31/12/2023 10:00:00.000", "01/01/2099 10:00:00.000", "theirs"},
                                          Case{"31/12/2099 10:00:00.000", "01/01/2024 10:00:00.000", "ours"}}) {
        // Each table holds the disputed name "both" and one name of its own. The stamps decide the
        // disputed one, while the other two have to survive whoever wins.
        auto table = [](const char* stamp, const char* value, const char* other) {
            return Json{{"TimeStamp", stamp}, {"Names", {"both", other}}, {"Values", {value, "1"}}}.dump();
        };
        server.Send("POST", "/api/v1/users/me/prefs/7", Json{{"data", table(saved, "theirs", "their")}}.dump(),
                    {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
        StartAgain();
        // The key of the backup contains the id of the learner, and nobody is signed in at this
        // point who could be asked for it.
        int kari = Json::parse(server
                                   .Send("GET", "/api/v1/users/me", "",
                                         {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token})
                                   .body)["id"];
        // Puts a backup on the device as if an earlier start had left it unsaved. It must be there
        // before the sign-in, which merges it with the table of the backend.
        Preferences::SetText("OnlinePrefsBackup" + std::to_string(kari) + ".7", table(left, "ours", "our"));
        SignIn(token);
        EXPECT_EQ(User::Variables()->BySchedule(7)->GetString("both"), expected) << saved << " " << left;
        EXPECT_TRUE(User::Variables()->Schedule()->HasKey("our"));
        EXPECT_TRUE(User::Variables()->Schedule()->HasKey("their"));
    }
}

TEST_F(LearnerTest, TwoDevicesKeepEachOthersVariables) {
    std::string token = server.SignIn("kari");
    // Stamps tell local time.
    auto saveOnTablet = [&](int hoursFromNow, Json names, Json values) {
        std::time_t time = std::time(nullptr) + hoursFromNow * 60 * 60;
        char stamp[30];
        std::strftime(stamp, sizeof stamp, "%d/%m/%Y %H:%M:%S.000", std::localtime(&time));
        Json table = {{"TimeStamp", stamp}, {"Names", names}, {"Values", values}};
        server.Send("POST", "/api/v1/users/me/prefs", Json{{"data", table.dump()}}.dump(),
                    {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
    };
    server.Fail({.method = "GET", .path = "/api/v1/users/me/prefs", .status = 404}); // there is no table yet
    SignIn(token);
    User::Variables()->Global()->SetInt("phone", 1);
    EXPECT_TRUE(Until([&] {
        // The 404 has served its purpose by now and must be lifted before the table is compared,
        // as a save can't be seen while it lasts.
        server.Heal();
        return Variables(token)["names"] == Json{"phone"};
    }));

    saveOnTablet(0, {"phone", "tablet"}, {"1", "1"});
    User::Variables()->Global()->SetInt("new", 1);
    // The phone has not been told of "tablet". It has to fetch the table before it saves and add
    // its own variable, instead of overwriting what the other device has put there.
    EXPECT_TRUE(Until([&] { return Variables(token)["names"] == Json{"phone", "tablet", "new"}; }));

    // The tablet saves later, but changes nothing of what the phone couldn't save.
    server.Fail({.method = "POST", .path = "/api/v1/users/me/prefs", .status = 500});
    User::Variables()->Global()->SetInt("phone", 2);
    Step();
    StartAgain();
    server.Heal();
    // By its stamp this table is the later one, but its "phone" is still 1, as the phone last knew
    // it, so nobody else has changed it. The unsent 2 therefore stays, while "tablet" moves from 1
    // to 2, and the result is 2, 2, 1.
    saveOnTablet(20, {"phone", "tablet", "new"}, {"1", "2", "1"});
    SignIn(token);
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{"2", "2", "1"}; })) << Variables(token);

    // What has won over an earlier change has only to be saved.
    saveOnTablet(-20, {"phone", "tablet", "new"}, {"9", "2", "1"});
    server.Fail({.method = "POST", .path = "/api/v1/users/me/prefs", .status = 500});
    server.ForgetRequests();
    User::Variables()->Global()->SetInt("phone", 3);
    // Waits until a save has been tried. By then the phone has met the earlier 9 and its own 3 has
    // won over it.
    EXPECT_TRUE(Until([&] {
        return std::ranges::any_of(server.Requests(), [](const Json& request) { return request["method"] == "POST"; });
    }));
    server.Heal();
    // The tablet repeats the 9 that has already lost and changes "tablet" to 3. An unchanged 9 is
    // no new change, even under a later stamp, so the result is 3, 3, 1.
    saveOnTablet(40, {"phone", "tablet", "new"}, {"9", "3", "1"});
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{"3", "3", "1"}; })) << Variables(token);
    LogsOnly({"Saving PlayerPrefs failed with error: ", "ApiRequestException<"});
}

TEST_F(LearnerTest, WhatTwoDevicesHaveCountedAddsUp) {
    const std::string token = server.SignIn("kari");
    auto count = [&](int seconds) {
        auto variables = User::Variables()->Schedule();
        // CountTo takes the new total, but marks the variable as counted: when two devices differ,
        // what each has added is summed up instead of one total replacing the other.
        variables->CountTo("seconds", variables->GetInt("seconds") + seconds);
    };
    auto isSaved = [&](const char* seconds) {
        return Until([&] { return Variables(token, "/7")["values"] == Json{seconds}; });
    };
    auto saveOnTablet = [&](const char* seconds) {
        // The stamp is long past, so a merge that let the later table win would lose the seconds
        // of the tablet.
        Json table = {{"TimeStamp", "01/02/2024 10:00:00.000"}, {"Names", {"seconds"}}, {"Values", {seconds}}};
        server.Send("POST", "/api/v1/users/me/prefs/7", Json{{"data", table.dump()}}.dump(),
                    {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
    };
    SignIn(token);
    count(260);
    EXPECT_TRUE(isSaved("260"));
    server.Fail({.method = "POST", .path = "/api/v1/users/me/prefs/7", .status = 500});
    count(9);
    Run(2);
    server.Heal();
    // Starting from 260, the phone has counted 9 more that it could not save, and the tablet 11
    // more. The sum is 260 + 9 + 11 = 280, not the larger of 269 and 271.
    saveOnTablet("271");
    StartAgain();
    SignIn(token);
    EXPECT_TRUE(isSaved("280"));

    // The backend has taken it, but nobody hears of that.
    server.Fail({.method = "POST", .path = "/api/v1/users/me/prefs/7", .times = 1, .cutAfter = 0});
    count(20);
    Run(12);
    EXPECT_TRUE(isSaved("300"));
    EXPECT_EQ(User::Variables()->Schedule()->GetInt("seconds"), 300);
    LogsOnly({"Saving PlayerPrefs failed", "ApiRequestException<"});
}

/// It can ask a copy of itself that lags behind, or carry out a save for which the app has long stopped waiting.
TEST_F(LearnerTest, WhatABusyBackendHasConfirmedIsKeptWhenItAnswersWithWhatItHadBefore) {
    const std::string token = server.SignIn("kari"), path = "/api/v1/users/me/prefs/7";
    auto store = [&](const Json& table) {
        server.Send("POST", path, Json{{"data", table.dump()}}.dump(),
                    {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
    };
    // Each save is settled before the table is returned, so the device has the confirmation of
    // everything saved so far.
    auto save = [&](const char* name) {
        User::Variables()->Schedule()->SetInt(name, 1);
        Settled(User::Variables()->Schedule()->Save());
        return Variables(token, "/7");
    };
    const Json none = Variables(token, "/7");
    store({{"TimeStamp", "01/02/2024 10:00:00.000"}, {"Names", {"earliest"}}, {"Values", {"1"}}}); // by an older app
    SignIn(token);
    // The fetch is answered once with the table from before any save. The device must not conclude
    // that "earliest" has been removed.
    server.Fail({.method = "GET", .path = path, .times = 1, .body = none.dump()});
    const Json first = save("first");
    save("second");
    // This answer lacks "second", which has already been confirmed. All four names have to be
    // there after the save: earliest, first, second and third.
    server.Fail({.method = "GET", .path = path, .times = 1, .body = first.dump()});
    EXPECT_EQ(save("third")["names"].size(), 4u);

    StartAgain();
    Json late;
    // The server shows the fields of a table with a small first letter, while they are stored with
    // a capital one: "TimeStamp" is read from "timeStamp".
    for (auto name : {"TimeStamp", "Utc", "Saves", "Names", "Values"})
        late[name] = first[std::string(1, static_cast<char>(std::tolower(name[0]))) + (name + 1)];
    // Puts the table of the first save back, as if that save had been carried out only now. On the
    // backend this removes "second" and "third", which the device must restore even after a
    // restart, so that "fourth" makes five.
    store(late);
    SignIn(token);
    EXPECT_EQ(save("fourth")["names"].size(), 5u);
}

/// At the end of summer time the clock shows each minute of an hour twice.
TEST_F(LearnerTest, TheLaterOfTwoDevicesWinsWhateverTheirClocksShow) {
    const std::string token = server.SignIn("kari");
    // In the first round the backend's table is from 01:10 UTC and the backup from 00:50, so the
    // backend wins, although its local 02:10 looks earlier than the backup's 02:30. In the second
    // round the times in UTC are swapped and the local 02:50 looks later, yet the backup wins.
    for (auto [savedUtc, leftUtc, expected] :
         {std::tuple("27/10/2024 01:10:00.000", "27/10/2024 00:50:00.000", "theirs"),
          {"27/10/2024 00:50:00.000", "27/10/2024 01:10:00.000", "ours"}}) {
        auto table = [](const char* local, const char* utc, const char* value) {
            return Json{{"TimeStamp", local}, {"Utc", utc}, {"Names", {"both"}}, {"Values", {value}}};
        };
        // Local time says the opposite.
        server.Send(
            "POST", "/api/v1/users/me/prefs/7",
            Json{{"data", table(expected == std::string("ours") ? "27/10/2024 02:50:00.000" : "27/10/2024 02:10:00.000",
                                savedUtc, "theirs")
                              .dump()}}
                .dump(),
            {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
        StartAgain();
        const int kari = Json::parse(server
                                         .Send("GET", "/api/v1/users/me", "",
                                               {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token})
                                         .body)["id"];
        Preferences::SetText("OnlinePrefsBackup" + std::to_string(kari) + ".7",
                             table("27/10/2024 02:30:00.000", leftUtc, "ours").dump());
        SignIn(token);
        EXPECT_EQ(User::Variables()->Schedule()->GetString("both"), expected);
    }
}

TEST_F(LearnerTest, ARunThatFoundNoRoomOnTheDiskIsStoredOnceThereIsSome) {
    SignIn(server.SignIn("kari"));
    // With the server away the run can't be reported, so the file is the only place where it could
    // be kept.
    server.Stop();
    std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    // The queue is first written to a neighbouring file with this ending. A folder of the same
    // name makes that fail, just as a full disk would.
    std::filesystem::create_directories(file + ".new"); // nothing can be written beside the file
    Play(7);
    Run(1);
    std::filesystem::remove(file + ".new");
    EXPECT_FALSE(Files::Exists(file));
    // The run exists in memory alone, and ending the app now would lose it. The warning has to
    // stay until the file is written.
    EXPECT_TRUE(Playthrough::IsAnyAtRisk());
    EXPECT_TRUE(Until([&] { return Files::Exists(file); }));
    EXPECT_FALSE(Playthrough::IsAnyAtRisk());
    LogsOnly({"Can't write"});
    server.Start();
}

TEST_F(LearnerTest, ARunThatTheDeviceCannotForgetWaitsInsteadOfBeingReportedAtEachStart) {
    const std::string token = server.SignIn("kari");
    SignIn(token);
    const std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    // Run 70 gets into the file while writing still works. From then on it can be read at each
    // start but not removed.
    server.Fail({.path = "/api/v1/playthroughs", .status = 500});
    Play(70);
    server.Heal();
    std::filesystem::create_directories(file + ".new"); // nothing can be written beside the file
    for (int starts = 0; starts < 2; starts++) {
        StartAgain();
        SignIn(token);
        // The new runs, 75 and 76, can't be stored, so they are reported at once. Run 70 has to
        // wait: if it were reported and then not removed from the file, the next start would
        // report it again.
        Play(75 + starts);
        EXPECT_TRUE(Until([&] { return FinishedRuns().contains(75 + starts); })) << "it lies nowhere else";
        EXPECT_FALSE(FinishedRuns().contains(70));
    }
    std::filesystem::remove(file + ".new");
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    // As soon as the file can be written, run 70 follows, and none of the three has been reported
    // twice.
    for (int score : {70, 75, 76}) EXPECT_EQ(FinishedRuns()[score].size(), 1u) << score;
    LogsOnly({"Can't write"});
}

/// Reading the file fails, as it does while too many files are open.
TEST_F(LearnerTest, RunsThatCannotBeReadForNowAreReportedLater) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    const std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    server.Fail({.path = "/api/v1/playthroughs", .status = 500});
    Play(70);
    StartAgain();
    // A folder in place of the file exists but can't be read, so the app can't take the queue for
    // empty and start a new one over it.
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_directory(file);
    SignIn(token);
    Play(75);
    StartAgain();
    SignIn(token);
    Play(80);
    // Runs 75 and 80 are not at risk although the usual file can't be used, so they have to be
    // stored beside it.
    EXPECT_FALSE(Playthrough::IsAnyAtRisk());
    std::filesystem::remove(file);
    std::filesystem::rename(file + ".away", file);
    server.Heal();
    EXPECT_TRUE(Until([&] { return FinishedRuns().size() == 3 && IsAllReported(); }));
    for (auto& [score, places] : FinishedRuns()) EXPECT_EQ(places.size(), 1u) << score;
    // Once everything is reported, neither the usual file nor any that was written in its place
    // may be left over.
    for (auto& name : Files::List(Files::DataFolder())) EXPECT_THAT(name, Not(HasSubstr("playthroughs")));
    LogsOnly({"Can't "});
}

/// Neither the device nor the backend tells what the learner has done before.
TEST_F(LearnerTest, AVariableThatWasCountedAnewNeverOverrulesTheTrueOne) {
    const std::string token = server.SignIn("kari"), file = Files::DataFolder() + "/Preferences.json";
    SignIn(token);
    User::Variables()->Global()->SetInt("seconds", 5000);
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{"5000"}; }));
    server.Fail({.path = "/api/v1/users/me/prefs", .status = 500});
    User::Variables()->Global()->SetInt("unsent", 1);
    Step();
    // The engine ends before its file is moved, so that nothing is written to the old place
    // afterwards.
    EndEngine();
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_directory(file);
    // Both starts find neither preferences nor a backend, so counting begins at 0 and the first
    // gives 10 instead of 5010. That number is newer than 5000 and must lose all the same.
    for (const char* addition : {"first", "second"}) {
        StartAgain();
        SignIn(token);
        auto variables = User::Variables()->Global();
        variables->SetInt("seconds", variables->GetInt("seconds") + 10);
        variables->SetInt(addition, 1);
        Step();
    }
    std::filesystem::remove(file);
    std::filesystem::rename(file + ".away", file);
    // The server still fails here, so the 5000 has to come from the preferences that can be read
    // again.
    EXPECT_TRUE(Until([] { return User::Variables()->Global()->GetInt("seconds") == 5000; }));
    server.Heal();
    // The false count has given way, but "unsent", "first" and "second" contradict nothing and are
    // all kept, each from a different start.
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{"5000", "1", "1", "1"}; })) << Variables(token);
    LogsOnly({"Can't read", "UserGlobalVariablesClient", "UserScheduleVariablesClient", "Saving PlayerPrefs",
              "ApiRequestException<"});
}

// The later stamp doesn't decide here. The backend's "red" is from January 2024 and the device's
// "none" from just now, but "none" was set without knowing that there was a value, so it is no
// deliberate change.
TEST_F(LearnerTest, WhatANewDeviceSetsBeforeItKnowsTheTrueValueGivesWay) {
    const std::string token = server.SignIn("kari");
    const Json table = {{"TimeStamp", "01/01/2024 10:00:00.000"}, {"Names", {"hat"}}, {"Values", {"red"}}};
    server.Send("POST", "/api/v1/users/me/prefs", Json{{"data", table.dump()}}.dump(),
                {"API-Token: " + server.ApiToken(), "Authorization: Bearer " + token});
    server.Fail({.path = "/api/v1/users/me/prefs", .status = 500});
    SignIn(token);
    User::Variables()->Global()->SetString("hat", "none");
    Step();
    server.Heal();
    EXPECT_TRUE(Until([] { return User::Variables()->Global()->GetString("hat") == "red"; }));
    LogsOnly({"UserGlobalVariablesClient", "ApiRequestException<"});
}

TEST_F(LearnerTest, ADamagedQueueIsPutAsideAndTheNextRunReported) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    StartAgain();
    // Written after StartAgain, so that the running app can't replace the damaged content before
    // the next sign-in reads it.
    Files::Write(file, "damaged");
    SignIn(token);
    // The unreadable content is kept under another name instead of being deleted, and the usual
    // name is free for the next runs.
    EXPECT_TRUE(Files::Exists(file + ".broken"));
    Play(9);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_EQ(TakeLog().size(), 1u);
}

TEST_F(LearnerTest, ADamagedRunLeavesTheOthers) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    // Keeps all three runs in the file, as none of them can be reported.
    server.Stop();
    for (int score : {10, 20, 30}) Play(score);
    StartAgain();
    std::string content = *Files::Read(file);
    // Entries are counted from 0, so this marks the second of three, the run with 20 points.
    const std::string mark = " 1/3 "; // in both copies
    // Flips one bit of the character after each mark, which damages the entry but leaves the
    // length of the file as it was. The search goes on behind the mark, so it ends once no further
    // one is found.
    for (size_t at = 0; (at = content.find(mark, at)) != content.npos;) content[at += mark.size()] ^= 1;
    Files::Write(file, content);
    server.Start();
    SignIn(token);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    auto runs = FinishedRuns();
    // The damage stays within its entry: the runs before and after it are reported.
    EXPECT_TRUE(runs.contains(10) && runs.contains(30) && !runs.contains(20));
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("1 of 3 entries of " + file)));
}

// The earlier format put the runs of several learners into one file. Each run has to be reported
// with the token of its own learner, even if that learner signs in only after a later start.
TEST_F(LearnerTest, AQueueOfAnEarlierVersionReachesEachOfItsLearners) {
    std::string kari = server.SignIn("kari"), ola = server.SignIn("olah");
    SignIn(ola);
    int olaId = User::Id();
    SignIn(kari);
    auto known = Playthrough::Start("intro");
    // The id has to come from the backend, as the stored run below claims that its start was
    // already reported.
    EXPECT_TRUE(Until([&] { return known->Id() > 0; }));
    auto stop = [](int total) {
        Json score = {{"token", "Service"}, {"affects_high_score", true}, {"total", total}};
        return Json{{"Type", 2}, {"State", 1}, {"Scores", Json::array({score})}, {"Tags", nullptr}};
    };
    Json start = {{"Type", 0}, {"State", 0}}, done = {{"Type", 0}, {"State", 3}};
    auto run = [](int id, int learner, Json actions) {
        return Json{{"pendingActions", actions},
                    {"ScenarioToken", "intro"},
                    {"Id", id},
                    {"ScheduleId", 7},
                    {"userId", learner}};
    };
    // The first run belongs to the learner who owns the file and has its start behind it, so only
    // its end is to be sent. The second has no id yet and belongs to the other learner, so it
    // needs both.
    Json stored = Json::array(
        {run(known->Id(), User::Id(), Json::array({done, stop(11)})), run(-1, olaId, Json::array({start, stop(12)}))});
    std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    StartAgain();
    PrivateFile::Write(file, stored.dump());
    SignIn(kari);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    // One run so far: the other learner's must not be reported with this token, but has to be kept
    // for its owner.
    EXPECT_EQ(FinishedRuns().size(), 1u);
    StartAgain();
    SignIn(ola);
    EXPECT_TRUE(Until([] { return IsAllReported(); }));
    EXPECT_EQ(FinishedRuns().size(), 2u);
    int starts = 0;
    for (auto& request : server.Requests()) starts += request["path"] == "/api/v1/playthroughs";
    // One start comes from the run above that was begun normally, the other from the run without
    // an id. A third would mean that the finished start was sent again.
    EXPECT_EQ(starts, 2);
    EXPECT_EQ(TakeLog().size(), 1u) << "about the other token";
}

TEST_F(LearnerTest, RunsGuardTheirOrder) {
    EXPECT_THROW(Playthrough::Start(""), ArgumentNullException);
    auto run = Playthrough::Start("intro");
    // The score is checked before the run is closed. After the exception it is still active and
    // can be finished properly.
    EXPECT_THROW(run->Finish({PlaythroughScore()}), JsonException) << "without a category";
    EXPECT_TRUE(Playthrough::HasActive());
    run->Finish({{"Half", true, true, false, 40, 30, {}}, {"Extra", true, false, false, 0, 5, {}}});
    EXPECT_FALSE(Playthrough::HasActive());
    EXPECT_THROW(run->Update({}), InvalidOperationException);
    // Finishing twice is merely logged, unlike the Update before it, which throws.
    run->Finish({});
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Playthrough ~ Playthrough already stopped."));
    auto info = Playthrough::GetUnreportedPlaythroughScoreInfos().at(0);
    // The total is 30 + 5 = 35. The percentage is 30 of 40, which makes 75; the 5 points of
    // "Extra" are left out of it, or it would be 87.5.
    EXPECT_EQ(info.totalScore, 35);
    EXPECT_EQ(info.totalPercentageScore, 75);
}

TEST_F(LearnerTest, EventsTellOfTheRunAndKeepTheirKeyFromTheLog) {
    EXPECT_TRUE(Until(&ServiceMonitor::HasCheckedContentServiceAvailability));
    // An event leaves the app in a later step, so forgetting the requests after firing it loses
    // nothing. The first request to arrive is then the event, whose body is recorded as text and
    // has to be parsed once more.
    auto lastEvent = [&] {
        server.ForgetRequests();
        EXPECT_TRUE(Until([&] { return !server.Requests().empty(); }));
        return Json::parse(server.Requests()[0]["body"].get<std::string>());
    };
    Analytics::FireScoreEvent("m1", "Gain", 5, Analytics::ValueTypes::Negative, "Minigame", "r1", "");
    // Nobody is signed in and no run is active, hence the user -1, the ids of 0 and the scenario
    // "na". The empty description arrives as null. Comparing text also fixes the order of the
    // fields.
    EXPECT_EQ(lastEvent().dump(),
              R"({"ScenarioId":"na","ScheduleId":0,"PlaythroughId":0,"UserId":-1,"EventName":"Score","EventData":)"
              R"({"Id":"m1","ScoreType":"Gain","Value":5,"ValueType":"positive","ContextType":"Minigame",)"
              R"("Context":"r1","Description":null}})");
    Analytics::AnswerSurvey("m2", {"yes"});
    EXPECT_EQ(lastEvent()["EventData"].dump(), R"({"MinigameResourceId":"m2","Answer":["yes"]})");
    EXPECT_EQ(server.Requests()[0]["status"], 200);
    Analytics::FireScheduleEvent({}, "Opened", {});
    EXPECT_TRUE(lastEvent()["ScenarioId"].is_null());
    for (auto& line : TakeLog(true)) EXPECT_THAT(line, Not(HasSubstr(server.EventKey())));
}

TEST_F(LearnerTest, AHoleInTheListOfAvatarsLeavesTheOthers) {
    SignIn(server.SignIn("kari"));
    const std::string fox = server.Address() + "/pages/avatars/fox.svg";
    // The null stands before the fox, so giving up at the first bad entry would lose the good one
    // behind it.
    server.Fail({.path = "/api/v1/avatars",
                 .status = 200,
                 .body = R"([{"id": 1, "avatars": [null, {"id": 12, "title": "Fox", "url": ")" + fox + R"("}]}])"});
    Settled(AvatarUtils::DownloadAvatarData());
    // Stops the test here if there is no avatar, since the next line would use it.
    ASSERT_TRUE(AvatarUtils::TryGetAvatar(fox));
    EXPECT_TRUE(AvatarUtils::TryGetAvatar(fox)->GetSprite());
}

TEST_F(LearnerTest, AvatarsComeFromTheDeviceOnceTheyWereThere) {
    SignIn(server.SignIn("kari"));
    EXPECT_FALSE(AvatarUtils::TryGetAvatar("x"));
    Settled(AvatarUtils::DownloadAvatarData());
    auto fox = AvatarUtils::TryGetAvatar(server.Address() + "/pages/avatars/fox.svg");
    ASSERT_TRUE(fox);
    EXPECT_EQ(AvatarUtils::TryGetAvatar(fox->Url()), fox);
    EXPECT_GT(fox->GetSprite()->Rect().width, 2);
    EXPECT_TRUE(Settled(AvatarUtils::SetLocalPlayerAvatar(fox->Id())).IsResolved());

    std::string damaged = *Files::Read(AvatarUtils::GetFilePathFromId(12));
    // Overwrites 100 bytes in the middle with zeros. The file keeps its name and length, so the
    // damage can be noticed only by its content.
    damaged.replace(damaged.size() / 2, 100, 100, 0);
    Files::Write(AvatarUtils::GetFilePathFromId(12), damaged);
    server.ForgetRequests();
    Settled(AvatarUtils::DownloadAvatarData());
    EXPECT_EQ(server.Requests().size(), 2u) << "the list, and the picture that was damaged";
    EXPECT_EQ(TakeLog().size(), 1u);
    server.Fail({.path = "/api/v1/avatars", .status = 500});
    // The list can't be fetched, but the one on the device serves instead, and the promise is
    // resolved without a complaint.
    EXPECT_TRUE(Settled(AvatarUtils::DownloadAvatarData()).IsResolved());
    EXPECT_EQ(AvatarUtils::AvatarSets().size(), 3u);
    SignIn(server.SignIn("olah"));
    LogsOnly({"Already logged in"});
    // The second learner has no list on the device to fall back on. The promise is still resolved,
    // and the failure shows in the log alone.
    EXPECT_TRUE(Settled(AvatarUtils::DownloadAvatarData()).IsResolved());
    EXPECT_THAT(TakeLog(), testing::ElementsAre(HasSubstr("Failed to get Avatars -> ")));
}

}

}
