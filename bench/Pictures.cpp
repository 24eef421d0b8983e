// Takes the pictures of the shop again that the app shows before and beside it: `bench-Pictures FOLDER` writes them
// twice as large as assets/Pictures has them. Menu.jpg is blurred by 12 of 960 pixels.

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
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"

namespace merivo {

namespace {

struct Actor {
    const char *name, *gesture;
    Vector3 place;
    float degrees;
    double seconds; ///< into the gesture
    const char* face;
};
struct Shot {
    const char* name;
    int width, height;
    Vector3 eye, target;
    float fieldOfView;
    std::vector<Actor> people;
};

// The values follow the order of the fields in Shot and Actor, as they are matched by position
// alone. The last two shots have no people.
const Shot Shots[] = {
    {"FirstDay",
     528,
     352,
     {2.3f, 1.5f, 3.4f},
     {-0.15f, 1.25f, 1.35f},
     33,
     {{"Mia", "Wave", {0.2f, 0, 1.55f}, 35, 0.9, "Happy"}, {"Grace", "Talk2", {-0.55f, 0, 1.2f}, 40, 2.05, "Happy"}}},
    {"Fruit",
     528,
     352,
     {1.6f, 1.65f, 0.6f},
     {0.6f, 1, 3.6f},
     44,
     {{"Grace", "Talk2", {0.1f, 0, 2.75f}, 10, 2, "Happy"}, {"Walter", "Idle", {1.1f, 0, 2.6f}, -20, 1, "Smile"}}},
    {"Shop", 540, 960, {3.4f, 1.45f, 2.9f}, {-0.6f, 1.35f, 0.2f}, 50, {}},
    {"Menu", 960, 600, {4.9f, 1.75f, 3.2f}, {-1.3f, 0.98f, 0.1f}, 50, {}},
};

/// Lit like the product's own scene.
constexpr const char* Scene = R"([
    {"name": "Eye", "tag": "MainCamera",
     "components": [{"type": "Camera", "near": 0.05, "far": 60, "background": [0.9, 0.93, 0.95, 1]}]},
    {"components": [{"type": "AmbientLight", "sky": [0.885, 0.895, 0.92, 1], "ground": [0.87, 0.84, 0.81, 1]}]},
    {"components": [{"type": "Light", "color": [0.87, 0.82, 0.74, 1]}], "rotation": [41.46, 147.99, 0]},
    {"template": "Models/Shop/Shop"},
    {"template": "Models/Shop/Door", "position": [4.1, 0, 4.5]},
    {"template": "Models/Shop/WetSign", "position": [-1.15, 0, 2.3], "rotation": [0, 30, 0]}
])";

// Each shot has an engine and a scene of its own, so nothing of one picture is left in the next.
void Take(const Shot& shot, const std::string& folder) {
    Engine engine;
    AddDrawingTypes();
    AddSolidTypes();
    AddAnimationTypes();
    // Both sides are doubled: FirstDay, given as 528 by 352, becomes 1056 by 704.
    Screen::Resize(shot.width * 2, shot.height * 2);
    SceneReader reader("pictures");
    reader.Open(Scene);
    reader.Continue(INFINITY);
    for (auto& root : reader.TakeRoots()) Instantiate(root);
    std::vector<std::pair<double, Ref<Animator>>> animators;
    for (auto& actor : shot.people) {
        auto person = Instantiate(Resources::Load<SceneObject>(std::string("Models/People/") + actor.name));
        person->SetPosition(actor.place);
        person->SetLocalEulerAngles({0, actor.degrees, 0});
        auto face = person->Find("Face")->GetComponent<SkinnedMesh>();
        // A face that lacks the shape keeps its plain look; the picture is taken all the same.
        if (auto shape = face->ShapeIndex(actor.face)) face->SetWeight(*shape, 80);
        auto animator = person->AddComponent<Animator>();
        animator->SetController(Resources::Load<AnimatorController>("Animators/Person"));
        // Added in the order of shot.people, one for each actor. The loop below relies on it when
        // it uses one index for both lists.
        animators.emplace_back(actor.seconds, animator);
    }
    // Found by the "MainCamera" tag in Scene, so the roots have to be instantiated before this.
    Ref<Camera> camera = Camera::Main();
    camera->SetFieldOfView(shot.fieldOfView);
    camera->Host().SetPosition(shot.eye);
    // The difference points from the eye to the target, which is the direction to look in.
    camera->Host().SetRotation(Quaternion::Looking(shot.target - shot.eye));
    // All gestures have to be at their wanted moment when this time is over, so each begins that
    // much earlier. In FirstDay, Grace wants 2.05 seconds and starts at 0.45, Mia wants 0.9 and
    // starts at 1.6. An actor with more than 2.5 seconds would start in the first frame and not
    // get as far.
    constexpr double whole = 2.5;
    for (double time = 0; time < whole; time += 1 / 60.0) {
        for (size_t i = 0; i < animators.size(); i++)
            if (auto& [seconds, animator] = animators[i]; animator && time >= whole - seconds) {
                animator->SetTrigger(shot.people[i].gesture);
                // Marks the gesture as begun. The condition above would otherwise hold in each
                // later frame too, and set the trigger again. It clears only the entry in this
                // list.
                animator = nullptr;
            }
        engine.Step(1 / 60.0);
    }
    // Taken after the last step, when the whole time has passed.
    Files::Write(folder + "/" + shot.name + ".png", Renderer::TakePicture()->EncodePng());
}

}

}

int main(int count, char** words) {
    // Exactly one argument is expected, the folder for the pictures; with more or fewer, nothing
    // is drawn and the exit code is 2.
    if (count != 2) return 2;
    for (auto& shot : merivo::Shots) merivo::Take(shot, words[1]);
}
