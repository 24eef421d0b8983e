// How long it takes to style 2,000 elements with 200 rules. `bench/styles/measure.py` has a browser compute the styles
// of the same tree with the same sheet.

#include <benchmark/benchmark.h>

#include <fstream>

#include "engine/Engine.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "ui/Ui.h"
#include "ui/styling/FrondleElement.h"
#include "ui/styling/Frondler.h"

using namespace merivo;

namespace {

/// Forty screens of ten cards, each with a picture, a title, a text and a button.
struct Page {
    // Comes first so that it is there before the constructor creates objects, and goes last, after
    // the reference to the root.
    Engine engine;
    Ref<SceneObject> root;

    Page() {
        AddUi();
        root = SceneObject::Create("Page");
        root->AddComponent<Canvas>();
        // Each screen has ten cards of five elements and is one itself, which makes 40 * 51 = 2040
        // elements.
        for (int i = 0; i < 40; i++) {
            auto screen = Add<Image>(root, {"screen", "s" + std::to_string(i)});
            for (int j = 0; j < 10; j++) {
                auto card = Add<Image>(screen, {"card", "c" + std::to_string(j)});
                Add<Image>(card, {"picture"});
                // The numbers spread the elements over 40 title classes and up to 20 button
                // classes, so that neighbours match different rules. Card 9 on screen 39 gets t8,
                // from 48 % 40, and b11, from 351 % 20.
                Add<RichTextUi>(card, {"title", "t" + std::to_string((i + j) % 40)});
                Add<RichTextUi>(card, {"text"});
                Add<Image>(card, {"button", "b" + std::to_string(i * j % 20)});
            }
        }
        // Has to be added before Source() is called, which takes for granted that the component is
        // there.
        root->AddComponent<StringCssSource>();
        root->AddComponent<Frondler>();
        std::ifstream file(MERIVO_ROOT "/bench/styles/sheet.css");
        Source().SetCSS({std::istreambuf_iterator<char>(file), {}});
        engine.Step();
    }
    template <class T>
    static Ref<SceneObject> Add(const Ref<SceneObject>& parent, std::vector<std::string> classes) {
        // The first class also names the object, so the list can't be empty, and it has to be read
        // before the list is moved away below.
        auto object = SceneObject::Create(classes.front(), parent.Get());
        object->AddComponent<T>();
        FrondleElement::AddComponentInitializedWith(object, std::move(classes));
        return object;
    }
    StringCssSource& Source() { return *root->GetComponent<StringCssSource>(); }
};

void StyleAll(benchmark::State& state) {
    Page page;
    auto frondler = page.root->GetComponent<Frondler>();
    for (auto _ : state) {
        frondler->ApplyStyleSheet();
        frondler->ProcessElementsScheduledForStyling();
    }
}
BENCHMARK(StyleAll)->Unit(benchmark::kMillisecond);

/// As after a change of the theme.
void ParseAndStyleAll(benchmark::State& state) {
    Page page;
    auto frondler = page.root->GetComponent<Frondler>();
    std::string sheets[] = {page.Source().CssString(), page.Source().CssString()};
    // Makes the second sheet differ in its colors alone. The searched text is eight characters
    // long, so `at + 8` is the first digit after the #: #2456B8 becomes #0456B8. Adding 8 resumes
    // the search behind the match, without which it would find the same place forever.
    for (size_t at = 0; (at = sheets[1].find("color: #", at)) != std::string::npos; at += 8) sheets[1][at + 8] = '0';
    int turn = 0;
    for (auto _ : state) {
        // The page already has the first sheet, so the turn is raised before it is used and the
        // second one comes first. From then on they alternate, and each call brings a text other
        // than the current one.
        page.Source().SetCSS(sheets[++turn % 2]);
        frondler->ProcessElementsScheduledForStyling();
    }
}
BENCHMARK(ParseAndStyleAll)->Unit(benchmark::kMillisecond);

/// A long list that is filled on a styled page.
void AddAThousandRows(benchmark::State& state) {
    Page page;
    auto list = SceneObject::Create("List", page.root.Get());
    for (auto _ : state) {
        // Only adding the rows is timed. The step that follows runs while the clock is stopped,
        // after the full list has made way for an empty one, so each iteration starts from the
        // same page.
        for (int i = 0; i < 1000; i++) Page::Add<Image>(list, {"card"});
        state.PauseTiming();
        DestroyNow(list);
        list = SceneObject::Create("List", page.root.Get());
        page.engine.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(AddAThousandRows)->Unit(benchmark::kMillisecond);

void FrameWithoutChanges(benchmark::State& state) {
    Page page;
    auto frondler = page.root->GetComponent<Frondler>();
    // With nothing changed in between, this is the least that styling adds to every frame.
    for (auto _ : state) frondler->ProcessElementsScheduledForStyling();
}
BENCHMARK(FrameWithoutChanges);

}
