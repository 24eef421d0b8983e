#pragma once

#include "engine/records/Found.h"
#include "foundation/QuorlanException.h"

namespace merivo {

enum class HttpMethod { Create = 0, Get = 1, Post = 2, Put = 3, Patch = 4, Delete = 5 };

/// What a request must carry.
enum class TokenRequirement { None = 0, ApiToken = 2, AccessToken = 4, AccessAndApi = 6 };

/// Where a request goes, and how.
struct ApiRequestPathAttribute {
    ApiRequestPathAttribute(std::string relativePath, HttpMethod httpMethod, TokenRequirement tokens,
                            std::string apiVersion = "1", std::string contentTypeHeader = "application/json",
                            std::string acceptHeader = {});

    /// Those between braces. Throws for braces that lie in each other, or close nothing.
    static std::vector<std::string> GetUrlPathSegmentParams(std::string_view url);

    std::string relativePath; ///< "/users/{user_id}"
    HttpMethod httpMethod;
    bool requiresApiToken, requiresAccessToken;
    std::string apiVersion, contentTypeHeader, acceptHeader;
    std::string baseUrlOverride;
    std::vector<std::string> urlSegmentParameterNames; ///< "user_id"
};

enum class RequestParameterType { UrlParameter = 0, UrlSegmentParameter = 1 };

class IRequestParameter {
public:
    virtual ~IRequestParameter() = default;
    virtual const std::string& ParameterName() const = 0;
    virtual RequestParameterType ParameterType() const = 0;
};

/// Something that a request puts into its address. Without a value it leaves no query parameter, or an empty segment.
class RequestParameter : public IRequestParameter {
public:
    using Getter = std::function<std::optional<std::string>()>;

    /// Behind the "?".
    static RequestParameter Query(std::string name, Getter value) {
        return RequestParameter(RequestParameterType::UrlParameter, std::move(name), std::move(value));
    }
    /// In the place of "{name}" in the path.
    static RequestParameter Segment(std::string name, Getter value) {
        return RequestParameter(RequestParameterType::UrlSegmentParameter, std::move(name), std::move(value));
    }

    const std::string& ParameterName() const override { return name; }
    RequestParameterType ParameterType() const override { return type; }
    /// Asked whenever the address is made.
    std::optional<std::string> Value() const { return value(); }

private:
    RequestParameter(RequestParameterType type, std::string name, Getter value)
        : type(type), name(std::move(name)), value(std::move(value)) {}

    RequestParameterType type;
    std::string name;
    Getter value;
};

/// Where a request goes, and how.
class IApiRequestPath {
    INTERFACE(IApiRequestPath)

    virtual const std::string& BaseUrlOverride() const = 0;
    virtual const std::string& RelativePath() const = 0;
    virtual bool RequiresApiToken() const = 0;
    virtual bool RequiresAuthorization() const = 0;
    virtual HttpMethod GetHttpMethod() const = 0;
    virtual const std::string& ApiVersion() const = 0;
    virtual const std::string& AcceptHeader() const = 0;
    virtual const std::string& ContentTypeHeader() const = 0;
};

/// What a request says.
class IApiRequestDefinition {
    INTERFACE(IApiRequestDefinition)

    /// "/leaderboards/high_score?length=10&scope=company"
    virtual std::string GetPopulatedRequestUrl() const = 0;
    /// Indented JSON; "{}" for a request without body.
    virtual std::string GetRequestBody() const = 0;
};

/// Remembers an answer.
template <class T>
class ICachedResult {
    INTERFACE(ICachedResult)

    virtual std::optional<Found<T>> CachedResult() const = 0;
    /// False when this kind of request remembers nothing.
    virtual bool SetCachedResult(const Found<T>& response) const = 0;
};

/// A request to the learning backend: what it says in its address and, by the fields that its class describes, in its
/// body.
class ApiRequestDefinition : public Shared, public IApiRequestDefinition, public IApiRequestPath {
    TYPE(ApiRequestDefinition, Shared)
public:
    /// What a request puts into its address.
    class TypeUrlParamMapping {
    public:
        /// Throws when two parameters have the same name.
        explicit TypeUrlParamMapping(std::vector<RequestParameter> parameters);

        // Of the query, in their order.
        bool HasUrlParams() const { return !urlParamNames.empty(); }
        const std::vector<std::string>& UrlParamNames() const { return urlParamNames; }
        /// None for a name that nobody gives a value.
        std::optional<std::string> GetParamValue(std::string_view name) const;

    private:
        std::vector<RequestParameter> parameters; ///< they read members of the request, so requests aren't copied
        std::vector<std::string> urlParamNames;
    };

    const std::string& BaseUrlOverride() const override { return path.baseUrlOverride; }
    const std::string& RelativePath() const override { return path.relativePath; }
    bool RequiresApiToken() const override { return path.requiresApiToken; }
    bool RequiresAuthorization() const override { return path.requiresAccessToken; }
    HttpMethod GetHttpMethod() const override { return path.httpMethod; }
    const std::string& ApiVersion() const override { return path.apiVersion; }
    const std::string& AcceptHeader() const override { return path.acceptHeader; }
    const std::string& ContentTypeHeader() const override { return path.contentTypeHeader; }

    std::string GetPopulatedRequestUrl() const override;
    std::string GetRequestBody() const override;
    /// Whose fields are the body.
    virtual const Shared& SerializationRoot() const { return *this; }

    /// In place of that of the learner who is signed in; empty for whoever asks for themselves.
    virtual std::string OwnAccessToken() const { return {}; }

    /// The backend can tell by it that it has carried this out already: an answer got lost, or the request lay there
    /// while nobody answered. Empty for what may be done twice.
    virtual std::string IdempotencyKey() const { return {}; }

    /// What nobody waits for lets all others pass.
    virtual bool IsAwaited() const { return true; }

    /// Whether answers are remembered, for the next request that asks the same.
    virtual bool IsCachingEnabled() const { return false; }
    void ClearCachedResult() const;
    /// Of this kind of request.
    void ClearAllCachedResults() const;
    static void ClearAllCachedResponses();
    /// For what else must be forgotten the next time that all are.
    static void AddCacheClearingDelegate(std::function<void()> action);
    virtual const Type& GetResponseType() const = 0;

protected:
    /// Throws when two parameters have the same name.
    explicit ApiRequestDefinition(ApiRequestPathAttribute path, std::vector<RequestParameter> parameters = {})
        : path(std::move(path)), parameters(std::move(parameters)) {}

    Ref<Shared> CachedResponse() const;
    bool CacheResponse(Ref<Shared> response) const;

private:
    std::string CacheKey() const;
    ApiRequestPathAttribute path;
    TypeUrlParamMapping parameters;
};

/// A request whose answer is of a known type.
template <class T>
class ApiRequest : public ApiRequestDefinition, public ICachedResult<T> {
    TYPE(ApiRequest, ApiRequestDefinition)
public:
    using ResponseType = T;
    using ApiRequestDefinition::ApiRequestDefinition;
    const Type& GetResponseType() const override { return TypeOf<T>(); }

    std::optional<Found<T>> CachedResult() const override {
        auto known = As<Boxed<Found<T>>>(CachedResponse());
        if (!known) return {};
        return std::optional<Found<T>>(std::in_place, known->value);
    }
    bool SetCachedResult(const Found<T>& response) const override {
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
// For requests that can't do without one of theirs.
class MissingRequiredUrlParameterException : public UrlParameterException {
    using UrlParameterException::UrlParameterException;
};
class UnmappedUrlSegmentsException : public UrlParameterException {
public:
    explicit UnmappedUrlSegmentsException(std::vector<std::string> names)
        : UrlParameterException("Unmapped url-segments: " + std::to_string(names.size())), names(std::move(names)) {}
    const std::vector<std::string>& UnmappedUrlSegmentNames() const { return names; }

private:
    std::vector<std::string> names;
};

/// What stands between two "/" of a path.
struct UrlSegmentInfo {
    UrlSegmentInfo(std::string_view text);
    std::string ToText() const { return paramPreFix + segment + paramPostFix; }
    std::string segment; ///< "users", or the name of the parameter that takes its place
    bool hasParam = false;
    std::string paramPreFix, paramPostFix; ///< what stands beside its braces
};

class UrlUtils {
public:
    /// Throws an ArgumentException for a path that is wrong.
    static std::vector<UrlSegmentInfo> UrlSegmentParamSplit(std::string_view urlPath);
    /// Whether each brace is closed before the next one opens.
    static bool ValidateParamScopes(std::string_view segment);
    /// Letters, digits and "-._~" stay; all else becomes "%" and two digits for each byte.
    static std::string Escape(std::string_view text);
};

}
