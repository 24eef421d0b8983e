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

    // Clear before the theme is there, and magenta when it doesn't say.
    static Color Primary();
    static Color PrimaryContent(); ///< what stands on the primary colour
    static Color PrimaryLight();
    static Color Surface();
    static Color Positive();
    static Color Negative();
    static Color Neutral();
    static std::optional<Color> Switch();
    static std::optional<Color> DisabledSwitch();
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
