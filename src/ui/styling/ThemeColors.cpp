/*
 * Keeps the theme's colours where code without a style sheet can read them. SetTheme first names
 * the palette's colours from the sheet, then looks up the background colour of each known class,
 * stores it and hands it on to the score colours. The lookups go through FrondlerExtensions, which
 * searches the rules of the sheet.
 */
#include "ui/styling/ThemeColors.h"

#include "engine/core/PerRun.h"
#include "model/scoring/ScoreColors.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/ThemeSheet.h"

namespace merivo {

namespace {

// Marks a missing colour by its value, so a sheet that asks for exactly this magenta counts as
// saying nothing.
constexpr Color Unset{1, 0, 1, 1};

struct Theme {
    bool isSet = false;
    Color primary{0, 0, 0, 0}, primaryContent = primary, surface = primary;
    Color positive = primary, negative = primary, neutral = primary;
    // Empty until a theme is set. SetTheme fills both in any case, with Unset where the sheet has
    // no colour.
    std::optional<Color> switchOn, switchOff;
};
PerRun<Theme> theme;

}

// Writes a getter and its setter for one member of the theme.
#define THEME_VALUE(Type, Name, member)                \
    Type ThemeColors::Name() { return theme->member; } \
    void ThemeColors::Set##Name(Type value) { theme->member = value; }
THEME_VALUE(bool, HasBeenSet, isSet)
THEME_VALUE(Color, Primary, primary)
THEME_VALUE(Color, PrimaryContent, primaryContent)
THEME_VALUE(Color, Surface, surface)
THEME_VALUE(Color, Positive, positive)
THEME_VALUE(Color, Negative, negative)
THEME_VALUE(Color, Neutral, neutral)
THEME_VALUE(std::optional<Color>, Switch, switchOn)
THEME_VALUE(std::optional<Color>, DisabledSwitch, switchOff)
#undef THEME_VALUE

Color ThemeColors::PrimaryLight() { return Primary() + (Color::White() - Primary()) * 0.5f; }

void ThemeColors::SetTheme(const Ref<Frondler>& frondler) {
    // Set even without a frondler; the colours then become Unset and the score colours stay.
    theme->isSet = true;
    if (frondler) ThemeSheet::NameColors(frondler->StyleSheet().Get());
    auto& scores = Settings::Get<ScoreColors>();
    struct {
        const char* className;
        // References into the theme and the settings, so the loop below writes straight to both.
        Color& color;
        Color& scoreColor;
    } const classes[] = {
        {"primary", theme->primary, scores.primary},
        {"primary-content", theme->primaryContent, scores.primaryContent},
        {"surface", theme->surface, scores.secondary},
        {"positive-score", theme->positive, scores.positive},
        {"negative-score", theme->negative, scores.negative},
        {"neutral-score", theme->neutral, scores.neutral},
    };
    for (auto& [className, color, scoreColor] : classes) {
        color = FrondlerExtensions::GetBackgroundColor(frondler, className);
        // Scores keep their own colour where the sheet has none, while the theme's becomes
        // magenta.
        if (color != Unset) scoreColor = color;
    }
    theme->switchOn = FrondlerExtensions::GetBackgroundColor(frondler, "switch");
    theme->switchOff = FrondlerExtensions::GetBackgroundColor(frondler, "disabled-switch");
}

std::optional<Color> FrondlerExtensions::GetColorProperty(const Ref<Frondler>& frondler, const std::string& className,
                                                          std::string_view propertyName, std::string_view warning) {
    auto sheet = frondler ? frondler->StyleSheet() : nullptr;
    if (!sheet) return {};
    for (auto& rule : sheet->StyleRules()) {
        // The whole selector must match: for "primary", ".primary" does but ".card .primary"
        // doesn't.
        if (rule.selector.text != "." + className) continue;
        for (auto& declaration : rule.declarations)
            if (declaration.name == propertyName && declaration.term.color) return declaration.term.color;
        // The first matching rule decides. If it lacks the property, later rules for the class
        // aren't asked and nothing is logged; the warning below is for a class without a rule.
        return {};
    }
    Console::Warning(std::string(warning) + className, frondler);
    return {};
}

Color FrondlerExtensions::GetBackgroundColor(const Ref<Frondler>& frondler, const std::string& className,
                                             std::string_view warning) {
    return GetColorProperty(frondler, className, "background-color", warning).value_or(Unset);
}

Color FrondlerExtensions::GetColor(const Ref<Frondler>& frondler, const std::string& className,
                                   std::string_view warning) {
    return GetColorProperty(frondler, className, "color", warning).value_or(Unset);
}

}
