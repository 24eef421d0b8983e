/*
 * Effects alter a finished mesh in Modify, and mark the graphic's vertices dirty when switched on
 * or off or recoloured, so that it is built anew.
 */
#include "engine/ui/MeshEffect.h"

namespace merivo {

void MeshEffect::SetDirty() {
    if (auto graphic = GetComponent<Graphic>()) graphic->SetDirty(Dirty::Vertices);
}

void Shadow::Describe(TypeBuilder<Shadow>& type) {
    type.Field("color", &Shadow::color)
        .Field("distance", &Shadow::distance)
        .Property("color", &Shadow::GetColor, &Shadow::SetColor);
}

void Shadow::SetColor(Color value) {
    color = value;
    SetDirty();
}

void Shadow::Modify(MeshBuilder& mesh) {
    if (color.a > 0) mesh.AddCopiesBehind({&distance, 1}, color);
}

void Outline::Modify(MeshBuilder& mesh) {
    // A distance of (1, -1) gives all four corners: (1, -1), (1, 1), (-1, -1) and (-1, 1).
    const Vector2 sides[] = {distance, {distance.x, -distance.y}, {-distance.x, distance.y}, -distance};
    if (color.a > 0) mesh.AddCopiesBehind(sides, color);
}

}
