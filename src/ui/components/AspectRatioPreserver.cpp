#include "ui/components/AspectRatioPreserver.h"

namespace merivo {

void AspectRatioPreserver::Describe(TypeBuilder<AspectRatioPreserver>& type) {
    type.Refers(&AspectRatioPreserver::whole).Refers(&AspectRatioPreserver::part);
}

void AspectRatioPreserver::Update() {
    auto image = GetComponent<Image>();
    if (!image || (image->GetSprite() == part && !isStale)) return;
    if (image->GetSprite() != part) whole = image->GetSprite();
    Cut(*image);
}

void AspectRatioPreserver::Cut(Image& image) {
    const Vector2 size = image.Rect().Size();
    if (whole && (size.x <= 0 || size.y <= 0)) return; // until it has been laid out
    isStale = false;
    part = whole;
    if (!whole) return;
    Rect area = whole->Rect();
    const float wanted = size.x / size.y, given = area.width / area.height;
    const Vector2 all = area.Size();
    if (wanted < given) area.width *= wanted / given;
    else area.height *= given / wanted;
    area.x += (all.x - area.width) / 2;
    area.y += (all.y - area.height) / 2;
    if (wanted != given) part = New<Sprite>(whole->GetTexture(), area, Vector2{0.5f, 0.5f}, whole->PixelsPerUnit());
    image.SetSprite(part);
}

}
