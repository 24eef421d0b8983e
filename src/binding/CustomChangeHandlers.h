/*
 * Components that receive a binding's value and turn it into events for authored listeners. A
 * value enters through `SetValue`: one kind converts it to its class and passes it on, the other
 * holds it against a list of cases and sends truth values. A binding can ask beforehand, through
 * `ConversionTargetType` and `SupportsType`, which class a handler takes.
 */
#pragma once

#include "binding/TypedChangeEventHandler.h"
#include "foundation/events/EngineEvents.h"

namespace merivo {

/// Whatever takes the values of a binding.
class ICustomEventValueConverter {
    INTERFACE(ICustomEventValueConverter)
    virtual void SetValue(const Value& value) = 0;
};

/// A component that takes the values of bindings and shows them in its own way.
class CustomChangeHandlerBase : public Component, public ICustomEventValueConverter, public IEventValueConverterInfo {
    TYPE(CustomChangeHandlerBase, Component)

public:
    ConversionTarget GetConversionTarget() const final { return ConversionTarget::Custom; }
};

/// Hands values of one class on to its authored listeners.
template <class T>
class CustomPropertyChangedEventHandler : public CustomChangeHandlerBase {
    TYPE(CustomPropertyChangedEventHandler, CustomChangeHandlerBase)
    static void Describe(TypeBuilder<CustomPropertyChangedEventHandler>& type) {
        type.Field("onChanged", &CustomPropertyChangedEventHandler::onChanged);
    }

public:
    Event<T> onChanged;

    const Type& ConversionTargetType() const override { return TypeOf<T>(); }
    // `Accepts` decides here, whereas the switch handler below compares addresses and takes `T`
    // itself and nothing else.
    bool SupportsType(const Type& type) const override { return TypeOf<T>().Accepts(type); }
    void SetValue(const Value& value) override { onChanged.Invoke(Convert(value)); }

protected:
    // A value of none becomes `T()`, so listeners of an `int` handler hear 0 instead of hearing
    // nothing. Derived handlers can replace this step and keep the rest.
    virtual T Convert(const Value& value) { return value.IsNone() ? T() : value.Get<T>(); }
};

enum class SwitchCaseMatchBehavior { Changed, OnMatches, OnNonMatches };

/// Tells which of several values a binding has. `Changed` tells both that it has and that it hasn't.
template <class T>
class ChangeEventSwitchCaseHandler : public CustomChangeHandlerBase {
    TYPE(ChangeEventSwitchCaseHandler, CustomChangeHandlerBase)
    static void Describe(TypeBuilder<ChangeEventSwitchCaseHandler>& type) {
        type.Field("caseHandlers", &ChangeEventSwitchCaseHandler::caseHandlers)
            .Field("any", &ChangeEventSwitchCaseHandler::any)
            .Field("none", &ChangeEventSwitchCaseHandler::none);
    }

public:
    struct CaseHandlerEntry {
        T match{};
        SwitchCaseMatchBehavior when = SwitchCaseMatchBehavior::Changed;
        EngineBoolEvent onCaseMatch;

        static void Describe(TypeBuilder<CaseHandlerEntry>& type) {
            type.Field("_case", &CaseHandlerEntry::match)
                .Field("when", &CaseHandlerEntry::when)
                .Field("onCaseMatch", &CaseHandlerEntry::onCaseMatch);
        }

        /// Whether it has told its listeners "true".
        bool HandleCase(const T& value) const {
            // With `match` 3 and a value of 5, `Changed` sends false and returns false,
            // `OnMatches` sends nothing and returns false, and `OnNonMatches` sends true and
            // returns true.
            bool isMatch = value == match;
            switch (when) {
                case SwitchCaseMatchBehavior::Changed:
                    onCaseMatch.Invoke(isMatch);
                    return isMatch;
                case SwitchCaseMatchBehavior::OnMatches:
                    break;
                case SwitchCaseMatchBehavior::OnNonMatches:
                    isMatch = !isMatch;
                    break;
                default:
                    return false;
            }
            if (isMatch) onCaseMatch.Invoke(true);
            return isMatch;
        }
    };

    std::vector<CaseHandlerEntry> caseHandlers;
    EngineBoolEvent any, none;

    const Type& ConversionTargetType() const override { return TypeOf<T>(); }
    bool SupportsType(const Type& type) const override { return &type == &TypeOf<T>(); }
    void SetValue(const Value& value) override {
        bool isHit = false;
        // `|=` does not stop at the first hit, so each entry gets the value. An `OnNonMatches`
        // entry counts as a hit when the value differs from its own, so `any` can be true without
        // an equal case.
        for (auto& entry : caseHandlers) isHit |= entry.HandleCase(value.IsNone() ? T() : value.Get<T>());
        // `none` is told before `any`, and both are told on each call, whether or not the outcome
        // differs from the last one.
        none.Invoke(!isHit);
        any.Invoke(isHit);
    }
};

class StringChangeEventSwitchCaseHandler : public ChangeEventSwitchCaseHandler<std::string> {
    TYPE(StringChangeEventSwitchCaseHandler, ChangeEventSwitchCaseHandler<std::string>)
};

}
