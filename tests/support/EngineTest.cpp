#include "support/EngineTest.h"

#include <unistd.h>

#include <filesystem>

#include "engine/files/Files.h"

namespace merivo {

static const std::string& DataFolder() {
    static const std::string folder = std::filesystem::temp_directory_path() / ("merivo-test-" + std::to_string(getpid()));
    return folder;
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

std::vector<std::string> EngineTest::TakeLog(bool withPlainLines) {
    std::vector<std::string> texts;
    for (auto& line : log)
        if (withPlainLines || line.type != LogType::Log) texts.push_back(line.text);
    log.clear();
    return texts;
}

}
