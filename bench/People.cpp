#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/Engine.h"
#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"
#include "engine/solid/SolidTypes.h"

// People who walk, gesture and look at each other.

namespace merivo {

namespace {

void MovePeople(benchmark::State& state) {
    Engine engine;
    AddSolidTypes();
    std::vector<Ref<Animator>> people;
    auto controller = Resources::Load<AnimatorController>("Animators/Person");
    const char* names[] = {"Mia", "Ken", "Grace", "Walter", "Amira", "Jonas"};
    for (int i = 0; i < state.range(0); i++) {
        auto person =
            Instantiate(Resources::Load<SceneObject>(std::string("Models/People/") + names[i % std::size(names)]));
        person->SetPosition({static_cast<float>(i % 5), 0, static_cast<float>(i / 5)});
        people.push_back(person->AddComponent<Animator>());
        people.back()->SetController(controller);
        auto look = person->AddComponent<EyesAndHead>();
        if (i % 2) look->LookAt(Ref(&people[i - 1]->Host()));
    }
    int frame = 0;
    auto step = [&] {
        auto& person = *people[frame % people.size()];
        if (frame % 3 == 0) person.SetTrigger(frame % 2 ? "Talk1" : "Wave");
        person.SetFloat("Speed", frame % 4 ? 0 : 1.3f);
        frame++;
        engine.Step();
    };
    engine.Step();
    for (int i = 0; i < 600; i++) step();
    size_t before = allocations;
    for (auto _ : state) step();
    state.counters["allocations a frame"] =
        static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(MovePeople)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond);

}

}
