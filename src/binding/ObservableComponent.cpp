#include "binding/ObservableComponent.h"

#include "binding/Observable.h"

namespace merivo {

void ObservableComponent::Describe(TypeBuilder<ObservableComponent>& type) {
    type.Implements<INotifyPropertyChanged>()
        .Field("debugFilter", &ObservableComponent::debugFilter)
        .Field("propertyChanged", &ObservableComponent::propertyChanged);
}

ObservableComponent::~ObservableComponent() { DetachAll(); }

void ObservableComponent::Attach(ObservableBase& observable, std::string propertyName) {
    if (observable.Attach(*this, std::move(propertyName))) attachedProperties.push_back(&observable);
}

void ObservableComponent::NotifyPropertyChanged(std::string propertyName) {
    propertyChanged.Invoke(this, {std::move(propertyName), std::nullopt, true});
}

void ObservableComponent::NotifyPropertyChanged(std::string propertyName, Value value) {
    propertyChanged.Invoke(this, {std::move(propertyName), std::move(value), true});
}

void ObservableComponent::Destroyed() {
    DetachAll();
    OnDestroyed();
}

void ObservableComponent::DetachAll() {
    while (!attachedProperties.empty()) attachedProperties.front()->Detach();
}

}
