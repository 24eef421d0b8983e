#pragma once

#include <string>
#include <string_view>

#include "engine/types/Value.h"

namespace merivo {

/// A number as texts ask for it, in the learner's culture. The format is a letter with a count of digits, or a pattern:
///
/// | of 1234.5 | in English | in Norwegian |                                                      |
/// | none      | 1234.5     | 1234,5       | up to seven digits of a `float`                      |
/// | F2        | 1234.50    | 1234,50      |                                                      |
/// | N0        | 1,235      | 1 235        |                                                      |
/// | C         | $1,234.50  | 1 234,50 kr  |                                                      |
/// | P0        | 123,450%   | 123 450 %    |                                                      |
/// | E2        | 1.23E+003  | 1,23E+003    |                                                      |
/// | 0.00#     | 1234.50    | 1234,50      | also ",", "%", and ";" before the form for less than zero |
///
/// Whole numbers have "D5" for leading zeros and "X2" or "x2" for hexadecimal digits as well. Halves are rounded away
/// from zero. Throws a FormatException for any other letter.
std::string FormatNumber(const Value& number, std::string_view format);

}
