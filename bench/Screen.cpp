#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "engine/Engine.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Composition.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiPainter.h"

static size_t allocations = 0;

// Not inlined, or the compiler takes the pairs apart and complains.
[[gnu::noinline]] void* operator new(size_t size) {
    allocations++;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace merivo {

/// A list of cards on a phone: a thousand pictures and a thousand texts, some of them out of sight.
struct Page {
    static constexpr int Elements = 2000;

    Page() {
        Screen::Resize(1080, 1920);
        auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
        for (int i = 0; i < Elements / 2; i++) {
            auto card = SceneObject::Create("Card", &canvas->Host())->AddComponent<Image>();
            card->SetColor({0.2f, 0.3f, i % 100 / 100.0f, 1});
            Place(card->Rect(), {100, 40}, {i % 10 * 106.0f - 480, i / 10 * 45.0f - 940});
            auto text = SceneObject::Create("Text", &card->Host())->AddComponent<Text>();
            Place(text->Rect(), {90, 30}, {});
            text->SetText("Card number " + std::to_string(i));
            texts.push_back(text);
        }
        engine.Step();
    }
    static void Place(UiRect& rect, Vector2 size, Vector2 position) {
        rect.SetSizeDelta(size);
        rect.SetAnchoredPosition(position);
    }

    Engine engine;
    std::vector<Ref<Text>> texts;
};

static void BuildTheWholeScreen(benchmark::State& state) {
    for (auto _ : state) {
        auto page = std::make_unique<Page>();
        state.PauseTiming();
        page.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(BuildTheWholeScreen)->Unit(benchmark::kMicrosecond);

static void ChangeOneText(benchmark::State& state) {
    Page page;
    int count = 0;
    for (auto _ : state) {
        page.texts[500]->SetText("Card number " + std::to_string(count++ % 1000));
        page.engine.Step();
    }
}
BENCHMARK(ChangeOneText)->Unit(benchmark::kMicrosecond);

static void ChangeNothing(benchmark::State& state) {
    Page page;
    for (int i = 0; i < 5; i++) page.engine.Step();
    size_t before = allocations;
    for (auto _ : state) page.engine.Step();
    state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(ChangeNothing)->Unit(benchmark::kMicrosecond);

/// With the work for the graphics card, but not that of the card itself, which a software driver does in its place.
static void ChangeOneTextAndCompose(benchmark::State& state) {
    Page page;
    Renderer::DrawFrame(); // starts the driver
    Composition composition;
    composition.Update();
    int count = 0;
    for (auto _ : state) {
        page.texts[500]->SetText("Card number " + std::to_string(count++ % 1000));
        page.engine.Step();
        composition.Update();
    }
}
BENCHMARK(ChangeOneTextAndCompose)->Unit(benchmark::kMicrosecond);

static void MoveEverythingAndDraw(benchmark::State& state) {
    Page page;
    Renderer::DrawFrame();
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
