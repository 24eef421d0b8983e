// Whatever a bundle holds, its scene and its assets can be loaded, woken and unloaded again.

#include "engine/Engine.h"
#include "engine/drawing/Sprite.h"
#include "engine/log/Console.h"
#include "engine/resources/AssetBundle.h"
#include "engine/scene/SceneLoading.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    auto bundle = AssetBundle::Load({reinterpret_cast<const char*>(data), size}, "bundle");
    if (!bundle) return 0;
    for (auto& name : bundle->AssetNames()) {
        // Each name is asked for as both types, whatever the asset is, so a wrong type is tried as
        // well.
        if (auto original = bundle->Assets().Load<SceneObject>(name)) Instantiate(original);
        bundle->Assets().Load<Sprite>(name);
    }
    for (auto& path : bundle->ScenePaths()) Scenes::Load(path);
    for (int i = 0; i < 3; i++) engine.Step();
    bundle->Unload(AssetBundle::Objects::Destroy);
    // The step after unloading runs the scene once more without its bundle, which would show
    // anything that still leans on a destroyed asset.
    engine.Step();
    return 0;
}
