#pragma once

#include "engine/records/Found.h"
#include "foundation/QuorlanException.h"

namespace merivo {

enum class HttpMethod { Create = 0, Get = 1, Post = 2, Put = 3, Patch = 4, Delete = 5 };

/// What a request must carry.
enum class TokenRequirement { None = 0, ApiToken = 2, AccessToken = 4, AccessAndApi = 6 };

/// Where a request goes, and how.
struct ApiRequestPath {
    std::string relativePath; ///< "/users/{user_id}"
    HttpMethod httpMethod;
    TokenRequirement tokens;
    std::string apiVersion = "1";
    std::string contentTypeHeader = "application/json";
    std::string acceptHeader = {};
    std::string baseUrlOverride = {};

    bool RequiresApiToken() const { return static_cast<int>(tokens) & static_cast<int>(TokenRequirement::ApiToken); }
    bool RequiresAuthorization() const {
        return static_cast<int>(tokens) & static_cast<int>(TokenRequirement::AccessToken);
    }
};

/// The values that a request puts into its address. One without a value leaves an empty segment, or no query parameter.
class UrlParameters {
public:
    void Segment(std::string name, std::optional<std::string> value) {
        Add(Kind::Segment, std::move(name), std::move(value));
    }
    void Query(std::string name, std::optional<std::string> value) {
        Add(Kind::Query, std::move(name), std::move(value));
    }

private:
    friend class ApiRequestDefinition;
    enum class Kind { Segment, Query };
    struct Parameter {
        Kind kind;
        std::string name;
        std::optional<std::string> value;
    };
    void Add(Kind kind, std::string name, std::optional<std::string> value);
    std::vector<Parameter> all;
};

/// A request to the learning backend: what it says in its address and, by the fields that its class describes, in its
/// body.
class ApiRequestDefinition : public Shared {
    TYPE(ApiRequestDefinition, Shared)
public:
    const ApiRequestPath& Path() const { return path; }
    /// "/leaderboards/high_score?length=10&scope=company"
    std::string GetPopulatedRequestUrl() const;
    /// Indented JSON; "{}" for a request without body.
    std::string GetRequestBody() const;

    /// That of the learner who is signed in, unless it asks for somebody else.
    virtual const std::string& AccessToken() const;

    /// What nobody waits for lets all others pass.
    virtual bool IsAwaited() const { return true; }

    /// Whether answers are remembered, for the next request that asks the same.
    virtual bool IsCachingEnabled() const { return false; }
    void ClearCachedResult() const;
    static void ClearAllCachedResponses();
    virtual const Type& GetResponseType() const = 0;

protected:
    explicit ApiRequestDefinition(ApiRequestPath path);
    virtual void FillUrl(UrlParameters&) const {}

    Ref<Shared> CachedResponse() const;
    bool CacheResponse(Ref<Shared> response) const;

private:
    std::string CacheKey() const;
    ApiRequestPath path;
};

/// A request whose answer is of a known type.
template <class T>
class ApiRequest : public ApiRequestDefinition {
    TYPE(ApiRequest, ApiRequestDefinition)
public:
    using ResponseType = T;
    using ApiRequestDefinition::ApiRequestDefinition;
    const Type& GetResponseType() const override { return TypeOf<T>(); }

    std::optional<Found<T>> CachedResult() const {
        auto known = As<Boxed<Found<T>>>(CachedResponse());
        if (!known) return {};
        return std::optional<Found<T>>(std::in_place, known->value);
    }
    /// False when this kind of request remembers nothing.
    bool SetCachedResult(const Found<T>& response) const {
        return IsCachingEnabled() && CacheResponse(New<Boxed<Found<T>>>(response));
    }
};

/// The parameters of a request's address are wrong.
class UrlParameterException : public QuorlanException {
public:
    using QuorlanException::QuorlanException;
};
class DuplicatedUrlParamMember : public UrlParameterException {
    using UrlParameterException::UrlParameterException;
};

/// What stands between two "/" of a path.
struct UrlSegmentInfo {
    std::string segment; ///< "users", or the name of the parameter that takes its place
    bool hasParam = false;
};

class UrlUtils {
public:
    /// Throws an ArgumentException for a path that is wrong. What stands beside the braces of a parameter is left out.
    static std::vector<UrlSegmentInfo> UrlSegmentParamSplit(std::string_view urlPath);
    /// Whether each brace is closed before the next one opens.
    static bool ValidateParamScopes(std::string_view segment);
    /// Letters, digits and "-._~" stay; all else becomes "%" and two digits for each byte.
    static std::string Escape(std::string_view text);
};

}
