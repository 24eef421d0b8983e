#pragma once

#include "binding/PropertyChanged.h"
#include "binding/SameValue.h"

namespace merivo {

/// What `SetNotify` did, to chain what else a real change brings about.
class NotifyResult {
public:
    NotifyResult(INotifyPropertyChanged* viewModel, bool didNotify) : viewModel(viewModel), didNotify(didNotify) {}

    /// For properties that follow from the one that was set.
    const NotifyResult& AlsoNotify(std::initializer_list<std::string_view> propertyNames) const;
    /// Carries the property's present value; does nothing for none, or for one that can't be read.
    const NotifyResult& AlsoNotify(const Property* property) const;
    const NotifyResult& AlsoNotify(std::initializer_list<const Property*> properties) const {
        for (auto* property : properties) AlsoNotify(property);
        return *this;
    }
    template <class Function>
    const NotifyResult& OnValueChanged(Function&& changedListener) const {
        if (didNotify) changedListener();
        return *this;
    }

private:
    INotifyPropertyChanged* viewModel;
    bool didNotify;
};

/// While the action runs, `SetNotify` takes every value for a new one. The end of an inner call ends it for the outer
/// one, too.
void AlwaysNotifyContext(const std::function<void()>& action);
bool IsAlwaysNotifying();

/// How view models that are plain components set a plain field: stored and announced only when it differs.
///
///     void SetScore(int value) { SetNotify(this, score, value, "Score").AlsoNotify({"Stars"}); }
template <class T>
NotifyResult SetNotify(INotifyPropertyChanged* viewModel, T& field, std::type_identity_t<T> value,
                       std::string_view propertyName) {
    if (propertyName.empty()) throw ArgumentException("No property name", "propertyName");
    if (!IsAlwaysNotifying() && IsSameValue(field, value)) return {viewModel, false};
    field = std::move(value);
    viewModel->PropertyChanged().Invoke(&viewModel->SharedPart(), {std::string(propertyName), Value(field), true});
    return {viewModel, true};
}

}
