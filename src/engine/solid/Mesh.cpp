/*
 * Checks mesh data once, when it is set, so that code which draws or simplifies it can follow
 * indices and bones without asking again. `BoxMesh` builds its data and passes it through the same
 * check.
 */
#include "engine/solid/Mesh.h"

#include "engine/core/Exceptions.h"

namespace merivo {

void Mesh::SetContent(Data value) {
    auto leadsNowhere = [&](uint32_t index) { return index >= value.vertices.size(); };
    auto reachesTooFar = [&](const Part& part) {
        // Widened first, because a sum in 32 bits could wrap: 4294967295 + 3 would become 2 and
        // pass.
        return part.indexCount % 3 != 0 || size_t{part.firstIndex} + part.indexCount > value.indices.size();
    };
    auto& influences = value.influences;
    auto lacksBone = [&](const Influence& influence) {
        // Looks at all four bones, even those with a weight of 0.
        return std::ranges::any_of(influence.bones, [&](uint8_t bone) { return bone >= value.restPlaces.size(); });
    };
    if (std::ranges::any_of(value.indices, leadsNowhere) || std::ranges::any_of(value.parts, reachesTooFar))
        throw ArgumentException("A mesh has triangles without vertices.", "data");
    if (!influences.empty() &&
        (influences.size() != value.vertices.size() || std::ranges::any_of(influences, lacksBone)))
        throw ArgumentException("A mesh follows bones that it doesn't have.", "data");
    for (auto& shape : value.shapes)
        if (std::ranges::any_of(shape.changes, leadsNowhere, &Shape::Change::vertex))
            throw ArgumentException("The shape " + shape.name + " changes vertices that the mesh doesn't have.",
                                    "data");

    // Nothing of the mesh changes before this line, so a refused content leaves the old one in
    // place. Whoever holds the old data keeps it unchanged.
    data = std::make_shared<Data>(std::move(value));
    prepared = nullptr;
    bounds = {};
    // Starts at a real vertex; otherwise the bounds would always include the origin.
    if (!data->vertices.empty()) bounds.center = data->vertices.front().position;
    for (auto& vertex : data->vertices) bounds.Encapsulate(vertex.position);
}

void BoxMesh::Describe(TypeBuilder<BoxMesh>& type) { type.Field("size", &BoxMesh::size).AfterReading(&BoxMesh::Build); }

BoxMesh::BoxMesh(Vector3 size) : size(size) { Build(); }

// Each side has four vertices of its own, 24 in all, since normals and texture corners differ
// where sides meet.
void BoxMesh::Build() {
    Data box;
    for (Vector3 normal : {Vector3{0, 0, -1}, {0, 0, 1}, {-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -1, 0}}) {
        // As someone sees it who stands before the side, with its upper edge up.
        Vector3 up = normal.y == 0 ? Vector3{0, 1, 0} : Vector3{0, 0, normal.y}, right = Cross(up, -normal);
        auto first = static_cast<uint32_t>(box.vertices.size());
        for (Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            // For the front, `right` is {1, 0, 0}, so corner {0, 0} gives {-1, -1, -1}. A size of
            // {2, 1, 0.1} makes that {-1, -0.5, -0.05}.
            Vector3 place = normal + right * (corner.x * 2 - 1) + up * (corner.y * 2 - 1);
            box.vertices.push_back({place * size * 0.5f, normal, Color::White(), corner});
        }
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) box.indices.push_back(first + corner);
    }
    box.parts.push_back({0, static_cast<uint32_t>(box.indices.size())});
    SetContent(std::move(box));
}

}
