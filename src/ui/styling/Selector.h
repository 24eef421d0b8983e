#pragma once

#include "ui/styling/CssSource.h"
#include "ui/styling/Styler.h"

namespace merivo {

class HierarchyElement;

namespace frondle {

enum class SelectorType { Unknown, Wildcard, Type, Class, PseudoClass, RecursivePseudoClass, Id };

/// How an element stands to the one that the selector on the left is about.
enum class SelectorCombinator : uint16_t {
    None = 0,
    Child = '>',
    Descendent = ' ',
    Sibling = '~',
    AdjacentSibling = '+'
};

struct SelectorCombinatorUtil {
    /// False for a character that is none. It is taken all the same, and then nothing matches.
    static bool TryFromChar(char character, SelectorCombinator& combinator);
    static std::string Stringify(SelectorCombinator combinator);
};

struct SelectorPart {
    SelectorType type = SelectorType::Unknown;
    std::string value;
    int key = 0; ///< of types and classes, see `StyleNames`
    bool operator==(const SelectorPart& other) const { return type == other.type && value == other.value; }
    /// "[.card]"
    std::string ToText() const;
    /// Of a selector without combinators. None, with a line in the log, for a text that has no part at all.
    static std::optional<std::vector<SelectorPart>> ExtractParts(std::string_view text);
};

/// What one element has to be.
struct Selector {
    explicit Selector(std::vector<SelectorPart> parts, SelectorCombinator following = SelectorCombinator::None)
        : parts(std::move(parts)), followingCombinator(following) {}

    std::vector<SelectorPart> parts;
    SelectorCombinator followingCombinator;

    const SelectorPart& LastPart() const { return parts.back(); }
    bool Matches(const HierarchyElement& element) const;
    std::string ToText() const;
};

/// A rule that is ready to be matched. Members of a comma-separated list stand in one chain with all others: an element
/// must fit all of them.
class CompoundSelector {
public:
    explicit CompoundSelector(const CssRule& rule);

    int Specificity() const { return specificity; }
    const std::string& SelectorString() const { return rule->selector.text; }
    const std::vector<Selector>& Selectors() const { return selectors; }
    const std::vector<CssDeclaration>& StyleProperties() const { return rule->declarations; }
    /// All declarations in their order. One that can't be applied is skipped, and reported to the source.
    void ApplyTo(StyleTarget& target, const Ref<ICssSource>& source) const;

    /// None, with a line in the log, for what can't be matched.
    static std::optional<std::vector<SelectorPart>> ParseSimpleSelector(std::string_view text);

private:
    void Add(const CssSelector& selector);
    void AddComplex(const CssSelector& selector);

    const CssRule* rule; ///< of the sheet, which the tree holds
    int specificity;
    std::vector<Selector> selectors;
    std::vector<StylePropertyApplier> appliers; ///< one for each declaration
};

/// A rule that applies to an element.
struct SelectorMatch {
    const HierarchyElement* element;
    const CompoundSelector* compoundSelector;
};

/// One number for each name of a type or class that rules or elements have used.
class StyleNames {
public:
    static int ForType(std::string_view name) { return 2 * Add(name); }
    static int ForClass(std::string_view name) { return 2 * Add(name) + 1; }

private:
    static int Add(std::string_view name);
};

}

}
