#pragma once

#include <optional>

#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Frondler;

/// The colours of the product's theme, for whoever colours things without its style sheet.
///
///     Execute::OnCondition(&ThemeColors::HasBeenSet, Bind<&Switch::Colour>(this));
class ThemeColors {
public:
    /// Takes them from the sheet that the frondler has now. Scores and quizzes get them too.
    static void SetTheme(const Ref<Frondler>& frondler);
    static bool HasBeenSet();
    static void SetHasBeenSet(bool value);

    // Clear before the theme is there, and magenta when it doesn't say. The next theme replaces what was set here.
    static Color Primary();
    static void SetPrimary(Color value);
    static Color PrimaryContent(); ///< what stands on the primary colour
    static void SetPrimaryContent(Color value);
    static Color PrimaryLight();
    static Color Surface();
    static void SetSurface(Color value);
    static Color Positive();
    static void SetPositive(Color value);
    static Color Negative();
    static void SetNegative(Color value);
    static Color Neutral();
    static void SetNeutral(Color value);
    static std::optional<Color> Switch();
    static void SetSwitch(std::optional<Color> value);
    static std::optional<Color> DisabledSwitch();
    static void SetDisabledSwitch(std::optional<Color> value);
};

/// Reads single colours of a style sheet, from the first rule that is about a class alone.
class FrondlerExtensions {
public:
    // What the log says of a class without a rule. Quizzes have words of their own: their sheet can be another one.
    static constexpr std::string_view NoRule = "Couldn't find rule for : ",
                                      NoRuleForQuizzes = "Couldnt find rule for : ";

    static std::optional<Color> GetColorProperty(const Ref<Frondler>& frondler, const std::string& className,
                                                 std::string_view propertyName, std::string_view warning = NoRule);
    // Magenta when there is none.
    static Color GetBackgroundColor(const Ref<Frondler>& frondler, const std::string& className,
                                    std::string_view warning = NoRule);
    static Color GetColor(const Ref<Frondler>& frondler, const std::string& className,
                          std::string_view warning = NoRule);
};

}
