/*
 * Builds the variables of a running flow from its document records and carries out every change of
 * their values. FluxVariables makes one variable for each record and hands reads and writes to
 * them by id. A write passes a type check first and then SetValue, which stores the value, tells
 * listeners and writes to the log. Types are compared by address, so the same type must be the
 * same Type object throughout.
 */
#include "flow/engine/values/FluxVariables.h"

#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

std::string FluxVariableAssignmentTypeMismatchException::CreateMessage(const FluxVariable<>& target,
                                                                       const Type& providedType) {
    return "Tried to assign " + target.ToText() + " with " + ReflectionUtility::GetReadableName(providedType);
}

// The value's initializer reads type, so type must stay declared before value in the class.
FluxVariable<>::FluxVariable(const FlowVariable& input)
    : FluxElement(input.resourceId),
      id(input.resourceId),
      name(input.name),
      category(input.category),
      type(FluxTypes::Find(input.type, input.IsCollection(), input.resourceId)),
      value(type.isList ? type.newList() : DefaultValueResolver::Resolve(input, type)) {}

/// Makes the variable for the type of its value, or for a list of them.
struct VariableConstructorProxy {
    template <class T>
    Ref<FluxVariable<>> Construct(const FlowVariable& input) const {
        // Both forms are compiled for each T, and the record decides at run time which one is
        // made.
        if (input.IsCollection()) return New<FluxVariable<Ref<ObservableList<T>>>>(input);
        return New<FluxVariable<T>>(input);
    }
};

Ref<FluxVariable<>> FluxVariable<>::Create(const FlowVariable& input) {
    return FluxTypes::InvokeConstructor(VariableConstructorProxy(), input.type, input);
}

void FluxVariable<>::SetValue(const Value& next) {
    if (value == next) return;
    // Stored before TellChange, because the typed variable reads its own value to pass it on.
    Value old = std::exchange(value, next);
    TellChange();
    // What a flow counts in each frame would fill the log.
    constexpr int mostInARow = 10;
    const int frame = Clock::FrameCount(), former = std::exchange(changedIn, frame);
    // Several changes in one frame count once. Changes in frames 5, 6 and 7 give 1, 2 and 3; a
    // next one in frame 9 starts again at 1. The eleventh frame in a row is no longer logged.
    if (former != frame) framesInARow = former == frame - 1 ? framesInARow + 1 : 1;
    if (framesInARow <= mostInARow)
        Console::Warning("Variable '" + name + "' changed: " + old.ToText() + " -> " + next.ToText());
}

std::string FluxVariable<>::ToText() const { return name + " (" + type.Name() + ") = " + value.ToText(); }

FluxVariables::FluxVariables(const std::vector<Ref<FlowVariable>>& records) {
    variables.reserve(records.size());
    for (auto& record : records) variables.push_back(FluxVariable<>::Create(*record));
}

const FluxVariable<>& FluxVariables::Get(const std::string& variableId, const FluxType& type, int likelyPlace) const {
    auto fits = [&](const Ref<FluxVariable<>>& variable) {
        return &variable->ValueType().type == &type.type && variable->Id() == variableId;
    };
    // A negative place becomes a huge number and fails the bounds check, so it leads to the
    // search.
    const size_t place = static_cast<size_t>(likelyPlace);
    // The place is only a hint: id and type are checked here too, and a wrong hint costs no more
    // than the search.
    if (place < variables.size() && fits(variables[place])) return *variables[place];
    auto found = std::ranges::find_if(variables, fits);
    if (found == variables.end())
        throw FluxException("There is no variable '" + variableId + "' of type " + type.Name() + ".");
    return **found;
}

FluxVariable<>& FluxVariables::Find(const std::string& variableId) const {
    for (auto& variable : variables)
        if (variable->Id() == variableId) return *variable;
    throw KeyNotFoundException(variableId);
}

void FluxVariables::Set(const std::string& variableId, const Value& value, const FluxType& type) {
    FluxVariable<>& variable = Find(variableId);
    // Checked before SetValue, so a mismatch leaves the old value and no listener hears of it.
    if (&variable.ValueType().type != &type.type)
        throw FluxVariableAssignmentTypeMismatchException(variable, type.type);
    variable.SetValue(value);
}

void FluxVariables::Set(const std::string& variableId, const Value& value, const Type& type,
                        bool (*fits)(const FluxType&)) {
    FluxVariable<>& variable = Find(variableId);
    // The caller's rule decides here instead of equal types; the given type only serves the
    // message.
    if (!fits(variable.ValueType())) throw FluxVariableAssignmentTypeMismatchException(variable, type);
    variable.SetValue(value);
}

std::string FluxVariables::ToText() const {
    std::string text = "Variables:\n";
    for (auto& variable : variables) text += "\t" + variable->ToText() + "\n";
    return text;
}

}
