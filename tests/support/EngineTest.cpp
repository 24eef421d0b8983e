#include "support/EngineTest.h"

namespace merivo {

EngineTest::EngineTest() {
    Console::SetSink([this](const LogLine& line) { log.push_back(line); });
    engine = std::make_unique<Engine>();
}

EngineTest::~EngineTest() {
    EndEngine();
    for (auto& line : TakeLog()) ADD_FAILURE() << "logged: " << line;
    Console::SetSink(nullptr);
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
