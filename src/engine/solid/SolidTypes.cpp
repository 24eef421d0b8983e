/*
 * Connects solids to the engine by registering their component types, a loader for models and the
 * drawer for scenes.
 */
#include "engine/solid/SolidTypes.h"

#include "engine/drawing/Renderer.h"
#include "engine/resources/AssetSource.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/Light.h"
#include "engine/solid/Model.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidDrawer.h"
#include "engine/solid/SpriteRenderer.h"

namespace merivo {

void AddSolidTypes() {
    Types::Add<MeshRenderer, SkinnedMesh, SpriteRenderer, Light, AmbientLight, SolidStage, ModelClips, BoxMesh>();
    AssetSource::AddLoader(
        {&TypeOf<SceneObject>(), {".glb"}, [](const std::string& file) { return Model::Read(file); }});
    // Made without a stage, so it draws the world shared by all that stands on none.
    Renderer::SetSceneDrawer(std::make_unique<SolidDrawer>());
}

}
