/*
 * Crops a sprite around its centre until it has the proportions of the rectangle. Update notices a
 * sprite that somebody else has set, RectChanged a new size, and both end in UpdateAspectRatio. It
 * keeps the full sprite in whole and the shown one in previousSprite, which is how a crop of its
 * own is told from a new picture.
 */
#include "ui/components/AspectRatioPreserver.h"

#include "engine/drawing/Picture.h"
#include "engine/ui/CornerImage.h"

namespace merivo {

void AspectRatioPreserver::Describe(TypeBuilder<AspectRatioPreserver>& type) {
    type.Refers(&AspectRatioPreserver::rectTransform)
        .Refers(&AspectRatioPreserver::image)
        .Refers(&AspectRatioPreserver::previousSprite)
        .Refers(&AspectRatioPreserver::whole);
}

void AspectRatioPreserver::Started() {
    rectTransform = Host().Rect();
    image = GetComponent<Image>();
}

void AspectRatioPreserver::Update() {
    if (image && image->GetSprite() != previousSprite) UpdateAspectRatio();
}

void AspectRatioPreserver::RectChanged() {
    if (!image || !whole) return;
    // The full picture goes back first, or each resize would cut a piece from the last crop.
    if (image->GetSprite() == previousSprite) image->SetSprite(whole); // else there is a new one
    UpdateAspectRatio();
}

void AspectRatioPreserver::UpdateAspectRatio() {
    const Vector2 size = rectTransform->Size();
    const Ref<Sprite> sprite = image->GetSprite();
    // previousSprite stays as it was, so Update tries again.
    if (sprite && (size.x <= 0 || size.y <= 0)) return; // until it has been laid out
    whole = previousSprite = sprite;
    if (!sprite) return;
    Rect area = sprite->Rect();
    const Vector2 all = area.Size();
    const float wanted = size.x / size.y, given = all.x / all.y;
    if (wanted == given) return;
    // A 200 by 100 sprite in a square has wanted 1 and given 2, so the width becomes 100 and x
    // moves by 50.
    if (wanted < given) area.width *= wanted / given;
    else area.height *= given / wanted;
    area.x += (all.x - area.width) / 2;
    area.y += (all.y - area.height) / 2;
    // Remembered before it is shown, so that Update doesn't crop the crop.
    previousSprite = Crop(area);
    image->SetSprite(previousSprite);
}

Ref<Sprite> AspectRatioPreserver::Crop(const Rect& area) const {
    constexpr Vector2 middle{0.5f, 0.5f};
    auto& texture = whole->GetTexture();
    // A CornerImage gets a texture holding just the region, in whole pixels; if none can be made,
    // the shared texture with an area serves.
    if (As<CornerImage>(image) && texture) {
        const IntRect pixels{static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.width),
                             static_cast<int>(area.height)};
        if (auto part = CropTexture(*texture, pixels)) return New<Sprite>(part, middle, whole->PixelsPerUnit());
    }
    return New<Sprite>(texture, area, middle, whole->PixelsPerUnit());
}

Ref<Texture> AspectRatioPreserver::CropTexture(const Texture& texture, const IntRect& source) {
    // A copy of a film would stand still.
    return texture.Content() && !texture.Content()->isTarget ? texture.Cropped(source) : nullptr;
}

}
