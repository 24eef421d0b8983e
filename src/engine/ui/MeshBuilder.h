#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

class GlyphPage;

/// A corner of a graphic's mesh, in the coordinates of its rectangle.
struct UiVertex {
    Vector3 position;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color{255, 255, 255};
    Vector4 uv0; ///< x and y are the place in the texture, from 0 to 1
    Vector4 uv1, uv2, uv3;

    UiVertex() = default;
    UiVertex(Vector2 position, Color32 color, Vector2 uv = {})
        : position(position), color(color), uv0{uv.x, uv.y, 0, 0} {}
};

/// Takes the mesh of a graphic while it is built; mesh effects change it afterwards. The order of what was added is
/// kept.
class MeshBuilder {
public:
    void Clear();

    void AddVertex(const UiVertex& vertex) { vertices.push_back(vertex); }
    void AddVertex(Vector2 position, Color32 color, Vector2 uv = {}) { vertices.emplace_back(position, color, uv); }
    /// Either winding shows.
    void AddTriangle(int a, int b, int c);
    /// Two triangles, 0-1-2 and 2-3-0.
    void AddQuad(std::span<const UiVertex, 4> corners);
    void AddQuad(const Rect& place, Color32 color, const Rect& uv = {0, 0, 1, 1});

    int Count() const { return static_cast<int>(vertices.size()); }
    const UiVertex& Get(int index) const { return vertices.at(index); }
    void Set(int index, const UiVertex& vertex) { vertices.at(index) = vertex; }
    std::span<UiVertex> Vertices() { return vertices; }
    std::span<const UiVertex> Vertices() const { return vertices; }
    std::span<const int> Indices() const { return indices; }

    /// Draws all of it once more for each shift, behind itself, in another colour; the alphas are multiplied.
    void AddCopiesBehind(std::span<const Vector2> shifts, Color32 color);

    /// For texts: the uvs are places on this page instead of the graphic's texture.
    void SetGlyphs(std::shared_ptr<GlyphPage> page) { glyphs = std::move(page); }
    const std::shared_ptr<GlyphPage>& Glyphs() const { return glyphs; }

    /// For meshes that fade at their edges by themselves: others get a seam where they are slanted.
    void SetSoftEdges() { hasSoftEdges = true; }
    bool HasSoftEdges() const { return hasSoftEdges; }

private:
    std::vector<UiVertex> vertices;
    std::vector<int> indices;
    std::shared_ptr<GlyphPage> glyphs;
    bool hasSoftEdges = false;
};

}
