/*
 * Reads the named documents one after another, in the order of the names, once everything due
 * before login is completed. A name without a reader adds no step.
 */
#include "app/gallery/Documents.h"

#include "services/content/ResourceProvider.h"
#include "services/content/VersionedResources.h"

namespace merivo {

Promise<> ReadDocuments(std::vector<std::string> names) {
    std::vector<std::function<Promise<>()>> steps;
    for (auto& name : names)
        for (auto& reader : ResourceProvider::Readers())
            if (reader.dependency.name == name)
                steps.push_back([reader] { return VersionedText::Get(reader.dependency.name).Then(reader.read); });
    // The steps are functions, so no text is requested before this point.
    return ResourceProvider::WhenCompleted(AccessMoment::BeforeLogin).Then([steps] {
        return Promises::Sequence(steps);
    });
}

}
