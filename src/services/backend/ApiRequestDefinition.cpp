#include "services/backend/ApiRequestDefinition.h"

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

static PerRun<std::unordered_map<std::string, Ref<Shared>>> cachedResponses;

std::string UrlUtils::Escape(std::string_view text) {
    std::string escaped;
    for (char c : text) {
        bool stays = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
                     c == '.' || c == '_' || c == '~';
        if (stays) escaped += c;
        else (escaped += '%') += ToHex({&c, 1});
    }
    return escaped;
}

void UrlParameters::Add(List& list, std::string name, std::optional<std::string> value) {
    if (std::ranges::find(list, name, &List::value_type::first) != list.end()) throw UrlParameterException(name);
    list.emplace_back(std::move(name), std::move(value));
}

void UrlParameters::Segment(std::string name, std::optional<std::string> value) {
    Add(segments, std::move(name), std::move(value));
}

void UrlParameters::Query(std::string name, std::optional<std::string> value) {
    Add(queries, std::move(name), std::move(value));
}

ApiRequestDefinition::ApiRequestDefinition(ApiRequestPath path) : path(std::move(path)) {
    if (!this->path.relativePath.starts_with('/')) this->path.relativePath.insert(0, "/");
}

std::string ApiRequestDefinition::GetPopulatedRequestUrl() const {
    UrlParameters parameters;
    FillUrl(parameters);

    std::string url;
    std::string_view rest = path.relativePath;
    for (size_t open; (open = rest.find('{')) != rest.npos;) {
        size_t close = rest.find('}', open);
        if (close == rest.npos)
            throw ArgumentException("Url-path invalid: [" + path.relativePath + "] a brace is not closed.", "urlPath");
        std::string_view name = rest.substr(open + 1, close - open - 1);
        url += rest.substr(0, open);
        for (auto& [known, value] : parameters.segments)
            if (known == name && value) url += UrlUtils::Escape(*value);
        rest.remove_prefix(close + 1);
    }
    url += rest;

    char joint = '?';
    for (auto& [name, value] : parameters.queries)
        if (value) {
            url += joint + name + "=" + UrlUtils::Escape(*value);
            joint = '&';
        }
    return url;
}

std::string ApiRequestDefinition::GetRequestBody() const {
    return JsonConverter::Serialize(*this, JsonLayout::Indented);
}

std::string ApiRequestDefinition::CacheKey() const {
    return GetType().FullName() + "\n" + GetPopulatedRequestUrl() + "\n" + GetRequestBody();
}

Ref<Shared> ApiRequestDefinition::CachedResponse() const {
    auto known = cachedResponses->find(CacheKey());
    return known != cachedResponses->end() ? known->second : nullptr;
}

bool ApiRequestDefinition::CacheResponse(Ref<Shared> response) const {
    (*cachedResponses)[CacheKey()] = std::move(response);
    return true;
}

void ApiRequestDefinition::ClearAllCachedResponses() { cachedResponses->clear(); }

}
