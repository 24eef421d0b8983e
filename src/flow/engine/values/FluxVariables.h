#pragma once

#include "flow/engine/documents/Flow.h"
#include "flow/engine/nodes/FluxElement.h"
#include "flow/engine/values/FluxTypes.h"

namespace merivo {

/// A variable of a running flow or macro. `FluxVariable<>` is what those of all types have in common.
template <class T = void>
class FluxVariable;

/// The value has another type than the variable.
class FluxVariableAssignmentTypeMismatchException : public FluxException {
public:
    FluxVariableAssignmentTypeMismatchException(const FluxVariable<>& target, const Type& providedType)
        : FluxException(CreateMessage(target, providedType)) {}
    static std::string CreateMessage(const FluxVariable<>& target, const Type& providedType);
};

template <>
class FluxVariable<void> : public Shared, public FluxElement {
    TYPE(FluxVariable, Shared)
public:
    /// A `FluxVariable<int>`, or one of a list, with its default. A list begins empty, and is its own.
    static Ref<FluxVariable> Create(const FlowVariable& input);

    const std::string& Id() const override { return id; }
    const std::string& Name() const { return name; }
    const std::string& Category() const { return category; }
    const FluxType& ValueType() const { return type; }
    const Value& GetValue() const { return value; }
    /// Listeners run inside the call. Setting an equal value tells nobody.
    void SetValue(const Value& next);
    /// "Score (int) = 5"
    std::string ToText() const override;

protected:
    explicit FluxVariable(const FlowVariable& input);
    virtual void TellChange() = 0;

private:
    std::string id, name, category;
    const FluxType& type;
    Value value;
    int changedIn = -1, framesInARow = 0; ///< the last frame, and those with a change up to it
};

template <class T>
class FluxVariable : public FluxVariable<> {
    TYPE(FluxVariable, FluxVariable<>)
public:
    explicit FluxVariable(const FlowVariable& input) : FluxVariable<>(input) {}
    T GetValue() const { return FluxValue<T>::Read(FluxVariable<>::GetValue()); }
    void SetValue(const T& next) { FluxVariable<>::SetValue(ToFluxValue(next)); }
    operator T() const { return GetValue(); }
    /// With the new value.
    IEngineEvent<T>& Changed() { return changed; }

private:
    void TellChange() override { changed.Invoke(GetValue()); }
    Event<T> changed;
};

/// The variables of one running flow or macro, in the order of the document.
class FluxVariables : public Shared {
    TYPE(FluxVariables, Shared)
public:
    explicit FluxVariables(const std::vector<Ref<FlowVariable>>& records);

    const std::vector<Ref<FluxVariable<>>>& All() const { return variables; }
    auto begin() const { return variables.begin(); }
    auto end() const { return variables.end(); }
    /// The first of that id and type, or none.
    template <class T>
    auto GetById(const std::string& variableId) const {
        return Find<T>(&FluxVariable<>::Id, variableId);
    }
    template <class T>
    auto GetByName(const std::string& variableName) const {
        return Find<T>(&FluxVariable<>::Name, variableName);
    }
    /// The first of that id and type. It lies at `likelyPlace` when the set is that of the document. Throws when there
    /// is none.
    const FluxVariable<>& Get(const std::string& variableId, const FluxType& type, int likelyPlace) const;
    /// Throws when there is none of that id, or it has another type.
    template <class T>
    void SetVariable(const std::string& variableId, const T& value) {
        Set(variableId, ToFluxValue(value), TypeOf<T>(), &FluxValue<T>::Fits);
    }
    void SetVariable(const std::string& variableId, const char* value) { SetVariable(variableId, std::string(value)); }
    void Set(const std::string& variableId, const Value& value, const FluxType& type);

    std::string ToText() const override;

private:
    template <class T>
    Ref<FluxVariable<typename FluxValue<T>::Held>> Find(const std::string& (FluxVariable<>::*key)() const,
                                                        const std::string& wanted) const {
        for (auto& variable : variables)
            if (((*variable).*key)() == wanted && FluxValue<T>::Fits(variable->ValueType()))
                return As<FluxVariable<typename FluxValue<T>::Held>>(variable);
        return {};
    }
    FluxVariable<>& Find(const std::string& variableId) const;
    void Set(const std::string& variableId, const Value& value, const Type& type, bool (*fits)(const FluxType&));
    std::vector<Ref<FluxVariable<>>> variables;
};

}
