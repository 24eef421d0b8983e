// Pictures of the shop with people at work in it, as a learner sees them who walks through it, on a machine without a
// graphics card. `bench/three/` has the same room and people in a page.

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Engine.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/scene/SceneLoading.h"
#include "engine/solid/SolidTypes.h"

namespace merivo {

namespace {

struct View {
    Vector3 eye, target;
    float fieldOfView;
};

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
    Scenes::Load("Shop");
    for (int i = 0; i < 5; i++) engine.Step();
    Ref<Camera> camera = Camera::Main();
    camera->GetComponent<CameraBrain>()->SetEnabled(false);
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
    if (shown < frame) state.SkipWithError("not every picture was drawn");
    state.counters["pictures a second"] = benchmark::Counter(static_cast<double>(frame), benchmark::Counter::kIsRate);
    if (const char* file = std::getenv("PICTURE")) Files::Write(file, Renderer::TakePicture()->EncodePng());
    Renderer::SetPresent(nullptr);
}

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
