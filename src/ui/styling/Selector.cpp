/*
 * Turns the selector of a rule into parts that can be tested against an element, and carries out
 * the rule's declarations on a target. The constructor of `CompoundSelector` sends the selector
 * through `Add`, which has each simple selector cut up by `ParseSimpleSelector` and collects the
 * results in order. Names of types and classes become numbers on the way, so that `Matches`
 * compares them with the element's keys, while ids are compared as text. Each declaration is
 * paired with its applier beforehand, which leaves `ApplyTo` only to call them.
 */
#include "ui/styling/Selector.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Enums.h"
#include "ui/styling/HierarchyElement.h"

namespace merivo::frondle {

namespace {

// `is_transparent`, together with `equal_to<>`, lets the map be searched by a `string_view`
// without making a string first.
struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};
PerRun<std::unordered_map<std::string, int, TextHash, std::equal_to<>>> names;

constexpr bool IsWord(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
           static_cast<signed char>(c) < 0; // letters of other languages
}

// Hyphens count here, though not in `IsWord`: from 1 on, `.big-box` ends at 8, its full length.
// When nothing fits, `at` comes back unchanged.
size_t EndOfName(std::string_view text, size_t at) {
    while (at < text.size() && (IsWord(text[at]) || text[at] == '-')) at++;
    return at;
}

/// The part at the front of `text`, and its length; 0 when there is none. A single letter is no type.
std::pair<SelectorPart, size_t> TakePart(std::string_view text) {
    // `text` must not be empty; the loop in `ExtractParts` sees to that.
    const char first = text.front();
    size_t end = EndOfName(text, 1);
    std::string name(text.substr(1, end - 1));
    // An id needs a word character in one of its first two places: `#-a` is one, `#--` is not.
    if (first == '#' && end > 1 && (IsWord(text[1]) || (end > 2 && IsWord(text[2]))))
        return {{SelectorType::Id, std::move(name)}, end};
    if (first == '.' && end > 1) return {{SelectorType::Class, std::move(name)}, end};
    if (first == ':' && end > 1) {
        // Sought from the back, so that inner brackets stay inside: `:not(:is(.a))` yields
        // `:is(.a)`. With nothing between the brackets it counts as a plain pseudo class.
        size_t close = text.rfind(')');
        if (end < text.size() && text[end] == '(' && close != text.npos && close > end + 1)
            return {{SelectorType::RecursivePseudoClass, std::string(text.substr(end + 1, close - end - 1))},
                    close + 1};
        return {{SelectorType::PseudoClass, std::move(name)}, end};
    }
    if (first != '-') {
        for (end = 1; end < text.size() && IsWord(text[end]);) end++;
        if (end > 1) return {{SelectorType::Type, std::string(text.substr(0, end))}, end};
    }
    if (first == '*') return {{SelectorType::Wildcard, "*"}, 1};
    return {{}, first == ' ' ? size_t{1} : 0};
}

}

int StyleNames::Add(std::string_view name) {
    auto known = names->find(name);
    // The size is read before the entry goes in, so the first name gets 0 and the next 1. A name
    // that is known keeps its number.
    if (known == names->end()) known = names->emplace(name, static_cast<int>(names->size())).first;
    return known->second;
}

bool SelectorCombinatorUtil::TryFromChar(char character, SelectorCombinator& combinator) {
    // Written even when the answer is false; only the result tells whether the value is a known
    // one.
    combinator = static_cast<SelectorCombinator>(character);
    // The length is given because the text starts with a zero character, which would otherwise end
    // it at once. Zero has to be accepted, as `AddComplex` passes it for the last part.
    return std::string_view("\0>~+ ", 5).find(character) != std::string_view::npos;
}

std::string SelectorCombinatorUtil::Stringify(SelectorCombinator combinator) {
    if (combinator == SelectorCombinator::None) return {};
    const char character = static_cast<char>(combinator);
    if (!TryFromChar(character, combinator))
        throw ArgumentOutOfRangeException("combinator", "Undefined enum value for type SelectorCombinator");
    return {character};
}

std::string SelectorPart::ToText() const {
    static constexpr std::pair<SelectorType, std::string_view> prefixes[] = {{SelectorType::Wildcard, "*"},
                                                                             {SelectorType::Type, ""},
                                                                             {SelectorType::Class, "."},
                                                                             {SelectorType::PseudoClass, "::"},
                                                                             {SelectorType::Id, "#"}};
    // The class `red` reads `[.red]`. Kinds that are not in the table leave the loop and end in
    // `ThrowUnknown`.
    for (auto& [known, prefix] : prefixes)
        if (type == known) return "[" + std::string(prefix) + value + "]";
    ThrowUnknown("type", type);
}

std::string Selector::ToText() const {
    std::string text = SelectorCombinatorUtil::Stringify(followingCombinator);
    // The combinator stands in front, though it follows the parts: `>` with the type `Button` and
    // the class `red` gives `>[Button], [.red]`.
    for (auto& part : parts) text += (&part == &parts.front() ? "" : ", ") + part.ToText();
    return text;
}

// All parts must hold for this one element; `followingCombinator` plays no role here. Without
// parts nothing matches, where the bare loop would let everything through.
bool Selector::Matches(const HierarchyElement& element) const {
    if (parts.empty()) return false;
    for (auto& part : parts) {
        switch (part.type) {
            case SelectorType::Wildcard:
                break;
            case SelectorType::Type:
            case SelectorType::Class:
                if (!element.IsMember(part.key)) return false;
                break;
            case SelectorType::Id:
                if (!element.HasId(part.value)) return false;
                break;
            case SelectorType::PseudoClass:
            case SelectorType::RecursivePseudoClass:
                Console::Log(Value(part.type).ToText() + ": " + part.value + " not supported!");
                return false;
            case SelectorType::Unknown:
                return false;
        }
    }
    return true;
}

std::optional<std::vector<SelectorPart>> SelectorPart::ExtractParts(std::string_view text) {
    std::vector<SelectorPart> parts;
    for (size_t at = 0; at < text.size();) {
        auto [part, length] = TakePart(text.substr(at));
        if (length > 0) parts.push_back(std::move(part));
        // Moves on by at least one, or a character that starts no part would hold the loop
        // forever. In `::before` the first colon is passed over and `:before` becomes a pseudo
        // class.
        at += std::max<size_t>(length, 1);
    }
    if (!parts.empty()) return parts;
    Console::Log("Unabled to parse selector: " + std::string(text));
    return {};
}

std::optional<std::vector<SelectorPart>> CompoundSelector::ParseSimpleSelector(std::string_view text) {
    auto parts = SelectorPart::ExtractParts(text);
    if (!parts) return {};
    auto has = [&](SelectorType type) { return std::ranges::find(*parts, type, &SelectorPart::type) != parts->end(); };
    // One refused part refuses the whole text, since the remaining parts alone would match more
    // than was written. Plain pseudo classes get through here, but `Matches` turns them down.
    if (has(SelectorType::Unknown)) return Console::Error("Unsupported selector detected"), std::nullopt;
    if (has(SelectorType::RecursivePseudoClass))
        return Console::Error("Recursive selector detected: " + std::string(text)), std::nullopt;
    for (auto& part : *parts) {
        if (part.type == SelectorType::Type) part.key = StyleNames::ForType(part.value);
        if (part.type == SelectorType::Class) part.key = StyleNames::ForClass(part.value);
    }
    return parts;
}

// Only a pointer to the rule is kept, so the rule must outlive this object. Its declarations must
// also keep their number and order, as `appliers` is read by the same index.
CompoundSelector::CompoundSelector(const CssRule& rule)
    : rule(&rule), specificity(CssUtil::CalculateSpecificity(rule.selector)) {
    Add(rule.selector);
    for (auto& declaration : rule.declarations) {
        auto known = Styler::Find(declaration.name);
        appliers.push_back(known ? known : &Styler::ApplyStyleProperty); // which logs that it is unknown
    }
}

void CompoundSelector::ApplyTo(StyleTarget& target, const Ref<ICssSource>& source) const {
    for (size_t i = 0; i < appliers.size(); i++) {
        auto& declaration = rule->declarations[i];
        if (declaration.term.kind == CssTerm::Kind::None) continue;
        // Caught inside the loop, so that a declaration that fails costs only itself and the later
        // ones are still applied.
        try {
            appliers[i](target, declaration);
        } catch (const Exception& problem) {
            const std::string text =
                "'" + declaration.name + "' of " + SelectorString() + " is skipped: " + problem.Message();
            source ? source->Report(text, declaration.line) : Console::Error(text);
        }
    }
}

// A list calls this again for each member, so nested lists end up flat in `selectors`. A position
// adds nothing.
void CompoundSelector::Add(const CssSelector& selector) {
    switch (selector.kind) {
        case CssSelector::Kind::Compound:
            Console::Warning("Simple selector wrapped in SelectorList");
            [[fallthrough]];
        case CssSelector::Kind::Simple:
            if (auto parts = ParseSimpleSelector(selector.text)) selectors.emplace_back(std::move(*parts));
            break;
        case CssSelector::Kind::List:
            for (auto& member : selector.parts) Add(member);
            break;
        case CssSelector::Kind::Complex:
            AddComplex(selector);
            break;
        case CssSelector::Kind::Position:
            break;
    }
}

void CompoundSelector::AddComplex(const CssSelector& selector) {
    constexpr size_t most = 500; // matching goes into them step by step
    // Checked before any part is added: 500 parts pass, while 501 leave `selectors` as it was.
    if (selector.parts.size() > most) return Console::Error("Unable to parse: a selector with too many parts");
    for (size_t i = 0; i < selector.parts.size(); i++) {
        const std::string& text = selector.parts[i].text;
        if (selector.parts[i].kind == CssSelector::Kind::Compound)
            Console::Warning("Unwrapping simple selecter from AggregateSelectorList");
        if (text.empty()) return Console::Error("Expected simple selector inside complex selector ");
        auto parts = ParseSimpleSelector(text);
        if (!parts) return Console::Error("Unable to parse: " + text);
        // Combinators stand between the parts, so three parts have two of them: indexes 0 and 1
        // are read, and the last part gets 0 instead of a read past the end.
        char combinator = i + 1 < selector.parts.size() ? selector.combinators[i] : 0;
        SelectorCombinator following;
        if (!SelectorCombinatorUtil::TryFromChar(combinator, following))
            Console::Error("Unsupported selector delimiter: " + std::string(1, combinator));
        selectors.emplace_back(std::move(*parts), following);
    }
}

}
