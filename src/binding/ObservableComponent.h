#pragma once

#include "binding/PropertyChanged.h"
#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"

namespace merivo {

class ObservableBase;

/// Base of the view models: a component that announces changes of its properties by name, so that bindings can show
/// them. Its values are members of the kinds in `Observable.h`.
class ObservableComponent : public Component, public INotifyPropertyChanged {
    TYPE(ObservableComponent, Component)
    static void Describe(TypeBuilder<ObservableComponent>& type);

public:
    ~ObservableComponent() override;

    PropertyChangedEventHandler& PropertyChanged() override { return propertyChanged; }

    /// From now on the value announces its changes here. Does nothing when it announces them somewhere already.
    void Attach(ObservableBase& observable, std::string propertyName);

protected:
    /// What this view model may write to the log.
    DebugLevel DebugFilter() const { return debugFilter; }

    /// For computed properties. Listeners show the value even when it is the same as before.
    void NotifyPropertyChanged(std::string propertyName);
    void NotifyPropertyChanged(std::string propertyName, Value value);

    virtual void OnDestroyed() {}

private:
    friend class ObservableBase;
    void Destroyed() final;
    void DetachAll();

    DebugLevel debugFilter = DebugLevel::Info;
    PropertyChangedEventHandler propertyChanged;
    std::vector<ObservableBase*> attachedProperties;
};

}
