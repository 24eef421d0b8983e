#pragma once

#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "foundation/extensions/LazySequence.h"
#include "foundation/logging/Log.h"

namespace merivo {

// Searches that also take a reference which may be empty or destroyed: then nothing is found.

template <class T>
Ref<T> GetOrAddComponent(const Ref<SceneObject>& object) {
    return object ? object->GetOrAddComponent<T>() : Ref<T>();
}
template <class T>
Ref<T> GetOrAddComponent(const Ref<Component>& component) {
    return component ? component->Host().GetOrAddComponent<T>() : Ref<T>();
}

/// Whether such a thing can sit on an object at all.
template <class T>
bool IsTypeComponentOrInterface(bool logErrorOnFalse) {
    constexpr bool canBeFound = std::derived_from<T, Component> || types::Interface<T>;
    if constexpr (!canBeFound)
        if (logErrorOnFalse)
            Console::Error("Given type '" + Log::Source(TypeOf<T>()).TypeName() + "' is not a Component or Interface");
    return canBeFound;
}

/// Those below the component's object, not on it. Children come in their order, each followed by what is below it.
template <class T>
LazySequence<Ref<T>> GetChildComponents(const Ref<Component>& component, Inactive inactive = Inactive::Skip) {
    return LazySequence<Ref<T>>([=]() -> LazySteps<Ref<T>> {
        if (!component) co_return;
        if (component->Host().Children().empty()) {
            Console::Warning("No children to get components from", component);
            co_return;
        }
        if (!IsTypeComponentOrInterface<T>(true)) co_return;
        // Whoever goes through them may change what comes next.
        for (size_t i = 0; component && i < component->Host().Children().size(); i++)
            for (auto& each : component->Host().Children()[i]->template FindAllBelow<T>(inactive)) co_yield each;
    });
}
template <class T>
Ref<T> GetChildComponent(const Ref<SceneObject>& object, Inactive inactive = Inactive::Skip) {
    if (!object) return {};
    if (object->Children().empty()) Console::Warning("No children to get components from", object);
    else if (!IsTypeComponentOrInterface<T>(true)) return {};
    for (auto& child : object->Children())
        if (auto found = child->FindBelow<T>(inactive)) return found;
    return {};
}

/// Those above the object, the nearest first. Log lines are about `asker`, or else the object.
template <class T>
std::vector<Ref<T>> GetComponentsOnAncestors(const SceneObject& object, Inactive inactive = Inactive::Skip,
                                             const Ref<Component>& asker = {}) {
    std::vector<Ref<T>> found;
    if (!object.Parent())
        Console::Error("Object is root object and has no parents to get components from",
                       asker ? &asker->SharedPart() : &object.SharedPart());
    else if (!IsTypeComponentOrInterface<T>(true)) return found;
    for (auto* ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent())
        if (inactive == Inactive::Include || ancestor->IsActiveInHierarchy())
            for (auto& component : ancestor->GetComponents<T>()) found.push_back(component);
    return found;
}
template <class T>
std::vector<Ref<T>> GetComponentsOnAncestors(const Ref<Component>& component, Inactive inactive = Inactive::Skip) {
    return GetComponentsOnAncestors<T>(component->Host(), inactive, component);
}
template <class T>
Ref<T> GetComponentOnAncestors(const Ref<SceneObject>& object, Inactive inactive = Inactive::Skip) {
    if (!object) return {};
    auto found = GetComponentsOnAncestors<T>(*object, inactive);
    return found.empty() ? Ref<T>() : found.front();
}
template <class T>
Ref<T> GetComponentOnAncestors(const Ref<Component>& component, Inactive inactive = Inactive::Skip) {
    if (!component) return {};
    auto found = GetComponentsOnAncestors<T>(component, inactive);
    return found.empty() ? Ref<T>() : found.front();
}

class ArgumentNullOrDestroyedException : public ArgumentNullException {
public:
    using ArgumentNullException::ArgumentNullException;
};

/// The component while it lives, else what the function gives:
/// `image = NullCoalesceAssign(image, [this] { return FindImage(); })`.
template <class T>
Ref<T> NullCoalesceAssign(const Ref<T>& component, const std::function<Ref<std::type_identity_t<T>>()>& source) {
    if (!source) throw ArgumentNullException("componentSourceFunction");
    return component ? component : source();
}
template <class T>
Ref<T> NullCoalesce(const Ref<T>& component, const std::function<Ref<std::type_identity_t<T>>()>& source) {
    return NullCoalesceAssign(component, source);
}
/// The component while it lives, else the other one or its neighbour on the same object:
/// `image = NullCoalesceAssign(image, this)`.
template <class T>
Ref<T> NullCoalesceAssign(const Ref<T>& component, const Ref<Component>& source) {
    if (component) return component;
    if (!source) throw ArgumentNullOrDestroyedException("componentSource");
    if (auto same = As<T>(source)) return same;
    return source->GetComponent<T>();
}

}
