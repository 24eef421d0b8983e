#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// Calls by name, for documents and for parts that don't know each other's class. What is described as a
/// `ListenerMethod` can't be reached, since the names come from outside.
class Messages {
public:
    /// Every component of the object that has the method gets the call. An exception ends that component's call only.
    /// Gives how many had it.
    static int Send(const Ref<SceneObject>& object, std::string_view method, const Value& argument = {});
    /// The same for the object and all that is below it and active.
    static int Broadcast(const Ref<SceneObject>& object, std::string_view method, const Value& argument = {});
};

}
