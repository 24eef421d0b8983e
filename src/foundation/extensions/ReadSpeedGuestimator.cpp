/*
 * Turns the length of a text into seconds on the screen, from a fixed base time, a reading speed
 * and an addition for the kind of text.
 */
#include "foundation/extensions/ReadSpeedGuestimator.h"

#include "engine/text/Utf8.h"
#include "foundation/extensions/Enums.h"

namespace merivo {

float ReadSpeedGuestimator::Guestimate(std::string_view textToGuestimate, TextType textType) {
    constexpr float charactersPerWord = 6, wordsPerMinute = 140;
    int length = 0;
    for (char32_t character : ToCharacters(textToGuestimate)) length += character > 0xFFFF ? 2 : 1; // such as "🙂"
    // 84 units make 14 words and 6 seconds; with the base of 0.5 and the 0.4 of
    // PositiveReinforcement that is 6.9. An empty text still gets 0.9.
    float words = static_cast<float>(length) / charactersPerWord;
    const float reading = 0.5f + words / wordsPerMinute * 60;
    switch (textType) {
        case TextType::PositiveReinforcement:
            return reading + 0.4f;
        case TextType::CorrectingInformation:
            return reading + 0.6f; // takes a little longer to sink in
    }
    ThrowUnknown("textType", textType);
}

}
