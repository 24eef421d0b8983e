/*
 * Shows one property of a view model in another place and can write a value back to it. The short
 * form is split on reading into a component name, a property name and a target; enabling then
 * subscribes to the view model's change event and shows the present value. Later events are
 * filtered by property name and handed to `valueChangeEventMapper`, while `SetValue` goes the
 * other way, through the property's setter. Both directions share the cached view model and
 * property, so a change of the component name has to empty that cache.
 */
#include "binding/PropertyBinder.h"

#include "binding/FindViewModel.h"
#include "engine/ui/UiRect.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

// `ReadShortForm` is hooked in after reading because it needs `shows` and `format` together, and
// overwrites the two binding names with what it finds.
void PropertyBinder::Describe(TypeBuilder<PropertyBinder>& type) {
    type.Field("debugLevel", &PropertyBinder::debugLevel)
        .Field("bindingComponentContainer", &PropertyBinder::bindingComponentContainer)
        .Field("bindingComponentName", &PropertyBinder::bindingComponentName)
        .Field("bindingPropertyName", &PropertyBinder::bindingPropertyName)
        .Field("valueChangeEventMapper", &PropertyBinder::valueChangeEventMapper)
        .Field("shows", &PropertyBinder::shows)
        .Field("format", &PropertyBinder::format)
        .AfterReading(&PropertyBinder::ReadShortForm)
        .Refers(&PropertyBinder::viewModel)
        .Method("HandlePropertyChanged", &PropertyBinder::HandlePropertyChanged)
        .Method("SetValue", &PropertyBinder::SetValue, {"value"})
        .Method("UpdateBindingComponentName", &PropertyBinder::UpdateBindingComponentName, {"value"});
}

// The short form

/// The property of the object or of one of its components; the rectangle has what all have, so it comes last.
static std::pair<Ref<Shared>, const Property*> FindProperty(SceneObject& object, std::string_view name,
                                                            const Component* except) {
    std::pair<Ref<Shared>, const Property*> last;
    auto look = [&](Shared& part) {
        auto* property = part.GetType().FindProperty(name);
        // Properties without a setter are passed over, as the binding has to write to what it
        // finds here.
        if (property && property->set) last = {&part, property};
        return last.second && (!object.Rect() || &part != &object.Rect()->SharedPart());
    };
    for (auto& component : object.Components())
        if (component != except && look(*component)) return last;
    look(object);
    return last;
}

static SceneObject* FindObject(SceneObject& from, std::string_view path) {
    if (path.empty()) return &from;
    // The path is tried from the object itself, then from each parent in turn, so the nearest
    // match wins.
    for (auto* around = &from; around; around = around->Parent())
        if (auto found = around->Find(path)) return found.Get();
    return nullptr;
}

void PropertyBinder::ReadShortForm() {
    // Without a short form, the names and the mapper stay as they were authored.
    if (shows.empty()) return;
    std::string_view text = shows;
    // In "Card.Title > Label.text" the arrow is at 10 and the dot at 4, which gives "Card" and
    // then 10 - 4 - 1 = 5 characters, "Title". The dot is sought only before the arrow, so one in
    // the target is not mistaken for it.
    size_t arrow = text.find(" > "), dot = text.substr(0, arrow).rfind('.');
    if (arrow == text.npos || dot == text.npos)
        throw FormatException("\"" + shows + "\" is not written as \"ViewModel.Property > property\".");
    bindingComponentName = text.substr(0, dot);
    bindingPropertyName = text.substr(dot + 1, arrow - dot - 1);
    FindContainer();
    // A class that `Types` doesn't know passes without a message, and the mapper then gets no
    // incoming type. For a known class, a wrong property name already fails on reading.
    if (auto* model = Types::Find(bindingComponentName, TypeOf<Component>())) {
        auto* shown = model->FindProperty(bindingPropertyName);
        if (!shown) throw FormatException("A " + bindingComponentName + " has no \"" + bindingPropertyName + "\".");
        valueChangeEventMapper.SetIncomingType(shown->type());
    }

    // The 3 skips " > ". "Label.text" splits into the path "Label" and the goal "text"; a goal
    // without a dot leaves the path empty, which means the host itself.
    std::string_view goal = text.substr(arrow + 3);
    size_t last = goal.rfind('.');
    std::string_view path = last == goal.npos ? std::string_view() : goal.substr(0, last);
    if (last != goal.npos) goal.remove_prefix(last + 1);
    auto* object = FindObject(Host(), path);
    if (!object) throw FormatException("There is no \"" + std::string(path) + "\".");
    auto [target, property] = merivo::FindProperty(*object, goal, this);
    if (!property)
        throw FormatException("Nothing in " + object->Name() + " has a \"" + std::string(goal) + "\" to set.");
    valueChangeEventMapper.ShowIn(target, *property, format);
}

void PropertyBinder::FindContainer() {
    // A container that is already set is kept; the search only fills an empty one.
    if (!bindingComponentContainer) bindingComponentContainer = FindViewModel(Host(), bindingComponentName);
}

void PropertyBinder::Enabled() {
    Trace([&] { return Log::Method(this, "OnEnable"); });
    if (!shows.empty() && !bindingComponentName.empty()) {
        FindContainer(); // a template's view model can stand outside of it
        if (!bindingComponentContainer)
            return Console::Error("\"" + shows + "\" asks for a " + bindingComponentName + ", which is neither at " +
                                      Host().Name() + " nor above it.",
                                  this);
    }
    if (bindingPropertyName.empty()) return;
    // The event only tells of later changes, so `Refresh` has to fetch the value that the property
    // has now.
    SubscribeToChangeEventSource(false);
    Refresh("OnEnabled");
}

void PropertyBinder::Destroyed() {
    // This call also fills `viewModel` when it can, and the trace below relies on that when
    // `isBound` is true.
    bool isBound = GetBindingComponentCached().operator bool();
    Trace([&] {
        auto item = Log::Method(this, "OnDestroy");
        return isBound ? item.Message("Unsubscribing from target: " + viewModel->SharedPart().ToText())
                       : item.Warning("No target to unsubscribe from...");
    });
    if (isBound) UnsubscribeFromChangeEventSource();
}

// The view model

Ref<INotifyPropertyChanged> PropertyBinder::ResolveChangeEventSource() const {
    // No message here, since `SubscribeToChangeEventSource` has its own words for both cases.
    if (!bindingComponentContainer || bindingComponentName.empty()) return nullptr;
    auto candidates = bindingComponentContainer->GetComponents<INotifyPropertyChanged>();
    if (auto named = FindCalled(candidates, bindingComponentName)) return named;
    // `debugLevel` decides only about the warning; the result is null either way.
    if (!Allow(debugLevel, DebugLevel::Warning)) return nullptr;
    auto& name = bindingComponentContainer->Name();
    Ref<Shared> context = &SharedPart();
    if (candidates.empty())
        Console::Warning(
            "Found no observables on container " + name + " while resolving '" + bindingComponentName + "'", context);
    else
        Console::Warning("Observable component '" + bindingComponentName + "' not found on object '" + name + "'",
                         context);
    return nullptr;
}

const Ref<INotifyPropertyChanged>& PropertyBinder::GetBindingComponentCached() {
    // A property found on an earlier view model may belong to another class, so it is dropped with
    // each newly resolved one. A failed search isn't remembered: the next call searches again, and
    // may warn again.
    if (!viewModel && (viewModel = ResolveChangeEventSource())) propertyInfo = nullptr;
    return viewModel;
}

const Property* PropertyBinder::GetPropertyInfoCached() {
    // Comparing the names lets `bindingPropertyName` change without emptying the cache. A property
    // that wasn't found stays null and is looked up again next time.
    if (!propertyInfo || propertyInfo->name != bindingPropertyName)
        propertyInfo = GetBindingComponentCached() ? viewModel->GetType().FindProperty(bindingPropertyName) : nullptr;
    return propertyInfo;
}

// Climbs as long as the base has the property too, and so ends at the highest class that has it.
// If `Card` derives from `Panel` and `Title` comes from `Panel`, messages say "Panel.Title".
static const Type& DeclaringType(const Type& type, std::string_view property) {
    return type.Base() && type.Base()->FindProperty(property) ? DeclaringType(*type.Base(), property) : type;
}

std::string PropertyBinder::FullNameOf(const Property& property) const {
    auto owner = viewModel ? DeclaringType(viewModel->GetType(), property.name).Name() : bindingComponentName;
    return owner + "." + std::string(property.name);
}

// A null property is a mistake of the caller and throws, while a property without a getter is an
// ordinary false. `getter` is overwritten in both outcomes that return, and is empty after a
// false.
bool PropertyBinder::TryResolveGetter(const Property* propertyInfo, MemberCall<Value(Shared&)>& getter,
                                      bool logError) const {
    if (!propertyInfo) throw ArgumentNullException("propertyInfo");
    getter = propertyInfo->get;
    if (!getter && logError) Console::Error("Property " + FullNameOf(*propertyInfo) + " has no getter");
    return static_cast<bool>(getter);
}

// Follows the same rules as `TryResolveGetter`: callers must have ruled out a null property, and
// after a false `setter` is empty and must not be called.
bool PropertyBinder::TryResolveSetter(const Property* propertyInfo, MemberCall<void(Shared&, const Value&)>& setter,
                                      bool logError) const {
    if (!propertyInfo) throw ArgumentNullException("propertyInfo");
    setter = propertyInfo->set;
    if (!setter && logError) Console::Error("Property " + FullNameOf(*propertyInfo) + " has no setter");
    return static_cast<bool>(setter);
}

void PropertyBinder::SubscribeToChangeEventSource(bool subscribePersistently) {
    if (!bindingComponentContainer) {
        Console::Warning(Log::Message(this, "Cannot subscribe, no binding target."), this);
    } else if (bindingComponentName.empty()) {
        Console::Warning(Log::Message(this, "Cannot subscribe, no binding component name"), this);
    } else if (auto source = ResolveChangeEventSource(); !source) {
        Console::Error(Log::Method(this, "SubscribeToChangeEventSource")
                           .Error("No bindable components with name " + bindingComponentName +
                                  " found on target = " + bindingComponentContainer->ToText() + " .)"),
                       this);
    } else {
        Trace([&] { return Log::Message(this, "Subcribing to target: " + source->SharedPart().ToText()); });
        SubscribeToChangeEventSource(source, subscribePersistently);
    }
}

void PropertyBinder::SubscribeToChangeEventSource(const Ref<INotifyPropertyChanged>& changeSource,
                                                  bool subscribePersistently) {
    if (!changeSource) return Console::Error("Change source null", this);
    auto& event = changeSource->PropertyChanged();
    // Unsubscribing builds the listener again from the same method and object, so none has to be
    // kept.
    PropertyChangedEventHandler::Listener listener = Bind<&PropertyBinder::HandlePropertyChanged>(this);
    // A listener that is authored into the event gets the changes already; subscribing it once
    // more would handle each of them twice.
    if (event.IsPersistentlySubscribed(listener)) return;
    // Only this request adds a listener. A persistent one goes on to the error below and
    // subscribes nothing.
    if (!subscribePersistently) return event.Subscribe(listener);
    Trace([&] { return ToText() + " Subscribing to " + changeSource->SharedPart().ToText(); });
    Console::Error(Log::Class(GetType(), "Cannot add persistent subscription at runtime!"), this);
}

void PropertyBinder::UnsubscribeFromChangeEventSource() {
    // The view model is looked up by the present container and name, not taken from the cache, so
    // both must still be the ones that were subscribed with.
    auto source = ResolveChangeEventSource();
    if (!source) return;
    Trace([&] { return Log::Method(this, "UnsubscribeFromChangeEventSource"); });
    source->PropertyChanged().Unsubcribe(Bind<&PropertyBinder::HandlePropertyChanged>(this));
}

void PropertyBinder::UpdateBindingComponentName(const std::string& value) {
    // A name that differs only in upper and lower case counts as the same, and nothing is changed
    // or refreshed.
    if (EqualsIgnoringCase(value, bindingComponentName)) return;
    if (!value.empty() && viewModel) // or both would be shown in turn
        viewModel->PropertyChanged().Unsubcribe(Bind<&PropertyBinder::HandlePropertyChanged>(this));
    bindingComponentName = value;
    if (value.empty()) return;
    // The lookup below returns `viewModel` for as long as it is set, so without this step the
    // binder would stay with the old one.
    ClearCachedValues();
    auto source = GetBindingComponentCached();
    if (bindingPropertyName.empty()) return;
    // Without a source, `Refresh` still runs and warns that the component target is missing.
    if (source) SubscribeToChangeEventSource(source, false);
    Refresh("BindingComponentName changed");
}

// To the screen

void PropertyBinder::Refresh(std::string_view reason) {
    Trace([&] { return Log::Method(this, "Refresh", reason); });
    const Property* property =
        !bindingPropertyName.empty() && GetBindingComponentCached() ? GetPropertyInfoCached() : nullptr;
    if (!property) {
        // The causes are tested in the order in which the lookup above depends on them: first the
        // name, then the view model, then the property.
        const char* failure = bindingPropertyName.empty() ? "Failed: Missing property target."
                              : !viewModel                ? "Failed: Missing component target."
                                                          : "Failed: Property not found on target.";
        Console::Warning(Log::Method(this, "Refresh").Warning(failure), this);
    } else if (MemberCall<Value(Shared&)> getter; !TryResolveGetter(property, getter, false)) {
        Console::Error(Log::Method(this, "Refresh")
                           .Warning("Failed: Could not find accessor for [" + bindingPropertyName + "] on target [" +
                                    viewModel->SharedPart().ToText() + "]"),
                       this);
    } else {
        Value value = getter(viewModel->SharedPart());
        // `true` stands where `HandlePropertyChanged` passes `args.Forced()`, so a refresh counts
        // as a forced change.
        valueChangeEventMapper.MapChange(value, &property->type(), true, this);
        Trace([&] { return Log::Message(this, "Refresh-Value: [" + value.ToText() + "] (Unconverted)"); });
    }
}

void PropertyBinder::HandlePropertyChanged(const Ref<Shared>& source, const PropertyChangedEventArgs& args) {
    // Events that come while the binder is disabled are dropped; the refresh on enabling makes up
    // for them.
    if (!IsEnabled()) return;
    if (source == nullptr) return Console::Error("Received sourceless event", this);
    if (!bindingComponentContainer) return;
    if (bindingPropertyName.empty())
        return Console::Error("Tried to handle " + Name() + ".PropertyChanged(" + args.PropertyName() + ") Source: [" +
                                  source->ToText() + "] but no local BindingPropertyName defined!",
                              this);
    Trace([&] {
        return "Received event: '" + args.PropertyName() + "'" +
               (args.HasValue() ? " = " + args.Value().ToText() : " no value") + " Wants: " + bindingPropertyName;
    });
    // The view model has one event for all its properties, so those that this binder doesn't show
    // end here.
    if (args.PropertyName() != bindingPropertyName) return;
    Trace([&] {
        return "Handling " + Name() + ".PropertyChanged(" + args.PropertyName() + ") Source: [" + source->ToText() +
               "] ";
    });

    // Needed even when the event brings the value, because the mapper is given the property's
    // type.
    const Property* property = GetPropertyInfoCached();
    if (!property)
        return Console::Warning("Property not found " + bindingComponentContainer->Name() + "." + bindingComponentName +
                                "." + bindingPropertyName);
    MemberCall<Value(Shared&)> getter;
    // `getter` is resolved only for events that carry no value, and stays empty otherwise; the
    // choice below must test the same condition.
    if (!args.HasValue() && !TryResolveGetter(property, getter, false))
        return Console::Error("Getter for property not found: " + bindingComponentName + "." + bindingPropertyName);
    // The getter reads from the sender of the event, not from the cached view model.
    Value value = args.HasValue() ? args.Value() : getter(*source);
    Trace([&] { return (args.HasValue() ? "Using event value: " : "Using property getter : ") + value.ToText(); });
    valueChangeEventMapper.MapChange(value, &property->type(), args.Forced(), this);
}

// Back to the view model

/// Controls give numbers, texts and truth values; all else only fits where anything does.
static bool Takes(const Type& type, const Value& value) {
    // A `Color` is refused even for a property of type `Color`, since it is not plain; only a
    // property of kind `Any` takes it.
    bool isPlain = value.Is<int>() || value.Is<float>() || value.Is<std::string>() || value.Is<bool>();
    return type.GetKind() == Kind::Any || (isPlain && type.Accepts(value.GetType()));
}

void PropertyBinder::SetValue(const Value& value) {
    // The view model is asked for first because the setter below dereferences it, and a cached
    // property alone wouldn't prove that it is there.
    const Property* property = GetBindingComponentCached() ? GetPropertyInfoCached() : nullptr;
    std::string name = bindingComponentName + "." + bindingPropertyName;
    // Each branch rules out one cause, so the setter is reached only with a view model, a property
    // and a fitting value. In the other cases the value is dropped with a message, and the view
    // model stays unchanged.
    if (!property) Console::Warning(name + " - Cannot set value: No such property", this);
    else if (!Takes(property->type(), value))
        Console::Error("Cannot assign " + value.ToText() + " to property " + bindingPropertyName + " (" +
                           Log::Source(property->type()).TypeName() + ")",
                       this);
    else if (MemberCall<void(Shared&, const Value&)> setter; !TryResolveSetter(property, setter, false))
        Console::Warning(name + " - Cannot set value: No public setter", this);
    else setter(viewModel->SharedPart(), value);
}

}
