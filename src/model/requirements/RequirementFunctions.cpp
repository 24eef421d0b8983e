/*
 * Keeps functions by name in the order they were added and hands out the oldest; its default
 * instance is apart from that of `Requirement::Functions`.
 */
#include "model/requirements/RequirementFunctions.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<RequirementFunctions> forEverybody;

RequirementFunctions& RequirementFunctions::Default() { return *forEverybody; }

void RequirementFunctions::AddFunction(const std::string& name, RequirementFunction function) {
    auto& known = functions[name];
    if (!known.empty()) Console::Warning("Function " + name + " override");
    known.push_back(std::move(function));
}

bool RequirementFunctions::RemoveFunction(const std::string& name, const RequirementFunction& function) {
    auto known = functions.find(name);
    if (known == functions.end()) return false;
    // Equality goes by owner and method, so a function bound anew finds the one added before. Of
    // several equal entries, one goes per call.
    auto found = std::ranges::find(known->second, function);
    if (found == known->second.end()) return false;
    known->second.erase(found);
    return true;
}

RequirementFunction RequirementFunctions::GetFunction(const std::string& name) const {
    auto known = functions.find(name);
    // A name whose functions were all removed still has its empty list.
    return known != functions.end() && !known->second.empty() ? known->second.front() : RequirementFunction();
}

}
