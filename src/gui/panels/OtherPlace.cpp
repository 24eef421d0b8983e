/*
 * Switches an object between its home placement and another one as the canvas changes size.
 * Creation subscribes to the canvas and chooses once; later choices act only when the answer of
 * the shape test differs from the remembered state.
 */
#include "gui/panels/OtherPlace.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/LineLayout.h"

namespace merivo {

void OtherPlace::Describe(TypeBuilder<OtherPlace>& type) {
    type.Needs<UiRect>()
        .Field("on", &OtherPlace::on)
        .Field("rect", &OtherPlace::rect)
        .Field("parent", &OtherPlace::parent)
        .Field("room", &OtherPlace::room)
        .Refers(&OtherPlace::canvas)
        .Refers(&OtherPlace::homeParent);
}

void OtherPlace::Created() {
    canvas = Host().FindAbove<Canvas>(Inactive::Include);
    if (!canvas) return;
    canvas->Resized().AddListener(Bind<&OtherPlace::Choose>(this));
    Choose();
}

// Shapes overlap: 800 by 400 is Wide, Lying and Low, while 700 by 700 is Wide only. Upright is
// tested before the width limit, so it also holds for 500 by 900.
bool OtherPlace::IsMeant() const {
    constexpr float widestPhone = 600, lowest = 520; // as high as many canvases are at least
    const Vector2 size = canvas->Size();
    if (on == Shape::Upright) return size.y > size.x;
    if (size.x < widestPhone) return false;
    if (on == Shape::Low) return size.y < lowest;
    return on == Shape::Wide || size.x > size.y;
}

void OtherPlace::Choose() {
    if (isThere == IsMeant()) return;
    isThere = !isThere;
    if (auto layout = GetComponent<LineLayout>(); layout && room != Vector2()) {
        const Vector2 before = layout->MaximumRoom();
        // The exchange leaves the former value in the field, so the next switch puts it back.
        layout->SetMaximumRoom(std::exchange(room, before));
        return;
    }
    auto mover = GetComponent<IHasHome>();
    // Taken before the parent or the rectangle changes, since this is what the way back restores.
    if (isThere) home = mover ? mover->Home() : RectTransformData::Create(*Host().Rect());
    if (parent) {
        if (isThere) {
            homeParent = Host().Parent();
            homeIndex = Host().SiblingIndex();
            parent->SetActive(true);
            Host().SetParent(parent.Get(), Keep::LocalPlacement);
        } else {
            Host().SetParent(homeParent.Get(), Keep::LocalPlacement);
            Host().SetSiblingIndex(homeIndex);
            // Switched off only after the object has left it, or the object would be inactive with
            // it.
            parent->SetActive(false);
        }
    }
    const RectTransformData place = isThere ? rect.Over(home) : home;
    if (mover) mover->SetHome(place);
    else place.Apply(*Host().Rect());
}

}
