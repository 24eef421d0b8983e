/*
 * Describes where a rectangle lies below its parent, and moves that description between authored
 * documents, live rectangles and tweens. A place is read from a rectangle with `Create` or filled
 * in from authored parts with `Over`, then written back by `Apply` or approached by tweens. The
 * geometry builds up in steps: size from the anchors, the local rectangle from size and pivot, the
 * position from the anchor corners, and world points through the parent's object. `PanelPosition`
 * chooses which source a place comes from.
 */
#include "gui/panels/RectTransformData.h"

#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

// Three names fill `anchoredPosition3D`, and the scale is stored as "scale2". Scenes find their
// values by these texts, so a renamed one loses what was saved under it.
void AuthoredRectData::Describe(TypeBuilder<AuthoredRectData>& type) {
    type.Field("anchorMax", &AuthoredRectData::anchorMax)
        .Field("anchorMin", &AuthoredRectData::anchorMin)
        .Field("anchoredPosition3D", &AuthoredRectData::anchoredPosition3D)
        .Field("pivot", &AuthoredRectData::pivot)
        .Field("sizeDelta", &AuthoredRectData::sizeDelta)
        .Field("localRotation", &AuthoredRectData::localRotation)
        .Field("scale2", &AuthoredRectData::scale)
        .Field("maximumSize", &AuthoredRectData::maximumSize)
        .Field("anchoredPosition", &AuthoredRectData::anchoredPosition3D) // in older scenes
        .Field("position", &AuthoredRectData::anchoredPosition3D);        // as in the `rect` of the object itself
}

// Each value falls back by itself. With just a pivot of (0, 1) authored, the result has that pivot
// and the panel's own anchors, size, position, rotation and scale.
RectTransformData AuthoredRectData::Over(const RectTransformData& panel) const {
    return {anchorMax.value_or(panel.anchorMax),
            anchorMin.value_or(panel.anchorMin),
            anchoredPosition3D.value_or(panel.anchoredPosition3D),
            pivot.value_or(panel.pivot),
            sizeDelta.value_or(panel.sizeDelta),
            localRotation.value_or(panel.localRotation),
            scale.value_or(panel.scale),
            maximumSize.value_or(panel.maximumSize)};
}

// The values are matched to the fields by position, so their order must follow the declaration,
// with `anchorMax` ahead of `anchorMin`. Rotation and scale come from the scene object, the rest
// from its rectangle.
RectTransformData RectTransformData::Create(const UiRect& subject) {
    auto& place = subject.Host();
    return {subject.AnchorMax(), subject.AnchorMin(),   subject.AnchoredPosition(), subject.Pivot(),
            subject.SizeDelta(), place.LocalRotation(), place.LocalScale(),         subject.MaximumSize()};
}

// The parameters take the lower anchor first, the struct the upper one. Both are `Vector2`, so a
// mix-up would compile. The scale becomes 1 and the maximum size keeps its default.
RectTransformData RectTransformData::Create(Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot, Vector2 sizeDelta,
                                            Vector3 anchoredPosition3D, Quaternion localRotation) {
    return {anchorMax, anchorMin, anchoredPosition3D, pivot, sizeDelta, localRotation, {1, 1, 1}, {}};
}

// The anchors come first, because size and position are measured from them.
void RectTransformData::Apply(UiRect& subject) const {
    subject.SetAnchorMax(anchorMax);
    subject.SetAnchorMin(anchorMin);
    subject.SetMaximumSize(maximumSize);
    ApplyWithoutAnchors(subject);
}

// Works on a copy in which size and scale can be replaced by those the rectangle has now, so that
// writing them changes nothing. Pivot, position and rotation are taken over in either case, the
// maximum size just together with the anchors.
void RectTransformData::Apply(const RectTransformData& data, UiRect& subject, bool setAnchors, bool scale) {
    auto applied = data;
    if (!scale) {
        applied.sizeDelta = subject.SizeDelta();
        applied.scale = subject.Host().LocalScale();
    }
    setAnchors ? applied.Apply(subject) : applied.ApplyWithoutAnchors(subject);
}

// Leaves the maximum size alone as well as the anchors.
void RectTransformData::ApplyWithoutAnchors(UiRect& subject) const {
    subject.SetPivot(pivot);
    subject.SetSizeDelta(sizeDelta);
    subject.SetAnchoredPosition(anchoredPosition3D);
    // Panels that follow others do this in every frame, mostly without a change.
    auto& place = subject.Host();
    // Compared first, so that an unchanged rotation or scale isn't set again.
    if (place.LocalRotation() != localRotation) place.SetLocalRotation(localRotation);
    if (place.LocalScale() != scale) place.SetLocalScale(scale);
}

// Starts from the position the rectangle has and ends at the one stored here, in the anchors the
// rectangle has by then.
Ref<Tween> RectTransformData::TweenPosition(UiRect& subject, float seconds) const {
    return Tweens::To(Ref(&subject), &UiRect::AnchoredPosition, &UiRect::SetAnchoredPosition, anchoredPosition3D,
                      seconds);
}

// Two targets are needed: size and pivot belong to the rectangle, rotation and scale to its scene
// object. The four tweens are handed back separately, and the caller combines them.
std::array<Ref<Tween>, 4> RectTransformData::TweenShape(UiRect& subject, float seconds) const {
    const Ref<UiRect> rect = &subject;
    const Ref<SceneObject> place = &subject.Host();
    return {Tweens::To(rect, &UiRect::SizeDelta, &UiRect::SetSizeDelta, sizeDelta, seconds),
            Tweens::To(place, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, localRotation, seconds),
            Tweens::To(rect, &UiRect::Pivot, &UiRect::SetPivot, pivot, seconds),
            Tweens::To(place, &SceneObject::LocalScale, &SceneObject::SetLocalScale, scale, seconds)};
}

// `sizeDelta` is what the rectangle has beyond the span of its anchors. In a parent 800 wide,
// anchors from 0.25 to 0.75 span 400, and a delta of -20 makes it 380 wide. Where both anchors are
// equal, the delta is the size itself.
Vector2 RectTransformData::GetSize(const UiRect& parent, Vector2 anchorMax, Vector2 anchorMin, Vector2 sizeDelta) {
    return sizeDelta + (anchorMax - anchorMin) * parent.Size();
}

Rect RectTransformData::GetLocalRect(const UiRect& parent, Vector2 pivot, Vector2 anchorMax, Vector2 anchorMin,
                                     Vector2 sizeDelta) {
    // The pivot is the origin, so the lower left corner lies at minus its share of the size: a
    // pivot of 0.5 in a width of 200 puts it at -100.
    const Vector2 size = GetSize(parent, anchorMax, anchorMin, sizeDelta), corner = -(pivot * size);
    return {corner.x, corner.y, size.x, size.y};
}

Vector3 RectTransformData::GetLocalPosition(const UiRect& parent) const {
    // The pivot is looked up in the rectangle between the anchors, and the anchored position is
    // added. Anchors at 100 and 300 with a pivot of 0.5 give 200, and an anchored position of 10
    // makes that 210. Unclamped, a pivot outside 0 to 1 lies beyond the anchors.
    const Rect anchors =
        Rect::Between(GetAnchorCorner(parent, RectCorner::BottomLeft), GetAnchorCorner(parent, RectCorner::TopRight));
    return Vector3(NormalizedToPositionUnclamped(anchors, pivot)) + anchoredPosition3D;
}

Vector3 RectTransformData::GetWorldPosition(const UiRect& parent) const {
    return parent.Host().ToWorld(GetLocalPosition(parent));
}

std::array<Vector3, 4> RectTransformData::GetWorldRect(const UiRect& parent) const {
    const Rect rect = GetLocalRect(parent);
    // The lower left corner in the parent's space. The corners are laid out along the parent's
    // axes; `localRotation` and `scale` don't enter.
    const Vector3 base = GetLocalPosition(parent) + Vector3(rect.Min());
    auto corner = [&](float x, float y) { return parent.Host().ToWorld(base + Vector3(x, y, 0)); };
    return {corner(0, 0), corner(0, rect.height), corner(rect.width, rect.height), corner(rect.width, 0)};
}

Vector2 RectTransformData::GetAnchorCorner(const UiRect& parent, RectCorner corner) const {
    const bool isLeft = corner == RectCorner::TopLeft || corner == RectCorner::BottomLeft;
    const bool isTop = corner == RectCorner::TopLeft || corner == RectCorner::TopRight;
    // The check relies on `TopLeft` being the first value of the enum and `BottomLeft` the last.
    if (corner < RectCorner::TopLeft || corner > RectCorner::BottomLeft) ThrowUnknown("rectCorner", corner);
    // Y grows upwards, so the top takes its y from `anchorMax`.
    const Vector2 normalized{(isLeft ? anchorMin : anchorMax).x, (isTop ? anchorMax : anchorMin).y};
    return NormalizedToPositionUnclamped(parent.Rect(), normalized);
}

Vector3 RectTransformData::GetAnchorWorldPosition(const UiRect& parent, RectCorner corner) const {
    return parent.Host().ToWorld(Vector3(GetAnchorCorner(parent, corner)));
}

// Takes two opposite corners through world space into the new parent and expresses them as shares
// of its rectangle. If both parents start at the same point, unscaled, and are 100 and 200 wide,
// an anchor of 0.5 lies at 50 and becomes 0.25.
RectTransformData::Anchors RectTransformData::TransformAnchors(const UiRect* oldParent, const UiRect* newParent) const {
    if (oldParent == newParent || !oldParent || !newParent) return {anchorMin, anchorMax};
    auto transform = [&](RectCorner corner) {
        // A parent that is scaled to nothing has no inside, and takes any anchors.
        const auto point = newParent->Host().ToLocal(GetAnchorWorldPosition(*oldParent, corner));
        return PositionToNormalizedUnclamped(newParent->Rect(), point.value_or(Vector3()).Flat());
    };
    return {transform(RectCorner::BottomLeft), transform(RectCorner::TopRight)};
}

void PanelPosition::Describe(TypeBuilder<PanelPosition>& type) {
    type.Field("useSyncTarget", &PanelPosition::useSyncTarget)
        .Field("positionData", &PanelPosition::authored)
        .Field("positionTarget", &PanelPosition::positionTarget);
}

// As a target the rectangle is kept by reference and may move later. Otherwise its place is copied
// now, so it must not be null.
PanelPosition::PanelPosition(const Ref<UiRect>& rectTransform, bool useAsTarget) : useSyncTarget(useAsTarget) {
    if (useAsTarget) positionTarget = rectTransform;
    else positionData = RectTransformData::Create(*rectTransform);
}

// A target comes first and is read anew at each call. Without one it is the known place, and
// failing that the authored values over the defaults, where a missing pivot becomes (0.5, 0.5).
RectTransformData PanelPosition::GetRectData() const {
    if (useSyncTarget && positionTarget) return RectTransformData::Create(*positionTarget);
    return positionData.value_or(authored.Over({}));
}

}
