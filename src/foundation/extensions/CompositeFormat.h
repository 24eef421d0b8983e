#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/types/Value.h"

namespace merivo {

/// Puts the arguments in the places of {0}, {1} …; doubled braces stand for single ones. "{0,8}" fills up with blanks
/// on the left, "{0,-8}" on the right. Throws a FormatException when the format is broken or asks for more than there
/// is.
std::string CompositeFormat(std::string_view format, const std::vector<std::string>& arguments);

/// With a value in the place of {0}. Numbers are written as `FormatNumber` does, with what stands behind a colon:
/// "{0:F2}".
std::string FormatValue(std::string_view format, const Value& value);

/// A name, a phone number or the like for a sentence: it keeps its own order also where the sentence runs from right to
/// left.
std::string Isolated(std::string_view value, std::string_view sentence);

}
