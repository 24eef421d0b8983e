// Whatever a model holds, it can be placed, moved, shown and taken away again.

#include "engine/Engine.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/log/Console.h"
#include "engine/resources/AssetBundle.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/Light.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidTypes.h"
#include "engine/text/Base64.h"

using namespace merivo;

// Puts each bone into the pose at half the length of a clip. Clips follow one another on the same
// bones, so a later one overwrites what an earlier one set.
static void Play(const ModelClips& clips, SceneObject& object) {
    for (auto& clip : clips.All())
        for (auto& track : clip->tracks) {
            // A track may name a bone that the object lacks; it is passed over.
            auto bone = object.Find(track.bone);
            if (!bone) continue;
            // A track need not have all three curves, so each is asked for a value only if it
            // holds something.
            if (!track.positions.IsEmpty()) bone->SetLocalPosition(track.positions.At(clip->length / 2));
            if (!track.rotations.IsEmpty()) bone->SetLocalRotation(track.rotations.At(clip->length / 2));
            if (!track.scales.IsEmpty()) bone->SetLocalScale(track.scales.At(clip->length / 2));
        }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddSolidTypes();
    Screen::Resize(64, 64);
    SceneObject::Create("Sun")->AddComponent<Light>()->Host().SetLocalEulerAngles({50, 30, 0});
    SceneObject::Create("Eye")->AddComponent<Camera>()->Host().SetPosition({0, 1, -4});

    std::string file(reinterpret_cast<const char*>(data), size);
    // Base64 lets any bytes stand inside the JSON string, where a raw quote or control character
    // would break the bundle itself instead of testing the model.
    auto bundle = AssetBundle::Load(R"({"name": "fuzz", "assets": {"Model": ")" + ToBase64(file) + "\"}}", "fuzz");
    if (auto original = bundle->Assets().Load<SceneObject>("Model")) {
        auto object = Instantiate(original);
        engine.Step();
        // The first picture shows the model as it was placed, the one below after the clips and
        // the shape weights have changed it.
        Renderer::TakePicture();
        if (auto clips = object->GetComponent<ModelClips>()) Play(*clips, *object);
        for (auto& mesh : object->FindAllBelow<SkinnedMesh>())
            for (int i = 0; i < mesh->ShapeCount(); i++) mesh->SetWeight(i, 130);
        Renderer::TakePicture();
    }
    bundle->Unload(AssetBundle::Objects::Destroy);
    engine.Step();
    return 0;
}
