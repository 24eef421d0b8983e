/*
 * Takes a component through creation, enabling, disabling and destruction. SetEnabled changes the
 * flag and, once the component was created, goes on to Activate or Deactivate, which use
 * wasEnabled to call a hook only on a real change. Hooks run through Guarded and may switch off or
 * destroy their own component, so state is written before a hook and checked again after it.
 */
#include "engine/scene/Component.h"

#include "engine/scene/ComponentLoop.h"

namespace merivo {

void Component::Describe(TypeBuilder<Component>& type) {
    type.Property("enabled", &Component::IsEnabled, &Component::SetEnabled);
}

const std::string& Component::Name() const { return host.Get() ? host->Name() : Object::Name(); }

void Component::SetName(std::string value) { host->SetName(std::move(value)); }

bool Component::IsActiveAndEnabled() const { return isEnabled && host.Get() && host->IsActiveInHierarchy(); }

std::string Component::Whereabouts() const {
    if (!host.Get()) return Object::Whereabouts();
    std::string document = host->Document().empty() ? "" : ", " + host->Document();
    return host->Path() + "#" + GetType().Name() + document;
}

void Component::BeDestroyed() {
    // Whoever needs this one would fail in every frame from then on.
    for (auto& other : host->Components())
        for (auto& needed : other->GetType().Needs()) {
            // Refuses when another component needs a type that this one has and no further one
            // has. With two of the needed type on the object, either can go.
            auto does = [&](auto& each) { return each != this && each->GetType().IsA(needed()); };
            if (other == this || !GetType().IsA(needed()) || std::ranges::any_of(host->Components(), does)) continue;
            return Console::Error(ToText() + " can't be destroyed alone: a " + other->GetType().Name() + " needs it.",
                                  this);
        }
    host->Remove(*this);
}

void Component::SetEnabled(bool value) {
    if (isEnabled == value) return;
    isEnabled = value;
    // Before creation the flag is all that changes; Activate reads it later.
    if (!wasCreated || !IsAlive()) return;
    if (value) Activate();
    else Deactivate();
}

void Component::Activate() {
    if (!IsAlive()) return;
    // Keeps the component in memory if a hook drops the last other reference to it.
    Ref<Component> self = this;
    if (!wasCreated) {
        // A hook before this one may have deactivated the object; its other components are created all the same.
        if (!host->isActiveInHierarchy && !host->hadHooks) return;
        wasCreated = host->hadHooks = true;
        Guarded([this] { Created(); });
    }
    // Created may have ended the component, switched it off or deactivated the object, so nothing
    // known before it counts here.
    if (IsAlive() && !wasEnabled && IsActiveAndEnabled()) {
        wasEnabled = true;
        ComponentLoop::Add(*this);
        Guarded([this] { Enabled(); });
    }
}

void Component::Deactivate() {
    // Cleared before the hook, so a further call from inside Disabled finds nothing to do.
    if (!std::exchange(wasEnabled, false)) return;
    Ref<Component> self = this;
    Guarded([this] { Disabled(); });
}

void Component::TellPaused(bool isPaused) {
    if (IsAlive()) Guarded([&] { ApplicationPaused(isPaused); });
}

void Component::TellFocused(bool hasFocus) {
    if (IsAlive()) Guarded([&] { ApplicationFocused(hasFocus); });
}

}
