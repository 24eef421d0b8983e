/*
 * Declares a mesh effect that moves each vertex in proportion to its other coordinate, where a
 * factor of 0 changes nothing.
 */
#pragma once

#include "engine/ui/MeshEffect.h"

namespace merivo::portrait {

/// Shears the graphic beside it.
class UISkewer final : public MeshEffect {
    TYPE(UISkewer, MeshEffect)
    static void Describe(TypeBuilder<UISkewer>& type);

public:
    void Modify(MeshBuilder& mesh) override;

private:
    float xSkew = 0, ySkew = 0;
};

}
