#pragma once

#include <nlohmann/json.hpp>

namespace demo {

/// Keeps the order of members: the app applies scorecards in the order of the document.
using Json = nlohmann::ordered_json;

}
