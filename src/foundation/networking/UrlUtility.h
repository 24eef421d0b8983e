#pragma once

#include <map>
#include <optional>
#include <string>

#include "foundation/extensions/LazySequence.h"

namespace merivo {

/// Reads the parameters of addresses as they stand: nothing is unescaped. A text without "?" is all parameters, and one
/// without "=" is a name without a value. `HttpRequestHelper::TryGetUrlParams` reads escaped ones.
class UrlUtility {
public:
    using Value = std::optional<std::string>;

    /// In the order of the address.
    static LazySequence<std::pair<std::string, Value>> IterateUrlQueryParams(std::string_view url);
    /// False when there is none; a name that stands twice is an error.
    static bool TryGetQueryParams(std::string_view url, std::map<std::string, Value>& parameters);
    /// The first one of that name; false with an empty text when there is none.
    static bool TryGetQueryParam(std::string_view url, std::string_view name, Value& value);
};

}
