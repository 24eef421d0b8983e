#include "ui/components/AspectRatioPreserver.h"

namespace merivo {

void AspectRatioPreserver::Describe(TypeBuilder<AspectRatioPreserver>& type) {
    type.Refers(&AspectRatioPreserver::previousSprite);
}

void AspectRatioPreserver::Update() {
    auto image = GetComponent<Image>();
    if (image && image->GetSprite() != previousSprite) UpdateAspectRatio(*image);
}

void AspectRatioPreserver::UpdateAspectRatio(Image& image) {
    const Ref<Sprite> sprite = image.GetSprite();
    const Vector2 size = image.Rect().Size();
    if (sprite && (size.x <= 0 || size.y <= 0)) return; // until it has been laid out
    previousSprite = sprite;
    if (!sprite) return;
    Rect part = sprite->Rect();
    const float wanted = size.x / size.y, given = part.width / part.height;
    if (wanted == given) return;
    const Vector2 whole = part.Size();
    if (wanted < given) part.width *= wanted / given;
    else part.height *= given / wanted;
    part.x += (whole.x - part.width) / 2;
    part.y += (whole.y - part.height) / 2;
    previousSprite = New<Sprite>(sprite->GetTexture(), part, Vector2{0.5f, 0.5f}, sprite->PixelsPerUnit());
    image.SetSprite(previousSprite);
}

}
