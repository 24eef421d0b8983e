#pragma once

#include "gui/graphics/BoxShadow.h"

namespace merivo {

/// The shadow of something round.
class CircleShadow final : public SoftShadow {
    TYPE(CircleShadow, SoftShadow)
    static void Describe(TypeBuilder<CircleShadow>& type);

public:
    int Segments() const { return segments; }
    void SetSegments(int value) { Set(segments, std::clamp(value, 3, 359)); }

    void BuildMesh(MeshBuilder& mesh) override;

private:
    int segments = 20;
};

}
