#pragma once

#include <optional>

#include "engine/events/Event.h"
#include "engine/math/Color.h"

namespace merivo {

class Frondler;

namespace portrait {

/// The colours of the sheet for quizzes, which can be others than those of the app.
class ThemeColors {
public:
    /// From the sheet that the frondler has now. Does nothing when it has none. What a sheet lacks is magenta.
    static void Update(const Ref<Frondler>& frondler);
    /// They are others than before.
    static Event<>& Changed();

    // Clear until a sheet is there.
    static Color Positive();
    static void SetPositive(Color value);
    static Color Neutral();
    static void SetNeutral(Color value);
    static Color Negative();
    static void SetNegative(Color value);
    static Color Primary();
    static void SetPrimary(Color value);
    static Color DisabledStar();
    static void SetDisabledStar(Color value);
    static Color Bonus();
    static void SetBonus(Color value);
    static std::optional<Color> Secondary();
    static void SetSecondary(std::optional<Color> value);
    static std::optional<Color> Switch();
    static void SetSwitch(std::optional<Color> value);
    static std::optional<Color> DisabledSwitch();
    static void SetDisabledSwitch(std::optional<Color> value);
};

}

}
