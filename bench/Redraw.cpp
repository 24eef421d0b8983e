// What a phone's screen costs where the processor does the work of the graphics card: many will first see the app on
// such a machine.

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace merivo {

namespace {

/// A list of cards with pictures and texts under a header, as most screens are.
struct Phone {
    static constexpr int Cards = 40;

    Phone() {
        Screen::Resize(1080, 1920);
        auto& canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>()->Host();
        page = Add<Image>(canvas, {0, 0, 1080, 1720}, "#F7F3EB");
        page->Host().AddComponent<Mask>();
        // As high as all cards together, 40 * 220 = 8800, and placed at 1720 - 8800 = -7080, so
        // that its upper edge meets that of the page and the rest hangs out below, where the mask
        // cuts it off.
        content = &Add<Image>(page->Host(), {0, 1720 - Cards * 220, 1080, Cards * 220}, "#FFFFFF00")->Rect();
        for (int i = 0; i < Cards; i++) {
            // Each card has 220 units and fills 200 of them, with 10 left free below and above.
            // The last one starts at 39 * 220 + 10 = 8590.
            auto card = Add<CornerImage>(content->Host(), {40, i * 220.0f + 10, 1000, 200}, "white");
            card->SetUniform(40);
            Add<CornerImage>(card->Host(), {30, 30, 140, 140}, "#2456B8");
            AddText(card->Host(), {200, 110, 600, 60}, "A warm welcome", 44);
            AddText(card->Host(), {200, 40, 760, 60}, "Two customers wait outside, and the fish counter is empty", 28);
        }
        auto header = Add<Image>(canvas, {0, 1720, 1080, 200}, "white");
        AddText(header->Host(), {60, 60, 500, 80}, "Scenarios", 60);
        auto back = Add<CornerImage>(header->Host(), {900, 40, 120, 120}, "#2456B8");
        button = back->Host().AddComponent<Button>();
        auto entry = Add<CornerImage>(header->Host(), {500, 40, 360, 120}, "#E3DCCE");
        entry->SetUniform(40);
        caret = Add<Image>(entry->Host(), {60, 30, 6, 60}, "#1D2B3E");
        // Waiting for the driver to finish puts the drawing itself into the measured step;
        // otherwise it could still be going on when the clock is read. The count lets Measure tell
        // whether pictures were really drawn.
        Renderer::SetPresent([this] {
            glFinish();
            frames++;
        });
        // The first steps do work that later ones don't repeat, so they run before the measurement
        // and their frames aren't counted.
        for (int i = 0; i < 10; i++) engine.Step();
        frames = 0;
    }
    // The callback holds a pointer to this object and has to go before the object does.
    ~Phone() { Renderer::SetPresent(nullptr); }

    template <class T>
    static Ref<T> Add(SceneObject& parent, Rect place, const char* color) {
        auto graphic = SceneObject::Create("Box", &parent)->AddComponent<T>();
        // With the pivot and both anchors in the lower left corner, a place is simply the corner
        // and size within the parent, counted upwards from its bottom.
        graphic->Rect().SetPivot({0, 0});
        graphic->Rect().SetAnchorMin({0, 0});
        graphic->Rect().SetAnchorMax({0, 0});
        graphic->Rect().SetAnchoredPosition(place.Min());
        graphic->Rect().SetSizeDelta(place.Size());
        graphic->SetColor(*Color::Parse(color));
        return graphic;
    }
    static void AddText(SceneObject& parent, Rect place, const char* words, float size) {
        auto text = Add<Text>(parent, place, "#1D2B3E");
        text->SetFontSize(size);
        text->SetText(words);
    }

    // Calls `change` with 0, 1, 2 and so on, with one engine step after each call. A change has to
    // alter something visible, or no frame is presented and the check at the end fails.
    void Measure(benchmark::State& state, auto change) {
        int count = 0;
        frames = 0;
        for (auto _ : state) {
            change(count++);
            engine.Step();
        }
        // One frame may be missing, since a first change can set what is already there:
        // ScrollAList begins with an offset of 0. After 100 changes, at least 99 frames must have
        // been presented.
        if (frames < count - 1) state.SkipWithError("not every change was drawn");
    }

    // Declared first, so that it exists before the constructor makes any objects and outlives the
    // references below.
    Engine engine;
    Ref<Image> page, caret;
    Ref<UiRect> content;
    Ref<Button> button;
    int frames = 0;
};

void BlinkACaret(benchmark::State& state) {
    Phone phone;
    phone.Measure(state, [&](int i) { phone.caret->SetTintAlpha(i % 2 ? 1 : 0); });
}

void LightAButton(benchmark::State& state) {
    Phone phone;
    // Ten levels of brightness from 0.8 to 0.98, then from the start again, so that no two steps
    // in a row have the same tint.
    phone.Measure(state, [&](int i) { phone.button->Target()->SetTint(Color::White() * (0.8f + i % 10 * 0.02f)); });
}

void ScrollAList(benchmark::State& state) {
    Phone phone;
    float start = phone.content->AnchoredPosition().y;
    // Moves on by 7 units a step and starts over below 5000: step 714 is at 4998, step 715 at 5.
    // The list could move by 8800 - 1720 = 7080, so cards fill the page all the time.
    phone.Measure(state,
                  [&](int i) { phone.content->SetAnchoredPosition({0, start + static_cast<float>(i * 7 % 5000)}); });
}

void DrawEverything(benchmark::State& state) {
    Phone phone;
    // Nothing in the scene changes here, so the frame has to be asked for.
    phone.Measure(state, [&](int) { Renderer::DrawAgain(); });
    if (const char* file = std::getenv("PICTURE")) Files::Write(file, Renderer::TakePicture()->EncodePng());
}

// The processor time is that of all threads, as a software driver may draw on several; the real
// time decides how many iterations are run.
BENCHMARK(BlinkACaret)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(LightAButton)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(ScrollAList)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(DrawEverything)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}

}
