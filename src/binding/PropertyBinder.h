#pragma once

#include "binding/PropertyChanged.h"
#include "binding/ValueChangeEventMapper.h"
#include "foundation/logging/Log.h"

namespace merivo {

/// Carries one property of a view model to the screen: at once when it is enabled, and whenever the view model
/// announces it. Controls can write back through `SetValue`.
class PropertyBinder : public Component {
    TYPE(PropertyBinder, Component)
    static void Describe(TypeBuilder<PropertyBinder>& type);

public:
    DebugLevel debugLevel = DebugLevel::Warning;
    Ref<SceneObject> bindingComponentContainer;
    std::string bindingComponentName; ///< the class of the view model
    std::string bindingPropertyName;
    ValueChangeEventMapper valueChangeEventMapper;

    /// Shows the property as it is now. The reason is for the log.
    void Refresh(std::string_view reason);
    void HandlePropertyChanged(const Ref<Shared>& source, const PropertyChangedEventArgs& args);
    void SetValue(const Value& value);
    /// Binds to another view model of the same object.
    void UpdateBindingComponentName(const std::string& value);

protected:
    void Enabled() override;
    void Destroyed() override;

private:
    Ref<INotifyPropertyChanged> ResolveChangeEventSource() const;
    const Ref<INotifyPropertyChanged>& ViewModel();
    /// None when there is no such property, or no view model.
    const Property* FindProperty();
    bool SubscribeToChangeEventSource();
    void UnsubscribeFromChangeEventSource();

    template <class Build>
    void Trace(Build&& build) {
        if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log(build(), this);
    }

    Ref<INotifyPropertyChanged> viewModel;
};

}
