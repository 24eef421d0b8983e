#include "engine/resources/JsonFile.h"

#include "engine/log/Console.h"

namespace merivo {

/// More than any author nests, and less than the stack can take.
constexpr int deepestNesting = 500;

std::optional<Json> ReadJson(std::string_view text, const std::string& name) {
    try {
        // A callback of the parser could count the levels, but costs a search through all siblings for each object.
        auto document = Json::parse(text, nullptr, true, true);
        if (!IsDeeperThan(deepestNesting, document)) return document;
        Console::Error(name + " can't be read: it is nested too deeply.");
    } catch (const Json::exception& exception) {
        // "[json.exception.parse_error.101] parse error at line 3, column 5: …"
        std::string_view problem = exception.what();
        for (std::string_view noise : {"] ", "parse error at "})
            if (size_t start = problem.find(noise); start != problem.npos) problem.remove_prefix(start + noise.size());
        Console::Error(name + " is no JSON document: " + std::string(problem));
    }
    return {};
}

std::optional<Json> TryReadJson(std::string_view text) {
    auto document = Json::parse(text, nullptr, false, true);
    if (document.is_discarded() || IsDeeperThan(deepestNesting, document)) return {};
    return document;
}

bool IsDeeperThan(int levels, const Json& json) {
    if (!json.is_structured()) return false;
    if (levels == 0) return true;
    return std::any_of(json.begin(), json.end(), [&](auto& part) { return IsDeeperThan(levels - 1, part); });
}

const Json* Member(const Json& object, const char* key) {
    auto found = object.is_object() ? object.find(key) : object.end();
    return found != object.end() ? &*found : nullptr;
}

std::string TextMember(const Json& object, const char* key) {
    auto* text = Member(object, key);
    return text && text->is_string() ? text->get<std::string>() : std::string();
}

}
