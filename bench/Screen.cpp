/*
 * Measures what a screen of a thousand pictures and a thousand texts costs: to build, to leave
 * alone, to change in one text, to search under the pointer and to move as a whole. The benchmarks
 * share Page, whose constructor builds the objects and runs one step, so a page is laid out before
 * a loop begins. Some run twice, with places that are set by hand and with places that layouts
 * work out from the texts, which shows the price of the layouts. Only those that call the Renderer
 * or a Composition go beyond the engine's step.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Engine.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Composition.h"
#include "engine/ui/FitToContent.h"
#include "engine/ui/Image.h"
#include "engine/ui/LineLayout.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiPainter.h"

namespace merivo {

enum class Places {
    Fixed,
    FromLayout ///< a column of rows that are as large as their texts
};

/// A list of cards on a phone: a thousand pictures and a thousand texts, some of them out of sight.
struct Page {
    static constexpr int Elements = 2000;

    explicit Page(Places places = Places::Fixed) {
        Screen::Resize(1080, 1920);
        auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
        SceneObject* list = &canvas->Host();
        if (places == Places::FromLayout) {
            list = SceneObject::Create("List", list).Get();
            list->AddComponent<ColumnLayout>()->SetSpacing(4);
            list->AddComponent<FitToContent>();
        }
        for (int i = 0; i < Elements / 2; i++) {
            auto card = SceneObject::Create("Card", list)->AddComponent<Image>();
            // A hundred shades that repeat, with blue from 0 to 0.99.
            card->SetColor({0.2f, 0.3f, i % 100 / 100.0f, 1});
            auto text = SceneObject::Create("Text", &card->Host())->AddComponent<Text>();
            if (places == Places::FromLayout) {
                // The size of a card comes from its text and this padding, so no place is set for
                // either of them.
                card->Host().AddComponent<RowLayout>()->SetPadding({10, 5, 10, 5});
            } else {
                // Ten cards a row, 106 apart, and a hundred rows, 45 apart; `i / 10` has to stay a
                // division of integers. Card 0 is at (-480, -940) and card 999 at (474, 3515),
                // more than two screen heights further up.
                Place(card->Rect(), {100, 40}, {i % 10 * 106.0f - 480, i / 10 * 45.0f - 940});
                Place(text->Rect(), {90, 30}, {});
            }
            text->SetText("Card number " + std::to_string(i));
            texts.push_back(text);
        }
        // In BuildTheWholeScreen this step is part of the measured time, as the screen isn't
        // complete without it.
        engine.Step();
    }
    static void Place(UiRect& rect, Vector2 size, Vector2 position) {
        rect.SetSizeDelta(size);
        rect.SetAnchoredPosition(position);
    }

    Engine engine;
    std::vector<Ref<Text>> texts;
};

static void BuildTheWholeScreen(benchmark::State& state, Places places) {
    for (auto _ : state) {
        // On the heap, so that it can be taken down while the clock is stopped. A local variable
        // would be destroyed at the end of the loop's body, with the clock running.
        auto page = std::make_unique<Page>(places);
        state.PauseTiming();
        page.reset();
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(BuildTheWholeScreen, Fixed, Places::Fixed)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(BuildTheWholeScreen, FromLayout, Places::FromLayout)->Unit(benchmark::kMicrosecond);

static void ChangeOneText(benchmark::State& state, Places places) {
    Page page(places);
    int count = 0;
    for (auto _ : state) {
        // The number differs from that of the step before, so each iteration has a real change to
        // handle, and its one to three digits also change the length of the text.
        page.texts[500]->SetText("Card number " + std::to_string(count++ % 1000));
        page.engine.Step();
    }
}
BENCHMARK_CAPTURE(ChangeOneText, Fixed, Places::Fixed)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ChangeOneText, FromLayout, Places::FromLayout)->Unit(benchmark::kMicrosecond);

static void ChangeNothing(benchmark::State& state) {
    Page page;
    // Whatever the first steps still have to do or allocate is done before the count begins.
    for (int i = 0; i < 5; i++) page.engine.Step();
    size_t before = allocations;
    for (auto _ : state) page.engine.Step();
    // The sum over all iterations, not an average: even a single allocation in a long run shows
    // up.
    state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(ChangeNothing)->Unit(benchmark::kMicrosecond);

/// With the work for the graphics card, but not that of the card itself, which a software driver does in its place.
static void ChangeOneTextAndCompose(benchmark::State& state) {
    Page page;
    Renderer::DrawFrame(); // starts the driver
    Composition composition;
    // Takes in the whole page once, so that the loop times only what follows from one changed
    // text.
    composition.Update();
    int count = 0;
    for (auto _ : state) {
        page.texts[500]->SetText("Card number " + std::to_string(count++ % 1000));
        page.engine.Step();
        composition.Update();
    }
}
BENCHMARK(ChangeOneTextAndCompose)->Unit(benchmark::kMicrosecond);

/// As each step does for the mouse.
static void FindWhatLiesUnderThePointer(benchmark::State& state) {
    Page page;
    auto system = SceneObject::Create("Events")->AddComponent<EventSystem>();
    // The argument picks the text to point at: 0 is in the first row, 400 in the row with index
    // 40, created much later.
    auto place = page.texts[state.range(0)]->Host().Position().Flat();
    for (auto _ : state) benchmark::DoNotOptimize(system->FindTopmost(place));
}
BENCHMARK(FindWhatLiesUnderThePointer)->Arg(0)->Arg(400)->Unit(benchmark::kMicrosecond);

static void MoveEverythingAndDraw(benchmark::State& state) {
    Page page;
    Renderer::DrawFrame();
    // The children of the root are the cards themselves only because the page has fixed places;
    // with layouts, the list would be between them.
    auto& canvas = page.texts[0]->Host().Root();
    for (auto _ : state) {
        for (auto& card : canvas.Children())
            card->Rect()->SetAnchoredPosition(card->Rect()->AnchoredPosition() + Vector3(0.1f, 0));
        page.engine.Step();
        Renderer::DrawFrame();
    }
    state.counters["calls"] = UiPainter::DrawCalls();
}
BENCHMARK(MoveEverythingAndDraw)->Unit(benchmark::kMicrosecond);

}
