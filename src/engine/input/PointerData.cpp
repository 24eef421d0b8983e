#include "engine/input/PointerData.h"

#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace merivo {

// In seconds. The speed is that of the last moments, and gone when the pointer has rested.
static constexpr double Memory = 0.1, Rest = 0.05;

void PointerData::Start(Vector2 at) {
    position = at;
    delta = velocity = {};
    trail.assign(1, {Clock::UnscaledTime(), at});
}

void PointerData::MoveTo(Vector2 value) {
    double now = Clock::UnscaledTime();
    delta = value - position;
    position = value;
    if (delta != Vector2()) {
        std::erase_if(trail, [now](auto& moment) { return now - moment.time > Memory; });
        trail.push_back({now, value});
    }
    auto &first = trail.front(), &last = trail.back();
    bool moves = last.time > first.time && now - last.time < Rest;
    velocity = moves ? (last.position - first.position) / static_cast<float>(last.time - first.time) : Vector2();
}

}
