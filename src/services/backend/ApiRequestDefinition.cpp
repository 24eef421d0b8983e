/*
 * Turns a request into its address, body and cache key, and holds the remembered answers for the
 * run. Paths are checked for nested or stray braces when a request is constructed, and parameter
 * names for duplicates. Address and body are made anew at each call from the request's current
 * values. The key is built from both, so storing, finding and forgetting an answer depend on the
 * request still saying the same.
 */
#include "services/backend/ApiRequestDefinition.h"

#include <ranges>

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

static PerRun<std::unordered_map<std::string, Ref<Shared>>> cachedResponses;
static PerRun<std::vector<std::function<void()>>> clearingActions;

// Works byte by byte, so "a b" becomes "a%20b" and a character of two bytes becomes two groups.
// "/", "&" and "=" are escaped as well, which keeps a value from adding segments or parameters to
// the address.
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

bool UrlUtils::ValidateParamScopes(std::string_view segment) {
    bool isOpen = false;
    for (char c : segment) {
        // The brace that is wrong depends on the state: another "{" while one is open, or a "}"
        // while none is.
        if (c == (isOpen ? '{' : '}')) return false;
        if (c == '{' || c == '}') isOpen = !isOpen;
    }
    return !isOpen;
}

// "user-{id}.json" gives the prefix "user-", the segment "id" and the postfix ".json". Text
// without an opening brace stays whole in `segment`.
UrlSegmentInfo::UrlSegmentInfo(std::string_view text) : segment(text) {
    const size_t open = text.find('{'), close = text.find('}');
    if (open == text.npos) return;
    hasParam = true;
    segment = text.substr(open + 1, close - open - 1);
    paramPreFix = text.substr(0, open);
    if (close != text.npos) paramPostFix = text.substr(close + 1);
}

std::vector<UrlSegmentInfo> UrlUtils::UrlSegmentParamSplit(std::string_view urlPath) {
    auto expect = [urlPath](bool isValid, const std::string& problem) {
        if (!isValid) throw ArgumentException("Url-path invalid: [" + std::string(urlPath) + "] " + problem, "urlPath");
    };
    std::vector<UrlSegmentInfo> segments;
    // One leading slash is dropped, or the split would begin with an empty segment. "/users/{id}"
    // gives "users" and "{id}", while "/users/" and "/a//b" throw.
    const std::string_view path = urlPath.substr(urlPath.starts_with('/'));
    expect(!path.empty(), "the path has empty segment");
    for (auto part : std::views::split(path, '/')) {
        std::string_view segment(part.begin(), part.end());
        expect(!segment.empty(), "the path has empty segment");
        expect(ValidateParamScopes(segment), "invalid segment: " + std::string(segment));
        segments.emplace_back(segment);
    }
    return segments;
}

// The parameter `relativePath` is copied and not moved, because the last initializer still reads
// it. The token requirement is a set of bits: `AccessAndApi` is 6, which holds both 2 and 4 and
// sets both flags.
ApiRequestPathAttribute::ApiRequestPathAttribute(std::string relativePath, HttpMethod httpMethod,
                                                 TokenRequirement tokens, std::string apiVersion,
                                                 std::string contentTypeHeader, std::string acceptHeader)
    : relativePath((relativePath.starts_with('/') ? "" : "/") + relativePath),
      httpMethod(httpMethod),
      requiresApiToken(static_cast<int>(tokens) & static_cast<int>(TokenRequirement::ApiToken)),
      requiresAccessToken(static_cast<int>(tokens) & static_cast<int>(TokenRequirement::AccessToken)),
      apiVersion(std::move(apiVersion)),
      contentTypeHeader(std::move(contentTypeHeader)),
      acceptHeader(std::move(acceptHeader)),
      urlSegmentParameterNames(GetUrlPathSegmentParams(relativePath)) {}

/// One that is never closed shows when the address is made.
std::vector<std::string> ApiRequestPathAttribute::GetUrlPathSegmentParams(std::string_view url) {
    std::vector<std::string> names;
    std::string name;
    bool isOpen = false;
    for (char c : url) {
        if (c == '{' && isOpen) throw ArgumentOutOfRangeException("url", "Nested url-parameters not supported '{'");
        if (c == '}' && !isOpen) throw ArgumentOutOfRangeException("url", "Unexpected url-parameter scope end '}'");
        // The exchange hands over the finished name and leaves an empty one for the next pair of
        // braces.
        if (c == '}') names.push_back(std::exchange(name, {}));
        if (c == '{' || c == '}') isOpen = !isOpen;
        else if (isOpen) name += c;
    }
    return names;
}

ApiRequestDefinition::TypeUrlParamMapping::TypeUrlParamMapping(std::vector<RequestParameter> all)
    : parameters(std::move(all)) {
    for (auto each = parameters.begin(); each != parameters.end(); ++each) {
        const std::string& name = each->ParameterName();
        // Searches only the parameters before this one; getting `each` back means that the name is
        // new.
        auto known = std::find_if(parameters.begin(), each, [&](auto& other) { return other.ParameterName() == name; });
        if (known == each) {
            if (each->ParameterType() == RequestParameterType::UrlParameter) urlParamNames.push_back(name);
            continue;
        }
        if (known->ParameterType() == each->ParameterType()) throw DuplicatedUrlParamMember(name);
        throw ArgumentException(name + " can't stand in two places of an address.", "parameters");
    }
}

std::optional<std::string> ApiRequestDefinition::TypeUrlParamMapping::GetParamValue(std::string_view name) const {
    auto found = std::ranges::find(parameters, name, &RequestParameter::ParameterName);
    // An unknown name and a parameter whose getter returns nothing give the same result.
    return found != parameters.end() ? found->Value() : std::nullopt;
}

std::string ApiRequestDefinition::GetPopulatedRequestUrl() const {
    std::string url = RelativePath();
    // A path without "{" is used as it stands, without being split or checked.
    if (url.find('{') != url.npos) {
        url.clear();
        for (auto& part : UrlUtils::UrlSegmentParamSplit(RelativePath())) {
            url += '/';
            url += part.hasParam ? UrlUtils::Escape(parameters.GetParamValue(part.segment).value_or("")) : part.segment;
        }
    }

    char joint = '?';
    // The joint changes only after a parameter has been written, so the first one with a value
    // gets "?" even if others before it had none. An empty text still counts as a value and gives
    // "name=".
    for (auto& name : parameters.UrlParamNames()) {
        auto text = parameters.GetParamValue(name);
        if (!text) continue;
        url += joint + name + "=" + UrlUtils::Escape(*text);
        joint = '&';
    }
    return url;
}

std::string ApiRequestDefinition::GetRequestBody() const {
    return JsonConverter::Serialize(SerializationRoot(), JsonLayout::Indented);
}

// The type's name comes first so that `ClearAllCachedResults` can find a whole kind by its prefix.
// Since the parameters and body are read now, changing the request afterwards makes it look for
// another entry.
std::string ApiRequestDefinition::CacheKey() const {
    return GetType().FullName() + "\n" + GetPopulatedRequestUrl() + "\n" + GetRequestBody();
}

// Null means that nothing is remembered. A remembered answer without a record is still a box,
// which `CachedResult` can tell apart from that.
Ref<Shared> ApiRequestDefinition::CachedResponse() const {
    auto known = cachedResponses->find(CacheKey());
    return known != cachedResponses->end() ? known->second : nullptr;
}

bool ApiRequestDefinition::CacheResponse(Ref<Shared> response) const {
    (*cachedResponses)[CacheKey()] = std::move(response);
    // `SetCachedResult` passes this on; its false comes from requests that don't enable caching.
    return true;
}

void ApiRequestDefinition::ClearCachedResult() const { cachedResponses->erase(CacheKey()); }

void ApiRequestDefinition::ClearAllCachedResults() const {
    // The line break ends the name, so a type whose name merely begins with this one keeps its
    // answers.
    const std::string kind = GetType().FullName() + "\n";
    std::erase_if(*cachedResponses, [&](auto& each) { return each.first.starts_with(kind); });
}

void ApiRequestDefinition::ClearAllCachedResponses() {
    cachedResponses->clear();
    // The list is emptied before the actions run, so each runs once. One that registers again
    // during the loop goes into the new list and waits for the next clearing.
    for (auto& clear : std::exchange(*clearingActions, {})) clear();
}

// The action is kept for one clearing only, and what it captures by reference must live until
// then.
void ApiRequestDefinition::AddCacheClearingDelegate(std::function<void()> action) {
    clearingActions->push_back(std::move(action));
}

}
