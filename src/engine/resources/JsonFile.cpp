#include "engine/resources/JsonFile.h"

#include "engine/log/Console.h"

namespace merivo {

/// More than any author nests, and less than the stack can take.
constexpr int deepestNesting = 500;

std::optional<Json> ReadJson(std::string_view text, const std::string& name) {
    auto limitDepth = [](int depth, Json::parse_event_t, Json&) {
        if (depth > deepestNesting) throw std::length_error("it is nested too deeply.");
        return true;
    };
    try {
        return Json::parse(text, limitDepth, true, true);
    } catch (const Json::exception& exception) {
        // "[json.exception.parse_error.101] parse error at line 3, column 5: …"
        std::string_view problem = exception.what();
        for (std::string_view noise : {"] ", "parse error at "})
            if (size_t start = problem.find(noise); start != problem.npos) problem.remove_prefix(start + noise.size());
        Console::Error(name + " is no JSON document: " + std::string(problem));
    } catch (const std::length_error& exception) {
        Console::Error(name + " can't be read: " + exception.what());
    }
    return {};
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
