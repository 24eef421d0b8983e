/*
 * Turns the display list into one vertex and one index buffer, divided into pieces in drawing
 * order. Update decides how much work a new version needs: Rewrite writes changed graphics over
 * their old ranges, while ComposeAll starts over and Compare then finds what differs from the
 * buffers before. In both, Shape places, colours and cuts a mesh and leaves the result in the
 * members shape and cuts, which Fill reads right afterwards. The member canvas has to be set
 * before Shape, Fill or Enter run, since it decides the units and the space that a piece belongs
 * to.
 */
#include "engine/ui/Composition.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Screen.h"
#include "engine/ui/MeshEffect.h"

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
        // A side without length can't be stretched to whole pixels, and the division by size below
        // would fail for it.
        if (std::abs(end - start) < 1e-3f) continue;
        float snappedStart = std::round(start), snappedEnd = std::round(end);
        // A line from 10.4 to 11.8 is 1.4 wide, so it becomes 1 wide and goes from 11 to 12.
        // Rounding its ends one by one would give 10 to 12, twice the width. copysign keeps
        // mirrored graphics mirrored.
        if (float width = std::abs(end - start); width < 3) { // lines keep their width wherever they are
            float whole = std::copysign(std::max(1.0f, std::round(width)), end - start);
            snappedStart = std::round((start + end - whole) / 2);
            snappedEnd = snappedStart + whole;
        }
        // Solved so that the rectangle's lower end lands on snappedStart and its upper end on
        // snappedEnd.
        m[axis][axis] = (snappedEnd - snappedStart) / size;
        m[3][axis] = snappedStart - m[axis][axis] * from;
    }
}

/// Where the graphic is drawn, in pixels unless its canvas stands in the world. `shift` is a part of a pixel.
Matrix PlaceOf(const Graphic& graphic, const Canvas& canvas, Vector2 shift) {
    Matrix place = graphic.Host().WorldMatrix();
    if (canvas.Mode() == CanvasMode::World) return place;
    if (canvas.Mode() == CanvasMode::Camera)
        if (auto toPixels = Composition::ToWorld(canvas).Inverse()) place = *toPixels * place;
    // The shift counts in pixels, so it comes after the change of units, and before Sharpen, which
    // has to see the final position.
    place.m[3][0] += shift.x;
    place.m[3][1] += shift.y;
    Sharpen(place, graphic);
    return place;
}

// The second case is a quarter turn: the axes trade places, but edges along them are still
// parallel to those of the screen.
bool IsUpright(const Matrix& place) {
    auto& m = place.m;
    return (std::abs(m[0][1]) < 1e-3f && std::abs(m[1][0]) < 1e-3f) ||
           (std::abs(m[0][0]) < 1e-3f && std::abs(m[1][1]) < 1e-3f);
}

/// How much of its own size a picture is shown at. What is on its way in, and still small, counts as large as it will
/// be.
float ShareShown(const BuiltMesh& mesh, const Matrix& place, const Canvas& canvas) {
    if (canvas.Mode() == CanvasMode::World) return 1;
    const float unit =
        std::max({place.Direction({1, 0, 0}).Length(), place.Direction({0, 1, 0}).Length(), canvas.ScaleFactor()});
    const Vector2 size(static_cast<float>(mesh.picture->bitmap.width), static_cast<float>(mesh.picture->bitmap.height));
    float share = 0;
    // Goes along the sides of the triangles, from corner 0 to 1, 1 to 2 and 2 back to 0, and keeps
    // the largest share. A side that spans 200 pixels of the picture and is drawn 100 pixels long
    // gives 0.5. Sides without a stretch of picture say nothing and would divide by zero. From 1
    // on, the search can stop.
    for (size_t i = 0; i < mesh.indices.size() && share < 1; i++) {
        const auto &from = mesh.corners[mesh.indices[i]], &to = mesh.corners[mesh.indices[i % 3 == 2 ? i - 2 : i + 1]];
        const float pixels = ((to.uv - from.uv) * size).Length();
        if (pixels > 0) share = std::max(share, (to.position - from.position).Length() * unit / pixels);
    }
    return share;
}

const StoredPicture* Find(const BuiltMesh& mesh, const Matrix& place, const Canvas& canvas) {
    if (mesh.glyphs) return &PictureStore::Find(*mesh.glyphs);
    return mesh.picture ? &PictureStore::Find(*mesh.picture, ShareShown(mesh, place, canvas)) : nullptr;
}

bool IsClear(const DisplayItem& item) {
    auto& mesh = item.graphic->Mesh();
    return mesh.highestAlpha == 0 || item.alpha <= 0 || item.graphic->TintAlpha() <= 0;
}

/// Not their sum: a picture that has changed less often than the one before it would go unseen.
uint64_t LooksOf(const Graphic& graphic) {
    auto& mesh = graphic.Mesh();
    // The mesh's version is in the upper half, the picture's in the lower. If the mesh goes from 3
    // to 4 while a picture at 5 gives way to one at 4, a sum would stay at 8.
    return uint64_t{mesh.version} << 32 | (mesh.picture ? static_cast<unsigned>(mesh.picture->version) : 0);
}

/// Smaller shapes with round corners hide too little to look for where they do.
constexpr float LeastCover = 100 * 40;

/// The largest of a few upright rectangles that fit between round corners. In pixels, without the soft edge.
Rect InnerPart(const Graphic& graphic, const Matrix& place, const Rect& bounds) {
    static std::vector<Vector2> outline;
    outline.clear();
    if (!graphic.GetOutline(outline) || outline.empty()) return {};
    for (Vector2& at : outline) at = place.Point(at).Flat();
    Rect best;
    // Picks the outline's farthest point towards each of the four corners and spans a rectangle
    // between them. With equal weights these points lie midway on the arcs; with 8 for y they lie
    // near the top and bottom, which gives a tall, narrow rectangle, and with 8 for x a wide, low
    // one. Moving in by 1 leaves out the soft edge, and the bounds leave out what masks have cut
    // off.
    for (Vector2 steepness : {Vector2{1, 1}, {1, 8}, {8, 1}}) {
        auto farthest = [&](float x, float y) {
            return std::ranges::max(outline, {}, [&](Vector2 at) { return Dot(at * steepness, {x, y}); });
        };
        const Vector2 a = farthest(-1, -1), b = farthest(-1, 1), c = farthest(1, 1), d = farthest(1, -1);
        const float left = std::max({a.x + 1, b.x + 1, bounds.x}), low = std::max({a.y + 1, d.y + 1, bounds.y});
        const float width = std::min({c.x - 1, d.x - 1, bounds.Max().x}) - left;
        const float height = std::min({b.y - 1, c.y - 1, bounds.Max().y}) - low;
        if (width > 0 && height > 0 && width * height > best.width * best.height) best = {left, low, width, height};
    }
    return best;
}

}

Matrix Composition::ToWorld(const Canvas& canvas) {
    if (canvas.Mode() != CanvasMode::Camera) return {};
    const SceneObject& root = canvas.Root().Host();
    float pixel = 1 / canvas.ScaleFactor();
    // A pixel is 1 / ScaleFactor of the root's units, counted from the lower left of its
    // rectangle. With a factor of 2, pixel 100 lies 50 units to the right of it.
    return root.WorldMatrix() * Matrix::Placing(root.Rect()->Rect().Min(), {}, {pixel, pixel, pixel});
}

Composition::Change Composition::Update() {
    if (version == DisplayList::Version()) return Change::None;
    version = DisplayList::Version();
    const bool isListSame = std::exchange(listVersion, DisplayList::ListVersion()) == DisplayList::ListVersion();
    // Rewriting can itself raise the list's version, and then its result is already out of date.
    // When it gives up halfway, the pieces it wrote have been noted as different both as they were
    // and as they are, so Compare can start from the half-written buffers.
    if (isListSame && Rewrite() && version == DisplayList::Version()) return Change::Some;
    std::swap(pieces, piecesBefore);
    std::swap(vertices, verticesBefore);
    ComposeAll();
    // A picture can turn out to be shown larger than where it was first.
    if (std::exchange(version, DisplayList::Version()) != DisplayList::Version()) ComposeAll();
    // If the second composing has raised the version again, the member still holds the one from
    // before it, so the next Update takes another look.
    Compare(piecesBefore, verticesBefore);
    return Change::All;
}

void Composition::ComposeAll() {
    vertices.clear();
    indices.clear();
    pieces.clear();
    openings.clear();
    planes.clear();
    maskLooks.clear();
    canvas = nullptr;

    // Openings and planes have to be complete before the first item, since Shape looks them up.
    // Open reads the opening of the outer mask, so an outer mask has to come before those within
    // it.
    for (auto& mask : DisplayList::Masks()) {
        Open(mask);
        maskLooks.push_back(LooksOf(*mask.shape));
    }
    auto& items = DisplayList::Items();
    places.assign(items.size(), {});
    std::vector<Matrix> canvases;
    for (size_t i = 0; i < items.size(); i++) {
        // Noted for items that show nothing too, so that Rewrite sees when they change. Their
        // piece stays None.
        places[i].looks = LooksOf(*items[i].graphic);
        if (IsClear(items[i])) continue;
        auto* next = items[i].canvas->Mode() == CanvasMode::Overlay ? nullptr : items[i].canvas.Get();
        if (next != canvas) {
            // Closes the open masks while the member canvas is still the old one, because the
            // closing pieces take their canvas and units from it.
            Enter(-1);
            if (next) canvases.push_back(ToWorld(*next));
        }
        canvas = next;
        Enter(items[i].mask);
        // Counted after Enter, which may add pieces of its own, so that the place leads to the
        // item's piece and not to one of a mask.
        size_t count = pieces.size();
        Add(items[i], Purpose::Show);
        if (pieces.size() > count) places[i].piece = count;
    }
    Enter(-1);
    // Vertices of camera canvases count in the canvas's own pixels. They stay the same when the
    // whole canvas moves through the world, so Compare couldn't tell.
    if (canvases != canvasPlaces) difference.isEverywhere = true;
    canvasPlaces = std::move(canvases);
}

bool Composition::Rewrite() {
    changes.clear();
    auto& masks = DisplayList::Masks();
    // A mask's shape has gone into the cuts of other pieces, so a change to it can't be mended in
    // one place. The indices match those of the last ComposeAll because the list is the same.
    for (size_t i = 0; i < masks.size(); i++)
        if (LooksOf(*masks[i].shape) != maskLooks[i]) return false;
    auto& items = DisplayList::Items();
    for (size_t i = 0; i < items.size(); i++) {
        uint64_t looks = LooksOf(*items[i].graphic);
        if (std::exchange(places[i].looks, looks) != looks && !Rewrite(items[i], places[i].piece)) return false;
    }
    return true;
}

bool Composition::Rewrite(const DisplayItem& item, size_t place) {
    canvas = item.canvas->Mode() == CanvasMode::Overlay ? nullptr : item.canvas.Get();
    auto* picture = Shape(item, Purpose::Show);
    // An item without a piece has no range to write to. That is fine as long as it still shows
    // nothing; otherwise everything has to be composed again.
    if (place == None) return !picture;
    Piece& piece = pieces[place];
    // A piece has one texture, and the next piece's vertices begin right after its room, so
    // neither can change here. A graphic that no longer shows keeps its piece, filled with
    // triangles without an area.
    if (picture && (picture->texture != piece.texture || shape.corners.size() > piece.vertexRoom ||
                    shape.indices.size() > piece.indexRoom))
        return false;
    // Noted before and after, because both the area it leaves and the one it now covers have to be
    // drawn again.
    Differs(piece);
    piece.looks = LooksOf(*item.graphic);
    Fill(piece, item, picture);
    Differs(piece);
    changes.push_back(place);
    return true;
}

void Composition::Open(const DisplayMask& mask) {
    Opening opening;
    opening.firstPlane = planes.size();
    if (mask.outer >= 0) {
        const Opening& outer = openings[mask.outer];
        // The outer planes are copied so that one unbroken range holds the whole chain. A
        // rectangle with 4 planes inside another with 4 has a planeCount of 8.
        for (size_t i = 0; i < outer.planeCount; i++) planes.push_back(Plane(planes[outer.firstPlane + i]));
    }

    const Graphic& shape = *mask.shape;
    const auto shapesCanvas = shape.GetCanvas();
    const Matrix place = PlaceOf(shape, *shapesCanvas, mask.shift);
    auto* picture = Find(shape.Mesh(), place, *shapesCanvas);
    outline.clear();
    // Planes can stand for an outline only if it is convex, and they cut without regard to the
    // picture's alpha. Where the picture isn't opaque or there is no outline, the mask is drawn as
    // a shape, though the outer planes still apply.
    if (picture && picture->isOpaque && shape.GetOutline(outline)) {
        // An edge crossed with the facing points to its right: for one that runs to the right
        // along the top, that is down, into the shape. This holds for turned graphics as well.
        Vector3 facing = Cross(place.Direction({1, 0, 0}), place.Direction({0, 1, 0}));
        for (size_t i = 0; i < outline.size(); i++) { // clockwise, so the inside is to the right
            Vector2 start = outline[i], end = outline[(i + 1) % outline.size()];
            if (Distance(start, end) < 0.05f) continue; // where two arcs meet: too short to have a direction
            Vector3 from = place.Point(start), to = place.Point(end);
            if (Vector3 inwards = Cross(to - from, facing).Normalized(); inwards != Vector3())
                planes.push_back(Plane::Through(from, inwards));
        }
    } else {
        opening.isShape = true;
    }
    opening.planeCount = planes.size() - opening.firstPlane;
    openings.push_back(opening);
}

void Composition::Enter(int mask) {
    if (opened.empty() && mask < 0) return;
    auto& masks = DisplayList::Masks();
    above.clear();
    // Masks made of planes are skipped, since Shape has already cut them out of the vertices.
    for (int i = mask; i >= 0; i = masks[i].outer)
        if (openings[i].isShape) above.push_back(i);
    std::ranges::reverse(above);

    // Shapes that both chains begin with stay open. If A and B are open and A and C are needed, B
    // is closed and C opened.
    size_t common = 0;
    while (common < std::min(opened.size(), above.size()) && opened[common].first == above[common]) common++;
    for (; opened.size() > common; opened.pop_back()) {
        auto [index, first] = opened.back();
        auto& closed = masks[index];
        // Innermost first. A closing piece is added even when nothing of the shape shows, so the
        // last piece is the right one here. Only now are the bounds of the shape known, and the
        // opening piece takes them over.
        Add({closed.shape, closed.shape->GetCanvas(), 1, index, closed.shift}, Purpose::CloseMask);
        pieces[first].last = pieces.size() - 1;
        pieces[first].bounds = pieces.back().bounds;
        pieces[first].space = pieces.back().space;
    }
    while (opened.size() < above.size()) {
        int index = above[opened.size()];
        opened.push_back({index, pieces.size()});
        // Just marks where the shape's effect begins and has no vertices. Its last is filled in on
        // closing, which is why ComposeAll ends with Enter(-1).
        Piece piece;
        piece.graphic = masks[index].shape->InstanceId();
        piece.purpose = Purpose::OpenMask;
        piece.canvas = canvas;
        piece.firstIndex = static_cast<uint32_t>(indices.size());
        pieces.push_back(piece);
    }
}

// Tests the mesh's box against the planes and keeps those that may cross it, so what lies well
// inside a mask isn't cut at all. False means that it is out of sight. The margin is for edges
// that will be softened and so reach further out.
bool Composition::FindCuts(const BuiltMesh& mesh, const Matrix& place, const Opening& opening, float margin) {
    cuts.clear();
    Vector3 box[8];
    for (int i = 0; i < 8; i++)
        box[i] = place.Point(
            {i & 1 ? mesh.max.x : mesh.min.x, i & 2 ? mesh.max.y : mesh.min.y, i & 4 ? mesh.max.z : mesh.min.z});
    for (size_t i = 0; i < opening.planeCount; i++) {
        const Plane& plane = planes[opening.firstPlane + i];
        // Half a pixel of a soft edge lies outside.
        float near = margin;
        if (IsInPixels() && !Triangles::IsUpright(plane)) near += 0.5f;
        int behind = 0, cut = 0;
        for (Vector3 corner : box) {
            float distance = plane.DistanceTo(corner);
            // The tolerance keeps graphics that end exactly at the edge of their mask from being
            // cut: at a distance of 0 and without a margin, a corner is neither behind nor cut.
            // The whole box has to be behind the same plane to be dropped.
            behind += distance < -1e-3f - near;
            cut += distance < near - 1e-3f;
        }
        if (behind == 8) return false;
        if (cut > 0) cuts.push_back(plane);
    }
    // Only what lies over the screen has its pixels to compare with. The rest depends on where a
    // camera stands.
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
    shape.Clear();
    const BuiltMesh& mesh = item.graphic->Mesh();
    const bool shows = purpose == Purpose::Show, isClear = mesh.highestAlpha == 0;
    Color factor = item.graphic->Tint();
    factor.a *= item.alpha;
    if (mesh.indices.empty() || (shows && IsClear(item))) return nullptr;
    const Matrix place = PlaceOf(*item.graphic, *item.canvas, item.shift);
    // Rectangles that don't line up with the pixels would have jagged edges. In the world there is
    // no fixed pixel size to soften them by.
    const bool hasHardEdges = IsInPixels() && (mesh.edges == BuiltMesh::Edges::Slanted ||
                                               (mesh.edges == BuiltMesh::Edges::Upright && !IsUpright(place)));
    if (!FindCuts(mesh, place, item.mask >= 0 ? openings[item.mask] : Opening(), hasHardEdges ? 1 : 0)) return nullptr;
    // Only now: what nobody sees, such as the end of a long list, needs no pixels.
    const StoredPicture* picture = Find(mesh, place, *item.canvas);
    if (!picture) return nullptr;

    // The colour of a mask makes no difference: its alpha goes up to 1, however clear it is.
    if (!shows) factor = {1, 1, 1, isClear ? 1 : 255.0f / mesh.highestAlpha};
    // With this, the colours can be copied as they are. A clear mask isn't plain, because its
    // alpha has to become 255. For other masks the strongest alpha becomes 255 and the rest
    // follows: with a highest of 51, the factor is 5, and 10 becomes 50.
    const bool isPlain = factor == Color::White() && !isClear;
    auto part = [](uint8_t value, float by) { return static_cast<uint8_t>(std::min(value * by + 0.5f, 255.0f)); };
    shape.corners.reserve(mesh.corners.size());
    for (auto& corner : mesh.corners) {
        Color32 color = corner.color;
        if (!isPlain)
            color = Color32(part(color.r, factor.r), part(color.g, factor.g), part(color.b, factor.b),
                            isClear ? 255 : part(color.a, factor.a));
        // The mesh's uv go from 0 to 1 across the picture, which may fill just a part of its
        // texture. Where that part starts at 0.25 and is 0.5 wide, a uv of 0.5 becomes 0.5.
        shape.corners.push_back({place.Point(corner.position),
                                 {picture->place.x + corner.uv.x * picture->place.width,
                                  picture->place.y + corner.uv.y * picture->place.height, picture->layer},
                                 color});
    }
    shape.indices.assign(mesh.indices.begin(), mesh.indices.end());
    // Softened before it is cut, so that what the softening adds goes through the masks too.
    if (hasHardEdges) shape.SoftenEdges();
    if (!cuts.empty()) shape.Cut(cuts, IsInPixels());
    return shape.indices.empty() ? nullptr : picture;
}

void Composition::Add(const DisplayItem& item, Purpose purpose) {
    const StoredPicture* picture = Shape(item, purpose);
    if (!picture && purpose == Purpose::Show) return;
    // Texts that change, such as scores and clocks, get room for a few more letters.
    const size_t letters = item.graphic->Mesh().glyphs ? 4 + shape.corners.size() / 16 : 0;
    Piece piece;
    piece.graphic = item.graphic->InstanceId();
    piece.purpose = purpose;
    piece.canvas = canvas;
    piece.texture = picture ? picture->texture : 0;
    piece.looks = LooksOf(*item.graphic);
    // Depends on the order: graphics 2 and 3 give 65, 3 and 2 give 95. Compare thus sees when a
    // piece has come under other masks.
    for (auto& [mask, first] : opened) piece.through = piece.through * 31 + pieces[first].graphic;
    piece.firstVertex = static_cast<uint32_t>(vertices.size());
    piece.firstIndex = static_cast<uint32_t>(indices.size());
    // A text with 160 corners has room for 14 more letters: 56 corners and 84 indices.
    piece.vertexRoom = static_cast<uint32_t>(shape.corners.size() + 4 * letters);
    piece.indexRoom = static_cast<uint32_t>(shape.indices.size() + 6 * letters);
    vertices.resize(vertices.size() + piece.vertexRoom);
    indices.resize(indices.size() + piece.indexRoom);
    Fill(piece, item, picture);
    pieces.push_back(piece);
}

void Composition::Fill(Piece& piece, const DisplayItem& item, const StoredPicture* picture) {
    std::ranges::copy(shape.corners, vertices.begin() + piece.firstVertex);
    piece.vertexCount = static_cast<uint32_t>(shape.corners.size());
    auto index = indices.begin() + piece.firstIndex, end = index + piece.indexRoom;
    // Indices count from the start of the whole buffer. The rest of the room has to be filled as
    // well, or triangles of a longer text from before would stay.
    for (uint32_t corner : shape.indices) *index++ = piece.firstVertex + corner;
    std::fill(index, end, piece.firstVertex); // triangles without an area

    piece.space = {};
    if (canvas && !shape.corners.empty()) {
        Matrix toWorld = ToWorld(*canvas);
        // Starts from a real corner, since an empty box would take in the world's origin.
        piece.space.center = toWorld.Point(shape.corners[0].position);
        for (auto& corner : shape.corners) piece.space.Encapsulate(toWorld.Point(corner.position));
    }
    constexpr float far = 1e6f;
    piece.bounds = IsInPixels() ? Rect() : Rect{-far, -far, 2 * far, 2 * far};
    piece.solid = {};
    if (!IsInPixels() || shape.corners.empty()) return;
    Vector2 min = shape.corners[0].position.Flat(), max = min;
    for (auto& corner : shape.corners) {
        Vector3 at = corner.position;
        min = {std::min(min.x, at.x), std::min(min.y, at.y)};
        max = {std::max(max.x, at.x), std::max(max.y, at.y)};
    }
    piece.bounds = Rect::Between(min, max);

    const BuiltMesh& mesh = item.graphic->Mesh();
    piece.isPlain = !mesh.glyphs && mesh.picture == Texture::White()->Content();
    const Matrix place = PlaceOf(*item.graphic, *item.canvas, item.shift);
    // A solid part is an upright rectangle that hides what is behind it, so turned pieces, slanted
    // cuts and pictures that let something through have none. The cuts are those that Shape has
    // left for this very item.
    if (mesh.glyphs || !picture || !picture->isOpaque || !IsUpright(place) ||
        !std::ranges::all_of(cuts, Triangles::IsUpright))
        return;
    auto isOpaque = [](auto& corner) { return corner.color.a == 255; };
    if (mesh.edges == BuiltMesh::Edges::Upright && mesh.indices.size() == 6) {
        if (std::ranges::all_of(shape.corners, isOpaque)) piece.solid = piece.bounds;
    } else if (mesh.edges == BuiltMesh::Edges::Soft && piece.bounds.width * piece.bounds.height > LeastCover &&
               std::ranges::any_of(shape.corners, isOpaque) && !item.graphic->GetComponent<MeshEffect>()) {
        piece.solid = InnerPart(*item.graphic, place, piece.bounds);
    }
}

// What looks different

void Composition::Differs(const Piece& piece) {
    // Where a piece in the world ends up in the picture depends on the camera, so its box is kept
    // for PixelsIn to project.
    if (!piece.canvas) difference.screen.Add(piece.bounds);
    else if (piece.vertexCount > 0) difference.inWorld.push_back(piece.space);
}

IntRect Composition::PixelsIn(const Camera& camera, const Bounds& space) {
    const Matrix projection = camera.Projection();
    const Vector2 half = camera.PixelSize() / 2;
    const IntRect whole = PixelsOf(Rect{0, 0, half.x * 2, half.y * 2});
    Vector2 min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};
    int behind = 0;
    for (int i = 0; i < 8; i++) {
        Vector3 at =
            space.center + space.extents * Vector3{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        auto row = [&, &m = projection.m](int r) { return m[0][r] * at.x + m[1][r] * at.y + m[2][r] * at.z + m[3][r]; };
        const float distance = row(3);
        // Dividing by a distance near or below zero would throw the corner to the wrong side. With
        // some corners behind the camera the whole picture counts, with all eight nothing.
        if (distance < 1e-3f) {
            behind++;
            continue;
        }
        Vector2 place{(row(0) / distance + 1) * half.x, (row(1) / distance + 1) * half.y};
        min = {std::min(min.x, place.x), std::min(min.y, place.y)};
        max = {std::max(max.x, place.x), std::max(max.y, place.y)};
    }
    if (behind > 0) return behind == 8 ? IntRect() : whole;
    constexpr float edge = 1; // smooth ones reach beyond
    return Overlap(PixelsOf(Rect::Between(min - Vector2{edge, edge}, max + Vector2{edge, edge})), whole);
}

/// A pixel looks as before where the same pieces cover it in the same order. So all of them differ that were there only
/// before or after, that look different, or that others have overtaken.
void Composition::Compare(const std::vector<Piece>& before, const std::vector<Vertex>& verticesBefore) {
    // The purposes go up to 2, so a factor of 4 keeps them apart: graphic 5 has the keys 20 to 22.
    auto keyOf = [](const Piece& piece) { return int64_t{piece.graphic} * 4 + static_cast<int>(piece.purpose); };
    auto looksSame = [&](const Piece& a, const Piece& b) {
        // The vertices are compared too, since position, tint and cuts don't show in looks.
        return a.looks == b.looks && a.through == b.through && a.texture == b.texture && a.canvas == b.canvas &&
               a.vertexCount == b.vertexCount &&
               std::equal(&verticesBefore[a.firstVertex], &verticesBefore[a.firstVertex] + a.vertexCount,
                          &vertices[b.firstVertex]);
    };
    std::unordered_map<int64_t, size_t> known; // made when the order isn't the same
    size_t next = 0;
    for (auto& piece : pieces) {
        size_t at = next;
        if (at == before.size() || keyOf(before[at]) != keyOf(piece)) {
            if (known.empty())
                for (size_t i = 0; i < before.size(); i++) known[keyOf(before[i])] = i;
            auto found = known.find(keyOf(piece));
            at = found == known.end() ? None : found->second;
        }
        // New, or overtaken by pieces that came after it before. From A B C to B C A, A is noted
        // as it was when B is matched, and again here, while B and C stay as they are.
        if (at == None || at < next) {
            Differs(piece);
            continue;
        }
        for (; next < at; next++) Differs(before[next]);
        next++;
        if (looksSame(before[at], piece)) continue;
        Differs(before[at]);
        Differs(piece);
    }
    for (; next < before.size(); next++) Differs(before[next]);
}

}
