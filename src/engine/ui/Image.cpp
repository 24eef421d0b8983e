/*
 * Turns a sprite, or plain white where there is none, into a coloured mesh. The setters only mark
 * what has changed; BuildMesh later takes the place from PictureRect and the matching part of the
 * texture from PictureUv. A partial fill cuts both by the same share, so the picture is uncovered
 * and not squeezed. Straight fills stay one quad, circular ones become a fan of triangles.
 */
#include "engine/ui/Image.h"

#include "engine/drawing/Picture.h"
#include "engine/ui/Layout.h"

namespace merivo {

void Image::Describe(TypeBuilder<Image>& type) {
    type.Implements<ILayoutElement>()
        .Field("sprite", &Image::sprite)
        .Field("preserveAspect", &Image::preservesAspect)
        .Field("pointsOn", &Image::pointsOn)
        .Field("fillCenter", &Image::fillsCenter)
        .Field("filled", &Image::isFilled)
        .Field("fillAmount", &Image::fillAmount)
        .Field("fillDirection", &Image::fillDirection)
        .Field("fillStart", &Image::fillStart)
        .Property("sprite", &Image::GetSprite, &Image::SetSprite)
        .Property("fillAmount", &Image::FillAmount, &Image::SetFillAmount);
}

void Image::SetSprite(const Ref<Sprite>& value) {
    if (sprite == value) return;
    sprite = value;
    SetDirty();
    // The preferred and the least size both depend on the sprite, so the layout has to ask again.
    Layout::MarkForRebuild(Rect());
}

void Image::SetPreservesAspect(bool value) {
    if (std::exchange(preservesAspect, value) != value) SetDirty(Dirty::Vertices);
}

void Image::SetFillAmount(float value) {
    value = Clamp01(value);
    if (std::exchange(fillAmount, value) != value) SetDirty(Dirty::Vertices);
}

Vector2 Image::NaturalSize() const { return sprite.Get() ? sprite->Rect().Size() : Vector2{}; }

Ref<Texture> Image::GetTexture() const { return sprite.Get() ? sprite->GetTexture() : Texture::White(); }

std::shared_ptr<Picture> Image::FindPicture() const {
    return sprite.Get() ? sprite->Content() : Texture::White()->Content();
}

merivo::Rect Image::PictureRect() const {
    merivo::Rect rect = PixelRect();
    Vector2 natural = NaturalSize();
    // These sizes are divisors below, so an empty sprite or a flat rectangle keeps the whole
    // place.
    if (!preservesAspect || natural.x <= 0 || natural.y <= 0 || rect.height <= 0) return rect;
    Vector2 size = rect.Size(), pivot = Rect().SeenPivot();
    // The side that is relatively too long gives way: a sprite of 200 by 100 in a square of 100
    // becomes 100 by 50, and a pivot of 0.5 puts it 25 above the lower edge.
    if (natural.x / natural.y > size.x / size.y) size.y = size.x * natural.y / natural.x;
    else size.x = size.y * natural.x / natural.y;
    Vector2 corner = rect.Min() + (rect.Size() - size) * pivot;
    return {corner.x, corner.y, size.x, size.y};
}

merivo::Rect Image::PictureUv() const {
    merivo::Rect uv = sprite.Get() ? sprite->PartOfTexture() : merivo::Rect{0, 0, 1, 1};
    // Mirrors by starting at the right edge with a negative width: x 0.25 and width 0.5 become x
    // 0.75 and width -0.5. The cuts in BuildMesh work with that sign too.
    return pointsOn && Rect().IsMirrored() ? merivo::Rect{uv.Max().x, uv.y, -uv.width, uv.height} : uv;
}

bool Image::GetOutline(std::vector<Vector2>& corners) const {
    // What is left of a partial fill is not the full rectangle, and a circular one need not even
    // be convex.
    if (isFilled && fillAmount < 1) return false;
    std::ranges::copy(PictureRect().Corners(), std::back_inserter(corners));
    return true;
}

void Image::BuildMesh(MeshBuilder& mesh) {
    merivo::Rect place = PictureRect(), uv = PictureUv();
    if (!isFilled || fillAmount >= 1) return mesh.AddQuad(place, GetColor(), uv);
    if (fillAmount <= 0) return;

    FillDirection direction = fillDirection;
    if (Rect().IsMirrored() && direction == FillDirection::LeftToRight) direction = FillDirection::RightToLeft;
    else if (Rect().IsMirrored() && direction == FillDirection::RightToLeft) direction = FillDirection::LeftToRight;
    // Directions that start at the far edge first move the near one, then share the scaling: at
    // 0.25 of a width of 200, RightToLeft moves x by 150 and leaves a width of 50.
    auto cut = [&](merivo::Rect& rect) {
        switch (direction) {
            case FillDirection::RightToLeft:
                rect.x += rect.width * (1 - fillAmount);
                [[fallthrough]];
            case FillDirection::LeftToRight:
                rect.width *= fillAmount;
                break;
            case FillDirection::TopToBottom:
                rect.y += rect.height * (1 - fillAmount);
                [[fallthrough]];
            default:
                rect.height *= fillAmount;
                break;
        }
    };
    if (fillDirection != FillDirection::Clockwise && fillDirection != FillDirection::CounterClockwise) {
        cut(place);
        cut(uv);
        return mesh.AddQuad(place, GetColor(), uv);
    }

    // A fan about the middle: the points where it starts and ends, and the corners that it passes.
    float turn = fillDirection == FillDirection::Clockwise ? 1 : -1;
    // Adds the point of the edge that lies this many degrees from the start. Dividing by the
    // larger part puts the ray on a square from -1 to 1, which is then brought to 0 to 1: 45
    // degrees gives the upper right corner (1, 1). From the third vertex on, each closes a
    // triangle with the middle and the one before, so the mesh has to be empty at the start.
    auto add = [&](float degrees) {
        float angle = ToRadians(fillStart + turn * degrees);
        Vector2 ray{std::sin(angle), std::cos(angle)};
        Vector2 onEdge = ray / std::max(std::abs(ray.x), std::abs(ray.y)) / 2 + Vector2{0.5f, 0.5f};
        mesh.AddVertex(place.Min() + onEdge * place.Size(), GetColor(), uv.Min() + onEdge * uv.Size());
        if (mesh.Count() > 2) mesh.AddTriangle(0, mesh.Count() - 2, mesh.Count() - 1);
    };
    mesh.AddVertex(place.Center(), GetColor(), uv.Center());
    add(0);
    float end = fillAmount * 360;
    float first = 45 - turn * fillStart;
    // Brings the way to the first corner into 0 to 90: clockwise from 30 degrees it is 15, from 60
    // it is 75. A corner exactly at the start or the end is left out below, as that point is added
    // anyway.
    first -= std::floor(first / 90) * 90;
    for (float corner = first; corner < end; corner += 90)
        if (corner > 0) add(corner);
    add(end);
}

}
