/*
 * Matches what the build's settings list with the readers registered in code. A class's readers
 * are picked out of `ResourceProvider` by class name, then narrowed to the one for a document,
 * whose `read` function `CreateDelegate` hands out. In the other direction `ResolveDependencies`
 * derives a settings entry from the readers themselves. `TryResolve` is the way from a reader's
 * GUID to its entry.
 */
#include "services/content/ResourceConsumers.h"

#include "foundation/extensions/Strings.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void ResourceDependency::Describe(TypeBuilder<ResourceDependency>& type) {
    type.Field("resourceName", &ResourceDependency::resourceName)
        .Field("accessMoment", &ResourceDependency::accessMoment)
        .Field("isOptional", &ResourceDependency::isOptional)
        .Field("isConfigurable", &ResourceDependency::isConfigurable);
}

std::vector<DocumentReader> ResourceDependency::GetDependencyHandlerMethods(std::string_view consumerType) {
    std::vector<DocumentReader> methods;
    // Class names have to match exactly, unlike document names. A class without readers gives an
    // empty list, and the callers decide what that means.
    for (auto& reader : ResourceProvider::Readers())
        if (reader.ClassName() == consumerType) methods.push_back(reader);
    return methods;
}

bool ResourceDependency::MethodInfoHandlesDependency(const DocumentReader& method) const {
    return EqualsIgnoringCase(method.dependency.name, resourceName);
}

DocumentReader ResourceDependency::FindMethod(std::string_view consumerType) const {
    auto methods = GetDependencyHandlerMethods(consumerType);
    // None and several both end in the exception: readers of one class for "Texts" and "texts"
    // count as 2, because case is ignored.
    std::erase_if(methods, [this](auto& method) { return !MethodInfoHandlesDependency(method); });
    if (methods.size() != 1)
        throw InvalidOperationException(std::string(consumerType) + " has " + std::to_string(methods.size()) +
                                        " readers for '" + resourceName + "'.");
    return methods.front();
}

std::function<Promise<>(const std::string&)> ResourceDependency::CreateDelegate(std::string_view consumerType) const {
    return FindMethod(consumerType).read;
}

void ResourceConsumer::Describe(TypeBuilder<ResourceConsumer>& type) {
    type.Field("name", &ResourceConsumer::name)
        .Field("isActive", &ResourceConsumer::isActive)
        .Field("resourceDependencies", &ResourceConsumer::resourceDependencies)
        .Field("guid", &ResourceConsumer::guid);
}

std::vector<ResourceDependency> ResourceConsumer::ResolveDependencies(std::string_view consumerType) {
    std::vector<ResourceDependency> dependencies;
    for (auto& method : ResourceDependency::GetDependencyHandlerMethods(consumerType))
        dependencies.emplace_back(method.dependency);
    if (dependencies.empty())
        throw ArgumentOutOfRangeException("resourceConsumerType", "Type is not marked with ResourceConsumerAttribute");
    return dependencies;
}

void ResourceConsumers::Describe(TypeBuilder<ResourceConsumers>& type) {
    type.Field("resourceConsumers", &ResourceConsumers::resourceConsumers);
}

const ResourceConsumer* ResourceConsumers::TryResolve(std::string_view guid) {
    const ResourceConsumer* found = nullptr;
    // Goes on after a match, since only then a second entry with the same GUID is noticed. The
    // result points into the settings' own list, not to a copy.
    for (auto& consumer : Settings::Get<ResourceConsumers>().resourceConsumers) {
        if (consumer.guid != guid) continue;
        if (found) throw InvalidOperationException("ResourceConsumers has two entries for " + consumer.guid + ".");
        found = &consumer;
    }
    return found;
}

}
