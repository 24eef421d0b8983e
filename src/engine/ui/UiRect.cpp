/*
 * Works out size and place of a rectangle from anchors, pivot and offsets, and passes on what
 * changed. MarkStale gives up the cached size and puts the rectangle on a shared list; the next
 * question for its size works it out again, parents first. FindResized goes through that list for
 * the layouts, then TellChanges empties it and tells the components where a size is new. Positions
 * are stored as if there were no mirror, and turned round on the way in and out.
 */
#include "engine/ui/UiRect.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace merivo {

namespace {

struct Announced {
    std::vector<Ref<UiRect>> rects, told;
};
PerRun<Announced> announced;

}

void UiRect::Describe(TypeBuilder<UiRect>& type) {
    type.AtMostOnePerObject()
        .Field("anchorMin", &UiRect::anchorMin)
        .Field("anchorMax", &UiRect::anchorMax)
        .Field("pivot", &UiRect::pivot)
        .Field("position", &UiRect::anchoredPosition)
        .Field("sizeDelta", &UiRect::sizeDelta)
        .Field("maximumSize", &UiRect::maximumSize);
}

void UiRect::Changed() { Host().PlaceChanged(); }

void UiRect::MarkStale() {
    isStale = true;
    Announce();
}

void UiRect::Announce() {
    // Nothing is lost for an inactive object: the rectangle stays stale, and `Enabled` announces
    // it later.
    if (!Host().IsActiveInHierarchy()) return;
    DisplayList::Touch();
    // The flag keeps a rectangle from being listed twice.
    if (!std::exchange(isAnnounced, true)) announced->rects.push_back(this);
}

void UiRect::Enabled() {
    Announce();
    Layout::MarkForRebuild(*this);
}

// The space it leaves is for the parent to arrange, so that one's layout is renewed, not its own.
void UiRect::Disabled() {
    if (auto* parent = Host().Parent(); parent && parent->Rect()) Layout::MarkForRebuild(*parent->Rect());
}

void UiRect::ChildrenChanged() {
    DisplayList::Touch();
    Layout::MarkForRebuild(*this);
}

// Has to run before TellChanges, which empties the list; here it stays as it is.
void UiRect::FindResized() {
    if (!announced.Exists()) return;
    for (auto& rect : announced->rects)
        if (rect && rect->layout.arranged != rect->Size()) Layout::MarkForRebuild(*rect);
}

bool UiRect::TellChanges() {
    if (!announced.Exists() || announced->rects.empty()) return false;
    auto& [rects, told] = *announced;
    // What is announced while components are being told goes into the other list, not the one
    // being walked through, and waits for the next call.
    std::swap(rects, told);
    for (auto& rect : told) {
        rect->isAnnounced = false;
        if (!rect || !rect->Host().IsActiveInHierarchy() || rect->toldSize == rect->Size()) continue;
        // Empty until now the first time, and so unlike any size: the first time always counts as
        // a change.
        rect->toldSize = rect->Size();
        if (rect->parts.graphic) rect->parts.graphic->SetDirty(Dirty::Vertices);
        // A copy, since a component may add or remove others when it is told.
        for (auto& component : std::vector(rect->Host().Components()))
            if (component->IsActiveAndEnabled()) component->Guarded([&] { component->RectChanged(); });
    }
    told.clear();
    return true;
}

void UiRect::SetMirrorsContent(bool value) {
    if (std::exchange(mirrorsContent, value) == value) return;
    Changed();
    for (auto& graphic : Host().FindAllBelow<Graphic>(Inactive::Include)) graphic->SetDirty();
}

const UiRect* UiRect::Parent() const { return Host().Parent() ? Host().Parent()->Rect() : nullptr; }

Vector2 UiRect::ParentSize() const { return Parent() ? Parent()->Size() : Vector2{}; }

// Looks only at its own flag, so when a parent changes, those below have to be marked stale too.
// With anchors at 0 and 1 in a parent 400 wide, a delta of -20 gives 380, and a maximum of 300
// cuts that to 300.
void UiRect::Refresh() const {
    if (!isStale) return;
    size = sizeDelta + (anchorMax - anchorMin) * ParentSize();
    if (maximumSize.x > 0) size.x = std::min(size.x, maximumSize.x);
    if (maximumSize.y > 0) size.y = std::min(size.y, maximumSize.y);
    isMirrored = Parent() && Parent()->MirrorsContent();
    isStale = false;
}

Vector2 UiRect::Size() const {
    Refresh();
    return size;
}

bool UiRect::IsMirrored() const {
    Refresh();
    return isMirrored;
}

Vector2 UiRect::SeenPivot() const { return {IsMirrored() ? 1 - pivot.x : pivot.x, pivot.y}; }

Rect UiRect::Rect() const {
    Vector2 size = Size(), seen = SeenPivot();
    return {-seen.x * size.x, -seen.y * size.y, size.x, size.y};
}

// In a parent 400 wide with its pivot in the middle, both anchors at 1 give (1 - 0.5) · 400 = 200;
// in a mirror the anchor becomes 0 and the result -200.
Vector2 UiRect::Reference() const {
    if (!Parent()) return {};
    Vector2 anchor = anchorMin + (anchorMax - anchorMin) * pivot;
    if (IsMirrored()) anchor.x = 1 - anchor.x;
    return (anchor - Parent()->SeenPivot()) * Parent()->Size();
}

Vector3 UiRect::LocalPosition() const { return Seen(anchoredPosition) + Vector3(Reference()); }

// `Seen` only turns the sign of x, so it is its own inverse and undoes what LocalPosition did.
void UiRect::SetLocalPosition(Vector3 value) { SetAnchoredPosition(Seen(value - Vector3(Reference()))); }

void UiRect::Move(Vector2 way) { SetAnchoredPosition(anchoredPosition + Seen(Vector3(way))); }

// Takes off what the anchors contribute: 300 between anchors at 0 and 1 of a parent 400 wide needs
// a delta of -100. The maximum size still applies.
void UiRect::SetSize(int axis, float value) {
    Vector2 delta = sizeDelta;
    delta[axis] = value - ((anchorMax - anchorMin) * ParentSize())[axis];
    SetSizeDelta(delta);
}

void UiRect::SetOffsetMin(Vector2 value) {
    // Read first, because it depends on the delta that changes next. With offsets 10 and 110 and
    // the pivot at 0.5, a new minimum of 30 gives a delta of 80 and a position of 70, so the
    // maximum stays 110.
    Vector2 max = OffsetMax();
    sizeDelta = max - value;
    anchoredPosition = Vector3(value + sizeDelta * pivot, anchoredPosition.z);
    Changed();
}

void UiRect::SetOffsetMax(Vector2 value) {
    Vector2 min = OffsetMin();
    sizeDelta = value - min;
    anchoredPosition = Vector3(min + sizeDelta * pivot, anchoredPosition.z);
    Changed();
}

std::array<Vector3, 4> UiRect::LocalCorners() const {
    auto corners = Rect().Corners();
    return {corners[0], corners[1], corners[2], corners[3]};
}

std::array<Vector3, 4> UiRect::WorldCorners() const {
    auto corners = LocalCorners();
    for (auto& corner : corners) corner = Host().ToWorld(corner);
    return corners;
}

std::optional<Vector2> UiRect::ScreenToLocal(Vector2 point, const Camera* camera) const {
    // The scale along z may be 0, so the matrix can't be turned round. Only the plane matters: origin + x · right + y ·
    // up = start + t · direction.
    Ray ray = camera ? camera->ScreenRay(point) : Ray{Vector3(point), {0, 0, 1}};
    const Matrix& world = Host().WorldMatrix();
    Vector3 right = world.Direction({1, 0, 0}), up = world.Direction({0, 1, 0}), from = ray.origin - world.Position();
    Vector3 normal = Cross(right, up);
    float facing = Dot(normal, ray.direction);
    // The second test is for a scale of 0: then the normal has no length, and nothing is less than
    // 0.
    if (std::abs(facing) < 1e-5f * normal.Length() || facing == 0) return {};
    // For an unturned rectangle at (100, 50) and the point (130, 70) without a camera, `from` is
    // (30, 20), `facing` is 1, and the result is (30, 20).
    return Vector2{Dot(Cross(from, up), ray.direction) / facing, Dot(Cross(right, from), ray.direction) / facing};
}

std::optional<Vector3> UiRect::ScreenToWorld(Vector2 point, const Camera* camera) const {
    auto local = ScreenToLocal(point, camera);
    return local ? std::optional(Host().ToWorld(*local)) : std::nullopt;
}

// With no delta and no offset the rectangle equals its parent's, whatever the pivot is. A maximum
// size that was set still limits it.
void FillParent(UiRect& rect) {
    rect.SetAnchoredPosition({});
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta({});
}

}
