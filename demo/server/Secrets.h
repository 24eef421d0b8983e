#pragma once

#include <string>

namespace demo {

/// Letters and digits that nobody can guess.
std::string RandomText(size_t length);
std::string RandomDigits(size_t length);

/// SHA-256 in hexadecimal digits.
std::string Digest(const std::string& text);

/// Takes the same time wherever the texts differ.
bool SameSecret(const std::string& left, const std::string& right);

/// A salted hash that is slow to try out.
std::string HashPassword(const std::string& password);
bool IsPassword(const std::string& password, const std::string& hash);

}
