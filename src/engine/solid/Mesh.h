#pragma once

#include <memory>

#include "engine/core/Object.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"

namespace merivo {

/// Triangles with colours and shapes, shared by all who show them. Triangles are seen from the side from which they run
/// clockwise; `Cross(b - a, c - a)` points to that side.
class Mesh : public Object {
    TYPE(Mesh, Object)

public:
    struct Vertex {
        Vector3 position, normal;
        Color color = Color::White(); ///< linear; the material's comes on top
        Vector2 uv;                   ///< from the lower left corner of a texture
    };
    /// The triangles that have one material.
    struct Part {
        uint32_t firstIndex = 0, indexCount = 0;
    };
    /// What a full blend shape adds to single vertices.
    struct Shape {
        struct Change {
            uint32_t vertex = 0;
            Vector3 position, normal;
        };
        std::string name;
        std::vector<Change> changes;
    };
    /// How much of a vertex follows which bones; the weights add up to 1, and those of 0 come last.
    struct Influence {
        uint8_t bones[4] = {};
        float weights[4] = {1, 0, 0, 0};
    };
    struct Data {
        std::vector<Vertex> vertices;
        std::vector<uint32_t> indices;
        std::vector<Part> parts; ///< each vertex belongs to one of them
        std::vector<Shape> shapes;
        // For meshes that follow bones.
        std::vector<Influence> influences; ///< one for each vertex
        std::vector<Matrix> restPlaces;    ///< from the mesh to each bone, as it was when they were joined
    };

    Mesh() = default;
    /// Throws when an index leads nowhere.
    explicit Mesh(Data data) { SetContent(std::move(data)); }

    const std::vector<Vertex>& Vertices() const { return data->vertices; }
    const std::vector<uint32_t>& Indices() const { return data->indices; }
    const std::vector<Part>& Parts() const { return data->parts; }
    const std::vector<Shape>& Shapes() const { return data->shapes; }
    const std::vector<Influence>& Influences() const { return data->influences; }
    const std::vector<Matrix>& RestPlaces() const { return data->restPlaces; }
    const merivo::Bounds& Bounds() const { return bounds; }
    /// All of that, for other threads.
    const std::shared_ptr<const Data>& Content() const { return data; }

    /// For whoever draws: what was made from it.
    std::shared_ptr<void> prepared;

protected:
    void SetContent(Data value);

private:
    std::shared_ptr<const Data> data = std::make_shared<Data>();
    merivo::Bounds bounds;
};

/// An upright box around its object. Each side shows a whole texture. Documents write
/// `"mesh": {"type": "BoxMesh", "size": [2, 1, 0.1]}`.
class BoxMesh final : public Mesh {
    TYPE(BoxMesh, Mesh)
    static void Describe(TypeBuilder<BoxMesh>& type);

public:
    explicit BoxMesh(Vector3 size = {1, 1, 1});

private:
    void Build();
    Vector3 size;
};

}
