/*
 * Times a list of 500 names in a complete scene: filling it for the first time, filling it again,
 * and scrolling through it. Countries builds the scene from the JSON in Document and keeps the
 * list and the scroll view that it finds there. Fill hands over the names and then steps the
 * engine, so the measured time holds a whole frame and not just the call. The scrolling also
 * reports how often memory was asked for with operator new.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "binding/BindingTypes.h"
#include "engine/Engine.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/drawing/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneReader.h"
#include "engine/ui/ScrollView.h"
#include "gui/Gui.h"
#include "gui/lists/SelectableItemsViewPanel.h"

namespace merivo {

struct CountryItem final : SelectableListAlternative<std::string> {
    TYPE(CountryItem, SelectableListAlternative<std::string>)
};
struct CountryList final : SelectableItemsViewPanel<std::string, CountryItem> {
    TYPE(CountryList, SelectableItemsViewPanel<std::string, CountryItem>)
};

/// A sheet over a phone from which a learner picks one of 500 countries.
struct Countries {
    static constexpr int Rows = 500;
    static constexpr const char* Document = R"({
        "name": "Screen", "components": ["Canvas", {"type": "CanvasScaler", "referenceSize": 0}],
        "children": [{
            "name": "List", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [
                "Image", "Mask", {"type": "ScrollView", "content": "Rows", "horizontal": false},
                {"type": "CountryList", "prototype": "Rows/Row"}],
            "children": [{
                "name": "Rows", "rect": {"anchorMin": [0, 1], "anchorMax": 1, "pivot": [0.5, 1], "sizeDelta": 0},
                "components": [{"type": "ColumnLayout", "spacing": 4}, {"type": "FitToContent", "width": false}],
                "children": [{
                    "name": "Row", "rect": {"sizeDelta": [300, 56]}, "components": [
                        {"type": "CornerImage", "corners": "Uniform", "radius": 16}, "Button", "CountryItem"],
                    "children": [{
                        "name": "Label", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": [-32, 0]}, "components": [
                            {"type": "Text", "fontSize": 16, "color": "#1D2B3E", "anchor": "MiddleLeft", "catchesRays": false},
                            {"type": "PropertyBinder", "bindingComponentContainer": "Row", "bindingComponentName": "CountryItem",
                             "bindingPropertyName": "TextContent", "valueChangeEventMapper": {"conversionTarget": "String",
                             "stringChangeEventHandler": {"onChanged": [{"method": "text"}]}}}]
                    }]
                }]
            }]
        }]
    })";

    // The types are added before the template is read, since Document names them as text,
    // "CountryList" and "CountryItem" among them.
    Countries() {
        AddDrawingTypes();
        AddBindingTypes();
        AddGui();
        Types::Add<CountryItem, CountryList>();
        Screen::Resize(720, 1280, 2);
        auto screen = SceneReader::ReadTemplate(Document, "bench");
        Scenes::MoveTo(Scenes::Active(), *screen);
        list = screen->FindBelow<CountryList>();
        view = screen->FindBelow<ScrollView>();
        for (int i = 0; i < Rows; i++) names.push_back("Country number " + std::to_string(i));
        // The scene runs for three frames while the list has no names yet, so what the engine does
        // only at its start stays out of the timing of Fill.
        for (int i = 0; i < 3; i++) engine.Step();
    }
    void Fill() {
        // The second argument gives the text for a value; here the value is its own text.
        list->Populate(names, [](auto& name) { return name; });
        engine.Step();
    }

    // Declared first, so it is made before the references below and outlives them.
    Engine engine;
    Ref<CountryList> list;
    Ref<ScrollView> view;
    std::vector<std::string> names;
};

/// The frame in which the list is filled for the first time, all rows and their layout included.
static void OpenAList(benchmark::State& state) {
    for (auto _ : state) {
        // Building the scene and taking it down happen while the clock stands still. Each pass
        // needs a new scene, because a list can be filled for the first time only once.
        state.PauseTiming();
        auto countries = std::make_unique<Countries>();
        state.ResumeTiming();
        countries->Fill();
        state.PauseTiming();
        countries.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenAList)->Unit(benchmark::kMillisecond);

// The scene stays the same for all passes, so after the first one Fill always meets a list that
// already has its rows.
static void FillItAgain(benchmark::State& state) {
    Countries countries;
    for (auto _ : state) countries.Fill();
}
BENCHMARK(FillItAgain)->Unit(benchmark::kMillisecond);

static void ScrollThroughIt(benchmark::State& state) {
    Countries countries;
    countries.Fill();
    int frame = 0;
    auto scroll = [&] {
        // Moves by a thousandth each frame: 0, 0.001 and so on up to 0.999, then back to 0 with
        // frame 1000.
        countries.view->SetVerticalPosition(static_cast<float>(frame++ % 1000) / 1000);
        countries.engine.Step();
    };
    // One full sweep of the positions.
    for (int i = 0; i < 1000; i++) scroll(); // every row was seen once
    // Taken after the sweep above, so what the rows ask for when they are first seen is not
    // counted.
    const size_t before = allocations;
    for (auto _ : state) scroll();
    // The sum over all timed frames; it is not divided by their number.
    state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(ScrollThroughIt)->Unit(benchmark::kMicrosecond);

}
