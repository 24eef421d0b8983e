#pragma once

#include <map>
#include <string_view>

#include "model/requirements/IRequirementFunctionProvider.h"

namespace merivo {

class RequirementScope;

/// A condition that content writes as text: `tag = angry & (mood = negative | playertag != vip)`.
///
/// Each comparison asks the function of that name; `!=`, `>=`, `<=`, `>` and `<` ask one whose name ends in "neq",
/// "gtoeq", "ltoeq", "gt" or "lt". Blanks and letter case don't count. Without parentheses, several "&" and "|" beside
/// each other join in pairs from the left, neither before the other.
class Requirement : public Shared {
public:
    using Providers = std::vector<const IRequirementFunctionProvider*>;
    class Functions;
    class FunctionProviderAggregator;

    /// The providers must live as long as the result. Throws for a text without any comparison, or with a missing one.
    static Ref<Requirement> Compile(std::string_view text, Providers providers);

    Requirement() = default;
    Requirement(Ref<Requirement> left, Ref<Requirement> right) : left(std::move(left)), right(std::move(right)) {}

    const Ref<Requirement>& Left() const { return left; }
    const Ref<Requirement>& Right() const { return right; }
    /// One of both is enough. Without them nothing holds.
    virtual bool Evaluate() const { return left && right && (left->Evaluate() || right->Evaluate()); }

private:
    static Ref<Requirement> Create(const RequirementScope& scope, const Ref<FunctionProviderAggregator>& provider);

    Ref<Requirement> left, right;
};

class AndConstraint : public Requirement {
public:
    using Requirement::Requirement;
    bool Evaluate() const override { return Left() && Right() && Left()->Evaluate() && Right()->Evaluate(); }
};

class OrConstraint : public Requirement {
public:
    using Requirement::Requirement;
};

/// Functions by name. Of several with one name the oldest answers.
class Requirement::Functions : public IRequirementFunctionProvider {
public:
    /// What holds for everybody, such as the player's tags.
    static Functions& Default();

    void AddFunction(const std::string& name, RequirementFunction function);
    /// False when it isn't there.
    bool RemoveFunction(const std::string& name, const RequirementFunction& function);
    RequirementFunction GetFunction(const std::string& name) const override;

private:
    std::map<std::string, std::vector<RequirementFunction>> functions;
};

/// Several providers, of which only one may know a name.
class Requirement::FunctionProviderAggregator : public Shared, public IRequirementFunctionProvider {
public:
    explicit FunctionProviderAggregator(Providers providers) : providers(std::move(providers)) {}
    RequirementFunction GetFunction(const std::string& name) const override;

private:
    Providers providers;
};

/// A comparison. Its function is looked up each time: the player may have come or gone since the last one.
class FunctionConstraint : public Requirement {
public:
    FunctionConstraint(Ref<FunctionProviderAggregator> provider, std::string functionName, std::string argument)
        : provider(std::move(provider)), functionName(std::move(functionName)), argument(std::move(argument)) {}

    const std::string& FunctionName() const { return functionName; }
    const std::string& Argument() const { return argument; }
    bool Evaluate() const override;

private:
    Ref<FunctionProviderAggregator> provider;
    std::string functionName, argument;
};

}
