#pragma once

#include "binding/PropertyChanged.h"
#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"

namespace merivo {

/// Base of the view models: a component that announces changes of its properties by name, so that bindings can show
/// them. Its values are members of the kinds in `Observable.h`.
class ObservableComponent : public Component, public IPropertyOwner {
    TYPE(ObservableComponent, Component)
    static void Describe(TypeBuilder<ObservableComponent>& type);

public:
    ~ObservableComponent() override;

    bool IsAlive() const final { return isAlive; }
    void Attach(IAttachableProperty& observable, std::string attachedPropertyName) override;
    void Forget(IAttachableProperty& observable) final { std::erase(attachedProperties, &observable); }
    PropertyChangedEventHandler& PropertyChanged() override { return propertyChanged; }

protected:
    /// What this view model may write to the log.
    DebugLevel DebugFilter() const { return debugFilter; }

    /// For computed properties. Listeners show the value even when it is the same as before.
    void NotifyPropertyChanged(std::string propertyName);
    void NotifyPropertyChanged(std::string propertyName, Value value);
    void NotifyPropertyChangedValue(Value value, std::string propertyName);

    void Destroyed() override;
    virtual void OnDestroyed() {}

private:
    void DetachAll();

    DebugLevel debugFilter = DebugLevel::Info;
    PropertyChangedEventHandler propertyChanged;
    std::vector<IAttachableProperty*> attachedProperties;
};

}
