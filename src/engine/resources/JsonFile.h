#pragma once

#include <nlohmann/json.hpp>

namespace merivo {

/// Members keep the order of the document.
using Json = nlohmann::ordered_json;

/// None, with a line in the log that names the place, when the text is no JSON. Comments are allowed.
std::optional<Json> ReadJson(std::string_view text, const std::string& name);

}
