/*
 * Keeps the list of values attached to a view model and announces its property changes by name. A
 * value joins the list when it accepts this owner and leaves it through `Forget`; those still
 * listed are detached when the component is destroyed or its destructor runs.
 */
#include "binding/ObservableComponent.h"

namespace merivo {

void ObservableComponent::Describe(TypeBuilder<ObservableComponent>& type) {
    type.Implements<INotifyPropertyChanged>()
        .Field("debugFilter", &ObservableComponent::debugFilter)
        .Field("propertyChanged", &ObservableComponent::propertyChanged);
}

ObservableComponent::~ObservableComponent() { DetachAll(); }

void ObservableComponent::Attach(IAttachableProperty& observable, std::string attachedPropertyName) {
    if (observable.Attach(*this, std::move(attachedPropertyName))) attachedProperties.push_back(&observable);
}

void ObservableComponent::NotifyPropertyChanged(std::string propertyName) {
    propertyChanged.Invoke(this, {std::move(propertyName), true});
}

void ObservableComponent::NotifyPropertyChanged(std::string propertyName, Value value) {
    propertyChanged.Invoke(this, {std::move(propertyName), std::move(value), true});
}

void ObservableComponent::NotifyPropertyChangedValue(Value value, std::string propertyName) {
    NotifyPropertyChanged(std::move(propertyName), std::move(value));
}

void ObservableComponent::Destroyed() {
    DetachAll();
    OnDestroyed();
}

void ObservableComponent::DetachAll() {
    // `Detach` can erase the value from this very list, which would break an iterator, so each
    // round takes the front anew.
    while (!attachedProperties.empty()) {
        auto* observable = attachedProperties.front();
        observable->Detach();
        Forget(*observable); // values of other kinds may not ask for it
    }
}

}
