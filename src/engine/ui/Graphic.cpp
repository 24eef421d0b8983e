/*
 * Builds the mesh of a graphic and keeps track of when it is out of date. SetDirty() notes what
 * has changed and queues the graphic with the DisplayList, whose BuildMeshes() later calls
 * RebuildNow(). That fetches the picture, runs BuildMesh() and the mesh effects, and stores the
 * result through Keep(). A tint only raises the version of the mesh, while a new color has the
 * vertices built again.
 */
#include "engine/ui/Graphic.h"

#include "engine/drawing/Picture.h"
#include "engine/log/Console.h"
#include "engine/text/GlyphPage.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Layout.h"
#include "engine/ui/MeshEffect.h"

namespace merivo {

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Needs<UiRect>()
        .Field("color", &Graphic::color)
        .Field("catchesRays", &Graphic::catchesRays)
        .Property("color", &Graphic::GetColor, &Graphic::SetColor);
}

void Graphic::SetColor(Color value) {
    if (GetColor() == value) return;
    color = value;
    SetDirty(Dirty::Vertices);
}

void Graphic::SetTint(Color value) {
    if (std::exchange(tint, value) == value) return;
    mesh.version++;
    DisplayList::TouchLooks();
}

Ref<Tween> Graphic::CrossFade(Color value, float seconds) {
    // Takes effect at once; a tween is still made, so the caller gets one in either case.
    if (seconds <= 0) SetTint(value);
    return Tweens::To(Ref<Graphic>(this), &Graphic::Tint, &Graphic::SetTint, value, seconds)->SetEase(Ease::Linear);
}

Ref<Tween> Graphic::CrossFadeAlpha(float alpha, float seconds) {
    if (seconds <= 0) SetTintAlpha(alpha);
    return Tweens::To(Ref<Graphic>(this), &Graphic::TintAlpha, &Graphic::SetTintAlpha, alpha, seconds)
        ->SetEase(Ease::Linear);
}

float Graphic::RenderedAlpha() const { return CanvasGroup::At(Host()).alpha * tint.a; }

Ref<Canvas> Graphic::GetCanvas() const { return Host().FindAbove<Canvas>(Inactive::Include); }

merivo::Rect Graphic::PixelRect() const {
    merivo::Rect rect = Rect().Rect();
    auto canvas = GetCanvas();
    if (!canvas || !canvas->IsPixelPerfect() || canvas->Mode() == CanvasMode::World) return rect;
    float scale = ScaleOnScreen();
    if (scale <= 0) return rect;
    // At a scale of 2 a corner at 10.3 lies on pixel 20.6, is rounded to 21 and comes back as
    // 10.5. A scale of 0 has been turned away above, as it can't be divided by.
    auto snap = [&](Vector2 corner) {
        return Vector2{std::round(corner.x * scale) / scale, std::round(corner.y * scale) / scale};
    };
    return merivo::Rect::Between(snap(rect.Min()), snap(rect.Max()));
}

bool Graphic::GetOutline(std::vector<Vector2>&) const { return false; }

// The DisplayList has tested the rectangle before it asks, so true means that all of the rectangle
// can be hit.
bool Graphic::HitTest(Vector2, const Camera*) const { return true; }

std::shared_ptr<Picture> Graphic::FindPicture() const {
    auto texture = GetTexture();
    return (texture.Get() ? texture : Texture::White())->Content();
}

void Graphic::Enabled() {
    // The DisplayList finds graphics through this pointer; without it the graphic is neither drawn
    // nor hit.
    Rect().parts.graphic = this;
    SetDirty();
    DisplayList::Touch();
    Layout::MarkForRebuild(Rect());
}

void Graphic::Disabled() {
    Rect().parts.graphic = nullptr;
    mesh.picture = nullptr;
    mesh.glyphs = nullptr;
    DisplayList::Touch();
    Layout::MarkForRebuild(Rect());
}

static float WidthOfUnit(const SceneObject& object) { return object.WorldMatrix().Direction({1, 0, 0}).Length(); }

float Graphic::ScaleOnScreen() const {
    auto canvas = GetCanvas();
    return canvas ? WidthOfUnit(Host()) * canvas->PixelsPerWorldUnit() : 1;
}

float Graphic::PixelsPerUnit() const {
    // Asking is what signs the graphic up: from now on FollowScale() watches its scale. Until that
    // has measured one, the factor of the canvas serves.
    usesScale = true;
    if (builtScale == 0) {
        auto canvas = GetCanvas();
        builtScale = canvas ? canvas->ScaleFactor() : 1;
    }
    return builtScale;
}

bool Graphic::FollowScale(float pixelsPerWorldUnit) {
    // A text that nobody changes would keep its page for ever. The last few may stay: they may all be needed.
    if (mesh.glyphs && mesh.glyphs->Successors() > 2) SetDirty(Dirty::Vertices);
    if (!usesScale) return true;
    float now = WidthOfUnit(Host()) * pixelsPerWorldUnit, before = std::exchange(seenScale, now);
    // Waits until two calls in a row see the same scale, within a thousandth. Going from 1 over
    // 1.5 to 2, the graphic is built anew only when 2 is seen for the second time, not at each
    // step.
    if (std::abs(now - before) > 1e-3f * now) return false;
    // A graphic shrunk to almost nothing keeps the mesh it has.
    if (now > 1e-3f && std::abs(now - builtScale) > 1e-3f * now) {
        builtScale = now;
        SetDirty(Dirty::Vertices);
    }
    return true;
}

void Graphic::SetDirty(Dirty what) {
    hasDirtyVertices |= what != Dirty::Material;
    hasDirtyMaterial |= what != Dirty::Vertices;
    // The flags above are set even when nothing is queued: a disabled graphic remembers what
    // changed, and the call in Enabled() queues it.
    if (isQueued || !IsActiveAndEnabled()) return;
    isQueued = true;
    DisplayList::Queue(*this);
}

void Graphic::BuildMesh(MeshBuilder& mesh) { mesh.AddQuad(PixelRect(), GetColor()); }

void Graphic::RebuildNow() {
    mesh.version++;
    DisplayList::TouchLooks();
    // Each flag is cleared before its work, so that a change made meanwhile is noted again and not
    // lost.
    if (std::exchange(hasDirtyMaterial, false))
        Console::Guard(this, [this] {
            // If no picture is found, the previous one stays.
            if (auto picture = FindPicture()) mesh.picture = std::move(picture);
        });
    if (!std::exchange(hasDirtyVertices, false)) return;

    // Kept for its memory. Whoever builds another mesh inside of this one gets a builder of its own.
    static MeshBuilder spare;
    MeshBuilder builder = std::move(spare);
    try {
        builder.Clear();
        BuildMesh(builder);
        // Effects run in the order of the components, each on what the one before has left.
        for (auto& component : Host().Components())
            if (auto* effect = As<MeshEffect>(component.Get()); effect && effect->IsActiveAndEnabled())
                effect->Modify(builder);
        Keep(builder);
    } catch (...) {
        // A mesh that failed halfway is replaced by an empty one, and the exception ends here, so
        // the other graphics in the queue still get built.
        builder.Clear();
        Keep(builder);
        Console::Exception(std::current_exception(), this);
    }
    spare = std::move(builder);
    spare.Clear();
    MeshBuilt();
}

/// Quads as the mesh builder adds them, with all sides along the axes.
static bool IsOfUprightQuads(std::span<const UiVertex> vertices, std::span<const int> indices) {
    if (indices.size() % 6 != 0) return false;
    for (size_t i = 0; i < indices.size(); i += 6) {
        auto quad = indices.subspan(i, 6);
        // Two triangles a b c and c d a: the third index is repeated as the fourth and the first
        // as the last. That leaves the corners at 0, 1, 2 and 4.
        if (quad[2] != quad[3] || quad[5] != quad[0]) return false;
        const int corners[] = {quad[0], quad[1], quad[2], quad[4]};
        for (int side = 0; side < 4; side++) {
            Vector3 way = vertices[corners[(side + 1) % 4]].position - vertices[corners[side]].position;
            // A side is upright if it hardly moves along one of the axes: (10, 0.0005) passes,
            // (10, 2) doesn't.
            if (std::min(std::abs(way.x), std::abs(way.y)) > 1e-3f) return false;
        }
    }
    return true;
}

void Graphic::Keep(const MeshBuilder& built) {
    auto vertices = built.Vertices();
    auto indices = built.Indices();
    // Checked before the stored mesh is touched and before the indices are used to look up
    // vertices.
    for (int index : indices)
        if (index < 0 || index >= built.Count())
            throw ArgumentOutOfRangeException("index", "A triangle names a vertex that isn't there.");
    mesh.corners.clear();
    mesh.highestAlpha = 0;
    // Starts at the first vertex; starting from zero would draw the origin into the bounds of
    // every mesh.
    mesh.min = mesh.max = vertices.empty() ? Vector3() : vertices[0].position;
    for (auto& vertex : vertices) {
        Vector3 at = vertex.position;
        mesh.corners.push_back({at, {vertex.uv0.x, vertex.uv0.y}, vertex.color});
        mesh.highestAlpha = std::max(mesh.highestAlpha, vertex.color.a);
        mesh.min = {std::min(mesh.min.x, at.x), std::min(mesh.min.y, at.y), std::min(mesh.min.z, at.z)};
        mesh.max = {std::max(mesh.max.x, at.x), std::max(mesh.max.y, at.y), std::max(mesh.max.z, at.z)};
    }
    mesh.indices.assign(indices.begin(), indices.end());
    mesh.glyphs = built.Glyphs();
    // The order counts: glyphs and soft edges are Soft even when they consist of upright quads.
    mesh.edges = mesh.glyphs || built.HasSoftEdges()   ? BuiltMesh::Edges::Soft
                 : IsOfUprightQuads(vertices, indices) ? BuiltMesh::Edges::Upright
                                                       : BuiltMesh::Edges::Slanted;
}

}
