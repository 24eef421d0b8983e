/*
 * Keeps the quizzes in one state per run and looks them up there. Initialize parses the index,
 * fetches its containers through DownloadMinigameContainer and DeserializeMinigameContainer, and
 * puts the new list in place once the downloads are through; until then, lookups find the earlier
 * containers. Containers and Elements search from the front and return an empty reference when
 * nothing fits, whereas Selector::Find throws.
 */
#include "minigames/framework/Minigame.h"

#include "engine/records/XmlConverter.h"
#include "foundation/execution/WorkBatcher.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo {

using ContainerList = std::vector<Ref<MinigameContainer>>;
using ElementList = std::vector<Ref<MinigameElementBase>>;

namespace {

// The index is replaced as soon as it is parsed, the containers only after their downloads, so for
// a while the two can stem from different loads. The counter tells a finished load whether it is
// still the latest.
struct State {
    ContainerList containers;
    std::optional<MinigameIndex> index;
    int loads = 0;
};
PerRun<State> state;

// Elements without a correct answer are only reported; they stay in the list and can be found.
void WarnOfUnanswerable(const ElementList& elements) {
    for (auto& element : elements)
        if (!element->HasCorrectAnswer())
            Console::Warning(element->GetType().Name() + " '" + element->uniqueName + "' has no correct answers.");
}

/// A container that calls itself otherwise than the index comes first.
void Sort(ContainerList& containers, const std::vector<std::string>& ids) {
    // Sorts by the place in the index, with -1 for unknown ids. With ids a and b, the containers
    // b, x, a become x, a, b. Being stable, the sort leaves containers of equal rank in the order
    // they had.
    std::ranges::stable_sort(containers, {}, [&](auto& container) {
        auto found = std::ranges::find(ids, container->resourceId);
        return found == ids.end() ? -1 : found - ids.begin();
    });
}

// What has no name or id isn't found by the lack of one.
bool IsNamed(const std::string& own, std::string_view name) { return !own.empty() && EqualsIgnoringCase(own, name); }
bool HasId(const std::string& own, std::string_view id) { return !own.empty() && own == id; }

// Returns the reference by value, so the result outlives a temporary list such as the one from
// Elements::All.
template <class List, class Predicate>
typename List::value_type First(const List& list, Predicate predicate) {
    auto found = std::ranges::find_if(list, predicate);
    return found == list.end() ? nullptr : *found;
}

// An empty element passes through silently, since finding nothing is no error. Only one of the
// wrong type is logged.
Ref<MinigameElementBase> Checked(const Ref<MinigameElementBase>& element, const Type& wanted, const std::string& key) {
    if (element && !element->GetType().IsA(wanted)) {
        Console::Error("Element with " + key + "' (type: " + element->GetType().Name() + ") is not assignable to '" +
                       wanted.Name() + "'");
        return {};
    }
    return element;
}

}

Promise<> Minigame::Initialize(const std::string& indexXml) {
    if (Allow(App::GetDebugLevel(), DebugLevel::Info))
        Console::Log(Log::Message(TypeOf<Minigame>(), "Received MinigameIndex, fetching minigames..."));
    auto index = XmlConverter::Deserialize<MinigameIndex>(indexXml);
    // Thrown to the caller directly, not through the promise, and before the state is touched: the
    // previous index and containers stay in use.
    if (!index) throw InvalidResourceException("The index of the quizzes is empty.");
    state->index = std::move(*index);
    std::vector<std::string> ids;
    std::vector<Promise<Ref<MinigameContainer>>> downloads;
    for (auto& entry : state->index->containers) ids.push_back(entry.containerResourceId);
    if (ids.empty()) {
        Console::Warning(Log::Message(TypeOf<Minigame>(), "No minigame containers."));
        return Promise<>::Resolved();
    }
    for (auto& id : ids) {
        std::string file = VersionHandler::FileName(id);
        // Failures are caught for each download, so a quiz that fails becomes an empty reference
        // and the others are kept. A failure that counts as held up is thrown on, which fails the
        // load as a whole and leaves the present containers in place.
        downloads.push_back(DownloadMinigameContainer(id).Catch([file](const std::exception_ptr& failure) {
            if (IsHeldUp(failure)) std::rethrow_exception(failure); // it comes at the next try
            // The handler is empty because only the answer counts: whether the failure is of this
            // type.
            bool isMissing = HandleAs<MissingResourceException>(failure, [](auto&) {});
            Console::Error("The quiz " + file + " is left out: " + (isMissing ? "It is missing." : MessageOf(failure)));
            return Ref<MinigameContainer>();
        }));
    }
    // Numbers this load. If loads 1 and 2 overlap and 1 finishes last, it finds the counter at 2
    // and returns, so it can't replace the newer list.
    int load = ++state->loads;
    return Promises::All(downloads).Then([ids, load](ContainerList containers) {
        if (load != state->loads) return; // a newer index has come meanwhile
        // Must come before Sort, which reads the id of each container and can't take an empty
        // reference.
        std::erase(containers, nullptr);
        Sort(containers, ids);
        state->containers = std::move(containers);
        // Reads the containers from the state, so it has to follow the assignment.
        WarnOfUnanswerable(Elements::All());
    });
}

// Gives an empty list before an index was read, and passes over entries without a version name.
std::vector<VersionedResourceDependency> Minigame::GetResources() {
    std::vector<VersionedResourceDependency> resources;
    if (state->index)
        for (auto& resource : state->index->resources)
            if (!IsNullOrWhiteSpace(resource.versionName)) resources.emplace_back(resource.versionName, resource.type);
    return resources;
}

Promise<Ref<MinigameContainer>> Minigame::DownloadMinigameContainer(const std::string& resourceId) {
    return VersionedText::Read(resourceId, [resourceId](const std::string& xml) {
        // Checked ahead of the parsing, so an empty text is reported as such and not as one that
        // could not be deserialized.
        if (xml.empty()) throw InvalidResourceException("Empty MinigameContainer: " + resourceId);
        return DeserializeMinigameContainer(resourceId, xml);
    });
}

Promise<Ref<MinigameContainer>> Minigame::DeserializeMinigameContainer(const std::string& resourceId,
                                                                       const std::string& xml) {
    // The parsing is queued and not done in this call. Both strings are captured by copy, because
    // the caller's may be gone by the time the work runs.
    return WorkBatcher::Enqueue([resourceId, xml] {
        auto container = XmlConverter::Deserialize<MinigameContainer>(xml, VersionHandler::FileName(resourceId));
        if (!container)
            throw InvalidResourceException("Could not deserialize container, Id: " + resourceId + " Data:\n" + xml);
        // Done before the container is handed out, so whoever receives it finds its elements
        // already linked.
        container->LinkElements();
        return container;
    });
}

// Refers to the live list, whose contents the next finished load replaces. Copy what has to last
// longer.
const ContainerList& Minigame::Containers::All() { return state->containers; }

Ref<MinigameContainer> Minigame::Containers::GetByUniqueName(std::string_view name) {
    return First(All(), [name](auto& container) { return IsNamed(container->uniqueName, name); });
}

Ref<MinigameContainer> Minigame::Containers::GetByResourceId(std::string_view id) {
    return First(All(), [id](auto& container) { return HasId(container->resourceId, id); });
}

Ref<MinigameContainer> Minigame::Containers::GetByName(std::string_view name) {
    // Compared exactly, with upper and lower case distinct, unlike the unique name.
    return First(All(), [name](auto& container) { return container->name.text.Value() == name; });
}

Ref<MinigameContainer> Minigame::Containers::Get(std::string_view uniqueNameOrResourceId) {
    // The order decides ties: a string that is the unique name of one container and the resource
    // id of another finds the first of these.
    for (auto find : {&GetByUniqueName, &GetByResourceId, &GetByName})
        if (auto container = find(uniqueNameOrResourceId)) return container;
    return {};
}

// Builds a new list at each call, and the lookups below do so too. Keep the result when many
// elements are needed.
ElementList Minigame::Elements::All() {
    ElementList all;
    for (auto& container : Containers::All())
        all.insert(all.end(), container->elements.begin(), container->elements.end());
    return all;
}

Ref<MinigameElementBase> Minigame::Elements::FindById(std::string_view id, const Type& wanted) {
    return Checked(First(All(), [id](auto& element) { return HasId(element->resourceId, id); }), wanted,
                   "resourceId '" + std::string(id));
}

Ref<MinigameElementBase> Minigame::Elements::FindByName(std::string_view name, const Type& wanted) {
    return Checked(First(All(), [name](auto& element) { return IsNamed(element->uniqueName, name); }), wanted,
                   "uniqueName '" + std::string(name));
}

Ref<MinigameContainer> Minigame::Selector::Find(std::string_view identifier) {
    auto container = Containers::Get(identifier);
    if (!container) throw KeyNotFoundException(std::string(identifier));
    return container;
}

void Minigame::Selector::Reset(Cache& cache) {
    // GetSelector hands out shared references, so somebody may still hold a selector after the
    // cache is cleared. It is reset first and starts over for them too; the next request makes a
    // new one.
    for (auto& [key, entry] : cache) entry.selector->Reset();
    cache.clear();
}

}
