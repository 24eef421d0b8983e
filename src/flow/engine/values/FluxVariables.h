#pragma once

#include "flow/engine/documents/Flow.h"
#include "flow/engine/nodes/FluxElement.h"
#include "flow/engine/values/FluxTypes.h"

namespace merivo {

class FluxVariable;

/// The value has another type than the variable.
class FluxVariableAssignmentTypeMismatchException : public FluxException {
public:
    FluxVariableAssignmentTypeMismatchException(const FluxVariable& target, const std::string& providedType)
        : FluxException(CreateMessage(target, providedType)) {}
    static std::string CreateMessage(const FluxVariable& target, const std::string& providedType);
};

/// A variable of a running flow or macro.
class FluxVariable : public Shared, public FluxElement {
    TYPE(FluxVariable, Shared)
public:
    /// With its default. A list begins empty, and is its own.
    explicit FluxVariable(const FlowVariable& input);
    static Ref<FluxVariable> Create(const FlowVariable& input) { return New<FluxVariable>(input); }

    const std::string& Id() const override { return id; }
    const std::string& Name() const { return name; }
    const std::string& Category() const { return category; }
    const FluxType& ValueType() const { return type; }
    const Value& GetValue() const { return value; }
    template <class T>
    T Get() const {
        return FluxValue<T>::Read(value);
    }
    /// Listeners run inside the call. Setting an equal value tells nobody.
    void SetValue(const Value& next);
    IEngineEvent<Value>& Changed() { return changed; }
    /// "Score (int) = 5"
    std::string ToText() const override;

private:
    std::string id, name, category;
    const FluxType& type;
    Value value;
    Event<Value> changed;
    int changedIn = -1, framesInARow = 0; ///< the last frame, and those with a change up to it
};

/// The variables of one running flow or macro, in the order of the document.
class FluxVariables : public Shared {
    TYPE(FluxVariables, Shared)
public:
    explicit FluxVariables(const std::vector<Ref<FlowVariable>>& records);

    const std::vector<Ref<FluxVariable>>& All() const { return variables; }
    auto begin() const { return variables.begin(); }
    auto end() const { return variables.end(); }
    /// The first of that id and type, or none.
    template <class T>
    Ref<FluxVariable> GetById(const std::string& variableId) const {
        for (auto& variable : variables)
            if (variable->Id() == variableId && FluxValue<T>::Fits(variable->ValueType())) return variable;
        return {};
    }
    template <class T>
    Ref<FluxVariable> GetByName(const std::string& variableName) const {
        for (auto& variable : variables)
            if (variable->Name() == variableName && FluxValue<T>::Fits(variable->ValueType())) return variable;
        return {};
    }
    /// Throws when there is none of that id, or it has another type.
    template <class T>
    void SetVariable(const std::string& variableId, const T& value) {
        Set(variableId, ToFluxValue(value), FluxValue<T>::Name(), &FluxValue<T>::Fits);
    }
    void SetVariable(const std::string& variableId, const char* value) { SetVariable(variableId, std::string(value)); }
    void Set(const std::string& variableId, const Value& value, const FluxType& type);

    std::string ToText() const override;

private:
    FluxVariable& Find(const std::string& variableId) const;
    void Set(const std::string& variableId, const Value& value, const std::string& typeName,
             bool (*fits)(const FluxType&));
    std::vector<Ref<FluxVariable>> variables;
};

}
