#pragma once

#include <memory>

#include "engine/solid/Mesh.h"
#include "engine/solid/Shading.h"

namespace merivo {

/// A mesh laid out for the processor, with all its triangles or with fewer of them for when it is far away.
class MeshDetail {
public:
    static constexpr int Levels = 4;
    /// All levels of a mesh, made at the first call and kept with it. Bodies far away have fewer triangles; what has no
    /// bones has only the first level.
    using Set = std::array<std::unique_ptr<const MeshDetail>, Levels>;
    static const Set& Of(Mesh& mesh);
    /// The work of `Of` for many at once.
    static void Prepare(const std::vector<Mesh*>& meshes);
    /// The same on threads of its own, for a body that will be shown soon.
    static void Begin(Mesh& mesh);

    struct Part {
        uint32_t firstPoint = 0, pointCount = 0, firstIndex = 0, indexCount = 0;
    };
    const std::vector<Part>& Parts() const { return parts; }
    const std::vector<uint32_t>& Indices() const { return indices; }
    const ColorLists& Colors() const { return colors; }
    const std::vector<Vector2>& Uvs() const { return uvs; }
    size_t Count() const { return restShape.places.size(); }

    /// The shape of the moment, before any bone moves it.
    struct Shape {
        std::vector<Vector3> places, normals;
    };
    /// `weights` go to 100.
    void Form(const std::vector<float>& weights, Shape& shape) const;
    /// Moves all points, each with its bones. Without bones the first matrix moves them all.
    void Pose(const Shape& shape, const std::vector<Matrix>& bones, PointLists& points) const;
    bool HasShapes() const { return !shapes.empty(); }
    const Shape& Rest() const { return restShape; }

    /// What follows one bone, as a ball at rest.
    struct Limb {
        uint8_t bone = 0;
        Vector3 center;
        float radius = 0;
    };
    const std::vector<Limb>& Limbs() const { return limbs; }

    MeshDetail(const Mesh::Data& mesh, float share);

private:
    void FindLimbs(size_t boneCount);

    Shape restShape;
    ColorLists colors;
    std::vector<Vector2> uvs;
    std::vector<Mesh::Influence> influences;
    std::vector<Mesh::Shape> shapes;
    std::vector<uint32_t> indices;
    std::vector<Part> parts;
    std::vector<Limb> limbs;
};

}
