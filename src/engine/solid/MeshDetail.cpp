/*
 * Makes simpler levels of a mesh and bends them for drawing. `Begin` starts the work on threads
 * and `Prepare` does it for many meshes at once; `Of` collects the result, or prepares the mesh
 * itself if nobody has. All of them keep it in `Mesh::prepared`, which `SetContent` clears. For
 * each picture of a moving body, `Form` applies the blend shapes to the points at rest, then
 * `Pose` moves them with the bones.
 */
#include "engine/solid/MeshDetail.h"

#include <meshoptimizer.h>

#include <atomic>
#include <future>
#include <map>

#include "engine/core/Workers.h"

namespace merivo {

namespace {

/// How much of the triangles each level keeps, and how far its surface may be off, in units.
constexpr float Shares[MeshDetail::Levels] = {1, 0.4f, 0.15f, 0.07f};
constexpr float LargestError = 0.035f;

/// Belongs to its mesh. The threads have only the content, which nobody changes.
struct Prepared {
    // Filled by `Prepare` directly, or by `Of` from `coming`.
    MeshDetail::Set levels;
    // Shared with the threads, and empty when `Prepare` made this.
    std::shared_ptr<std::atomic<bool>> isUnwanted;
    std::array<std::future<std::unique_ptr<const MeshDetail>>, MeshDetail::Levels> coming;

    /// The futures wait for their threads, so none outlives the app.
    ~Prepared() {
        // Set before the members go: levels that haven't been started then return at once, and the
        // futures wait only for those already at work.
        if (isUnwanted) *isUnwanted = true;
    }
};

/// The triangles of each limb. Where two meet, all points stay when each is simplified for itself. Otherwise an elbow,
/// which is a plain tube at rest, would lose those by which it bends.
std::map<uint8_t, std::vector<uint32_t>> SplitIntoLimbs(const Mesh::Data& mesh) {
    std::map<uint8_t, std::vector<uint32_t>> limbs;
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        // Adds up the weights of all three corners. If bone 3 has 0.6, 0.6 and 0.2 and bone 5 has
        // the rest, the sums are 1.4 and 1.6, and the triangle goes to bone 5.
        std::array<float, 256> shares{};
        uint8_t most = 0;
        for (size_t corner = i; corner < i + 3; corner++) {
            auto& influence = mesh.influences[mesh.indices[corner]];
            for (int k = 0; k < 4; k++) {
                const uint8_t bone = influence.bones[k];
                shares[bone] += influence.weights[k];
                if (shares[bone] > shares[most]) most = bone;
            }
        }
        auto& limb = limbs[most];
        limb.insert(limb.end(), &mesh.indices[i], &mesh.indices[i] + 3);
    }
    return limbs;
}

// Returns indices into the unchanged vertices. The order of the triangles may differ from the
// mesh's, so the caller has to sort them into parts again.
std::vector<uint32_t> Simplified(const Mesh::Data& mesh, float share) {
    if (share >= 1 || mesh.indices.empty()) return mesh.indices;
    auto& vertices = mesh.vertices;
    const float* places = &vertices.front().position.x;
    // The library measures errors relative to the size of the mesh, so units are divided by this:
    // for a size of 2, 0.035 becomes 0.0175. The lower limit avoids a division by zero when all
    // points coincide.
    float scale = std::max(meshopt_simplifyScale(places, vertices.size(), sizeof(Mesh::Vertex)), 1e-6f);
    auto simplify = [&](std::vector<uint32_t> indices, size_t wanted, float largestError, unsigned options) {
        const auto all = indices;
        float error = 0;
        indices.resize(meshopt_simplify(indices.data(), all.data(), all.size(), places, vertices.size(),
                                        sizeof(Mesh::Vertex), wanted, largestError, options, &error));
        return std::pair(indices, error);
    };
    // Rounded down to whole triangles: of 1000 triangles a share of 0.4 keeps 400, which is 1200
    // indices. The simplifier may stop earlier, when the error would get too large.
    auto wanted = static_cast<size_t>(static_cast<float>(mesh.indices.size() / 3) * share) * 3;
    auto [whole, error] = simplify(mesh.indices, wanted, LargestError / scale, 0);
    // From farther away nobody sees how an elbow bends, and its points would be most of what is left.
    if (share < Shares[1] || mesh.influences.empty()) return whole;
    std::vector<uint32_t> kept;
    for (auto& [bone, limb] : SplitIntoLimbs(mesh)) {
        // Aims at no triangles at all, so only the error ends it: the one that the whole mesh
        // reached. The locked border keeps the points where limbs meet.
        auto part = simplify(limb, 0, error, meshopt_SimplifyLockBorder).first;
        kept.insert(kept.end(), part.begin(), part.end());
    }
    return kept;
}

}

MeshDetail::MeshDetail(const Mesh::Data& mesh, float share) {
    auto& vertices = mesh.vertices;
    // Simplifying loses which part a triangle came from. Its first corner tells it again, as each
    // vertex belongs to one part.
    std::vector<uint32_t> partOf(vertices.size());
    for (uint32_t p = 0; p < mesh.parts.size(); p++) {
        auto& part = mesh.parts[p];
        for (uint32_t i = 0; i < part.indexCount; i++) partOf[mesh.indices[part.firstIndex + i]] = p;
    }
    auto kept = Simplified(mesh, share);
    std::vector<std::vector<uint32_t>> partIndices(mesh.parts.size());
    // A mesh without parts has no list to put triangles into, so it ends up with none.
    for (size_t i = 0; i + 2 < kept.size() && !partIndices.empty(); i += 3) {
        auto& list = partIndices[partOf[kept[i]]];
        list.insert(list.end(), &kept[i], &kept[i] + 3);
    }

    // Points in the order in which triangles ask for them.
    constexpr uint32_t unused = ~0u;
    // Leads from a vertex of the mesh to its point here. If a part lists 5, 7, 9, 9, 7, 2 after
    // sorting, these become 0, 1, 2, 2, 1, 3, and vertices that no triangle uses are left out.
    std::vector<uint32_t> moved(vertices.size(), unused);
    for (auto& list : partIndices) {
        Part part{static_cast<uint32_t>(restShape.places.size()), 0, static_cast<uint32_t>(indices.size()),
                  static_cast<uint32_t>(list.size())};
        if (!list.empty()) meshopt_optimizeVertexCache(list.data(), list.data(), list.size(), vertices.size());
        for (uint32_t from : list) {
            if (moved[from] == unused) {
                moved[from] = static_cast<uint32_t>(restShape.places.size());
                auto& vertex = vertices[from];
                restShape.places.push_back(vertex.position);
                restShape.normals.push_back(vertex.normal);
                colors.red.push_back(vertex.color.r);
                colors.green.push_back(vertex.color.g);
                colors.blue.push_back(vertex.color.b);
                uvs.push_back(vertex.uv);
                if (!mesh.influences.empty()) influences.push_back(mesh.influences[from]);
            }
            indices.push_back(moved[from]);
        }
        // Points are added part by part, so those of one part lie side by side.
        part.pointCount = static_cast<uint32_t>(restShape.places.size()) - part.firstPoint;
        parts.push_back(part);
    }
    // A shape stays even if none of its changes do, because `Form` matches weights to shapes by
    // their position.
    for (auto shape : mesh.shapes) {
        // Has to come before the renumbering, which would otherwise write `unused` as a point.
        std::erase_if(shape.changes, [&](auto& change) { return moved[change.vertex] == unused; });
        for (auto& change : shape.changes) change.vertex = moved[change.vertex];
        shape.changes.shrink_to_fit();
        shapes.push_back(std::move(shape));
    }
    // It stays as long as the mesh.
    auto fit = [](auto&... lists) { (lists.shrink_to_fit(), ...); };
    fit(restShape.places, restShape.normals, colors.red, colors.green, colors.blue, uvs, influences, indices);
    FindLimbs(mesh.restPlaces.size());
}

// Finds where each bone has its flesh at rest. Only points that follow it as their first bone by
// at least half count, and fewer than three make no limb.
void MeshDetail::FindLimbs(size_t boneCount) {
    for (size_t bone = 0; bone < boneCount; bone++) {
        Bounds bounds;
        int count = 0;
        for (size_t i = 0; i < influences.size(); i++) {
            if (influences[i].bones[0] != bone || influences[i].weights[0] < 0.5f) continue;
            if (count++ == 0) bounds.center = restShape.places[i];
            bounds.Encapsulate(restShape.places[i]);
        }
        // One length stands for three: extents of 1, 2 and 4 give the cube root of 8, which is 2.
        auto& size = bounds.extents;
        if (count > 2)
            limbs.push_back({static_cast<uint8_t>(bone), bounds.center, std::cbrt(size.x * size.y * size.z)});
    }
}

// Waits for levels that are still being made. The result belongs to `mesh.prepared` and is gone
// once that is replaced.
const MeshDetail::Set& MeshDetail::Of(Mesh& mesh) {
    if (!mesh.prepared) Prepare({&mesh});
    auto& prepared = *static_cast<Prepared*>(mesh.prepared.get());
    // `get` empties the future, so a level is fetched once and later calls pass by.
    for (int level = 0; level < Levels; level++)
        if (auto& coming = prepared.coming[level]; coming.valid()) prepared.levels[level] = coming.get();
    return prepared.levels;
}

void MeshDetail::Begin(Mesh& mesh) {
    auto prepared = std::make_shared<Prepared>();
    prepared->isUnwanted = std::make_shared<std::atomic<bool>>(false);
    // Holds the content and the flag, not the mesh, so the mesh may get other content while a
    // thread works.
    auto make = [data = mesh.Content(), isUnwanted = prepared->isUnwanted](int level) {
        return *isUnwanted ? nullptr : std::make_unique<const MeshDetail>(*data, Shares[level]);
    };
    try {
        for (int level = 0; level < Levels; level++)
            prepared->coming[level] = std::async(std::launch::async, make, level);
    } catch (const std::system_error&) {
        return; // there are no more threads, so `Of` does it
    }
    // Set only when all levels have a thread. After a failure it stays as it was, and the levels
    // already begun are called off.
    mesh.prepared = prepared;
}

void MeshDetail::Prepare(const std::vector<Mesh*>& meshes) {
    struct Job {
        const Mesh* mesh;
        Set* levels;
        int level;
    };
    std::vector<Job> jobs;
    for (auto* mesh : meshes) {
        // Since `prepared` is set before any work starts, a mesh that is listed twice is made
        // once.
        if (mesh->prepared) continue;
        auto prepared = std::make_shared<Prepared>();
        mesh->prepared = prepared;
        // Meshes that follow no bones get the full level only; their other levels stay empty.
        int levels = mesh->Influences().empty() ? 1 : Levels;
        for (int level = 0; level < levels; level++) jobs.push_back({mesh, &prepared->levels, level});
    }
    // Each job writes a level of its own, so no lock is needed.
    Workers::Get().Run(jobs.size(), [&](size_t i) {
        auto& [mesh, levels, level] = jobs[i];
        (*levels)[level] = std::make_unique<const MeshDetail>(*mesh->Content(), Shares[level]);
    });
}

// Weights are percentages: 50 adds half of each change. Shapes without a weight stay at rest, and
// surplus weights are ignored.
void MeshDetail::Form(const std::vector<float>& weights, Shape& shape) const {
    shape.places.assign(restShape.places.begin(), restShape.places.end());
    shape.normals.assign(restShape.normals.begin(), restShape.normals.end());
    for (size_t i = 0; i < std::min(weights.size(), shapes.size()); i++) {
        float share = weights[i] / 100;
        if (share == 0) continue;
        for (auto& change : shapes[i].changes) {
            shape.places[change.vertex] += change.position * share;
            shape.normals[change.vertex] += change.normal * share;
        }
    }
}

namespace {

/// A column of a matrix. Compilers turn it into one register.
typedef float Column __attribute__((vector_size(16)));

struct Place {
    Column columns[4];
    Place operator*(float share) const {
        return {{columns[0] * share, columns[1] * share, columns[2] * share, columns[3] * share}};
    }
    Place& operator+=(const Place& other) {
        for (int i = 0; i < 4; i++) columns[i] += other.columns[i];
        return *this;
    }
};

}

// `bones` needs a matrix for each bone that the influences name, and at least one. They are
// applied to points at rest in the mesh, so `restPlaces` must be in them already.
void MeshDetail::Pose(const Shape& shape, const std::vector<Matrix>& bones, PointLists& points) const {
    size_t count = shape.places.size();
    points.Resize(count);
    // Bones are numbered in one byte, so no mesh can name more than 256.
    Place places[256];
    for (size_t i = 0; i < bones.size(); i++)
        for (int c = 0; c < 4; c++) {
            auto& from = bones[i].m[c];
            places[i].columns[c] = Column{from[0], from[1], from[2], 0};
        }
    for (size_t i = 0; i < count; i++) {
        // Without influences the first matrix moves everything.
        Place place = places[0];
        if (!influences.empty()) {
            auto& influence = influences[i];
            place = places[influence.bones[0]] * influence.weights[0];
            // May stop at the first 0, since those weights come last.
            for (int k = 1; k < 4 && influence.weights[k] > 0; k++)
                place += places[influence.bones[k]] * influence.weights[k];
        }
        auto& [right, up, forward, shift] = place.columns;
        auto &at = shape.places[i], &normal = shape.normals[i];
        Column moved = right * at.x + up * at.y + forward * at.z + shift;
        // Normals are directions, so the shift is left out.
        Column turned = right * normal.x + up * normal.y + forward * normal.z;
        points.x[i] = moved[0], points.y[i] = moved[1], points.z[i] = moved[2];
        points.nx[i] = turned[0], points.ny[i] = turned[1], points.nz[i] = turned[2];
    }
}

}
