/*
 * Keeps the colours of quizzes in one shared record. Update reads them by class name from a
 * frondler's sheet and then raises Changed, on which listeners such as Switch fetch them again
 * through the getters.
 */
#include "minigames/portrait/theme/ThemeColors.h"

#include "engine/core/PerRun.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/ThemeColors.h"

namespace merivo::portrait {

namespace {

struct QuizTheme {
    Color positive, neutral, negative, primary, disabledStar, bonus;
    // These can be empty, so that callers can tell a colour that was never set and choose their
    // own with value_or.
    std::optional<Color> secondary, switchOn, switchOff;
    Event<> changed;
};
PerRun<QuizTheme> quizTheme;

}

Event<>& ThemeColors::Changed() { return quizTheme->changed; }

// Makes a getter and a setter for each colour. A setter raises no event, so listeners don't learn
// of the new value from it.
#define THEME_COLOR(Type, Name, member)                    \
    Type ThemeColors::Name() { return quizTheme->member; } \
    void ThemeColors::Set##Name(Type value) { quizTheme->member = value; }
THEME_COLOR(Color, Positive, positive)
THEME_COLOR(Color, Neutral, neutral)
THEME_COLOR(Color, Negative, negative)
THEME_COLOR(Color, Primary, primary)
THEME_COLOR(Color, DisabledStar, disabledStar)
THEME_COLOR(Color, Bonus, bonus)
THEME_COLOR(std::optional<Color>, Secondary, secondary)
THEME_COLOR(std::optional<Color>, Switch, switchOn)
THEME_COLOR(std::optional<Color>, DisabledSwitch, switchOff)
#undef THEME_COLOR

void ThemeColors::Update(const Ref<Frondler>& frondler) {
    // Without a sheet the former colours stay and nobody is told.
    if (!frondler || !frondler->StyleSheet()) return;
    constexpr Color missing{1, 0, 1, 1};
    auto read = [&](const char* className) {
        return FrondlerExtensions::GetBackgroundColor(frondler, className, FrondlerExtensions::NoRuleForQuizzes);
    };
    auto& theme = *quizTheme;
    theme.positive = read("positive-score");
    theme.neutral = read("neutral-score");
    theme.negative = read("negative-score");
    theme.primary = read("primary");
    theme.disabledStar = read("disabled-star");
    theme.bonus = read("bonus");
    // Magenta is taken as a missing "bonus" class, and "gold" is read in its place. If that is
    // magenta too, the bonus stays so.
    if (theme.bonus == missing) theme.bonus = read("gold");
    theme.secondary = read("secondary");
    theme.switchOn = read("switch");
    theme.switchOff = read("disabled-switch");
    // Raised last, so that listeners find the whole new set and no mixture of old and new.
    theme.changed.Invoke();
}

}
