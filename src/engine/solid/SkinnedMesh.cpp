/*
 * Keeps a weight for each shape of the mesh, set and read by index. `Checked` throws for an index
 * outside 0 to `ShapeCount() - 1`, so what `Weight` and `SetWeight` use as a place is in range.
 */
#include "engine/solid/SkinnedMesh.h"

#include "engine/core/Exceptions.h"

namespace merivo {

void SkinnedMesh::Describe(TypeBuilder<SkinnedMesh>& type) {
    type.Field("bones", &SkinnedMesh::bones).Field("weights", &SkinnedMesh::weights);
}

int SkinnedMesh::ShapeCount() const { return GetMesh() ? static_cast<int>(GetMesh()->Shapes().size()) : 0; }

size_t SkinnedMesh::Checked(int index) const {
    if (index < 0 || index >= ShapeCount())
        throw ArgumentOutOfRangeException("index", ToText() + " has no shape " + std::to_string(index) + ".");
    return static_cast<size_t>(index);
}

const std::string& SkinnedMesh::ShapeName(int index) const { return GetMesh()->Shapes()[Checked(index)].name; }

std::optional<int> SkinnedMesh::ShapeIndex(std::string_view name) const {
    for (int i = 0; i < ShapeCount(); i++)
        if (GetMesh()->Shapes()[i].name == name) return i;
    return {};
}

float SkinnedMesh::Weight(int index) const {
    size_t place = Checked(index);
    return place < weights.size() ? weights[place] : 0;
}

void SkinnedMesh::SetWeight(int index, float value) {
    size_t place = Checked(index);
    // Grows to the full count at once: with five shapes and no weights yet, setting shape 3 stores
    // five entries, four of them 0.
    if (weights.size() <= place) weights.resize(ShapeCount());
    weights[place] = value;
}

}
