/*
 * Compiles a condition text into a tree of constraints and finds the functions that answer it. The
 * text is normalized, cut into tokens and nested into scopes, from which `Create` builds the
 * constraints. Evaluation runs down that tree, and a comparison asks the aggregator, which passes
 * the name on to its providers. `Functions` is a provider whose entries come and go at run time,
 * so a compiled requirement sees a change at its next evaluation.
 */
#include "model/requirements/Requirement.h"

#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "model/requirements/RequirementsScopifier.h"

namespace merivo {

/// Whether the parenthesis with which the text begins ends with it.
static bool IsOneGroup(std::string_view text) {
    int open = 0;
    for (size_t i = 0; i < text.size(); i++) {
        open += (text[i] == '(') - (text[i] == ')');
        // The first return to zero decides: in "(a=b)&(c=d)" it comes at the fifth character, not
        // the last. A parenthesis that is never closed gives false.
        if (open == 0) return i + 1 == text.size();
    }
    return false;
}

/// In lower case, without blanks, and with names of functions in place of all comparisons but "=".
static std::string Normalized(std::string_view written) {
    std::string text(written);
    std::erase(text, ' ');
    // The signs of two characters must come before ">" and "<", or ">=" would end as "gt==".
    // "score >= 3" becomes "scoregtoeq=3".
    constexpr std::pair<std::string_view, std::string_view> comparisons[]{
        {"!=", "neq="}, {">=", "gtoeq="}, {"<=", "ltoeq="}, {">", "gt="}, {"<", "lt="}};
    for (auto& [sign, name] : comparisons)
        for (size_t at = 0; (at = text.find(sign, at)) != text.npos; at += name.size())
            text.replace(at, sign.size(), name);
    if (text.starts_with('(') && !IsOneGroup(text)) text = "(" + text + ")";
    return ToLower(text);
}

Ref<Requirement> Requirement::Compile(std::string_view text, Providers providers) {
    auto root = RequirementsScopifier().GenerateScopes(RequirementsTokenizer::Tokenize(Normalized(text)));
    if (root->Scopes().empty()) {
        Console::Error("No scopes in " + std::to_string(root->Id()));
        throw ArgumentOutOfRangeException("text", "The requirement has no comparison.");
    }
    return Create(*root->Scopes().front(), New<FunctionProviderAggregator>(std::move(providers)));
}

Ref<Requirement> Requirement::Create(const RequirementScope& scope, const Ref<FunctionProviderAggregator>& provider) {
    // An operator that had two sides can have lost one by now: in "(x)&a=b" the group holds no
    // comparison, so `RemoveNoScope` leaves a single scope.
    auto part = [&](size_t index) -> const RequirementScope& {
        if (index < scope.Scopes().size()) return *scope.Scopes()[index];
        throw ArgumentOutOfRangeException("text", "A comparison is missing beside an operator.");
    };
    if (scope.Token() == RequirementToken::OperatorAnd())
        return New<AndConstraint>(Create(part(0), provider), Create(part(1), provider));
    if (scope.Token() == RequirementToken::OperatorOr())
        return New<OrConstraint>(Create(part(0), provider), Create(part(1), provider));
    if (scope.Token() == RequirementToken::OperatorEquals())
        return New<FunctionConstraint>(provider, part(0).Token()->Description(), part(1).Token()->Description());
    static const auto& empty = *new Ref(New<Requirement>());
    return empty;
}

bool FunctionConstraint::Evaluate() const {
    if (auto function = provider->GetFunction(functionName)) return function(argument);
    // An unknown name counts as false whatever the sign, since "!=" asks a function of its own and
    // isn't the opposite of "=".
    Console::Error("Failed to get function " + functionName);
    return false;
}

RequirementFunction Requirement::FunctionProviderAggregator::GetFunction(const std::string& name) const {
    RequirementFunction found;
    // Goes on after a hit to notice a second provider with the same name. That shows at
    // evaluation, not in `Compile`.
    for (auto* provider : providers)
        if (auto function = provider->GetFunction(name)) {
            if (found) throw InvalidOperationException("More than one provider has the function " + name + ".");
            found = std::move(function);
        }
    return found;
}

static PerRun<Requirement::Functions> forEverybody;

Requirement::Functions& Requirement::Functions::Default() { return *forEverybody; }

void Requirement::Functions::AddFunction(const std::string& name, RequirementFunction function) {
    auto& known = functions[name];
    if (!known.empty()) Console::Warning("Function " + name + " override");
    // The newcomer waits behind those already there and answers only once they are removed.
    known.push_back(std::move(function));
}

bool Requirement::Functions::RemoveFunction(const std::string& name, const RequirementFunction& function) {
    auto known = functions.find(name);
    if (known == functions.end()) return false;
    auto found = std::ranges::find(known->second, function);
    if (found == known->second.end()) return false;
    // An emptied list stays in the map, which is why `GetFunction` checks for one.
    known->second.erase(found);
    return true;
}

RequirementFunction Requirement::Functions::GetFunction(const std::string& name) const {
    auto known = functions.find(name);
    return known != functions.end() && !known->second.empty() ? known->second.front() : RequirementFunction();
}

}
