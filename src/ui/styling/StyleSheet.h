#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Shared.h"
#include "engine/math/Color.h"

namespace merivo {

enum class CssUnit { Number, Percentage, Ems, Pixels, Points, Other };

/// What a property is set to, as far as the text says it.
struct CssTerm {
    enum class Kind {
        None,
        Color, ///< hexadecimal, or made by a function such as rgb()
        Number,
        Text ///< anything else, names of colours included
    };
    Kind kind = Kind::None;
    std::string text;           ///< as it was written
    std::optional<Color> color; ///< also of names
    double number = 0;
    CssUnit unit = CssUnit::Number;
};

struct CssDeclaration {
    std::string name; ///< as it was written, whatever its case
    CssTerm term;
    int line = 0;
};

/// A selector as a tree: lists of complex selectors, which are compounds with combinators between them, which are
/// simple ones such as ".card".
struct CssSelector {
    enum class Kind {
        Simple,
        Compound, ///< an element must fit all parts
        List,     ///< separated by commas
        Complex,
        Position ///< first-child and its like
    };
    Kind kind = Kind::Simple;
    std::string text;
    std::vector<CssSelector> parts;
    std::string combinators; ///< of a complex one, each behind its part
};

struct CssRule {
    CssSelector selector;
    std::vector<CssDeclaration> declarations;
    int line = 0;
};

/// The rules of a text in their order. Those within @-rules are left out.
class StyleSheet final : public Shared {
public:
    const std::vector<CssRule>& StyleRules() const { return rules; }

    /// None for a text that isn't empty and has no rule at all, such as the page that a server sends in place of a
    /// sheet. Whatever is broken otherwise is skipped, as browsers do.
    static Ref<StyleSheet> Parse(std::string_view css);

private:
    std::vector<CssRule> rules;
};

class CssUtil {
public:
    /// Ids count 100, classes 10, everything else 1. Throws for selectors by position.
    static int CalculateSpecificity(const CssSelector& selector);
};

}
