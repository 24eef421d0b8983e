#pragma once

#include "services/config/Settings.h"

namespace merivo {

/// When a document is brought to those who read it.
enum class AccessMoment { BeforeLogin = 0, OnLoggedIn = 1, AfterLoginDeferred = 2 };

/// A document that a part of the app needs.
struct ResourceDependency {
    static void Describe(TypeBuilder<ResourceDependency>& type);

    std::string resourceName; ///< as in the manifest
    AccessMoment accessMoment = AccessMoment::BeforeLogin;
    bool isOptional = false; ///< without it the reader gets an empty text
    bool isConfigurable = false;
};

/// What a build says about one of the parts that read documents.
struct ResourceConsumer {
    static void Describe(TypeBuilder<ResourceConsumer>& type);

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
