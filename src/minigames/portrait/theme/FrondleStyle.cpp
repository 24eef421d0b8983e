/*
 * Brings the look of quizzes to their objects in three separate ways. HandleCSSReady keeps the
 * sheet's text, which each FrondleStyle takes up when it is created. FrondleBackgroundColorApplier
 * paints a graphic or gradient with the colour of one class, and ApplyBorderRadius rounds the
 * shapes of a styled object.
 */
#include "minigames/portrait/theme/FrondleStyle.h"

#include "engine/core/PerRun.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/extensions/Strings.h"
#include "gui/graphics/RoundedGraphic.h"
#include "gui/graphics/UIGradient.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/Styler.h"
#include "ui/styling/ThemeColors.h"
#include "ui/styling/ThemeSheet.h"

namespace merivo::portrait {

// Shared by all FrondleStyle components. One created before the text arrives has read what was
// here then, and storing a new text doesn't tell it.
static PerRun<std::string> minigameStyle;

void FrondleStyle::Describe(TypeBuilder<FrondleStyle>& type) { type.Field("usesTheme", &FrondleStyle::usesTheme); }

Promise<> FrondleStyle::HandleCSSReady(const std::string& cssData) {
    *minigameStyle = cssData;
    return Promise<>::Resolved();
}

void FrondleStyle::Created() {
    // The theme's sheet steps in only if usesTheme is set and the stored text is blank. Without
    // the flag, even a blank text is passed on.
    SetCssString(usesTheme && IsNullOrWhiteSpace(*minigameStyle) ? ThemeSheet::Text() : *minigameStyle);
}

void FrondleBackgroundColorApplier::Describe(TypeBuilder<FrondleBackgroundColorApplier>& type) {
    type.Field("frondler", &FrondleBackgroundColorApplier::frondler)
        .Field("className", &FrondleBackgroundColorApplier::className);
}

void FrondleBackgroundColorApplier::ApplyColor() {
    auto graphic = GetComponent<Graphic>();
    // Comes before the check for a frondler, so a text without one reports no error.
    if (As<TextGraphic>(graphic)) return;
    if (!frondler) return Console::Error("There is no frondler to take the colour \"" + className + "\" from.", this);
    const Color color =
        FrondlerExtensions::GetBackgroundColor(frondler, className, FrondlerExtensions::NoRuleForQuizzes);
    auto lighter = [](float part) { return std::min(1.0f, part + 0.2f); };
    // A gradient goes first, and the graphic's own colour is then left alone. Its second colour is
    // 0.2 lighter in each part, at most 1: 0.5 gives 0.7, 0.9 gives 1. Alpha stays the same.
    if (auto gradient = GetComponent<UIGradient>()) {
        gradient->color1 = color;
        gradient->color2 = {lighter(color.r), lighter(color.g), lighter(color.b), color.a};
    } else if (graphic) graphic->SetColor(color);
}

void DependantStyleAppliers::ApplyBorderRadius(StyleTarget& target, const CssDeclaration& styleProperty) {
    auto& term = styleProperty.term;
    // Several values, such as "8 8 0 0", come as text with a space or comma. They are passed over
    // silently, as colours are, while a single word gets the warning below.
    const bool isList = term.kind == CssTerm::Kind::Text && term.text.find_first_of(" ,") != std::string::npos;
    if (isList || term.kind == CssTerm::Kind::Color) return;
    if (term.kind != CssTerm::Kind::Number)
        return Console::Warning("border-radius: " + term.text + " is no number. It stays as it is.");
    const float radius = static_cast<float>(term.number);
    for (auto& shape : target.Object().GetComponents<RoundedGraphic>()) shape->SetUniformRounding(radius);
    if (auto shape = target.Object().GetComponent<CornerImage>()) shape->SetUniform(radius);
}

}
