/*
 * Gives the open surfaces in chosen parts a second side, made of copied vertices with turned
 * normals and triangles wound the other way. `Surfaces` first joins triangles that share a place
 * and marks a surface open if an edge has no counterpart. `AddBacks` then rebuilds the indices
 * part by part, numbering the copies as it needs them, and appends these and their shape changes
 * last.
 */
#include "engine/solid/Backs.h"

#include <map>
#include <numeric>
#include <unordered_set>

namespace merivo {

namespace {

/// Which triangles hang together, and which of these surfaces end somewhere.
class Surfaces {
public:
    explicit Surfaces(const Mesh::Data& data)
        : data(data), places(data.vertices.size()), next(places.size()), isOpen(places.size()) {
        // Vertices at one place have different normals or colours, and still close a surface.
        std::map<std::array<float, 3>, uint32_t> known;
        for (uint32_t i = 0; i < places.size(); i++) {
            auto& at = data.vertices[i].position;
            // Positions must match exactly; even a tiny gap keeps two vertices apart and leaves an
            // edge open.
            places[i] = known.try_emplace({at.x, at.y, at.z}, i).first->second;
        }
        std::iota(next.begin(), next.end(), 0);
        std::unordered_set<uint64_t> edges;
        EachEdge([&](uint32_t from, uint32_t to) {
            next[TopOf(from)] = TopOf(to);
            edges.insert(uint64_t{from} << 32 | to);
        });
        // Needs the edges and joins of all triangles. Neighbours run along a shared edge in
        // opposite directions, so one without its reverse is a border, and a single one opens the
        // whole surface. Edges of no length don't count.
        EachEdge([&](uint32_t from, uint32_t to) {
            if (from != to && !edges.contains(uint64_t{to} << 32 | from)) isOpen[TopOf(from)] = true;
        });
    }

    bool IsOpen(uint32_t vertex) { return isOpen[TopOf(places[vertex])]; }

private:
    template <class Visit>
    void EachEdge(Visit visit) const {
        // The third corner leads back to the first: indices 3, 4, 5 give the edges 3-4, 4-5 and
        // 5-3.
        for (size_t i = 0; i < data.indices.size(); i++)
            visit(places[data.indices[i]], places[data.indices[i % 3 == 2 ? i - 2 : i + 1]]);
    }
    uint32_t TopOf(uint32_t place) {
        while (next[place] != place) place = next[place] = next[next[place]];
        return place;
    }

    const Mesh::Data& data;
    std::vector<uint32_t> places; ///< the first vertex at the same place, for each
    std::vector<uint32_t> next;   ///< leads to the one that stands for the whole surface
    std::vector<bool> isOpen;
};

}

void AddBacks(Mesh::Data& data, const std::vector<bool>& parts) {
    if (std::ranges::find(parts, true) == parts.end()) return;
    Surfaces surfaces(data);
    std::vector<uint32_t> indices, backs(data.vertices.size()), fronts;
    const auto count = static_cast<uint32_t>(data.vertices.size());
    auto backOf = [&](uint32_t vertex) {
        // Zero means no copy yet; real numbers start at `count`, which is above zero once there is
        // a vertex.
        if (backs[vertex] == 0) {
            backs[vertex] = count + static_cast<uint32_t>(fronts.size());
            fronts.push_back(vertex);
        }
        return backs[vertex];
    };
    for (size_t p = 0; p < data.parts.size(); p++) {
        auto& part = data.parts[p];
        // Must be taken before `firstIndex` changes, as it points into the old indices.
        auto first = data.indices.begin() + part.firstIndex;
        part.firstIndex = static_cast<uint32_t>(indices.size());
        indices.insert(indices.end(), first, first + part.indexCount);
        // With 4 vertices, a first triangle 0, 1, 2 adds 4, 5, 6, the copies of 0, 2 and 1. One
        // corner tells for all three, since they share a surface.
        for (auto corner = first; parts[p] && corner != first + part.indexCount; corner += 3)
            if (surfaces.IsOpen(corner[0]))
                for (int i : {0, 2, 1}) indices.push_back(backOf(corner[i]));
        part.indexCount = static_cast<uint32_t>(indices.size()) - part.firstIndex;
    }
    data.indices = std::move(indices);
    // Appends in the order of `fronts`, so that each copy lands at the index `backOf` gave out.
    for (uint32_t front : fronts) {
        auto vertex = data.vertices[front];
        vertex.normal = -vertex.normal;
        data.vertices.push_back(vertex);
        if (!data.influences.empty()) data.influences.push_back(data.influences[front]);
    }
    // `old` keeps the loop off the changes it adds itself.
    for (auto& shape : data.shapes)
        for (size_t i = 0, old = shape.changes.size(); i < old; i++)
            if (auto change = shape.changes[i]; backs[change.vertex] != 0)
                shape.changes.push_back({backs[change.vertex], change.position, -change.normal});
}

}
