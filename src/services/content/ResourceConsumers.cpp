#include "services/content/ResourceConsumers.h"

#include "services/content/ResourceProvider.h"

namespace merivo {

void ResourceDependency::Describe(TypeBuilder<ResourceDependency>& type) {
    type.Field("resourceName", &ResourceDependency::resourceName)
        .Field("accessMoment", &ResourceDependency::accessMoment)
        .Field("isOptional", &ResourceDependency::isOptional)
        .Field("isConfigurable", &ResourceDependency::isConfigurable);
}

void ResourceConsumer::Describe(TypeBuilder<ResourceConsumer>& type) {
    type.Field("name", &ResourceConsumer::name)
        .Field("isActive", &ResourceConsumer::isActive)
        .Field("resourceDependencies", &ResourceConsumer::resourceDependencies)
        .Field("guid", &ResourceConsumer::guid);
}

std::vector<ResourceDependency> ResourceConsumer::ResolveDependencies(std::string_view consumerType) {
    std::vector<ResourceDependency> dependencies;
    for (auto& reader : ResourceProvider::Readers()) {
        if (reader.ClassName() != consumerType) continue;
        auto& [name, moment, isOptional, isConfigurable] = reader.dependency;
        dependencies.push_back({name, moment, isOptional, isConfigurable});
    }
    if (dependencies.empty())
        throw ArgumentOutOfRangeException("resourceConsumerType", "Type is not marked with ResourceConsumerAttribute");
    return dependencies;
}

void ResourceConsumers::Describe(TypeBuilder<ResourceConsumers>& type) {
    type.Field("resourceConsumers", &ResourceConsumers::resourceConsumers);
}

const ResourceConsumer* ResourceConsumers::TryResolve(std::string_view guid) {
    const ResourceConsumer* found = nullptr;
    for (auto& consumer : Settings::Get<ResourceConsumers>().resourceConsumers) {
        if (consumer.guid != guid) continue;
        if (found) throw InvalidOperationException("ResourceConsumers has two entries for " + consumer.guid + ".");
        found = &consumer;
    }
    return found;
}

}
