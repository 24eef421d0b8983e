#include "support/EngineTest.h"

#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/device/Device.h"
#include "engine/files/Files.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneReader.h"
#include "support/DemoServer.h"

namespace merivo {

static const std::string& DataFolder() {
    static const std::string folder = [] {
        auto path = std::filesystem::temp_directory_path() / ("merivo-test-" + std::to_string(getpid()));
        std::filesystem::remove_all(path); // of a process that had the same number and was killed
        return path.string();
    }();
    return folder;
}

Ref<SceneObject> TestScene::Load(std::string_view json) {
    auto object = SceneReader::ReadTemplate(json, "test");
    if (!object) throw ArgumentException("The test's document can't be read.", "json");
    Scenes::MoveTo(Scenes::Active(), *object);
    return object;
}

/// Whatever the app was just doing when the test ended its server, or tried since, may fail.
static bool TellsOfAMissedServer(const std::string& line) {
    static constexpr std::string_view reasons[] = {
        "Failed to connect to 127.0.0.1", "Empty reply from server",
        "Recv failure: ", "Send failure: ", "transfer closed with ",
        // Some don't say why.
        "Failed to download 'versions'", "VersionHandler ~ Operating with no 'server versions'",
        "VersionHandler ~ Offline and no 'local versions'", "Failed leaderboard request!", "Using local UTC for now"};
    return DemoServer::isMissed &&
           std::ranges::any_of(reasons, [&](auto reason) { return line.find(reason) != line.npos; });
}

/// A test mostly has no manifest, and the app warns of each document then, as of each picture that it keeps. Cameras of
/// people and learners say so when their scene ends, and singletons at the end of the app. Who signs in before the
/// backend was first asked for its health reads that it can't be reached. The companies of a test mostly have no logo.
/// Each page of a quiz says that it was found.
static bool IsEverywhere(const std::string& line) {
    return line.starts_with("Writing to disk: ") || line.starts_with("found panel for ") || line.ends_with("] GET  ") ||
           line.ends_with("Exception: Endpoint not reachable") ||
           line.ends_with("not defined in 'versions', attempt load from disk.") ||
           (line.starts_with("Context '") && line.ends_with("' already destroyed.")) ||
           (!Engine::IsPlaying() && line.starts_with("Non-transient singleton destroyed..."));
}

EngineTest::EngineTest() {
    DemoServer::isMissed = false;
    Console::SetSink([this](const LogLine& line) {
        if (!IsEverywhere(line.text)) log.push_back(line);
    });
    Restart();
}

EngineTest::~EngineTest() {
    EndEngine();
    LogsOnly({});
    Console::SetSink(nullptr);
    std::filesystem::remove_all(DataFolder());
}

void EngineTest::Restart() {
    EndEngine();
    engine = std::make_unique<Engine>();
    Random::Seed(GTEST_FLAG_GET(random_seed));
    Files::SetDataFolder(DataFolder());
    Device::SetNetworkReachable(true);
}

void EngineTest::Run(double seconds) {
    for (double end = seconds - 1e-9, time = 0; time < end; time += 1.0 / 60) Step();
}

bool EngineTest::RunUntil(const std::function<bool()>& condition) {
    using namespace std::chrono;
    static seconds patience = 2min;
    for (auto start = steady_clock::now(), last = start; !condition();) {
        std::this_thread::sleep_for(1ms);
        auto now = steady_clock::now();
        if (now - start > patience) {
            patience = 10s; // what is broken here may keep all other tests waiting as well
            return false;
        }
        Step(duration<double>(now - std::exchange(last, now)).count());
    }
    return true;
}

bool EngineTest::HurryUntil(const std::function<bool()>& condition, double seconds) {
    constexpr double frame = 0.1;
    double time = Clock::RealTime();
    Clock::SetRealTime([&] { return time; });
    bool isMet = condition();
    for (const double end = time + seconds; !isMet && time < end; isMet = condition()) {
        DemoServer::LetAllCatchUp();
        time += frame;
        Step(frame);
    }
    auto start = std::chrono::steady_clock::now();
    Clock::SetRealTime(
        [=] { return time + std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); });
    return isMet;
}

/// Said of all quizzes whose bubbles show pictures.
static bool TellsOfPictureBubbles(const std::string& line) {
    return line == "Bypassing proper num required check. Fixing this will alter scores." ||
           line == "Required num answers for bubbles images ignores NumCorrectRequired";
}

/// Said whenever one talk follows another at once: the player's view is called for, and replaced before it was shown.
static bool TellsOfAReplacedView(const std::string& line) {
    return line.starts_with("Switching to the virtual-camera '");
}

std::vector<std::string> EngineTest::TakeLog(bool withPlainLines) {
    std::vector<std::string> texts;
    for (auto& line : log)
        if (withPlainLines ||
            (line.type != LogType::Log && !TellsOfPictureBubbles(line.text) && !TellsOfAReplacedView(line.text)))
            texts.push_back(line.text);
    log.clear();
    return texts;
}

void EngineTest::LogsOnly(std::initializer_list<std::string_view> beginnings, std::source_location caller) {
    for (auto& line : TakeLog())
        if (!TellsOfAMissedServer(line) &&
            std::ranges::none_of(beginnings, [&](auto start) { return line.starts_with(start); }))
            ADD_FAILURE_AT(caller.file_name(), static_cast<int>(caller.line())) << "logged: " << line;
}

}
