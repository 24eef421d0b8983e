/*
 * Cuts the query of an address into names and values one step at a time, so that TryGetQueryParams
 * can walk to the end while TryGetQueryParam stops at the first match.
 */
#include "foundation/networking/UrlUtility.h"

#include "engine/core/Exceptions.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

using Parameter = std::pair<std::string, UrlUtility::Value>;

static LazySteps<Parameter> Parse(std::string_view url) {
    // Without a "?" npos + 1 wraps to 0, so the whole text is read. "x?a=1&b" yields a with "1",
    // then b without a value.
    for (size_t start = url.find('?') + 1, end; start <= url.size(); start = end + 1) {
        end = std::min(url.find('&', start), url.size());
        std::string_view piece = url.substr(start, end - start);
        if (IsNullOrWhiteSpace(piece)) continue;
        size_t equals = piece.find('=');
        if (equals == 0 || equals == piece.npos) co_yield {std::string(piece), std::nullopt};
        else co_yield {std::string(piece.substr(0, equals)), std::string(piece.substr(equals + 1))};
    }
}

LazySequence<Parameter> UrlUtility::IterateUrlQueryParams(std::string_view url) {
    // The copy keeps the text alive for Parse, which reads a view of it while the steps are taken.
    return LazySequence<Parameter>([address = std::string(url)] { return Parse(address); });
}

bool UrlUtility::TryGetQueryParams(std::string_view url, std::map<std::string, Value>& parameters) {
    parameters.clear();
    for (auto& [name, value] : IterateUrlQueryParams(url))
        if (!parameters.emplace(name, value).second)
            throw ArgumentException("The parameter " + name + " stands twice in the address.");
    return !parameters.empty();
}

bool UrlUtility::TryGetQueryParam(std::string_view url, std::string_view name, Value& value) {
    if (IsNullOrWhiteSpace(name))
        throw ArgumentOutOfRangeException("name", "Cannot be null or whitespace", std::string(name));
    for (auto& [known, content] : IterateUrlQueryParams(url))
        if (known == name) {
            // True with no value means that the name stands in the address without "=".
            value = content;
            return true;
        }
    value = "";
    return false;
}

}
