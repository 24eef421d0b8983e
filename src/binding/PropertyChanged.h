#pragma once

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Says which property of a view model has changed.
class PropertyChangedEventArgs {
public:
    /// Without a value: listeners read the property themselves.
    PropertyChangedEventArgs(std::string propertyName, std::same_as<bool> auto forced)
        : propertyName(std::move(propertyName)), forced(forced) {}
    PropertyChangedEventArgs(std::string propertyName, merivo::Value value, bool forced = false)
        : propertyName(std::move(propertyName)), value(std::move(value)), hasValue(true), forced(forced) {}

    const std::string& PropertyName() const { return propertyName; }
    /// The new one. It can be none and still be carried.
    const merivo::Value& Value() const { return value; }
    bool HasValue() const { return hasValue; }
    /// To be shown even when it equals what was shown last.
    bool Forced() const { return forced; }

    std::string ToText() const { return "EventArgs :" + propertyName; }

private:
    std::string propertyName;
    merivo::Value value;
    bool hasValue = false, forced = false;
};

/// Its listeners get the view model and what changed.
class PropertyChangedEventHandler : public Event<Ref<Shared>, PropertyChangedEventArgs> {
public:
    using Listener = Action<Ref<Shared>, PropertyChangedEventArgs>;

    void Unsubcribe(const Listener& listener) { RemoveListener(listener); }
    /// Whether an authored listener calls the same method of the same object.
    bool IsPersistentlySubscribed(const Listener& listener) const { return HasAuthored(listener); }
};

/// Documents check their listeners against what the event gives.
template <>
struct types::TemplateArguments<PropertyChangedEventHandler>
    : types::TemplateArguments<Event<Ref<Shared>, PropertyChangedEventArgs>> {};

/// A view model, as bindings see it.
class INotifyPropertyChanged {
    INTERFACE(INotifyPropertyChanged)
    virtual PropertyChangedEventHandler& PropertyChanged() = 0;
};

class IAttachableProperty;

/// A view model, as its observable values see it.
class IPropertyOwner : public INotifyPropertyChanged {
    INTERFACE(IPropertyOwner)
    virtual bool IsAlive() const = 0;
    /// From now on the value announces its changes here. Does nothing when it announces them somewhere already.
    virtual void Attach(IAttachableProperty& observable, std::string attachedPropertyName) = 0;
    /// The value has left, or is gone.
    virtual void Forget(IAttachableProperty& observable) = 0;
};

/// A value that announces its changes at its owner.
class IAttachableProperty {
public:
    virtual ~IAttachableProperty() = default;
    /// The name under which it was attached; there is none before.
    virtual const std::string& PropertyName() const = 0;
    virtual bool IsAttached() const = 0;
    /// False, and nothing changes, when it is attached already.
    virtual bool Attach(IPropertyOwner& owner, std::string propertyName) = 0;
    virtual void Detach() = 0;
};

}
