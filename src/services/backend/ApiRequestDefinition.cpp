#include "services/backend/ApiRequestDefinition.h"

#include <ranges>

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

void UrlParameters::Add(Kind kind, std::string name, std::optional<std::string> value) {
    if (auto known = std::ranges::find(all, name, &Parameter::name); known != all.end()) {
        if (known->kind == kind) throw DuplicatedUrlParamMember(name);
        throw ArgumentException("The parameter " + name + " can't stand in two places of an address.", "name");
    }
    all.push_back({kind, std::move(name), std::move(value)});
}

bool UrlUtils::ValidateParamScopes(std::string_view segment) {
    bool isOpen = false;
    for (char c : segment) {
        if (c == (isOpen ? '{' : '}')) return false;
        if (c == '{' || c == '}') isOpen = !isOpen;
    }
    return !isOpen;
}

std::vector<UrlSegmentInfo> UrlUtils::UrlSegmentParamSplit(std::string_view urlPath) {
    auto expect = [urlPath](bool isValid, const std::string& problem) {
        if (!isValid) throw ArgumentException("Url-path invalid: [" + std::string(urlPath) + "] " + problem, "urlPath");
    };
    std::vector<UrlSegmentInfo> segments;
    for (auto part : std::views::split(urlPath.substr(urlPath.starts_with('/')), '/')) {
        std::string_view segment(part.begin(), part.end());
        expect(!segment.empty(), "the path has empty segment");
        expect(ValidateParamScopes(segment), "invalid segment: " + std::string(segment));
        const size_t open = segment.find('{');
        const bool hasParam = open != segment.npos;
        if (hasParam) segment = segment.substr(open + 1, segment.find('}') - open - 1);
        segments.push_back({std::string(segment), hasParam});
    }
    return segments;
}

/// One that is never closed shows when the address is made.
static void CheckBraces(const std::string& url) {
    bool isOpen = false;
    for (char c : url) {
        if (c == '{' && isOpen) throw ArgumentOutOfRangeException("url", "Nested url-parameters not supported '{'");
        if (c == '}' && !isOpen) throw ArgumentOutOfRangeException("url", "Unexpected url-parameter scope end '}'");
        if (c == '{' || c == '}') isOpen = !isOpen;
    }
}

ApiRequestDefinition::ApiRequestDefinition(ApiRequestPath path) : path(std::move(path)) {
    if (!this->path.relativePath.starts_with('/')) this->path.relativePath.insert(0, "/");
    CheckBraces(this->path.relativePath);
}

std::string ApiRequestDefinition::GetPopulatedRequestUrl() const {
    UrlParameters parameters;
    FillUrl(parameters);

    std::string url = path.relativePath;
    if (url.find('{') != url.npos) {
        url.clear();
        for (auto& [text, hasParam] : UrlUtils::UrlSegmentParamSplit(path.relativePath)) {
            url += '/';
            if (!hasParam) url += text;
            else
                for (auto& [kind, name, value] : parameters.all)
                    if (kind == UrlParameters::Kind::Segment && name == text)
                        url += UrlUtils::Escape(value.value_or(""));
        }
    }

    char joint = '?';
    for (auto& [kind, name, value] : parameters.all)
        if (kind == UrlParameters::Kind::Query && value) {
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

void ApiRequestDefinition::ClearCachedResult() const { cachedResponses->erase(CacheKey()); }
void ApiRequestDefinition::ClearAllCachedResponses() { cachedResponses->clear(); }

}
