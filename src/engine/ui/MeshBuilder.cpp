/*
 * Collects vertices and the triangles that index them, for graphics to fill and effects to extend.
 * Indices count from the start of the whole mesh, so each quad adds the number of vertices already
 * there.
 */
#include "engine/ui/MeshBuilder.h"

namespace merivo {

void MeshBuilder::Clear() {
    vertices.clear();
    indices.clear();
    glyphs = nullptr;
    hasSoftEdges = false;
}

void MeshBuilder::AddTriangle(int a, int b, int c) { indices.insert(indices.end(), {a, b, c}); }

void MeshBuilder::AddQuad(std::span<const UiVertex, 4> corners) {
    int first = Count();
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void MeshBuilder::AddQuad(const Rect& place, Color32 color, const Rect& uv) {
    auto corners = place.Corners(), uvs = uv.Corners();
    AddQuad(std::array<UiVertex, 4>{{{corners[0], color, uvs[0]},
                                     {corners[1], color, uvs[1]},
                                     {corners[2], color, uvs[2]},
                                     {corners[3], color, uvs[3]}}});
}

void MeshBuilder::AddCopiesBehind(std::span<const Vector2> shifts, Color32 color) {
    size_t count = vertices.size(), corners = indices.size();
    vertices.reserve(count * (shifts.size() + 1));
    indices.resize(corners * (shifts.size() + 1));
    // What comes first in the indices is drawn first, so the original triangles move to the end to
    // lie on top. A quad with four shifts gets 30 indices, its own 6 from 24 on; the vertices stay
    // in front, and copy 0 uses 4 to 7.
    std::copy_n(indices.begin(), corners, indices.end() - corners);
    for (size_t copy = 0; copy < shifts.size(); copy++) {
        for (size_t i = 0; i < count; i++) {
            UiVertex vertex = vertices[i];
            vertex.position += shifts[copy];
            // Half-clear stays in proportion: 128 times 128 becomes 64.
            vertex.color = Color32(color.r, color.g, color.b, static_cast<uint8_t>(color.a * vertex.color.a / 255));
            vertices.push_back(vertex);
        }
        for (size_t i = 0; i < corners; i++)
            indices[copy * corners + i] = indices[shifts.size() * corners + i] + static_cast<int>((copy + 1) * count);
    }
}

}
