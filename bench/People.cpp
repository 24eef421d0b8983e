/*
 * Measures a frame with one person and with twenty, first with bare animated models, then with
 * customers in a shop who have a behaviour and a voice. Both benchmarks build their scene, let it
 * run for a while untimed, and then time single steps of the engine. A frame counter, which runs
 * on from the untimed steps into the timed ones, picks who gets the next gesture. The allocations
 * are counted over the timed steps and reported per frame.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "app/scenario/Scenarios.h"
#include "dialogue/Dialogue.h"
#include "engine/Engine.h"
#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/audio/AudioSource.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneReader.h"
#include "engine/solid/SolidTypes.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/behaviour/AIAgent.h"
#include "world/World.h"

// People who walk, gesture and look at each other.

namespace merivo {

namespace {

constexpr const char* Names[] = {"Mia", "Ken", "Grace", "Walter", "Amira", "Jonas"};

void MovePeople(benchmark::State& state) {
    Engine engine;
    AddSolidTypes();
    std::vector<Ref<Animator>> people;
    auto controller = Resources::Load<AnimatorController>("Animators/Person");
    for (int i = 0; i < state.range(0); i++) {
        auto person =
            Instantiate(Resources::Load<SceneObject>(std::string("Models/People/") + Names[i % std::size(Names)]));
        // Rows of five, one unit apart: person 7 stands at (2, 0, 1).
        person->SetPosition({static_cast<float>(i % 5), 0, static_cast<float>(i / 5)});
        people.push_back(person->AddComponent<Animator>());
        people.back()->SetController(controller);
        auto look = person->AddComponent<EyesAndHead>();
        // Each odd person looks at the one before: 1 at 0, 3 at 2. With a single person nobody
        // does.
        if (i % 2) look->LookAt(Ref(&people[i - 1]->Host()));
    }
    int frame = 0;
    // One person gets new values each frame. Gestures come every third frame and take turns: Wave
    // at frame 0, Talk1 at 3, Wave at 6. With twenty people, numbers 0, 4, 8, 12 and 16 always get
    // the speed 1.3 and the others 0, since 20 is a multiple of 4.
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

/// Customers with errands, who stand in the queue and have their say there.
void Shop(benchmark::State& state) {
    Engine engine;
    AddModel();
    AddWorld();
    AddDialogue();
    AddNpc();
    AddScenarios();
    for (auto part : {"Templates/World/Shop", "Templates/World/Errands"})
        Instantiate(Resources::Load<SceneObject>(part));
    // Comes before the lookup below, which finds the kernel among those read here.
    AIKernels::InitializeAIKernels(*Files::Read(MERIVO_ROOT "/demo/product/content/Kernels.xml"));
    auto kernel = AIKernels::TryGetByResourceId("kernel-shopper");
    auto words = Resources::Load<AudioClip>("Sounds/Voices/Welcome");
    std::vector<Ref<SceneObject>> people;
    for (int i = 0; i < state.range(0); i++) {
        auto name = "Customer " + std::to_string(i + 1);
        // The person's template is extended in place: a Character with a numbered name, and one of
        // the six models as a child.
        auto person = Instantiate(SceneReader::ReadTemplate(
            R"({"template": "Templates/People/Person", "components": [{"type": "Character", "archetypeName": ")" +
                name + R"("}], "children": [{"template": "Models/People/)" + Names[i % std::size(Names)] + R"("}]})",
            "bench"));
        // Rows of five, 0.8 apart, beginning at 1: person 7 stands at (2.6, 0, 1.8).
        person->SetPosition({static_cast<float>(i % 5) * 0.8f + 1, 0, static_cast<float>(i / 5) * 0.8f + 1});
        person->AddComponent<AIAgent>()->PerformBrainTransplant(kernel);
        person->GetComponent<AudioSource>()->SetClip(words);
        people.push_back(person);
    }
    int frame = 0;
    // Every 30 frames, half a second of the app, the next person speaks and gestures. Among
    // twenty, each has a turn every 600 frames, which is ten seconds.
    auto step = [&] {
        if (frame % 30 == 0) {
            auto& person = *people[frame / 30 % people.size()];
            person.GetComponent<AudioSource>()->Play();
            person.GetComponent<Animator>()->SetTrigger("Talk1");
        }
        frame++;
        engine.Step(1.0 / 60);
    };
    // 7200 steps of 1/60 second are two minutes of the app's time.
    for (int i = 0; i < 7200; i++) step();
    size_t before = allocations;
    for (auto _ : state) step();
    state.counters["allocations a frame"] =
        static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(Shop)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond);

}

}
