#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// What all soft shadows can be told.
class SoftShadow : public Graphic {
    TYPE(SoftShadow, Graphic)
    static void Describe(TypeBuilder<SoftShadow>& type);

public:
    /// To the right, and down.
    Vector2 Offset() const { return offset; }
    void SetOffset(Vector2 value) { Set(offset, value); }
    /// Half of the way on which it runs out; once it was drawn, no more than there is room for.
    float Blur() const { return room ? std::clamp(blur, 0.0f, *room) : blur; }
    void SetBlur(float value) {
        const bool isNew = value != Blur();
        blur = value;
        if (!isNew) return;
        room = {};
        ForceUpdate();
    }
    /// How much larger it is than its rectangle, on each side.
    float Spread() const { return spread; }
    void SetSpread(float value) { Set(spread, value); }
    /// Whether there is shadow under the whole shape, or only around it.
    bool FillCenter() const { return fillCenter; }
    void SetFillCenter(bool value) { Set(fillCenter, value); }
    void ForceUpdate() { SetDirty(Dirty::Vertices); }

protected:
    template <class T>
    void Set(T& member, std::type_identity_t<T> value) {
        if (std::exchange(member, value) != value) ForceUpdate();
    }
    /// Its place without the blur, for which it finds out how much room there is.
    merivo::Rect FindPlace();
    /// Inside of this it is full.
    merivo::Rect InnerPart(const merivo::Rect& place) const { return Grown(place, -Blur()); }
    /// Outside of this there is nothing left of it.
    merivo::Rect OuterPart(const merivo::Rect& place) const { return Grown(place, Blur()); }
    bool IsSharp() const { return Blur() < 0.001f; }

private:
    static merivo::Rect Grown(const merivo::Rect& place, float by) {
        return {place.x - by, place.y - by, place.width + 2 * by, place.height + 2 * by};
    }

    Vector2 offset{2, 5};
    float blur = 5, spread = 0;
    std::optional<float> room; ///< apart from `blur`, which a small shape mustn't lose for good
    bool fillCenter = true;
};

/// The shadow of a rectangle.
class BoxShadow final : public SoftShadow {
    TYPE(BoxShadow, SoftShadow)
    static void Describe(TypeBuilder<BoxShadow>& type);

public:
    /// How round its outer corners are, from 0 to 1.
    float CornerRounding() const { return cornerRounding; }
    void SetCornerRounding(float value) { Set(cornerRounding, Clamp01(value)); }

    void BuildMesh(MeshBuilder& mesh) override;

private:
    float cornerRounding = 1;
};

}
