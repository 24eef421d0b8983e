/*
 * Makes the locations that need a scene object, an element, the screen size or the pointer.
 */
#include "foundation/events/EventLocation.h"

#include "engine/core/Exceptions.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"

namespace merivo {

EventLocation EventLocation::World(const Ref<SceneObject>& origin, Vector3 offset) {
    if (!origin) throw ArgumentNullException("origin");
    // The origin is tested at each call of Position, so a destroyed one gives zero, without the
    // offset.
    return {LocationType::World, [=] { return origin ? origin->Position() + offset : Vector3(); }};
}

EventLocation EventLocation::Screen(const Ref<UiRect>& origin, Vector3 offset) {
    return {LocationType::Screen,
            [=] { return origin ? Vector3(origin->Rect().Center()) + origin->Host().Position() + offset : Vector3(); }};
}

EventLocation EventLocation::ScreenNormalized(float x, float y) {
    // On a screen of 800 by 600, 0.5 and 0.5 give (400, 300).
    return Screen(merivo::Screen::Size() * Vector2{x, y});
}

EventLocation EventLocation::ScreenClick() { return Screen(Focus::PressPlace().value_or(Input::PointerPosition())); }

}
