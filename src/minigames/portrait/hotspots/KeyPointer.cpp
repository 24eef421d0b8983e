/*
 * Steers a mark over a picture with the arrow keys and turns Submit into a click at its place. In
 * each frame the mark is shown or hidden, then moved, and only then is its place on the screen
 * read. A tap therefore lands where the mark has just arrived.
 */
#include "minigames/portrait/hotspots/KeyPointer.h"

#include "engine/input/EventSystem.h"
#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/Input.h"
#include "engine/input/PointerHandlers.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "foundation/extensions/Rects.h"

namespace merivo::portrait {

void KeyPointer::Describe(TypeBuilder<KeyPointer>& type) { type.Field("mark", &KeyPointer::mark); }

void KeyPointer::Update() {
    // As soon as a control is selected the mark goes, and arrows and Submit no longer act here.
    const bool isUsed = Focus::IsShown() && !Focus::Selected();
    if (mark->IsActive() != isUsed) mark->SetActive(isUsed);
    if (!isUsed) return;
    Move();
    auto canvas = Host().FindAbove<Canvas>();
    if (canvas && Input::Down("Submit")) Tap(GetScreenRect(*mark->Rect(), canvas->ViewCamera()).Center());
}

void KeyPointer::Move() {
    auto held = [](Key key) { return Input::Held(key) ? 1.0f : 0.0f; };
    const Vector2 way{held(Key::Right) - held(Key::Left), held(Key::Up) - held(Key::Down)};
    // In shares of the picture per second: from the middle, 0.5 + 0.5 * 1 reaches an edge after
    // one second.
    constexpr float speed = 0.5f;
    place = place + way * (speed * Clock::DeltaTime());
    place = {std::clamp(place.x, 0.0f, 1.0f), std::clamp(place.y, 0.0f, 1.0f)};
    mark->Rect()->SetAnchorMin(place);
    mark->Rect()->SetAnchorMax(place);
}

void KeyPointer::Tap(Vector2 position) {
    auto tap = New<PointerData>();
    tap->Start(position);
    tap->hit = EventSystem::Current()->FindTopmost(position);
    // Pages that wait beside the screen have one, too.
    if (tap->hit.object && (tap->hit.object == &Host() || tap->hit.object->IsBelow(Host())))
        Handlers::Tell(Handlers::FindAbove<IPointerClick>(tap->hit.object), &IPointerClick::OnPointerClick, *tap);
}

}
