#pragma once

#include <memory>
#include <string_view>

#include "model/requirements/RequirementFunctions.h"

namespace merivo {

/// A condition that content writes as text: `tag = angry & (mood = negative | playertag != vip)`.
///
/// Each comparison asks the function of that name; `!=`, `>=`, `<=`, `>` and `<` ask one whose name ends in "neq",
/// "gtoeq", "ltoeq", "gt" or "lt". Blanks and letter case don't count. Without parentheses, several "&" and "|" beside
/// each other join in pairs from the left, neither before the other.
class Requirement {
public:
    /// The providers must live as long as the result. Throws for a text without any comparison, or with a missing one.
    static std::unique_ptr<Requirement> Compile(std::string_view text,
                                                std::vector<const IRequirementFunctionProvider*> providers);

    virtual ~Requirement() = default;
    virtual bool Evaluate() const = 0;
};

}
