/*
 * Times three things: making a list of fifty cards from a JSON document, cloning such a list, and
 * a step of the engine with no cards or 100,000 idle ones. Each benchmark first sets up a World,
 * which starts the engine and registers the types that the document names. The keys in the
 * document are those that Card describes, so a change to one needs the same change in the other.
 * Objects made in a timed loop are destroyed while the clock is stopped, so that the scene doesn't
 * grow from one iteration to the next.
 */
#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "engine/drawing/Sprite.h"
#include "engine/math/Curve.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneReader.h"
#include "engine/ui/UiRect.h"

namespace merivo {

namespace {

/// As many fields, and of the kinds, that a control of an interface has.
class Card : public Component {
    TYPE(Card, Component)
    static void Describe(TypeBuilder<Card>& type) {
        type.Field("title", &Card::title)
            .Field("color", &Card::color)
            .Field("size", &Card::size)
            .Field("speed", &Card::speed)
            .Field("isWide", &Card::isWide)
            .Field("ease", &Card::ease)
            .Field("next", &Card::next)
            .Field("clicked", &Card::clicked)
            .Method("Flip", &Card::Flip)
            .Needs<UiRect>();
    }

public:
    // Does nothing, but has to be described as a method, since the `clicked` event of each row
    // names it.
    void Flip() {}

private:
    std::string title;
    Color color;
    Vector2 size;
    float speed = 1;
    bool isWide = false;
    Curve ease;
    Ref<Card> next;
    Event<> clicked;
};

/// A list of `count` cards.
std::string Document(int count) {
    std::string rows;
    // Starts at 1 because the list itself carries a Card too: a count of 50 gives the root and 49
    // children.
    for (int i = 1; i < count; i++) {
        std::string name = "Card " + std::to_string(i);
        rows +=
            (i > 1 ? "," : "") + (R"({"name": ")" + name) + R"(", "rect": {"anchorMin": [0, 1], "anchorMax": [1, 1]},
            "components": [{"type": "Card", "title": "A card with a title", "color": "#336699", "size": [320, 96], "speed": 2.5,
                "isWide": true, "ease": [[0, 0], [0.25, 1]], "next": "List", "clicked": [{"method": "Flip"}]}]})";
    }
    return R"({"name": "List", "components": ["Card"], "children": [)" + rows + "]}";
}

struct World {
    Engine engine;
    World() { Types::Add<Card, UiRect>(); }
};

void ReadFromDocument(benchmark::State& state) {
    World world;
    std::string document = Document(50);
    for (auto _ : state) {
        auto object = SceneReader::ReadTemplate(document, "List");
        // Part of the measured time: the cost is that of objects in the active scene, not just of
        // reading them.
        Scenes::MoveTo(Scenes::Active(), *object);
        state.PauseTiming();
        DestroyNow(object);
        world.engine.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(ReadFromDocument);

void Clone(benchmark::State& state) {
    World world;
    // Read once, outside the loop, so that only the copying is timed.
    auto original = SceneReader::ReadTemplate(Document(50), "List");
    for (auto _ : state) {
        auto object = Instantiate(original);
        state.PauseTiming();
        DestroyNow(object);
        world.engine.Step();
        state.ResumeTiming();
    }
    DestroyNow(original);
}
BENCHMARK(Clone);

void Step(benchmark::State& state) {
    World world;
    for (int i = 0; i < state.range(0); i++) SceneObject::Create("Idle")->AddComponent<Card>();
    // Lets the new components get through their first steps, so that the loop sees only idle ones.
    // The run with 0 cards shows what the engine costs by itself.
    for (int i = 0; i < 3; i++) world.engine.Step();
    for (auto _ : state) world.engine.Step();
}
BENCHMARK(Step)->Arg(0)->Arg(100'000);

}

}
