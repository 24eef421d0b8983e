// How long it takes to get 10 MB of content into records, beside the bare parsers. The aim is at most twice their time.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <nlohmann/json.hpp>
#include <pugixml.hpp>

#include "engine/records/JsonConverter.h"
#include "engine/records/XmlConverter.h"

using namespace merivo;

namespace {

struct Phrase {
    std::string language, value;
    static void Describe(TypeBuilder<Phrase>& type) {
        type.Field("Language", &Phrase::language).Field("Value", &Phrase::value);
    }
};

struct Localized {
    std::vector<Phrase> elements;
    static void Describe(TypeBuilder<Localized>& type) {
        type.Field("Elements", &Localized::elements).Key({}, "Element");
    }
};

class Lesson : public Shared {
    TYPE(Lesson, Shared)
    static void Describe(TypeBuilder<Lesson>& type) {
        type.Field("ResourceId", &Lesson::resourceId)
            .Field("Id", &Lesson::id)
            .Field("Token", &Lesson::token)
            .Field("IsNew", &Lesson::isNew)
            .Field("Name", &Lesson::name)
            .Field("Description", &Lesson::description)
            .Field("Image", &Lesson::image)
            .Field("MaxScore", &Lesson::maxScore)
            .Field("X", &Lesson::x)
            .Field("NextIds", &Lesson::nextIds);
    }

public:
    std::string resourceId, token;
    int id = 0;
    bool isNew = false;
    Localized name, description;
    std::optional<std::string> image;
    int maxScore = 0;
    float x = 0;
    std::vector<int> nextIds;
};

struct Catalogue {
    std::vector<Ref<Lesson>> lessons;
    static void Describe(TypeBuilder<Catalogue>& type) { type.Field("Lessons", &Catalogue::lessons); }
};

// Everything in a lesson follows from its index, so each call builds the same catalogue, and the
// bare parser and the converter are timed on the same text.
Catalogue MakeCatalogue() {
    Catalogue catalogue;
    for (int i = 0; i < 13'000; i++) {
        std::string number = std::to_string(i);
        auto lesson = New<Lesson>();
        // Zeros fill the last group up to twelve characters: 42 becomes 000000000042. The index
        // has at most five digits here, so the subtraction, which is unsigned, can't wrap.
        lesson->resourceId = "5f3c1c9e-8d21-4a7e-9b1a-" + std::string(12 - number.size(), '0') + number;
        lesson->id = i;
        lesson->token = "lesson_" + number;
        lesson->name.elements = {{"english", "Lesson " + number}, {"norwegian", "Leksjon " + number}};
        lesson->description.elements = {
            {"english", "Meet a customer who is in a hurry, find out what she needs, and close the sale with a smile."},
            {"norwegian", "Møt en kunde som har det travelt, finn ut hva hun trenger, og avslutt salget med et smil."}};
        lesson->image = "card_" + number;
        lesson->maxScore = 1000;
        // Quarters of such small numbers are exact in a float: the last lesson gets 3249.75.
        lesson->x = 0.25f * i;
        // The last two lessons name ids up to 13001 that no lesson has. They are plain numbers,
        // which nothing here looks up.
        lesson->nextIds = {i + 1, i + 2};
        catalogue.lessons.push_back(lesson);
    }
    return catalogue;
}

const std::string& Json() {
    // Made at the first call and kept until the process ends. The benchmarks ask for it as an
    // argument of Read, before the loop starts, so writing the text is never timed. The line
    // breaks and spaces of the indented layout are part of what both JSON benchmarks read.
    static const std::string text = JsonConverter::Serialize(MakeCatalogue(), JsonLayout::Indented);
    return text;
}

const std::string& Xml() {
    static const std::string text = XmlConverter::Serialize(MakeCatalogue());
    return text;
}

/// The app reads a document once, at its start: each reading begins with as little memory as a new process has.
void Read(benchmark::State& state, const std::string& text, auto read) {
    for (auto _ : state) {
        state.PauseTiming();
        // Hands the free pages of the heap back to the system, so that the next reading has to
        // fetch its memory again. It runs while the clock is stopped, since only the fetching
        // should count.
        malloc_trim(0);
        state.ResumeTiming();
        read(text);
    }
    // Gives bytes per second besides the time, which makes the JSON and the XML comparable
    // although their texts differ in length.
    state.SetBytesProcessed(state.iterations() * text.size());
}

void JsonParser(benchmark::State& state) {
    // The result is a temporary that dies within the lambda, so the time includes freeing it, here
    // as in JsonToRecords.
    Read(state, Json(), [](auto& text) { benchmark::DoNotOptimize(nlohmann::json::parse(text)); });
}
void JsonToRecords(benchmark::State& state) {
    Read(state, Json(), [](auto& text) { benchmark::DoNotOptimize(JsonConverter::Deserialize<Catalogue>(text)); });
}
void XmlParser(benchmark::State& state) {
    Read(state, Xml(), [](auto& text) {
        // Local to the lambda, so that its nodes are freed within the measured time, like the
        // results of the other three.
        pugi::xml_document document;
        benchmark::DoNotOptimize(document.load_buffer(text.data(), text.size()));
    });
}
void XmlToRecords(benchmark::State& state) {
    Read(state, Xml(), [](auto& text) { benchmark::DoNotOptimize(XmlConverter::Deserialize<Catalogue>(text)); });
}

BENCHMARK(JsonParser)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonToRecords)->Unit(benchmark::kMillisecond);
BENCHMARK(XmlParser)->Unit(benchmark::kMillisecond);
BENCHMARK(XmlToRecords)->Unit(benchmark::kMillisecond);

}
