#pragma once

#include "engine/events/Event.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace merivo {

class Sprite;
class Texture;

// The events of the common kinds of values, by the names that bindings and components know them by.
// Components keep the event to themselves and show it as an `IEngineEvent`.
using EngineStringEvent = Event<std::string>;
using EngineFloatEvent = Event<float>;
using EngineBoolEvent = Event<bool>;
using EngineIntEvent = Event<int>;
using EngineColorEvent = Event<Color>;
using EngineVector2Event = Event<Vector2>;
using EngineVector3Event = Event<Vector3>;
using EngineObjectEvent = Event<Value>;
using EngineSpriteEvent = Event<Ref<Sprite>>;
using EngineTextureEvent = Event<Ref<Texture>>;

/// What the function returns, or the default value of that type when there is no function. Actions need no such care.
template <class Result>
Result SafeInvoke(const std::function<Result()>& function) {
    return function ? function() : Result();
}

}
