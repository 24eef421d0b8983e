#pragma once

#include "engine/solid/SkinnedMesh.h"

namespace merivo {

/// A shape of a face, on all meshes that have it, for one of several who move it: each adds its own share.
class BlendedShape {
public:
    BlendedShape() = default;
    /// Those whose names contain the word, in any letter case.
    BlendedShape(const SceneObject& body, std::string_view word);

    explicit operator bool() const { return !parts.empty(); }
    /// From 0 to 1.
    void Set(float value);

private:
    std::vector<std::pair<Ref<SkinnedMesh>, int>> parts;
    float written = 0;
};

}
