#include "support/EngineTest.h"

#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/files/Files.h"
#include "engine/scene/SceneReader.h"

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

EngineTest::EngineTest() {
    Console::SetSink([this](const LogLine& line) { log.push_back(line); });
    Restart();
}

EngineTest::~EngineTest() {
    EndEngine();
    for (auto& line : TakeLog()) ADD_FAILURE() << "logged: " << line;
    Console::SetSink(nullptr);
    std::filesystem::remove_all(DataFolder());
}

void EngineTest::Restart() {
    EndEngine();
    engine = std::make_unique<Engine>();
    Files::SetDataFolder(DataFolder());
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

std::vector<std::string> EngineTest::TakeLog(bool withPlainLines) {
    std::vector<std::string> texts;
    for (auto& line : log)
        if (withPlainLines || line.type != LogType::Log) texts.push_back(line.text);
    log.clear();
    return texts;
}

void EngineTest::LogsOnly(std::initializer_list<std::string_view> beginnings, std::source_location caller) {
    for (auto& line : TakeLog())
        if (std::ranges::none_of(beginnings, [&](auto start) { return line.starts_with(start); }))
            ADD_FAILURE_AT(caller.file_name(), static_cast<int>(caller.line())) << "logged: " << line;
}

}
