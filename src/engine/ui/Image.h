#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ILayoutElement.h"

namespace merivo {

/// How a part of an image appears as it fills.
enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise, CounterClockwise };

/// Shows a sprite across its rectangle, or a plain colour.
class Image : public Graphic, public ILayoutElement {
    TYPE(Image, Graphic)
    static void Describe(TypeBuilder<Image>& type);

public:
    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& value);
    /// Shrinks the picture to its own proportions; the pivot tells where it goes.
    bool PreservesAspect() const { return preservesAspect; }
    void SetPreservesAspect(bool value);
    /// For graphics that can leave their middle empty.
    bool FillsCenter() const { return fillsCenter; }

    /// Whether it shows only the share that `FillAmount` tells.
    bool IsFilled() const { return isFilled; }
    /// From 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);

    /// The size of the sprite in pixels.
    Vector2 NaturalSize() const;
    float PreferredSize(Axis axis) const override { return sprite.Get() ? NaturalSize()[axis] : -1; }
    float MinSize(Axis) const override { return sprite.Get() ? 0 : -1; }

    Ref<Texture> GetTexture() const override;
    bool GetOutline(std::vector<Vector2>& corners) const override;
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    std::shared_ptr<Picture> FindPicture() const override;
    /// Where the picture goes within the rectangle.
    merivo::Rect PictureRect() const;
    /// The part of the texture that the sprite covers, from 0 to 1.
    merivo::Rect PictureUv() const;

private:
    Ref<Sprite> sprite;
    bool preservesAspect = false, fillsCenter = true, isFilled = false;
    /// It shows where one reads on, as an arrow does, and turns round with the places.
    bool pointsOn = false;
    float fillAmount = 1;
    FillDirection fillDirection = FillDirection::Clockwise;
    float fillStart = 0; ///< for the circular ones, in degrees from the top
};

}
