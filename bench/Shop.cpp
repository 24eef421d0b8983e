// Pictures of the shop with people at work in it, as a learner sees them who walks through it, on a machine without a
// graphics card. `bench/three/` has the same room and people in a page.

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Engine.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneReader.h"
#include "engine/solid/SolidTypes.h"
#include "engine/solid/SolidWorld.h"

namespace merivo {

namespace {

struct View {
    Vector3 eye, target;
    float fieldOfView;
};

/// The room and its people, as the page has them; the product's own scene also has what they do.
constexpr const char* Scene = R"([
    {"name": "Eye", "tag": "MainCamera",
     "components": [{"type": "Camera", "near": 0.05, "far": 60, "background": [0.9, 0.93, 0.95, 1]}]},
    {"components": [{"type": "AmbientLight", "sky": [0.903, 0.909, 0.925, 1], "ground": [0.886, 0.86, 0.83, 1]}]},
    {"components": [{"type": "Light", "color": [0.756, 0.728, 0.675, 1]}], "rotation": [41.46, 147.99, 0]},
    {"template": "Models/Shop/Shop"},
    {"template": "Models/Shop/Words",
     "components": [{"type": "MeshRenderer", "materials": [{"texture": "Pictures/SignsEnglish"}]}]},
    {"template": "Models/Shop/Door", "position": [4.1, 0, 4.5]},
    {"template": "Models/Shop/WetSign", "position": [-1.15, 0, 2.3], "rotation": [0, 30, 0]},
    {"template": "Models/Shop/Spill", "position": [-0.55, 0, 3], "rotation": [0, -10, 0]},
    {"template": "Models/Shop/Mop", "position": [5.55, 0, 3.05], "rotation": [0, -70, 0]},
    {"template": "Models/Shop/Bucket", "position": [5.3, 0, 3.35]},
    {"template": "Models/Shop/Box", "position": [1.3, 0, -3.3], "rotation": [0, -15, 0]}
])";
constexpr struct {
    const char *name, *gesture;
    Vector3 place;
    float degrees;
} People[] = {{"Mia", "Talk1", {-2.75f, 0, 1.22f}, -8}, {"Walter", "Idle", {-2.2f, 0, 2.95f}, -165},
              {"Jonas", "Point", {-2, 0, -3.95f}, 0},   {"Amira", "Idle", {-1.75f, 0, -2.1f}, -172},
              {"Ken", "Idle", {0.55f, 0, 2.05f}, 72},   {"Grace", "Talk2", {1.3f, 0, 0.75f}, 48}};

void OpenTheShop() {
    SceneReader reader("bench");
    reader.Open(Scene);
    reader.Continue(INFINITY);
    for (auto& root : reader.TakeRoots()) Instantiate(root);
    for (auto& [name, gesture, place, degrees] : People) {
        auto person = Instantiate(Resources::Load<SceneObject>(std::string("Models/People/") + name));
        person->SetPosition(place);
        person->SetLocalEulerAngles({0, degrees, 0});
        auto animator = person->AddComponent<Animator>();
        animator->SetController(Resources::Load<AnimatorController>("Animators/Person"));
        animator->SetTrigger(gesture);
    }
}

constexpr View Views[] = {{{4.9f, 1.75f, 3.2f}, {-1.3f, 0.98f, 0.1f}, 62},
                          {{-4.6f, 1.72f, -1.2f}, {1.5f, 1, 2.6f}, 68},
                          {{-3, 1.53f, 3.2f}, {-2.84f, 1.27f, 0}, 45},
                          {{-0.45f, 1.6f, -1.15f}, {-2.85f, 1.12f, -3.6f}, 60}};

void WalkThroughTheShop(benchmark::State& state) {
    Engine engine;
    AddDrawingTypes();
    AddSolidTypes();
    AddAnimationTypes();
    Screen::Resize(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    bool walks = state.range(2) != 0;
    OpenTheShop();
    for (int i = 0; i < 5; i++) engine.Step();
    Ref<Camera> camera = Camera::Main();
    int frame = 0, shown = 0;
    Renderer::SetPresent([&] {
        glFinish();
        shown++;
    });
    auto step = [&] {
        constexpr int each = 60;
        auto& [eye, target, fieldOfView] = Views[frame / each % std::size(Views)];
        // A little to the side and back, as someone who looks around.
        float swing = walks ? std::sin(static_cast<float>(frame % each) / each * 2 * Pi) : 0;
        Vector3 ahead = target - eye, aside = Cross({0, 1, 0}, ahead).Normalized() * swing;
        camera->SetFieldOfView(fieldOfView);
        camera->Host().SetPosition(eye + aside * 0.2f);
        camera->Host().SetRotation(Quaternion::Looking(ahead + aside * (ahead.Length() * 0.15f - 0.2f)));
        frame++;
        engine.Step();
    };
    for (int i = 0; i < 240; i += 20, frame = i) step();
    frame = shown = 0;
    size_t before = allocations;
    for (auto _ : state) step();
    state.counters["allocations a frame"] = static_cast<double>(allocations - before) / frame;
    // While the camera rests, only what moves far enough to be seen takes a picture.
    if (walks && shown < frame) state.SkipWithError("not every picture was drawn");
    state.counters["drawn"] = static_cast<double>(shown) / frame;
    state.counters["pictures a second"] = benchmark::Counter(static_cast<double>(frame), benchmark::Counter::kIsRate);
    if (const char* file = std::getenv("PICTURE")) Files::Write(file, Renderer::TakePicture()->EncodePng());
    Renderer::SetPresent(nullptr);
}

/// The light of all that stands still, as it is worked out when a scenario opens and when things have been moved.
void LightTheShop(benchmark::State& state) {
    Engine engine;
    AddDrawingTypes();
    AddSolidTypes();
    AddAnimationTypes();
    OpenTheShop();
    double longest = 0;
    for (auto _ : state) {
        SolidWorld world;
        world.Follow();
        while (world.IsRoomStale()) {
            auto begin = std::chrono::steady_clock::now();
            world.BuildRoom(0.004); // what a frame of a run spares for it
            std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
            longest = std::max(longest, time.count());
        }
    }
    state.counters["longest ms in a frame"] = longest;
}

BENCHMARK(LightTheShop)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(2);

BENCHMARK(WalkThroughTheShop)
    ->ArgNames({"width", "height", "walks"})
    ->Args({540, 960, 1})
    ->Args({540, 960, 0})
    ->Args({1280, 800, 1})
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->MinTime(2);

}

}
