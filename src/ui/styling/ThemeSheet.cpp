/*
 * Holds the text of the product's style sheet and gives the palette its named colours.
 * HandleThemeReady stores the text and names the colours at once; Text hands it out later, or the
 * packaged sheet while it is blank. NameColors gathers colours from the strongest source to the
 * weakest, as neither merge nor emplace replaces a name that is there.
 */
#include "ui/styling/ThemeSheet.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Palette.h"
#include "engine/resources/Resources.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

static PerRun<std::string> themeText;

static std::string Packaged() { return Resources::LoadText("Styles/Merivo").value_or(""); }

/// Of the first rule for each class alone, as whoever asks for a single colour gets it.
static ThemeSheet::NamedColors ColorsOf(const StyleSheet* sheet) {
    ThemeSheet::NamedColors colors;
    if (!sheet) return colors;
    std::vector<std::string_view> seen;
    for (auto& [selector, declarations, line] : sheet->StyleRules()) {
        std::string_view name = selector.text;
        if (!name.starts_with('.') || selector.kind != CssSelector::Kind::Simple || std::ranges::count(seen, name))
            continue;
        // Noted before the colour is looked for, so a first rule without one still shuts out later
        // rules for that class.
        seen.push_back(name);
        auto color = std::ranges::find_if(
            declarations, [](auto& each) { return each.name == "background-color" && each.term.color; });
        if (color != declarations.end()) colors.emplace(name.substr(1), *color->term.color);
    }
    return colors;
}

void ThemeSheet::NameColors(const StyleSheet* sheet, NamedColors colors) {
    auto packaged = StyleSheet::Parse(Packaged());
    colors.merge(ColorsOf(sheet));
    auto standIn = [&](const char* name, const char* other) {
        if (auto known = colors.find(other); known != colors.end()) colors.emplace(name, known->second);
    };
    // Has to come before the packaged colours are merged: a product that sets only "primary" gets
    // its switches in that colour, not in the packaged one.
    standIn("bonus", "gold");
    standIn("secondary", "primary");
    standIn("switch", "primary");
    colors.merge(ColorsOf(packaged.Get()));
    // A layer of the primary colour over cards, but one that hides what is behind it.
    colors.emplace("soft", Lerp(colors["surface"], colors["primary"], 0.12f));
    // Nearly halfway: a channel of 1 in the surface and 0 in the primary colour gives 0.55.
    colors.emplace("outline", Lerp(colors["surface"], colors["primary"], 0.45f));
    for (auto& [name, color] : colors) Palette::SetColor(name, color);
}

Promise<> ThemeSheet::HandleThemeReady(const std::string& css) {
    *themeText = css;
    NameColors(StyleSheet::Parse(css).Get());
    return Promise<>::Resolved();
}

std::string ThemeSheet::Text() { return IsNullOrWhiteSpace(*themeText) ? Packaged() : *themeText; }

}
