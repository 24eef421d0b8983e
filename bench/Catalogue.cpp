// How long it takes until the content of a large product can be used, beside the bare parsers. The aim is at most twice
// their time.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <nlohmann/json.hpp>
#include <pugixml.hpp>

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "model/Model.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/texts/Texts.h"

using namespace merivo;

namespace {

// Both texts go into the XML as they are, so neither may hold a character that needs escaping
// there, such as & or <.
std::string Localized(const std::string& english, const std::string& norwegian) {
    return "<Elements><Element><Language>english</Language><Value>" + english +
           "</Value></Element><Element><Language>norwegian</Language><Value>" + norwegian +
           "</Value></Element></Elements>";
}

// Scenario i depends on scenario i / 2: number 5 needs scenario-2, and number 0 names itself. The
// ids are gathered in the same pass, so the one category at the end lists every scenario exactly
// once.
std::string Scenarios(int count) {
    std::string scenarios, ids;
    for (int i = 0; i < count; i++) {
        std::string number = std::to_string(i);
        ids += "<int>" + number + "</int>";
        scenarios += "<Scenario><ResourceId>scenario-" + number + "</ResourceId><Id>" + number +
                     "</Id><ScenarioToken>lesson-" + number + "</ScenarioToken><Name>" +
                     Localized("Lesson " + number, "Leksjon " + number) + "</Name><Description>" +
                     Localized("Meet a customer who is in a hurry, and find out what she needs.",
                               "Møt en kunde som har det travelt, og finn ut hva hun trenger.") +
                     "</Description><Dependencies><ScenarioDependencyContainer><Dependencies><ScenarioDependency>"
                     "<ScenarioId>scenario-" +
                     std::to_string(i / 2) +
                     "</ScenarioId><DependencyType>Certified</DependencyType></ScenarioDependency></Dependencies>"
                     "</ScenarioDependencyContainer></Dependencies><Feedbacks><ScenarioFeedback><MinStars>0</MinStars>"
                     "<MaxStars>5</MaxStars><Feedback><Text>" +
                     Localized("Take your time, and try once more.", "Ta deg god tid, og prøv en gang til.") +
                     "</Text></Feedback></ScenarioFeedback></Feedbacks><Image>card-" + number +
                     "</Image><MaxScore>1000</MaxScore><Steps><ScenarioStepFlow><FlowId>flow-" + number +
                     "</FlowId></ScenarioStepFlow></Steps></Scenario>";
    }
    return "<ScenarioData><Scenarios>" + scenarios +
           "</Scenarios><Categories><ScenarioCategory><ResourceId>all</ResourceId><ScenarioIds>" + ids +
           "</ScenarioIds></ScenarioCategory></Categories><ScenarioConfig/></ScenarioData>";
}

// The ids run from dialog_line_0 to dialog_line_(count - 1), so no text replaces another of the
// same id.
std::string TextsOf(int count) {
    std::string texts;
    for (int i = 0; i < count; i++)
        texts += "<Text id=\"dialog_line_" + std::to_string(i) +
                 "\"><english>Can I help you to find something?</english>"
                 "<norwegian>Kan jeg hjelpe deg med å finne noe?</norwegian></Text>\n";
    return "<Texts>" + texts + "</Texts>";
}

// JSON allows no comma after the last entry, so a comma goes before each one but the first. The
// inner parentheses make a std::string first; without them two plain character pointers would be
// added, which does not compile.
std::string Definitions(int count) {
    std::string definitions;
    for (int i = 0; i < count; i++)
        definitions += (i ? "," : "") + (R"({"name": "Dialog.Gain)" + std::to_string(i)) +
                       R"(", "category": "Service", "group": "Dialog", "value": 10, "resource_id": "score-)" +
                       std::to_string(i) + "\"}";
    return "[" + definitions + "]";
}

struct Content {
    std::string scenarios = Scenarios(1000), texts = TextsOf(20'000), definitions = Definitions(1000);
};

/// The app reads it once, at its start: each reading begins with as little memory as a new process has, and has no
/// older content to throw away.
void Read(benchmark::State& state, auto prepare, auto read) {
    // Made before the first pass, so writing the content is not timed. Read is a template through
    // its auto parameters: each benchmark has its own copy of this static, with equal texts.
    static const Content content;
    for (auto _ : state) {
        // The order matters: prepare lets go of what the last pass left, then malloc_trim hands
        // the freed pages back to the system. Both happen while the clock stands still.
        state.PauseTiming();
        prepare();
        malloc_trim(0);
        state.ResumeTiming();
        read(content);
    }
}

void Parsers(benchmark::State& state) {
    Read(
        state, [] {},
        [](const Content& content) {
            // The documents are local to the pass and the parsed JSON is a temporary, so freeing
            // them is part of the measured time.
            pugi::xml_document scenarios, texts;
            benchmark::DoNotOptimize(scenarios.load_buffer(content.scenarios.data(), content.scenarios.size()));
            benchmark::DoNotOptimize(texts.load_buffer(content.texts.data(), content.texts.size()));
            benchmark::DoNotOptimize(nlohmann::json::parse(content.definitions));
        });
}
BENCHMARK(Parsers)->Unit(benchmark::kMillisecond);

void Catalogue(benchmark::State& state) {
    std::optional<Engine> engine;
    auto start = [&] {
        // The old engine is gone before the next one is made, so there are never two at once, and
        // what the last pass read into it is not freed during the timing.
        engine.reset();
        engine.emplace();
        // Drops the log lines, so that printing them does not count as reading.
        Console::SetSink([](const LogLine&) {});
        AddModel();
    };
    Read(state, start, [](const Content& content) {
        ScenarioData::ParseScenarioData(content.scenarios);
        Texts::HandleTextsReady(content.texts);
        ScoringDefinition::Initialize(content.definitions);
    });
}
BENCHMARK(Catalogue)->Unit(benchmark::kMillisecond);

}
