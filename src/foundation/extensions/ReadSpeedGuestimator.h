#pragma once

#include <string_view>

namespace merivo {

/// How long a text has to stay on the screen.
class ReadSpeedGuestimator {
public:
    enum class TextType { PositiveReinforcement, CorrectingInformation };
    /// In seconds.
    static float Guestimate(std::string_view textToGuestimate, TextType textType = TextType::PositiveReinforcement);
};

}
