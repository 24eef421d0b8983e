#include "engine/ui/Composition.h"

#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"

namespace merivo {

namespace {

/// Moves and stretches a place on the screen by parts of a pixel, so that upright edges are sharp.
void Sharpen(Matrix& place, const Graphic& graphic) {
    auto& m = place.m;
    float slant = std::abs(m[0][1]) + std::abs(m[0][2]) + std::abs(m[1][0]) + std::abs(m[1][2]);
    if (slant > 1e-3f) return;
    if (graphic.Mesh().glyphs) { // drawn for whole pixels
        m[3][0] = std::round(m[3][0]);
        m[3][1] = std::round(m[3][1]);
        return;
    }
    Rect rect = graphic.Rect().Rect();
    for (int axis = 0; axis < 2; axis++) {
        float size = rect.Size()[axis], from = rect.Min()[axis];
        float start = m[3][axis] + m[axis][axis] * from, end = start + m[axis][axis] * size;
        if (std::abs(end - start) < 1e-3f) continue;
        float snappedStart = std::round(start), snappedEnd = std::round(end);
        if (float width = std::abs(end - start); width < 3) { // lines keep their width wherever they are
            float whole = std::copysign(std::max(1.0f, std::round(width)), end - start);
            snappedStart = std::round((start + end - whole) / 2);
            snappedEnd = snappedStart + whole;
        }
        m[axis][axis] = (snappedEnd - snappedStart) / size;
        m[3][axis] = snappedStart - m[axis][axis] * from;
    }
}

/// Where the graphic is drawn. `shift` is a part of a pixel.
Matrix PlaceOf(const Graphic& graphic, const Canvas& canvas, Vector2 shift) {
    Matrix place = graphic.Host().WorldMatrix();
    if (canvas.Mode() == CanvasMode::Overlay) {
        place.m[3][0] += shift.x;
        place.m[3][1] += shift.y;
        Sharpen(place, graphic);
    } else if (canvas.Mode() == CanvasMode::Camera) {
        // It fills the screen as well, but its pixels have a place of their own in the world.
        const SceneObject& root = canvas.Root().Host();
        float pixel = 1 / canvas.ScaleFactor();
        Matrix screen = root.WorldMatrix() * Matrix::Placing(root.Rect()->Rect().Min(), {}, {pixel, pixel, pixel});
        if (auto toScreen = screen.Inverse()) {
            place = *toScreen * place;
            Sharpen(place, graphic);
            place = screen * place;
        }
    }
    return place;
}

const StoredPicture* Find(const BuiltMesh& mesh) {
    if (mesh.glyphs) return &PictureStore::Find(*mesh.glyphs);
    return mesh.picture ? &PictureStore::Find(*mesh.picture) : nullptr;
}

bool IsClear(const DisplayItem& item) {
    auto& mesh = item.graphic->Mesh();
    return mesh.highestAlpha == 0 || item.alpha <= 0 || item.graphic->TintAlpha() <= 0;
}

unsigned LooksOf(const Graphic& graphic) {
    auto& mesh = graphic.Mesh();
    return mesh.version + (mesh.picture ? static_cast<unsigned>(mesh.picture->version) : 0);
}

}

Composition::Change Composition::Update() {
    if (version == DisplayList::Version()) return Change::None;
    version = DisplayList::Version();
    if (std::exchange(listVersion, DisplayList::ListVersion()) == DisplayList::ListVersion() && Rewrite())
        return Change::Some;
    ComposeAll();
    return Change::All;
}

void Composition::ComposeAll() {
    vertices.clear();
    indices.clear();
    draws.clear();
    openings.clear();
    planes.clear();
    maskLooks.clear();
    canvas = nullptr;

    for (auto& mask : DisplayList::Masks()) {
        Open(mask);
        maskLooks.push_back(LooksOf(*mask.shape));
    }
    auto& items = DisplayList::Items();
    slots.assign(items.size(), {});
    for (size_t i = 0; i < items.size(); i++) {
        slots[i].looks = LooksOf(*items[i].graphic);
        if (IsClear(items[i])) continue;
        auto* next = items[i].canvas->Mode() == CanvasMode::Overlay ? nullptr : items[i].canvas.Get();
        if (next != canvas) Enter(-1);
        canvas = next;
        Enter(items[i].mask);
        Add(items[i], Purpose::Show, slots[i]);
    }
    Enter(-1);
}

bool Composition::Rewrite() {
    changes.clear();
    auto& masks = DisplayList::Masks();
    for (size_t i = 0; i < masks.size(); i++)
        if (LooksOf(*masks[i].shape) != maskLooks[i]) return false;
    auto& items = DisplayList::Items();
    for (size_t i = 0; i < items.size(); i++) {
        unsigned looks = LooksOf(*items[i].graphic);
        if (std::exchange(slots[i].looks, looks) == looks) continue;
        if (!Rewrite(items[i], slots[i])) return false;
        changes.push_back(slots[i]);
    }
    return true;
}

bool Composition::Rewrite(const DisplayItem& item, Slot& slot) {
    canvas = item.canvas->Mode() == CanvasMode::Overlay ? nullptr : item.canvas.Get();
    auto* picture = Shape(item, Purpose::Show);
    if (picture &&
        (picture->texture != slot.texture || corners.size() > slot.vertexRoom || triangles.size() > slot.indexRoom))
        return false;
    Fill(slot);
    return true;
}

void Composition::Open(const DisplayMask& mask) {
    Opening opening;
    opening.firstPlane = planes.size();
    if (mask.outer >= 0) {
        const Opening& outer = openings[mask.outer];
        opening.depth = outer.depth;
        for (size_t i = 0; i < outer.planeCount; i++) planes.push_back(Plane(planes[outer.firstPlane + i]));
    }

    const Graphic& shape = *mask.shape;
    auto* picture = Find(shape.Mesh());
    outline.clear();
    if (picture && picture->isOpaque && shape.GetOutline(outline)) {
        Matrix place = PlaceOf(shape, *shape.GetCanvas(), mask.shift);
        Vector3 facing = Cross(place.Direction({1, 0, 0}), place.Direction({0, 1, 0}));
        for (size_t i = 0; i < outline.size(); i++) { // clockwise, so the inside is to the right
            Vector2 start = outline[i], end = outline[(i + 1) % outline.size()];
            if (Distance(start, end) < 0.05f) continue; // where two arcs meet: too short to have a direction
            Vector3 from = place.Point(start), to = place.Point(end);
            if (Vector3 inwards = Cross(to - from, facing).Normalized(); inwards != Vector3())
                planes.push_back(Plane::Through(from, inwards));
        }
    } else {
        opening.isMarked = true;
        opening.depth++;
    }
    opening.planeCount = planes.size() - opening.firstPlane;
    openings.push_back(opening);
}

void Composition::Enter(int mask) {
    if (marked.empty() && (mask < 0 || openings[mask].depth == 0)) return;
    auto& masks = DisplayList::Masks();
    above.clear();
    for (int i = mask; i >= 0; i = masks[i].outer)
        if (openings[i].isMarked) above.push_back(i);
    std::ranges::reverse(above);

    auto draw = [&](int index, Purpose purpose) {
        Slot slot;
        Add({masks[index].shape, masks[index].shape->GetCanvas(), 1, index, masks[index].shift}, purpose, slot);
    };
    size_t common = 0;
    while (common < std::min(marked.size(), above.size()) && marked[common] == above[common]) common++;
    for (; marked.size() > common; marked.pop_back()) draw(marked.back(), Purpose::Restore);
    for (; marked.size() < above.size(); marked.push_back(above[marked.size()]))
        draw(above[marked.size()], Purpose::Cut);
}

bool Composition::FindCuts(const BuiltMesh& mesh, const Matrix& place, const Opening& opening) {
    cuts.clear();
    Vector3 box[8];
    for (int i = 0; i < 8; i++)
        box[i] = place.Point(
            {i & 1 ? mesh.max.x : mesh.min.x, i & 2 ? mesh.max.y : mesh.min.y, i & 4 ? mesh.max.z : mesh.min.z});
    for (size_t i = 0; i < opening.planeCount; i++) {
        const Plane& plane = planes[opening.firstPlane + i];
        int behind = 0;
        for (Vector3 corner : box) behind += plane.DistanceTo(corner) < -1e-3f;
        if (behind == 8) return false;
        if (behind > 0) cuts.push_back(plane);
    }
    if (canvas) return true;
    Rect screen{0, 0, Screen::Size().x, Screen::Size().y};
    Vector2 min = box[0].Flat(), max = min;
    for (Vector3 corner : box) {
        min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
        max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
    }
    return screen.Overlaps(Rect::Between(min, max));
}

const StoredPicture* Composition::Shape(const DisplayItem& item, Purpose purpose) {
    corners.clear();
    triangles.clear();
    const BuiltMesh& mesh = item.graphic->Mesh();
    const bool shows = purpose == Purpose::Show, isClear = mesh.highestAlpha == 0;
    Color factor = item.graphic->Tint();
    factor.a *= item.alpha;
    if (mesh.indices.empty() || (shows && IsClear(item))) return nullptr;
    const StoredPicture* picture = Find(mesh);
    if (!picture) return nullptr;
    const Matrix place = PlaceOf(*item.graphic, *item.canvas, item.shift);
    if (!FindCuts(mesh, place, item.mask >= 0 ? openings[item.mask] : Opening())) return nullptr;

    // The colour of a mask makes no difference: its alpha goes up to 1, however clear it is.
    if (!shows) factor = {1, 1, 1, isClear ? 1 : 255.0f / mesh.highestAlpha};
    const bool isPlain = factor == Color::White() && !isClear;
    auto part = [](uint8_t value, float by) { return static_cast<uint8_t>(std::min(value * by + 0.5f, 255.0f)); };
    corners.reserve(mesh.corners.size());
    for (auto& corner : mesh.corners) {
        Color32 color = corner.color;
        if (!isPlain)
            color = Color32(part(color.r, factor.r), part(color.g, factor.g), part(color.b, factor.b),
                            isClear ? 255 : part(color.a, factor.a));
        corners.push_back({place.Point(corner.position),
                           {picture->place.x + corner.uv.x * picture->place.width,
                            picture->place.y + corner.uv.y * picture->place.height, picture->layer},
                           color});
    }
    triangles.assign(mesh.indices.begin(), mesh.indices.end());
    if (!cuts.empty()) Cut();
    return triangles.empty() ? nullptr : picture;
}

void Composition::Cut() {
    auto between = [](const Vertex& a, const Vertex& b, float share) {
        return Vertex{Lerp(a.position, b.position, share), Lerp(a.uv, b.uv, share), Lerp(a.color, b.color, share)};
    };
    std::swap(corners, whole);
    corners.clear();
    const size_t count = triangles.size();
    for (size_t i = 0; i + 2 < count; i += 3) {
        polygon.clear();
        for (int corner = 0; corner < 3; corner++) polygon.push_back(whole[triangles[i + corner]]);
        for (const Plane& plane : cuts) {
            rest.clear();
            for (size_t a = 0; a < polygon.size(); a++) {
                const Vertex &from = polygon[a], &to = polygon[(a + 1) % polygon.size()];
                float start = plane.DistanceTo(from.position), end = plane.DistanceTo(to.position);
                if (start >= 0) rest.push_back(from);
                if ((start >= 0) != (end >= 0)) rest.push_back(between(from, to, start / (start - end)));
            }
            std::swap(polygon, rest);
        }
        if (polygon.size() < 3) continue;
        auto first = static_cast<uint32_t>(corners.size());
        corners.insert(corners.end(), polygon.begin(), polygon.end());
        for (uint32_t corner = 2; corner < polygon.size(); corner++)
            triangles.insert(triangles.end(), {first, first + corner - 1, first + corner});
    }
    triangles.erase(triangles.begin(), triangles.begin() + static_cast<ptrdiff_t>(count));
}

void Composition::Add(const DisplayItem& item, Purpose purpose, Slot& slot) {
    const StoredPicture* picture = Shape(item, purpose);
    if (!picture) return;
    int depth = (item.mask >= 0 ? openings[item.mask].depth : 0) - (purpose != Purpose::Show);
    Draw draw{canvas, picture->texture, purpose, depth, static_cast<uint32_t>(indices.size()), 0};
    if (draws.empty() || !draws.back().Joins(draw)) draws.push_back(draw);

    // Texts that change, such as scores and clocks, get room for a few more letters.
    const size_t letters = item.graphic->Mesh().glyphs ? 4 + corners.size() / 16 : 0;
    slot.texture = picture->texture;
    slot.firstVertex = static_cast<uint32_t>(vertices.size());
    slot.firstIndex = static_cast<uint32_t>(indices.size());
    slot.vertexRoom = static_cast<uint32_t>(corners.size() + 4 * letters);
    slot.indexRoom = static_cast<uint32_t>(triangles.size() + 6 * letters);
    vertices.resize(vertices.size() + slot.vertexRoom);
    indices.resize(indices.size() + slot.indexRoom);
    Fill(slot);
    draws.back().count = static_cast<uint32_t>(indices.size()) - draws.back().first;
}

void Composition::Fill(const Slot& slot) {
    std::ranges::copy(corners, vertices.begin() + slot.firstVertex);
    auto index = indices.begin() + slot.firstIndex, end = index + slot.indexRoom;
    for (uint32_t corner : triangles) *index++ = slot.firstVertex + corner;
    std::fill(index, end, slot.firstVertex); // triangles without an area
}

}
