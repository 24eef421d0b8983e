/*
 * Offers a number to requirements as five functions, one per comparison, and takes them back
 * again. The registry calls the bound methods, which go through `Compare` and read the number at
 * that moment. `AttachTo` and `Detach` each build the list anew and rely on functions with the
 * same owner and method being equal.
 */
#include "model/requirements/RequirementProperty.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Convert.h"

namespace merivo {

std::vector<std::pair<std::string, RequirementFunction>> RequirementProperty::Functions() {
    return {{EqualFunctionName(), Bind<&RequirementProperty::IsEqualTo>(this)},
            {GreaterThanFunctionName(), Bind<&RequirementProperty::IsGreaterThan>(this)},
            {LessThanFunctionName(), Bind<&RequirementProperty::IsLessThan>(this)},
            {GreaterThanOrEqualFunctionName(), Bind<&RequirementProperty::IsGreaterThanOrEqualTo>(this)},
            {LessThanOrEqualFunctionName(), Bind<&RequirementProperty::IsLessThanOrEqualTo>(this)}};
}

void RequirementProperty::AttachTo(Requirement::Functions& registry) {
    // Leaves the former registry first, so that attaching twice adds no duplicates.
    Detach();
    attachedTo = &registry;
    for (auto& [function, ask] : Functions()) registry.AddFunction(function, ask);
}

void RequirementProperty::Detach() {
    auto* registry = std::exchange(attachedTo, nullptr);
    if (!registry) return;
    bool wereAllThere = true;
    // `&=` doesn't stop at a failure, so the remaining functions are still removed.
    for (auto& [function, ask] : Functions()) wereAllThere &= registry->RemoveFunction(function, ask);
    if (!wereAllThere) Console::Warning("Not all functions were removed successfully... PropertyName: " + name);
}

int RequirementProperty::Compare(const char* question, const std::string& argument) const {
    int present = PropertyValue();
    if (isDebugEnabled) Console::Log(name + "." + question + ":" + argument + " (" + std::to_string(present) + ")");
    int wanted = Convert::ToInt(argument);
    // Gives -1, 0 or 1 without a subtraction that could overflow: 5 against "3" gives 1.
    return present < wanted ? -1 : present > wanted;
}

}
