/*
 * Cuts the text of a requirement into tokens and nests them into a tree of scopes. `Tokenize`
 * yields a flat list, from which `GenerateScopes` makes groups, comparisons and operators, gives
 * the operators their two sides and then drops the groups. A scope without a token is a group or
 * the root; one with a token is a comparison, an operator or a side of a comparison. The steps
 * change the same tree and depend on their order.
 */
#include "model/requirements/RequirementsScopifier.h"

#include "engine/core/Exceptions.h"

namespace merivo {

namespace {

// The descriptions of the signs can reach a function: "a=" is read as "(a=)", so its comparison
// asks "a" about "scope_end".
struct RequirementsScopeBeginToken final : RequirementToken {
    RequirementsScopeBeginToken() : RequirementToken("scope_begin") {}
};
struct RequirementsScopeEndToken final : RequirementToken {
    RequirementsScopeEndToken() : RequirementToken("scope_end") {}
};
struct RequirementsEqualsToken final : RequirementToken {
    RequirementsEqualsToken() : RequirementToken("eq") {}
};
struct RequirementsOrToken final : RequirementToken {
    RequirementsOrToken() : RequirementToken("or") {}
};
struct RequirementsAndToken final : RequirementToken {
    RequirementsAndToken() : RequirementToken("and") {}
};
struct RequirementsFunctionToken final : RequirementToken {
    explicit RequirementsFunctionToken(std::string text) : RequirementToken(std::move(text)) {}
};

// One shared token per type, made at first use and never freed, so that a sign in the list can be
// recognised by comparing it with this one.
template <class T>
const Ref<RequirementToken>& Only() {
    static const auto& token = *new Ref<RequirementToken>(New<T>());
    return token;
}

}

const Ref<RequirementToken>& RequirementToken::ScopeBegin() { return Only<RequirementsScopeBeginToken>(); }
const Ref<RequirementToken>& RequirementToken::ScopeEnd() { return Only<RequirementsScopeEndToken>(); }
const Ref<RequirementToken>& RequirementToken::OperatorEquals() { return Only<RequirementsEqualsToken>(); }
const Ref<RequirementToken>& RequirementToken::OperatorOr() { return Only<RequirementsOrToken>(); }
const Ref<RequirementToken>& RequirementToken::OperatorAnd() { return Only<RequirementsAndToken>(); }
Ref<RequirementToken> RequirementToken::Function(std::string text) {
    return New<RequirementsFunctionToken>(std::move(text));
}

// "mood=angry" gives scope begin, "mood", equals, "angry", scope end. A word becomes a token only
// when a sign follows it, so the last one needs the closing parenthesis.
RequirementTokens RequirementsTokenizer::Tokenize(std::string_view text) {
    std::string whole(text);
    if (!whole.starts_with('(')) whole = "(" + whole + ")";
    RequirementTokens tokens;
    std::string current;
    for (char character : whole)
        if (character != ' ') current = CheckTokenFrom(tokens, std::move(current) + character, character);
    return tokens;
}

std::string RequirementsTokenizer::CheckTokenFrom(RequirementTokens& tokens, std::string current, char character) {
    const Ref<RequirementToken>* sign;
    switch (character) {
        case '(':
            tokens.push_back(RequirementToken::ScopeBegin()); // what stands before it says nothing
            return {};
        case ')':
            sign = &RequirementToken::ScopeEnd();
            break;
        case '=':
            sign = &RequirementToken::OperatorEquals();
            break;
        case '|':
            sign = &RequirementToken::OperatorOr();
            break;
        case '&':
            sign = &RequirementToken::OperatorAnd();
            break;
        default:
            return current;
    }
    ExtractPreceding(tokens, current);
    tokens.push_back(*sign);
    return {};
}

void RequirementsTokenizer::ExtractPreceding(RequirementTokens& tokens, const std::string& current) {
    // The text ends with the sign just read; when it is nothing else, as for the "&" in ")&", no
    // word stood before it.
    if (current.size() > 1) tokens.push_back(RequirementToken::Function(current.substr(0, current.size() - 1)));
}

static int scopeCount = 0;

RequirementScope::RequirementScope(RequirementScope* parent, Ref<RequirementToken> token)
    : RequirementToken("Scope"), id(scopeCount++), parent(parent), token(std::move(token)) {}

// Once it has its sides, an operator is a finished part like a comparison, and another operator
// can take it as a side.
bool RequirementScope::IsLooseOperator() const {
    return scopes.empty() && (token == RequirementToken::OperatorAnd() || token == RequirementToken::OperatorOr());
}

Ref<RequirementScope> RequirementScope::Add(Ref<RequirementToken> ofToken) {
    return scopes.emplace_back(New<RequirementScope>(this, std::move(ofToken)));
}

void RequirementScope::SetScopes(std::vector<Ref<RequirementScope>> value) {
    scopes = std::move(value);
    for (auto& scope : scopes) scope->parent = this;
}

Ref<RequirementScope> RequirementsScopifier::GenerateScopes(RequirementTokens ofText) {
    tokens = std::move(ofText);
    auto root = New<RequirementScope>();
    ScopifyTokens(root);
    // The groups must still be there when operators take their sides, or the parentheses in
    // "a=1&(b=2|c=3)" would have no effect.
    ResolveAndOr(*root);
    RemoveNoScope(*root);
    return root;
}

void RequirementsScopifier::ScopifyTokens(const Ref<RequirementScope>& root) const {
    // Bounds how deep the later steps call themselves for nested groups. The outer pair counts
    // too.
    constexpr int deepest = 100;
    RequirementScope* scope = root.Get();
    int depth = 0;
    // A word alone makes no scope; it counts only beside an "=".
    for (size_t i = 0; i < tokens.size(); i++) {
        if (tokens[i] == RequirementToken::ScopeBegin()) {
            if (++depth > deepest)
                throw ArgumentOutOfRangeException("text", "The requirement has too many parentheses.");
            scope = scope->Add({}).Get();
        } else if (tokens[i] == RequirementToken::ScopeEnd()) {
            // The root has no parent, so a ")" too many is ignored there.
            if (scope->Parent()) scope = scope->Parent(), depth--;
        } else if (tokens[i] == RequirementToken::OperatorEquals()) {
            // Where a comparison lacks a side, the sign that stands there in its place counts by its name.
            auto comparison = scope->Add(tokens[i]);
            // The list from `Tokenize` begins with a scope begin, so an "=" has a token before it.
            comparison->Add(tokens.at(i - 1));
            comparison->Add(tokens.at(i + 1));
        } else if (tokens[i] == RequirementToken::OperatorAnd() || tokens[i] == RequirementToken::OperatorOr()) {
            scope->Add(tokens[i]);
        }
    }
}

void RequirementsScopifier::ResolveAndOr(RequirementScope& scope) {
    for (auto& group : scope.Scopes())
        if (!group->Token()) ResolveAndOr(*group);
    // Each round joins neighbours in pairs. With comparisons a to d, "a&b|c&d" becomes (a&b), "|",
    // (c&d) in the first round and a single scope in the second.
    while (std::ranges::any_of(scope.Scopes(), [](auto& each) { return each->IsLooseOperator(); })) {
        std::vector<Ref<RequirementScope>> joined;
        // This is the scope's own list, so the new one is built beside it and replaces it only at
        // the end of the round.
        auto& parts = scope.Scopes();
        for (size_t i = 0; i < parts.size(); i++) {
            const bool hasNeighbours = !joined.empty() && i + 1 < parts.size();
            if (!parts[i]->IsLooseOperator() || !hasNeighbours) {
                joined.push_back(parts[i]);
                continue;
            }
            auto left = std::exchange(joined.back(), parts[i]);
            parts[i]->SetScopes({left, parts[i + 1]});
            // The operator behind a pair waits for the next round.
            i++;
            if (i + 1 < parts.size()) joined.push_back(parts[++i]);
        }
        // Nothing was joined, as in "&a=b", where the operator has no left side; without the
        // exception the loop would never end.
        if (joined.size() == parts.size())
            throw ArgumentOutOfRangeException("text", "A comparison is missing beside an operator.");
        scope.SetScopes(std::move(joined));
    }
}

// What stood in parentheses comes last, so that a plain comparison is asked before a group: content relies on it.
void RequirementsScopifier::RemoveNoScope(RequirementScope& scope) {
    std::vector<Ref<RequirementScope>> all = scope.Scopes(), kept;
    // The list grows during the walk, hence the index and the copied Ref. In "(a=1|b=2)&c=3" the
    // "&" ends up with c=3 first and the "|" second.
    for (size_t i = 0; i < all.size(); i++) {
        Ref<RequirementScope> each = all[i];
        if (each->Token()) kept.push_back(each);
        else all.insert(all.end(), each->Scopes().begin(), each->Scopes().end());
    }
    scope.SetScopes(std::move(kept));
    for (auto& each : scope.Scopes()) RemoveNoScope(*each);
}

}
