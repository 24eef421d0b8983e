#pragma once

#include <stdexcept>

namespace demo {

/// A member that a document or a request lacks ends one answer, not the server.
inline void Require(bool isThere, const char* condition) {
    if (!isThere) throw std::runtime_error(std::string("JSON lacks a part: ") + condition);
}

}

#define JSON_ASSERT(condition) demo::Require(condition, #condition)
#include <nlohmann/json.hpp>

namespace demo {

/// Keeps the order of members: the app applies scorecards in the order of the document.
using Json = nlohmann::ordered_json;

}
