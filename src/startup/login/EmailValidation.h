#pragma once

#include <string_view>

namespace merivo {

class EmailValidation {
public:
    /// Whether a code can be sent there, as far as one sees from the address.
    static bool IsValid(std::string_view email);
};

/// Whether it can be a phone number without the code of its country.
bool IsNationalNumber(std::string_view number);

/// The length as the backend counts it: emoji are two.
size_t LengthInUtf16(std::string_view text);

}
