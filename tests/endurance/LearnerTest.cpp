/*
 * Plays many runs while the app is killed, its files are damaged, the network fails or the clock
 * jumps, and then compares what the demo server has received. Runs are numbered, so that
 * FinishedRuns can show for each number how often it arrived; once is right, never and twice are
 * both errors. The tests cause their trouble first, then let the app reach the server undisturbed
 * until everything is reported, and count after that. Variables are followed alongside, on the
 * device and on the server.
 */
#include "support/LearnerTest.h"

#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "dialogue/DialogEvents.h"
#include "dialogue/views/DialogSelectionTimer.h"
#include "engine/audio/Mixer.h"
#include "engine/files/Files.h"
#include "foundation/events/EventBus.h"

namespace merivo {

using testing::HasSubstr;
using Json = DemoServer::Json;

namespace {

/// The app in a process of its own: it signs in and plays without end, and says after each run which one it was.
struct PlayingApp {
    // The reading end of the pipe. KilledAfter closes it, so it can be called once for each
    // player.
    int output;
    pid_t process;

    template <class App>
    explicit PlayingApp(App app) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        process = fork();
        if (process == 0) {
            // A write as small as an int goes into a pipe whole or not at all, so a kill can't
            // leave half a number behind.
            app([&](int run) { (void)!write(ends[1], &run, sizeof run); });
            // Leaves without destructors and exit handlers. Returning instead would let the child
            // carry on with the parent's test.
            _exit(0);
        }
        // As long as the parent holds a writing end, the pipe never reports its end, and the loop
        // in KilledAfter would wait forever.
        close(ends[1]);
        output = ends[0];
    }
    int KilledAfter(std::chrono::milliseconds delay) {
        std::this_thread::sleep_for(delay);
        // SIGKILL can't be caught, so the app gets no chance to save anything on its way out.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        int last = 0;
        // What was written before the kill can still be read afterwards, and the last number
        // counts. 0 means that no run was told, -1 that a variable had gone back.
        for (int run; read(output, &run, sizeof run) == sizeof run;) last = run;
        close(output);
        return last;
    }
};

/// One other bit in each file that holds what nobody else has, as worn-out memory makes it. A file that the app hasn't
/// mended since the last time is left alone: two bits can spoil both copies of a run, and no app could bring it back.
void DamageFiles(const std::string& folder, int moment) {
    static std::map<std::string, std::string> damaged;
    for (auto& name : Files::List(folder)) {
        if (!name.starts_with("playthroughs-") && name != "Preferences.json") continue;
        std::string path = folder + "/" + name, content = Files::Read(path).value_or("");
        if (content.empty() || damaged[name] == content) continue;
        // Flips a single bit. At moment 3 that is bit 3 of the byte at 3 * 7919 = 23757 modulo the
        // size, which is byte 757 in a file of 1000 bytes.
        content[static_cast<size_t>(moment) * 7919 % content.size()] ^= static_cast<char>(1 << moment % 8);
        std::ofstream(path) << content;
        damaged[name] = content;
    }
}

TEST_F(LearnerTest, WhoeverKillsTheAppAtAnyMomentLosesNoRunAndNoVariable) {
    const std::string token = server.SignIn("kari"), folder = Files::DataFolder();
    // A fork takes just the calling thread along. The engine is therefore ended before, and each
    // child starts its own.
    EndEngine();
    std::set<int> told;
    int latest = 0, first = 1, slowness = 1;
    // Each player begins at least 100 above the last number known, so a run that was played but
    // not told before the kill can't share its number with a later one. If the first player gets
    // to 5, the next begins at 105; if that one tells nothing, the one after it begins at 205.
    for (int moment = 0; moment < 30; moment++, first = std::max(first, latest) + 100) {
        PlayingApp player([&](auto tell) {
            StartAgain();
            Console::SetSink([](auto&) {});
            User::Initialize(token);
            Until([] { return User::IsLoggedIn(); });
            for (int run = first;; run++) {
                // The child sees `latest` as it was at the fork. The stored value may be higher,
                // when the kill came between saving and telling, but never lower.
                if (User::Variables()->Global()->GetInt("latest") < latest) return tell(-1);
                Play(run);
                User::Variables()->Global()->SetInt("latest", run);
                User::Variables()->Schedule()->SetInt("latest", run);
                for (int i = 0; i < 5; i++) {
                    Step(0.5);
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                }
                // Told last, after the run, both variables and some steps. From here on the number
                // is a promise that must outlive the kill.
                tell(run);
            }
        });
        // Spreads the kills between 20 and 719 ms: moment 3 gives 20 + 411 = 431, moment 6 gives
        // 20 + 822 % 700 = 142.
        const int delay = 20 + moment * 137 % 700;
        int last = player.KilledAfter(std::chrono::milliseconds(delay * slowness));
        DamageFiles(folder, moment);
        ASSERT_GE(last, 0) << "a variable went back";
        if (last) latest = last;
        else if (delay > 300) slowness++; // a busy machine takes longer until somebody plays
        // The numbers of one player have no gaps, so the last one stands for those before it. With
        // 0 nothing is added.
        for (int run = first; run <= last; run++) told.insert(run);
    }
    ASSERT_GT(told.size(), 20u);

    StartAgain();
    SignIn(token);
    // Not necessarily equal, as the last player may have stored a number that it didn't get to
    // tell.
    EXPECT_GE(User::Variables()->Schedule()->GetInt("latest"), latest);
    std::string expected = User::Variables()->Global()->GetString("latest");
    EXPECT_GE(std::stoi(expected), latest);
    EXPECT_TRUE(Until([&] { return IsAllReported(); }));
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{expected}; }))
        << expected << " is not in " << Variables(token);

    auto runs = FinishedRuns();
    for (int run : told) EXPECT_EQ(runs[run].size(), 1u) << "run " << run;
    // The server may also have runs that were never told. They are allowed, but not twice.
    for (auto& [run, places] : runs) EXPECT_EQ(places.size(), 1u) << "run " << run;
    EXPECT_TRUE(Until([&] {
        return Variables(token, "/7")["values"] == Json{User::Variables()->Schedule()->GetString("latest")};
    })) << Variables(token, "/7");
}

TEST_F(LearnerTest, WhileTheAppIsPutAsideOnlyTheNetworkHasTime) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    Object("Timer")->AddComponent<DialogSelectionTimer>()->Initialize();
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerStarted>(nullptr, 5.0f));
    Step();
    Engine::SetPaused(true);
    const double before = Clock::Time(), left = DialogSelectionTimer::TimeLeft();
    Play(7);
    User::Variables()->Global()->SetInt("run", 7);
    // The run is reported during the pause. The variables are not: they reach the server after the
    // pause has ended, as the last line of this test expects.
    EXPECT_TRUE(Until([&] { return IsAllReported(); }));
    // Ten seconds would use up the five of the timer if they counted.
    for (int i = 0; i < 10; i++) Step(1);
    EXPECT_NE(Variables(token)["values"], Json{"7"}) << "the copy on the device does meanwhile";
    EXPECT_EQ(Clock::Time(), before);
    EXPECT_TRUE(Mixer::IsPaused());
    Engine::SetPaused(false);
    Step(1);
    // The one second after the pause is all that the timer has lost.
    EXPECT_NEAR(DialogSelectionTimer::TimeLeft(), left - 1, 1e-3);
    EXPECT_FALSE(Mixer::IsPaused());
    EXPECT_TRUE(Until([&] { return Variables(token)["values"] == Json{"7"}; }));
}

TEST_F(LearnerTest, ACutAtAnyRequestDelaysAReportButNeitherLosesNorRepeatsIt) {
    std::string token = server.SignIn("kari");
    SignIn(token);
    int run = 0;
    for (const char* path : {"/api/v1/playthroughs", "/api/v1/playthroughs/*", "/api/v1/users/me/prefs"})
        for (DemoServer::Failure failure : {DemoServer::Failure{.status = 500}, {.cutAfter = 0}, {.cutAfter = 1}}) {
            failure.path = path;
            // A failure strikes where both path and method fit: the path with the star is used
            // with PATCH, the two others with POST.
            failure.method = std::string(path).ends_with("*") ? "PATCH" : "POST";
            // Just one request fails, so the next attempt gets through. Three paths with three
            // failures make nine runs.
            failure.times = 1;
            server.Fail(failure);
            Play(++run);
            User::Variables()->Global()->SetInt("run", run);
            EXPECT_TRUE(Until([&] {
                return IsAllReported() && Variables(token)["values"] == Json{std::to_string(run)};
            })) << path;
            server.Heal();
        }
    auto runs = FinishedRuns();
    EXPECT_EQ(runs.size(), static_cast<size_t>(run));
    for (auto& [score, places] : runs) EXPECT_EQ(places.size(), 1u) << score;
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::AnyOf(HasSubstr("PlayerPrefs"), HasSubstr("Exception")));
}

/// Somebody else's answers, none at all, and some that come too late or not to their end.
DemoServer::Failure AnyTrouble(std::mt19937& random) {
    using Failure = DemoServer::Failure;
    // Some of these are answers that a hotel's login page or a gateway would give. A 200 with such
    // a body must not pass for a receipt, and a 401 or 404 must not make the app drop a run.
    static const std::vector<Failure> troubles = {{.status = 500},
                                                  {.status = 200, .body = "<html>Welcome to our hotel"},
                                                  {.status = 401, .body = "<html>Your room number?"},
                                                  {.status = 404, .body = "<html>Gateway"},
                                                  {.status = 403, .body = "Forbidden"},
                                                  {.status = 302},
                                                  {.delay = 0.05},
                                                  {.cutAfter = 0}};
    static const std::vector<std::string> paths = {"*",
                                                   "/api/v1/users/me",
                                                   "/api/v1/users/me/prefs*",
                                                   "/api/v1/playthroughs",
                                                   "/api/v1/playthroughs/*",
                                                   "/api/v1/health"};
    Failure trouble = troubles[random() % troubles.size()];
    trouble.path = paths[random() % paths.size()];
    trouble.times = 1 + static_cast<int>(random() % 4);
    return trouble;
}

TEST_F(LearnerTest, DevicesThatAreKilledInBadNetworksLoseAndDoubleNothing) {
    // The fixed seed gives the same numbers each time. How they are used still depends on whether
    // a sign-in succeeds.
    std::mt19937 random(7);
    auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    const std::string folder = Files::DataFolder(), killed = folder + "-killed";
    const std::vector<std::string> devices = {"phone", "tablet", "laptop"};
    const std::vector tokens = {server.SignIn("kari"), server.SignIn("olah")};
    int runs = 0, seconds[2] = {};
    // The order matters: the folder is set after the restart and before Prepare, so that the app
    // comes up with what this device has stored, and signing in offline is allowed before the
    // sign-in begins.
    auto take = [&](const std::string& device, int learner) {
        Restart();
        Files::SetDataFolder(folder + "/" + device);
        std::filesystem::create_directories(Files::DataFolder());
        Prepare();
        User::OfflineUser::SetEnabled(true);
        Settled(User::Initialize(tokens[learner]));
    };
    auto pass = [&](double duration) { Until([&, end = time + duration] { return time > end; }); };
    for (int round = 0; round < 25; round++) {
        const std::string& device = devices[pick(3)];
        // True becomes 1, so the second learner has the device in about a quarter of the rounds.
        const int learner = pick(4) == 0;
        for (int i = pick(3); i > 0; i--) server.Fail(AnyTrouble(random));
        take(device, learner);
        // With trouble on the network the sign-in may fail, and then nothing is played in this
        // round.
        for (int i = User::IsLoggedIn() ? pick(4) : 0; i > 0; i--) {
            Play(++runs);
            const int more = 1 + pick(9);
            seconds[learner] += more;
            auto variables = User::Variables()->Schedule();
            // CountTo gets the new total and not the difference. Devices may count on from the
            // same old value without knowing of each other, and still nothing may be lost: if two
            // start at 10 and add 5 and 3, the server has to end at 18.
            variables->CountTo("seconds", variables->GetInt("seconds") + more);
            pass(pick(4));
        }
        // What the app would still write at its end never reaches the disk.
        std::filesystem::copy(folder + "/" + device, killed, std::filesystem::copy_options::recursive);
        EndEngine();
        std::filesystem::remove_all(folder + "/" + device);
        std::filesystem::rename(killed, folder + "/" + device);
        server.Heal();
    }
    // Each learner takes each device once more, now without trouble, so that whatever still waits
    // on one of them can be delivered.
    for (int learner : {0, 1}) {
        for (auto& device : devices) {
            take(device, learner);
            EXPECT_TRUE(Until([] { return IsAllReported(); }));
            // The variables can still be on their way when the runs are reported, so they get some
            // more time.
            pass(10);
        }
        EXPECT_EQ(Variables(tokens[learner], "/7")["values"], Json{std::to_string(seconds[learner])});
    }
    auto finished = FinishedRuns();
    for (int run = 1; run <= runs; run++) EXPECT_EQ(finished[run].size(), 1u) << "run " << run;
    EndEngine();
    TakeLog();
}

/// Both are used without a network for days, and neither knows what time it is.
TEST_F(LearnerTest, TwoDevicesWithWrongClocksReportAllRunsOnceAndKeepAllVariables) {
    using namespace std::chrono;
    constexpr days Jumps[] = {days(0), days(-9000), days(1), days(4000), days(-1), days(30), days(-20000)};
    size_t moment = 0;
    const std::string token = server.SignIn("kari"), folder = Files::DataFolder();
    auto take = [&](const std::string& device) {
        Restart();
        Files::SetDataFolder(folder + "/" + device);
        Prepare();
        // Each look at the clock takes the next jump, and after seven they begin again. Two
        // readings in a row can thus lie decades apart, in either direction.
        Clock::SetNow([&] { return system_clock::now() + Jumps[moment++ % std::size(Jumps)]; });
        User::OfflineUser::SetEnabled(true);
        SignIn(token);
    };
    // Both devices sign in while the server still runs. Once it has stopped, they have nothing but
    // what they stored here.
    for (auto* device : {"phone", "tablet"}) take(device);
    server.Stop();
    int runs = 0;
    for (int day = 1; day <= 3; day++)
        for (auto* device : {"phone", "tablet"}) {
            take(device);
            Play(++runs);
            User::Variables()->Global()->SetInt(device, day);
            // Each of the six runs adds 10, which makes 30 for each device, counted without
            // knowledge of the other.
            User::Variables()->Schedule()->CountTo("seconds", User::Variables()->Schedule()->GetInt("seconds") + 10);
            Step();
        }
    server.Start();
    int seconds = 0;
    for (auto* device : {"phone", "tablet", "phone"}) {
        take(device);
        EXPECT_TRUE(Until([&] { return IsAllReported() && Variables(token)["names"].size() > 0; }));
        EXPECT_TRUE(Until([&] {
            auto saved = Variables(token);
            // Names and values are parallel lists. The variable named after the device must have
            // the value of its last day, 3.
            for (size_t i = 0; i < saved["names"].size(); i++)
                if (saved["names"][i] == device) return saved["values"][i] == "3";
            return false;
        })) << device;
        // Both tables have arrived before somebody else takes over; what has not would wait on the device.
        seconds = std::min(seconds + 10 * runs / 2, 10 * runs);
        // The phone brings 30 and the tablet makes it 60. When the phone comes back it has nothing
        // new, so the sum must stay at 60 and not grow to 90.
        EXPECT_TRUE(Until([&] { return Variables(token, "/7")["values"] == Json{std::to_string(seconds)}; }))
            << device << ": " << Variables(token, "/7");
    }
    EXPECT_EQ(User::Variables()->Global()->GetInt("tablet"), 3) << "the phone knows it too";
    auto finished = FinishedRuns();
    EXPECT_EQ(finished.size(), static_cast<size_t>(runs));
    for (auto& [run, places] : finished) EXPECT_EQ(places.size(), 1u) << "run " << run;
    EndEngine();
    LogsOnly({"UserGlobalVariablesClient", "UserScheduleVariablesClient", "ApiRequestException<"});
}

}

}
