/*
 * Carries out single declarations of a style sheet on an engine object. `StyleAppliers::Add` ties
 * each applier to its property name. Apart from the one for `custom`, an applier looks for the
 * component that its property concerns and changes nothing when that is missing. A value that
 * doesn't fit is ignored, logged or, for a colour, answered with an exception, depending on the
 * applier.
 */
#include "engine/log/Console.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/styling/StyleableText.h"
#include "ui/styling/Styler.h"

namespace merivo {

namespace {

StyleExtentions::BoundText TextOf(const StyleTarget& target) {
    return StyleExtentions::GetStyleableText(target.Object());
}

// Colours

void ApplyBackgroundColor(StyleTarget& target, const CssDeclaration& declaration) {
    auto& graphic = target.GetGraphic();
    // Text graphics are left alone here; `ApplyColor` is the way to colour text. The value is read
    // last, so a bad colour throws just where there is something to paint.
    if (graphic && !As<TextGraphic>(graphic)) graphic->SetColor(StyleAppliers::ExtractColorValue(declaration));
}

void ApplyBackgroundColorAlpha(StyleTarget& target, const CssDeclaration& declaration) {
    auto& graphic = target.GetGraphic();
    // Keeps the other channels of the present colour. A `background-color` that is applied later
    // sets the alpha anew, so the order of the two matters.
    if (graphic && declaration.term.kind == CssTerm::Kind::Number)
        graphic->SetColor(graphic->GetColor().WithAlpha(Clamp01(static_cast<float>(declaration.term.number))));
}

void ApplyColor(StyleTarget& target, const CssDeclaration& declaration) {
    if (auto text = TextOf(target)) text->SetColor(StyleAppliers::ExtractColorValue(declaration));
}

void ApplyOpacity(StyleTarget& target, const CssDeclaration& declaration) {
    auto group = target.Object().GetComponent<CanvasGroup>();
    // A word ends here in silence, while a number with a unit, such as `50%`, gets the warning
    // below.
    if (!group || declaration.term.kind != CssTerm::Kind::Number) return;
    if (declaration.term.unit != CssUnit::Number)
        return Console::Warning("ApplyOpacity error, opacity must be a number");
    group->SetAlpha(Clamp01(static_cast<float>(declaration.term.number)));
}

// Words

template <class Value>
using Words = std::span<const std::pair<std::string_view, Value>>;

// Looks the word up in the table and passes its value to `set`. The comparison is exact, so `Bold`
// is logged and the text stays as it was. Without a text nothing is checked. Callers have to name
// `Value`, which can't be deduced from an array that becomes a span.
template <class Value>
void ApplyWord(StyleTarget& target, const CssDeclaration& declaration, const char* function, Words<Value> words,
               void (IStyleableText::*set)(Value)) {
    auto text = TextOf(target);
    if (!text) return;
    for (auto& [word, value] : words)
        if (declaration.term.text == word) return (*text.*set)(value);
    Console::Warning(std::string(function) + " recieved invalid '" + declaration.name +
                     "'-property: " + declaration.term.text);
}

void ApplyFontStyle(StyleTarget& target, const CssDeclaration& declaration) {
    static constexpr std::pair<std::string_view, StyleableFontStyle> words[] = {{"normal", StyleableFontStyle::Normal},
                                                                                {"italic", StyleableFontStyle::Italic}};
    ApplyWord<StyleableFontStyle>(target, declaration, "ApplyFontStyle", words, &IStyleableText::SetStyle);
}

void ApplyFontWeight(StyleTarget& target, const CssDeclaration& declaration) {
    // `bolder` is the same as `bold`, whatever the weight was before. Numbers such as `700` aren't
    // in the table and are logged.
    static constexpr std::pair<std::string_view, StyleableFontWeight> words[] = {
        {"bold", StyleableFontWeight::Bold},
        {"bolder", StyleableFontWeight::Bold},
        {"normal", StyleableFontWeight::Normal},
        {"lighter", StyleableFontWeight::Light}};
    ApplyWord<StyleableFontWeight>(target, declaration, "ApplyFontWeight", words, &IStyleableText::SetWeight);
}

void ApplyTextAlignment(StyleTarget& target, const CssDeclaration& declaration) {
    using Alignment = StyleableTextAlignment;
    static constexpr std::pair<std::string_view, Alignment> words[] = {{"center", Alignment::Center},
                                                                       {"left", Alignment::Left},
                                                                       {"right", Alignment::Right},
                                                                       {"justify", Alignment::Justify},
                                                                       {"top", Alignment::Top},
                                                                       {"bottom", Alignment::Bottom},
                                                                       {"vertical-center", Alignment::VerticalCenter}};
    ApplyWord<Alignment>(target, declaration, "ApplyTextAlignment", words, &IStyleableText::SetAlignment);
}

void ApplyTextTransform(StyleTarget& target, const CssDeclaration& declaration) {
    using Transform = StyleableTextTransform;
    // `none` is a value like the others, so a later rule can take back an earlier `uppercase`.
    static constexpr std::pair<std::string_view, Transform> words[] = {{"uppercase", Transform::Uppercase},
                                                                       {"lowercase", Transform::Lowercase},
                                                                       {"capitalize", Transform::Capitalize},
                                                                       {"none", Transform::None}};
    ApplyWord<Transform>(target, declaration, "ApplyTextTransform", words, &IStyleableText::SetTextTransfrom);
}

// Lengths

/// In whole units; sheets from outside must not ask for letters that fill the memory.
std::optional<int> GetLength(const CssTerm& term) {
    // An em is a fixed 14 units, whatever the size of the text: `1.5em` gives 21. Points count as
    // pixels. Bare numbers and other units give nothing.
    constexpr double em = 14, most = 1000;
    if (term.kind != CssTerm::Kind::Number) return {};
    double factor = 1;
    if (term.unit == CssUnit::Ems) factor = em;
    else if (term.unit != CssUnit::Pixels && term.unit != CssUnit::Points) return {};
    // Clamped before the cast, which is undefined for a value that an `int` can't hold: `5000px`
    // becomes 1000. Halves go to the even neighbour in the default rounding mode, so `2.5px` gives
    // 2.
    return static_cast<int>(std::nearbyint(std::clamp(term.number * factor, -most, most)));
}

void ApplyFontSize(StyleTarget& target, const CssDeclaration& declaration) {
    auto size = GetLength(declaration.term);
    // A negative size becomes 0, while a length that can't be read leaves the size as it was.
    if (auto text = TextOf(target); text && size) text->SetFontSize(std::max(*size, 0));
}

void ApplyTextMargins(StyleTarget& target, const CssDeclaration& declaration) {
    auto margins = GetLength(declaration.term);
    // Unlike a font size, a margin may be negative, down to -1000.
    if (auto text = TextOf(target); text && margins) text->SetMargins(static_cast<float>(*margins));
}

// Takes bare numbers, the reverse of `GetLength`: `2` is passed on, and `2px` is logged even for
// an object without text. A word such as `normal` is ignored without a line in the log.
void ApplySpacing(StyleTarget& target, const CssDeclaration& declaration, const char* function,
                  void (IStyleableText::*set)(float)) {
    auto& term = declaration.term;
    if (term.kind != CssTerm::Kind::Number) return;
    if (term.unit != CssUnit::Number)
        return Console::Warning(std::string(function) + " error, " + declaration.name +
                                " with PrimitiveType: " + Value(term.unit).ToText() + " is not supported");
    if (auto text = TextOf(target)) (*text.*set)(static_cast<float>(std::clamp(term.number, -10000.0, 10000.0)));
}

void ApplyLetterSpacing(StyleTarget& target, const CssDeclaration& declaration) {
    ApplySpacing(target, declaration, "ApplyLetterSpacing", &IStyleableText::SetLetterSpacing);
}

void ApplyWordSpacing(StyleTarget& target, const CssDeclaration& declaration) {
    ApplySpacing(target, declaration, "ApplyWordSpacing", &IStyleableText::SetWordSpacing);
}

void ApplyLineHeight(StyleTarget& target, const CssDeclaration& declaration) {
    ApplySpacing(target, declaration, "ApplyLineHeight", &IStyleableText::SetLineHeight);
}

// Others

void ApplyCustom(StyleTarget&, const CssDeclaration& declaration) {
    Console::Warning("Custom: " + declaration.name + ": " + declaration.term.text);
}

void ApplyAnimation(StyleTarget& target, const CssDeclaration& declaration) {
    // The whole declaration is handed over, since this applier serves several properties and the
    // name tells them apart.
    if (auto animation = target.Object().GetComponent<ICssAnimation>()) animation->Setup(declaration);
}

}

void StyleAppliers::Add() {
    Styler::Add<&ApplyBackgroundColor>("background-color");
    Styler::Add<&ApplyBackgroundColorAlpha>("background-color-alpha");
    Styler::Add<&ApplyFontSize>("font-size");
    Styler::Add<&ApplyFontStyle>("font-style");
    Styler::Add<&ApplyFontWeight>("font-weight");
    Styler::Add<&ApplyTextAlignment>("text-align");
    Styler::Add<&ApplyTextTransform>("text-transform");
    Styler::Add<&ApplyTextMargins>("text-margins");
    Styler::Add<&ApplyColor>("color");
    Styler::Add<&ApplyCustom>("custom");
    Styler::Add<&ApplyOpacity>("opacity");
    Styler::Add<&ApplyLetterSpacing>("letter-spacing");
    Styler::Add<&ApplyWordSpacing>("word-spacing");
    Styler::Add<&ApplyLineHeight>("line-height");
    // These are names of properties, not pseudo-classes of a selector.
    for (const char* state : {"hover", "press", "select", "disable"}) Styler::Add<&ApplyAnimation>(state);
}

// Goes by the colour and not by the kind of the term, because a colour name is of the kind `Text`
// and carries its colour beside it. It throws when there is none, so the appliers look for their
// component first.
Color StyleAppliers::ExtractColorValue(const CssDeclaration& declaration) {
    if (auto& color = declaration.term.color) return *color;
    throw ArgumentOutOfRangeException("colorProperty", "Error parsing color property value: " + declaration.term.text);
}

}
