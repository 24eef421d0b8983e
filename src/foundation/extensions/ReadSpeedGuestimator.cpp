#include "foundation/extensions/ReadSpeedGuestimator.h"

#include "engine/text/Utf8.h"

namespace merivo {

float ReadSpeedGuestimator::Guestimate(std::string_view textToGuestimate, TextType textType) {
    constexpr float charactersPerWord = 6, wordsPerMinute = 140;
    float words = static_cast<float>(ToCharacters(textToGuestimate).size()) / charactersPerWord;
    // What corrects the learner takes a little longer to sink in.
    return 0.5f + words / wordsPerMinute * 60 + (textType == TextType::CorrectingInformation ? 0.6f : 0.4f);
}

}
