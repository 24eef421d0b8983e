#include "startup/login/EmailValidation.h"

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"

namespace merivo {

size_t LengthInUtf16(std::string_view text) {
    size_t length = 0;
    for (char32_t character : ToCharacters(text)) length += character > 0xFFFF ? 2 : 1;
    return length;
}

bool IsNationalNumber(std::string_view number) {
    const auto characters = ToCharacters(number);
    return characters.size() >= 4 && characters.size() <= 15 && std::ranges::all_of(characters, &IsDigit);
}

static bool IsLocalPart(std::string_view part) {
    size_t length = LengthInUtf16(part);
    return length >= 1 && length <= 64 && part.front() != '.' && part.back() != '.' && part.find("..") == part.npos;
}

static bool IsDomain(std::string_view part) {
    size_t length = LengthInUtf16(part);
    if (length < 3 || length > 255 || part.front() == '-' || part.back() == '-' || part.front() == '.') return false;
    bool hasLetter = false;
    for (char32_t character : ToCharacters(part)) {
        if (IsLetter(character)) hasLetter = true;
        else if (!IsDigit(character) && character != '-' && character != '.') return false;
    }
    size_t dot = part.rfind('.', part.size() - 2); // one at the very end doesn't count
    if (!hasLetter || dot == part.npos) return false;
    return !std::ranges::all_of(ToCharacters(part.substr(dot + 1)), &IsDigit);
}

bool EmailValidation::IsValid(std::string_view email) {
    size_t at = email.find('@');
    return at != email.npos && email.find('@', at + 1) == email.npos && IsLocalPart(email.substr(0, at)) &&
           IsDomain(email.substr(at + 1));
}

}
