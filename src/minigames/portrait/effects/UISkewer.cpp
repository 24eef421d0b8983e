/*
 * Shifts each vertex of a mesh sideways by its height and upwards by its x.
 */
#include "minigames/portrait/effects/UISkewer.h"

namespace merivo::portrait {

void UISkewer::Describe(TypeBuilder<UISkewer>& type) {
    type.Field("xSkew", &UISkewer::xSkew).Field("ySkew", &UISkewer::ySkew);
}

void UISkewer::Modify(MeshBuilder& mesh) {
    for (auto& vertex : mesh.Vertices()) {
        // Both sums need the old place. With `xSkew` 0.5 and `ySkew` 0, (10, 20) becomes (20, 20).
        const Vector3 place = vertex.position;
        vertex.position = {place.x + place.y * xSkew, place.y + place.x * ySkew, place.z};
    }
}

}
