/*
 * Ties observable values to the owner that announces them. `Prepare` runs before a value is
 * stored: it settles the name, checks the owner and attaches the value on first use. `Announce`
 * then sends the value under its own name, followed by the names of its dependents. `Detach` cuts
 * the tie from the value's side and drops the listeners.
 */
#include "binding/Observable.h"

#include "engine/log/Console.h"

namespace merivo {

void DependentProperties::Add(std::initializer_list<std::string_view> wanted) {
    for (auto name : wanted)
        if (!name.empty() && std::ranges::find(names, name) == names.end()) names.emplace_back(name);
}

void ObservableBase::Prepare(IPropertyOwner* newOwner, std::optional<std::string_view> newName) {
    if (newName == DefaultPropertyName)
        throw NotImplementedException(
            "Attribute: CallerMemberName doesn't work on this platform, the property name must supplied explicitly.");
    if (!newName && newOwner)
        if (auto* property = newOwner->GetType().FindProperty(newOwner->SharedPart(), this)) newName = property->name;
    if (!newName || newName->empty())
        throw ArgumentOutOfRangeException("propertyName", "Cannot be null or empty string");
    if (!newOwner || !newOwner->IsAlive())
        throw ArgumentNullException("source", "source is null or has been destroyed.");
    // The checks above run on each call, even for an attached value, for which the name and owner
    // passed here then have no further effect.
    if (!IsAttached()) newOwner->Attach(*this, std::string(*newName));
}

bool ObservableBase::Attach(IPropertyOwner& newOwner, std::string newName) {
    if (IsAttached()) return false;
    owner = &newOwner;
    propertyName = std::move(newName);
    // Nothing could show it, and nobody would notice.
    auto check = [&](const std::string& name) {
        const Type& type = newOwner.GetType();
        if (!type.FindProperty(name))
            Console::Error("A " + type.Name() + " announces \"" + name + "\", which it doesn't describe.",
                           &newOwner.SharedPart());
    };
    check(propertyName);
    for (auto& name : dependents.names) check(name);
    OnAttached();
    return true;
}

void ObservableBase::Detach() {
    // `owner` is cleared before `Forget` is called, so the value already counts as unattached
    // while its owner drops it.
    if (owner) std::exchange(owner, nullptr)->Forget(*this);
    changed.RemoveAllListeners();
    OnDetached();
}

Ref<IPropertyOwner> ObservableBase::LivingOwner() const { return owner && owner->IsAlive() ? owner : nullptr; }

void ObservableBase::Announce(IPropertyOwner& announcer, Value value) const {
    auto& event = announcer.PropertyChanged();
    event.Invoke(&announcer.SharedPart(), {propertyName, std::move(value)});
    // Dependents go out by name alone, so a binder that wants one reads it through its getter.
    for (auto& name : dependents.names) event.Invoke(&announcer.SharedPart(), {name, false});
}

}
