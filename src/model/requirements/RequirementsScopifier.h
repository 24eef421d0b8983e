#pragma once

#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A word of a requirement, or one of its five signs, of which there is one each.
class RequirementToken : public Shared {
    TYPE(RequirementToken, Shared)
public:
    static const Ref<RequirementToken>& ScopeBegin();
    static const Ref<RequirementToken>& ScopeEnd();
    static const Ref<RequirementToken>& OperatorEquals();
    static const Ref<RequirementToken>& OperatorOr();
    static const Ref<RequirementToken>& OperatorAnd();
    /// The name of a function, or its argument.
    static Ref<RequirementToken> Function(std::string text);

    const std::string& Description() const { return description; }

protected:
    explicit RequirementToken(std::string description) : description(std::move(description)) {}

private:
    std::string description;
};

using RequirementTokens = std::vector<Ref<RequirementToken>>;

/// Cuts the text of a requirement into its tokens.
class RequirementsTokenizer {
public:
    static RequirementTokens Tokenize(std::string_view text);
    /// Takes the text since the last sign, with the character that was just read. Gives what remains of it.
    static std::string CheckTokenFrom(RequirementTokens& tokens, std::string current, char character);
    /// Adds what stands before the sign at the end.
    static void ExtractPreceding(RequirementTokens& tokens, const std::string& current);
};

/// A part of a requirement: what its token stands for, or all between two parentheses when it has none.
class RequirementScope : public RequirementToken {
    TYPE(RequirementScope, RequirementToken)
public:
    explicit RequirementScope(RequirementScope* parent = nullptr, Ref<RequirementToken> token = {});

    /// One more than that of the scope before it, of all texts so far. The log numbers texts by it.
    int Id() const { return id; }
    RequirementScope* Parent() const { return parent; }
    const Ref<RequirementToken>& Token() const { return token; }
    const std::vector<Ref<RequirementScope>>& Scopes() const { return scopes; }
    /// Whether it joins its neighbours, and hasn't yet.
    bool IsLooseOperator() const;

    Ref<RequirementScope> Add(Ref<RequirementToken> token);
    void SetScopes(std::vector<Ref<RequirementScope>> value);

private:
    int id;
    RequirementScope* parent; // which holds this one
    Ref<RequirementToken> token;
    std::vector<Ref<RequirementScope>> scopes;
};

/// Makes a tree of the tokens, in which each operator has what it joins below it.
class RequirementsScopifier {
public:
    Ref<RequirementScope> GenerateScopes(RequirementTokens tokens);

    // Its steps.
    void ScopifyTokens(const Ref<RequirementScope>& root) const;
    static void ResolveAndOr(RequirementScope& scope);
    static void RemoveNoScope(RequirementScope& scope);

private:
    RequirementTokens tokens;
};

}
