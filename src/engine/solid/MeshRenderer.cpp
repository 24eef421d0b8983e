/*
 * Keeps the list of renderers to be shown, which each one joins when enabled and leaves when
 * disabled, and tracks whether a renderer's materials are shared or its own copies.
 */
#include "engine/solid/MeshRenderer.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<MeshRenderer*>> renderers;

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Field("mesh", &MeshRenderer::mesh)
        .Field("materials", &MeshRenderer::materials)
        .Field("castsShadow", &MeshRenderer::castsShadow);
}

const std::vector<MeshRenderer*>& MeshRenderer::Shown() { return *renderers; }

void MeshRenderer::Enabled() { renderers->push_back(this); }

void MeshRenderer::Disabled() { std::erase(*renderers, this); }

void MeshRenderer::SetMesh(const Ref<Mesh>& value) { mesh = value; }

const std::vector<Ref<Material>>& MeshRenderer::Materials() {
    // The flag is set before copying, so only the first call after `ShareMaterials` replaces the
    // entries and later calls return the same copies. Empty entries stay empty.
    if (!std::exchange(ownsMaterials, true))
        for (auto& material : materials)
            if (material) material = material->Copy();
    return materials;
}

void MeshRenderer::ShareMaterials(std::vector<Ref<Material>> value) {
    materials = std::move(value);
    ownsMaterials = false;
}

void MeshRenderer::SetMaterials(std::vector<Ref<Material>> value) {
    materials = std::move(value);
    ownsMaterials = true;
}

}
