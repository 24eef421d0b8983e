/*
 * Turns a callback that yields a number into functions that requirements find by name. The public
 * methods give the names, the private predicates the answers, and `Functions` pairs them. Between
 * `AttachTo` and `Detach` the registry holds functions that call into this object, and this object
 * points to the registry, which must therefore live until `Detach`.
 */
#pragma once

#include "model/requirements/Requirement.h"

namespace merivo {

/// A whole number that requirements can compare: `score > 3`; equality is written `scoreeq = 3`.
class RequirementProperty : public Shared {
public:
    RequirementProperty(std::string name, std::function<int()> value)
        : name(std::move(name)), value(std::move(value)) {}

    std::string EqualFunctionName() const { return name + "eq"; }
    // This suffix and those below must match what `Requirement::Compile` puts in place of the
    // signs: "score>=3" asks for "scoregtoeq".
    std::string GreaterThanFunctionName() const { return name + "gt"; }
    std::string LessThanFunctionName() const { return name + "lt"; }
    std::string GreaterThanOrEqualFunctionName() const { return name + "gtoeq"; }
    std::string LessThanOrEqualFunctionName() const { return name + "ltoeq"; }

    void AttachTo(Requirement::Functions& registry);
    void Detach();
    int PropertyValue() const { return value(); }
    bool isDebugEnabled = false;

private:
    bool IsEqualTo(const std::string& argument) { return Compare("IsPropertyEqualTo", argument) == 0; }
    bool IsGreaterThan(const std::string& argument) { return Compare("IsPropertyGreaterThan", argument) > 0; }
    bool IsLessThan(const std::string& argument) { return Compare("IsPropertyLessThan", argument) < 0; }
    bool IsGreaterThanOrEqualTo(const std::string& argument) {
        return Compare("IsPropertyGreaterThanOrEqualTo", argument) >= 0;
    }
    bool IsLessThanOrEqualTo(const std::string& argument) {
        return Compare("IsPropertyLessThanOrEqualTo", argument) <= 0;
    }
    int Compare(const char* question, const std::string& argument) const;
    std::vector<std::pair<std::string, RequirementFunction>> Functions();

    // Must be in lower case, since compiled texts are and the registry compares names exactly.
    std::string name;
    std::function<int()> value;
    // Null while detached; not owned.
    Requirement::Functions* attachedTo = nullptr;
};

}
