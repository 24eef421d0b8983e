#pragma once

#include "binding/ObservableComponent.h"
#include "binding/SameValue.h"
#include "foundation/execution/Condition.h"

namespace merivo {

class Sprite;
class Texture;

/// Properties that are computed from a value, and so are announced with it.
struct DependentProperties {
    /// Empty names, and those that are there already, are left out.
    DependentProperties(std::initializer_list<std::string_view> names) { Add(names); }
    void Add(std::initializer_list<std::string_view> wanted);

    std::vector<std::string> names;
};

/// What all observable values have in common: an owner that announces them, and an event without the value.
class ObservableBase : public IAttachableProperty {
public:
    /// What some pass who have no name. It is refused.
    static constexpr std::string_view DefaultPropertyName = "!PropertyNameNotSet";

    ObservableBase(const ObservableBase&) = delete;
    ~ObservableBase() override { ObservableBase::Detach(); }

    const std::string& PropertyName() const override { return propertyName; }
    bool IsAttached() const override { return owner; }
    void Detach() override;

    IEngineEvent<>& Changed() { return changed; }

protected:
    explicit ObservableBase(DependentProperties dependents) : dependents(std::move(dependents)) {}
    IPropertyOwner* PropertyOwner() const { return owner; }
    void SetPropertyName(std::string value) { propertyName = std::move(value); }
    void InvokeChanged() const { changed.Invoke(); }
    /// For values that follow something else while somebody can hear them. Their destructors call `Detach`.
    virtual void OnAttached() {}
    virtual void OnDetached() {}

    /// Throws unless the value can be set with these; attaches it when it isn't yet.
    void Prepare(IPropertyOwner* owner, std::optional<std::string_view> propertyName);
    /// None unless somebody would hear an announcement.
    Ref<IPropertyOwner> LivingOwner() const;
    void Announce(IPropertyOwner& owner, Value value) const;

    Event<> changed;
    DependentProperties dependents;

private:
    bool Attach(IPropertyOwner& newOwner, std::string newName) override; ///< for owners, which remember it

    IPropertyOwner* owner = nullptr; // each of the two tells the other when it goes
    std::string propertyName;
};

/// A value of a view model. Setting it stores only what differs, then tells those who listen to this value, and then
/// the bindings of the view model:
///
///     BoolObservable isVisible{true, DependentProperties{"Title"}};
///     …
///     type.Property("IsVisible", &Card::isVisible);
///     …
///     isVisible.Set(this, false);
template <class T>
class Observable : public ObservableBase {
public:
    explicit Observable(T initial = {}, merivo::DependentProperties dependents = {})
        : ObservableBase(std::move(dependents)), value(std::move(initial)) {}

    /// Documents write the value alone.
    template <class Self>
    static void Describe(TypeBuilder<Self>& type) {
        type.Field("value", &Self::value).Refers(&Self::changed).Refers(&Self::valueChanged).Transparent();
    }

    virtual T Value() const { return value; }
    operator T() const { return Value(); }
    /// For commands that can be used while it is true.
    operator Condition() const
        requires std::same_as<T, bool>
    {
        return [this] { return Value(); };
    }
    std::string ToText() const { return merivo::Value(Value()).ToText(); }

    /// More of them, for those who learn of them later.
    template <class... Names>
    Observable& DependentProperties(const Names&... names) {
        dependents.Add({names...});
        return *this;
    }

    /// False when it had this value already. The first owner and name stay until that owner is destroyed. The name can
    /// be left out when the owner describes the value as a property.
    bool Set(IPropertyOwner* owner, T newValue, std::optional<std::string_view> propertyName = {}) {
        Prepare(owner, propertyName);
        if (IsSameValue(value, newValue)) return false;
        value = std::move(newValue);
        NotifyPropertyChanged();
        return true;
    }

    /// Announces the value as it is.
    void NotifyPropertyChanged() {
        auto owner = LivingOwner();
        if (!owner) return;
        InvokeChanged();
        valueChanged.Invoke(Value());
        Announce(*owner, ConvertValueForEvent(Value()));
    }

    void Subscribe(Action<T> handler) { valueChanged.Subscribe(std::move(handler)); }
    void Unsubscribe(const Action<T>& handler) { valueChanged.RemoveListener(handler); }

    /// As bindings get it.
    virtual merivo::Value ConvertValueForEvent(const T& value) const { return merivo::Value(value); }

protected:
    T value;
    Event<T> valueChanged;
};

using BoolObservable = Observable<bool>;
using IntObservable = Observable<int>;
using FloatObservable = Observable<float>;
using StringObservable = Observable<std::string>;
using ColorObservable = Observable<Color>;
using SpriteObservable = Observable<Ref<Sprite>>;
using TextureObservable = Observable<Ref<Texture>>;
using Texture2DObservable = TextureObservable;

/// Takes only what has a name in the enumeration; anything else is ignored.
template <class E>
class EnumObservable : public Observable<E> {
public:
    using Observable<E>::Observable;

    bool Set(IPropertyOwner* owner, E newValue, std::optional<std::string_view> propertyName = {}) {
        return TypeOf<E>().FindMember(static_cast<int64_t>(newValue)) &&
               Observable<E>::Set(owner, newValue, propertyName);
    }
};

}
