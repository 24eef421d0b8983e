#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// A frame along the edges of its rectangle, with what is inside filled or not.
class Border final : public Graphic {
    TYPE(Border, Graphic)
    static void Describe(TypeBuilder<Border>& type);

public:
    enum class LinePosition { Inside, Center, Outside };

    float FrameThickness() const { return frameThickness; }
    void SetFrameThickness(float value) { Set(frameThickness, value); }
    LinePosition FramePosition() const { return framePosition; }
    void SetFramePosition(LinePosition value) { Set(framePosition, value); }
    bool UseFill() const { return useFill; }
    void SetUseFill(bool value) { Set(useFill, value); }
    Color FillColor() const { return fillColor; }
    void SetFillColor(Color value) { Set(fillColor, value); }

    /// The corners of a quad of the frame, from its inner side over the outer one.
    std::array<UiVertex, 4> SetVbo(std::span<const Vector2> vertices) const;
    void BuildMesh(MeshBuilder& mesh) override;

private:
    template <class T>
    void Set(T& member, T value) {
        member = value;
        SetDirty(Dirty::Vertices);
    }

    float frameThickness = 2;
    LinePosition framePosition = LinePosition::Inside;
    bool useFill = false;
    Color fillColor = Color::White();
};

}
