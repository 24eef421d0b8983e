#include "services/content/ResourceConsumers.h"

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
