/*
 * Moves the shapes whose names contain a word, on all skinned meshes below a body. Set remembers
 * what it wrote last and exchanges just that share of a weight, so that others can add theirs to
 * the same shape.
 */
#include "engine/animation/BlendedShape.h"

#include "engine/scene/SceneObject.h"

namespace merivo {

static bool Contains(std::string_view name, std::string_view word) {
    auto isSame = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    return std::search(name.begin(), name.end(), word.begin(), word.end(), isSame) != name.end();
}

BlendedShape::BlendedShape(const SceneObject& body, std::string_view word) {
    for (auto& mesh : body.FindAllBelow<SkinnedMesh>(Inactive::Include))
        for (int shape = 0; shape < mesh->ShapeCount(); shape++)
            if (Contains(mesh->ShapeName(shape), word)) parts.emplace_back(mesh, shape);
}

void BlendedShape::Set(float value) {
    float wanted = value * 100;
    if (wanted == written) return;
    // If 30 was written and the mesh has 50, 20 belong to others, and Set(0.4) makes it 60. If the
    // weight was put back to 0 meanwhile, the limit keeps the old 30 from being taken off, and it
    // becomes 40.
    for (auto& [mesh, shape] : parts)
        if (mesh) mesh->SetWeight(shape, std::max(0.0f, mesh->Weight(shape) - written) + wanted);
    written = wanted;
}

}
