#pragma once

#include "binding/PropertyChanged.h"
#include "binding/ValueChangeEventMapper.h"
#include "foundation/logging/Log.h"

namespace merivo {

/// Carries one property of a view model to the screen: at once when it is enabled, and whenever the view model
/// announces it. Controls can write back through `SetValue`.
///
///     {"type": "PropertyBinder", "shows": "ScoreBoard.Score > text", "format": "{0} points"}
class PropertyBinder : public Component {
    TYPE(PropertyBinder, Component)
    static void Describe(TypeBuilder<PropertyBinder>& type);

public:
    DebugLevel debugLevel = DebugLevel::Warning;
    Ref<SceneObject> bindingComponentContainer;
    std::string bindingComponentName; ///< the class of the view model
    std::string bindingPropertyName;
    ValueChangeEventMapper valueChangeEventMapper;
    /// All of the above in short: the view model's class, which is at or above this object, its property, and the
    /// property of this object that shows it, or that of another: "Panel/Title.text".
    std::string shows;
    std::string format; ///< for texts, with `shows`

    ValueChangeEventMapper& ChangeEventMapper() { return valueChangeEventMapper; }

    /// Shows the property as it is now. The reason is for the log.
    void Refresh(std::string_view reason);
    void HandlePropertyChanged(const Ref<Shared>& source, const PropertyChangedEventArgs& args);
    void SetValue(const Value& value);
    /// Binds to another view model of the same object.
    void UpdateBindingComponentName(const std::string& value);
    /// Looks for the view model again when it is next needed. To move to one of another object, leave the old one
    /// first, and listen to the new one then.
    void ClearCachedValues() {
        viewModel = nullptr;
        propertyInfo = nullptr;
    }
    void UnsubscribeFromChangeEventSource();
    /// Once, however often it is called. Only documents can subscribe persistently.
    void SubscribeToChangeEventSource(bool subscribePersistently);
    void SubscribeToChangeEventSource(const Ref<INotifyPropertyChanged>& changeSource, bool subscribePersistently);

    /// The view model, looked for anew.
    Ref<INotifyPropertyChanged> ResolveChangeEventSource() const;
    const Ref<INotifyPropertyChanged>& GetBindingComponentCached();
    /// None when there is no such property, or no view model.
    const Property* GetPropertyInfoCached();
    /// False when the property can't be read.
    bool TryResolveGetter(const Property* propertyInfo, MemberCall<Value(Shared&)>& getter, bool logError) const;
    /// False when it can't be set.
    bool TryResolveSetter(const Property* propertyInfo, MemberCall<void(Shared&, const Value&)>& setter,
                          bool logError) const;

protected:
    void Enabled() override;
    void Destroyed() override;

private:
    void ReadShortForm();
    /// The nearest object at or above this one that has the view model.
    void FindContainer();
    /// With the class that declares it.
    std::string FullNameOf(const Property& property) const;

    template <class Build>
    void Trace(Build&& build) {
        if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log(build(), this);
    }

    Ref<INotifyPropertyChanged> viewModel;
    const Property* propertyInfo = nullptr; ///< stays when the view model is destroyed, whose last words are shown too
};

}
