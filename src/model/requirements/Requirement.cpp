#include "model/requirements/Requirement.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

using Node = std::unique_ptr<Requirement>;
using Providers = std::vector<const IRequirementFunctionProvider*>;

class AndConstraint : public Requirement {
public:
    AndConstraint(Node left, Node right) : left(std::move(left)), right(std::move(right)) {}
    bool Evaluate() const override { return left->Evaluate() && right->Evaluate(); }

private:
    Node left, right;
};

class OrConstraint : public Requirement {
public:
    OrConstraint(Node left, Node right) : left(std::move(left)), right(std::move(right)) {}
    bool Evaluate() const override { return left->Evaluate() || right->Evaluate(); }

private:
    Node left, right;
};

class FunctionConstraint : public Requirement {
public:
    FunctionConstraint(Providers providers, std::string name, std::string argument)
        : providers(std::move(providers)), name(std::move(name)), argument(std::move(argument)) {}

    // Looked up each time: the player may have come or gone since the last one.
    bool Evaluate() const override {
        RequirementFunction found;
        for (auto* provider : providers)
            if (auto function = provider->GetFunction(name)) {
                if (found) throw InvalidOperationException("More than one provider has the function " + name + ".");
                found = std::move(function);
            }
        if (found) return found(argument);
        Console::Error("Failed to get function " + name);
        return false;
    }

private:
    Providers providers;
    std::string name, argument;
};

/// One text on its way to a tree.
class Compiler {
public:
    Compiler(std::string_view text, const Providers& providers) : text(Normalized(text)), providers(providers) {}

    Node Compile() {
        const int root = scopes++;
        if (!text.starts_with('(')) scopes++;
        Node all = Level(0);
        if (!all) {
            Console::Error("No scopes in " + std::to_string(root));
            throw ArgumentOutOfRangeException("text", "The requirement has no comparison.");
        }
        return all;
    }

private:
    struct Part {
        Node node;       // none for an operator
        char joiner = 0; // '&' or '|'
        bool isGroup = false;
    };

    static std::string Normalized(std::string_view text) {
        std::string result;
        for (size_t i = 0; i < text.size(); i++) {
            char c = text[i];
            if (c == ' ') continue;
            size_t next = text.find_first_not_of(' ', i + 1);
            bool isWithEquals = next != text.npos && text[next] == '=';
            if (c == '!' && isWithEquals) result += "neq=", i = next;
            else if (c == '>') result += isWithEquals ? "gtoeq=" : "gt=", i = isWithEquals ? next : i;
            else if (c == '<') result += isWithEquals ? "ltoeq=" : "lt=", i = isWithEquals ? next : i;
            else result += c;
        }
        return ToLower(result);
    }

    std::string Word() {
        size_t start = std::exchange(at, std::min(text.find_first_of("()&|=", at), text.size()));
        return text.substr(start, at - start);
    }

    /// Where a comparison lacks a side, the sign that stands there in its place counts by its name.
    static std::string NameOf(char sign) {
        switch (sign) {
            case '(':
                return "scope_begin";
            case '=':
                return "eq";
            case '&':
                return "and";
            case '|':
                return "or";
            default:
                return "scope_end";
        }
    }

    Node Level(int depth) {
        if (depth > 100) throw ArgumentOutOfRangeException("text", "The requirement has too many parentheses.");
        std::vector<Part> parts;
        while (at < text.size()) {
            char c = text[at];
            if (c == '(') {
                at++, scopes++;
                Node group = Level(depth + 1);
                if (group) parts.push_back({std::move(group), 0, true});
            } else if (c == ')') {
                at++;
                if (depth > 0) break;
            } else if (c == '&' || c == '|') {
                at++, scopes++;
                parts.push_back({nullptr, c});
            } else {
                std::string name = Word();
                if (name.empty()) name = NameOf(at > 0 ? text[at - 1] : '(');
                // A word without comparison says nothing.
                if (at < text.size() && text[at] == '=') {
                    at++, scopes += 3;
                    std::string argument = Word();
                    if (argument.empty()) argument = NameOf(at < text.size() ? text[at] : ')');
                    parts.push_back(
                        {std::make_unique<FunctionConstraint>(providers, std::move(name), std::move(argument))});
                }
            }
        }
        return Join(std::move(parts));
    }

    static Node Join(std::vector<Part> parts) {
        while (std::ranges::any_of(parts, [](auto& part) { return part.joiner != 0; })) {
            std::vector<Part> joined;
            for (size_t i = 0; i < parts.size(); i++) {
                bool takes = i + 2 < parts.size() && parts[i].node && parts[i + 1].joiner && parts[i + 2].node;
                if (!takes) {
                    joined.push_back(std::move(parts[i]));
                    continue;
                }
                auto& [left, none, isGroup] = parts[i];
                auto& right = parts[i + 2];
                // Content relies on this: behind a group, the plain comparison is asked first.
                if (isGroup && !right.isGroup) std::swap(left, right.node);
                Node node;
                if (parts[i + 1].joiner == '&')
                    node = std::make_unique<AndConstraint>(std::move(left), std::move(right.node));
                else node = std::make_unique<OrConstraint>(std::move(left), std::move(right.node));
                joined.push_back({std::move(node)});
                i += 2;
                // The operator behind a pair waits for the next round.
                if (i + 1 < parts.size()) joined.push_back(std::move(parts[++i]));
            }
            if (joined.size() == parts.size())
                throw ArgumentOutOfRangeException("text", "A comparison is missing beside an operator.");
            parts = std::move(joined);
        }
        return parts.empty() ? nullptr : std::move(parts.front().node);
    }

    /// Levels, operators and comparisons with their two sides, of all texts so far: the log numbers texts by it.
    static inline int scopes = 0;

    std::string text;
    const Providers& providers;
    size_t at = 0;
};

}

std::unique_ptr<Requirement> Requirement::Compile(std::string_view text, Providers providers) {
    return Compiler(text, providers).Compile();
}

}
