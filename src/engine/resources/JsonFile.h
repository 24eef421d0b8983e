#pragma once

#include <nlohmann/json.hpp>

namespace merivo {

/// Members keep the order of the document.
using Json = nlohmann::ordered_json;

/// None, with a line in the log that names the place, when the text is no JSON. Comments are allowed.
std::optional<Json> ReadJson(std::string_view text, const std::string& name);

/// The same without a word, for threads that can't log.
std::optional<Json> TryReadJson(std::string_view text);

/// Whether lists and objects lie in each other deeper than so many levels. Documents come from outside, and whoever
/// reads them calls itself for each level.
bool IsDeeperThan(int levels, const Json& json);

/// Calls `visit(key, value)` for all members of an object.
template <class Visit>
void EachMember(const Json& object, Visit visit) {
    for (auto& member : object.items()) visit(member.key(), member.value());
}
/// None when it has no such member, or is no object at all.
const Json* Member(const Json& object, const char* key);
/// Empty when it has no such text.
std::string TextMember(const Json& object, const char* key);

}
