#pragma once

#include "services/config/Settings.h"

namespace merivo {

template <class T>
class Promise;

/// When a document is brought to those who read it.
enum class AccessMoment { BeforeLogin = 0, OnLoggedIn = 1, AfterLoginDeferred = 2 };

struct DocumentReader;

/// A document that a part of the app needs.
class IResourceDependency {
public:
    virtual ~IResourceDependency() = default;
    /// As in the manifest.
    virtual const std::string& Name() const = 0;
    virtual AccessMoment GetAccessMoment() const = 0;
    /// Without it the reader gets an empty text.
    virtual bool IsOptional() const = 0;
    virtual bool IsConfigurable() const = 0;
};

/// As the build has it.
struct ResourceDependency : IResourceDependency {
    static void Describe(TypeBuilder<ResourceDependency>& type);
    ResourceDependency() = default;
    explicit ResourceDependency(const IResourceDependency& other)
        : resourceName(other.Name()),
          accessMoment(other.GetAccessMoment()),
          isOptional(other.IsOptional()),
          isConfigurable(other.IsConfigurable()) {}

    const std::string& Name() const override { return resourceName; }
    AccessMoment GetAccessMoment() const override { return accessMoment; }
    bool IsOptional() const override { return isOptional; }
    bool IsConfigurable() const override { return isConfigurable; }

    /// What that class reads the document with. Throws unless it has exactly one reader for it.
    std::function<Promise<void>(const std::string& text)> CreateDelegate(std::string_view consumerType) const;
    DocumentReader FindMethod(std::string_view consumerType) const;
    static std::vector<DocumentReader> GetDependencyHandlerMethods(std::string_view consumerType);
    /// Names match in any case.
    bool MethodInfoHandlesDependency(const DocumentReader& method) const;
    /// Whether a function can read a document: it takes the text, and gives a promise.
    template <class Result, class... Parameters>
    static constexpr bool ValidateMethodInfo(Result (*)(Parameters...)) {
        return std::is_same_v<Result, Promise<void>> &&
               std::is_same_v<void(std::decay_t<Parameters>...), void(std::string)>;
    }

    std::string resourceName;
    AccessMoment accessMoment = AccessMoment::BeforeLogin;
    bool isOptional = false, isConfigurable = false;
};

/// A document as its reader asks for it. A build may say otherwise where that is configurable.
struct ResourceDependencyAttribute : IResourceDependency {
    ResourceDependencyAttribute(const char* name, AccessMoment requiredAccessMoment = AccessMoment::OnLoggedIn,
                                bool isOptional = false, bool isConfigurable = true)
        : name(name),
          requiredAccessMoment(requiredAccessMoment),
          isOptional(isOptional),
          isConfigurable(isConfigurable) {}

    const std::string& Name() const override { return name; }
    AccessMoment GetAccessMoment() const override { return requiredAccessMoment; }
    bool IsOptional() const override { return isOptional; }
    bool IsConfigurable() const override { return isConfigurable; }

    std::string name;
    AccessMoment requiredAccessMoment;
    bool isOptional, isConfigurable;
};

/// What a build says about one of the parts that read documents.
struct ResourceConsumer {
    static void Describe(TypeBuilder<ResourceConsumer>& type);
    /// What the entry of a class says unless somebody changes it: "Texts". Throws when that class reads nothing.
    static std::vector<ResourceDependency> ResolveDependencies(std::string_view consumerType);

    std::string name;
    bool isActive = false;
    std::vector<ResourceDependency> resourceDependencies;
    std::string guid;
};

/// Which documents the build delivers, and when.
class ResourceConsumers : public SettingsAsset {
    TYPE(ResourceConsumers, SettingsAsset)
    static void Describe(TypeBuilder<ResourceConsumers>& type);

public:
    /// None when there is no such entry. Throws when there are two.
    static const ResourceConsumer* TryResolve(std::string_view guid);

private:
    std::vector<ResourceConsumer> resourceConsumers;
};

}
