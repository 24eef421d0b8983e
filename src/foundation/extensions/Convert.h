#pragma once

#include "engine/types/Value.h"

namespace merivo {

/// Plain values as another kind of plain value, for what is bound without a look at its type. None is false or zero,
/// and truth values are 0 and 1. Fractions become the nearest whole number, halves the even one.
///
/// Throws a FormatException for a text that spells no such value, an OverflowException for a number that is too large,
/// and an InvalidCastException for all that is neither text nor number.
class Convert {
public:
    static bool ToBool(const Value& value);
    static int ToInt(const Value& value);
    static float ToFloat(const Value& value);
};

}
