/*
 * Turns the index of flows into flows that are ready to use, kept in state that lasts for one run.
 * InitializeFlow checks the index, starts the downloads together, stores the results in the order
 * of the index and then loads the macro templates. DownloadFlow reads a text and DeserializeFlow
 * parses it. Flows that fail are noted by id, and RetryUnusable asks for those again. A counter of
 * loads marks answers that belong to an older index, so they aren't stored.
 */
#include "flow/engine/FlowResourceConsumer.h"

#include <set>

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "foundation/execution/WorkBatcher.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/VersionedResources.h"

namespace merivo {

namespace {

struct FlowResource {
    std::string flowResourceId, flowName;
    static void Describe(TypeBuilder<FlowResource>& type) {
        type.Field("FlowResourceId", &FlowResource::flowResourceId).Field("FlowName", &FlowResource::flowName);
    }
};

struct FlowIndex {
    // Starts as an empty list, so a missing key and a null can be told apart: {} leaves the list
    // empty, while {"Flows": null} leaves none and is refused.
    std::optional<std::vector<FlowResource>> flows{std::in_place}; ///< none where the document says null
    static void Describe(TypeBuilder<FlowIndex>& type) { type.Field("Flows", &FlowIndex::flows); }
};

struct State {
    std::vector<Ref<Flow>> flows;
    std::set<std::string> unusable; ///< resources of the index that are no flow, or weren't when they came
    // The number of the newest load, against which late answers are compared.
    int loads = 0;
};
PerRun<State> state;

/// A server's excuse is an object as well. An empty one is as good as one with an empty list.
bool IsSomethingElse(const std::string& json, std::string_view key) {
    auto members = JsonConverter::Deserialize<std::map<std::string, Value>>(json);
    // True for an object that has members but none with this name, whatever its case. {"error": 1}
    // is something else; {} and {"flows": []} are not.
    return members && !members->empty() &&
           std::ranges::none_of(*members, [key](auto& member) { return EqualsIgnoringCase(member.first, key); });
}

std::string LogText(std::string_view message) { return "FlowResourceConsumer ~ " + std::string(message); }

}

const std::vector<Ref<Flow>>& FlowResourceConsumer::Flows() { return state->flows; }

Ref<Flow> FlowResourceConsumer::TryGetFlowByResourceId(std::string_view resourceId) {
    // When two flows have the same id, the first in the list is found.
    for (auto& flow : state->flows)
        if (flow->resourceId == resourceId) return flow;
    return {};
}

Promise<> FlowResourceConsumer::InitializeFlow(const std::string& text) {
    if (Allow(App::GetDebugLevel(), DebugLevel::Info)) Console::Log(LogText("Received FlowIndex, fetching flows..."));
    auto index = JsonConverter::Deserialize<FlowIndex>(text);
    if (!index || !index->flows || IsSomethingElse(text, "Flows"))
        throw JsonException("The index of the flows is missing.");
    if (index->flows->empty()) {
        Console::Warning(LogText("No Flows in index!"));
        return Promise<>::Resolved();
    }

    // What a newer index has asked for meanwhile takes precedence.
    int load = ++state->loads;
    // Holds its own number: after a second index has raised the counter to 2, the first load's
    // check for 1 fails and its flows are dropped.
    auto isCurrent = [load] { return load == state->loads; };
    state->flows.clear();
    state->unusable.clear();
    // One slot for each entry, so the order of the index holds whichever download ends first. A
    // slot stays null when its flow fails. It is shared because the callbacks outlive this call.
    auto read = std::make_shared<std::vector<Ref<Flow>>>(index->flows->size());
    std::vector<Promise<>> downloads;
    for (size_t i = 0; i < index->flows->size(); i++) {
        const std::string& id = (*index->flows)[i].flowResourceId;
        downloads.push_back(DownloadFlow(id)
                                .Then([read, i](const Ref<Flow>& flow) { (*read)[i] = flow; })
                                .Catch([id](const std::exception_ptr& problem) {
                                    // Being held up fails the whole load. Any other problem costs
                                    // this one flow: it is reported, and its id is kept for
                                    // RetryUnusable.
                                    if (IsHeldUp(problem)) std::rethrow_exception(problem);
                                    state->unusable.insert(id);
                                    Console::Exception(
                                        Failure(FluxException("Flow '" + id + "' can't be used.", problem)));
                                }));
    }
    return Promises::All(downloads)
        .Then([read, isCurrent] {
            // Checked here and again before the templates are loaded, since a newer index can
            // arrive during either wait.
            if (!isCurrent()) return Promise<>::Resolved();
            for (auto& flow : *read)
                if (flow) state->flows.push_back(flow);
            return VersionedText::Read("FlowMacroTemplates", [isCurrent](const std::string& templates) {
                if (isCurrent()) Templates::Load(templates);
                return Promise<>::Resolved();
            });
        })
        .Catch([](const std::exception_ptr& problem) {
            if (IsHeldUp(problem)) std::rethrow_exception(problem); // nobody can play without
            Console::Exception(problem);
        });
}

Promise<> FlowResourceConsumer::RetryUnusable() {
    std::vector<Promise<>> downloads;
    // Loops over a copy, because a finished download takes its id out of the set.
    for (auto& id : std::set(state->unusable))
        downloads.push_back(DownloadFlow(id)
                                .Then([id, load = state->loads](const Ref<Flow>& flow) {
                                    // The flow is added only if no newer index came and its id was
                                    // still listed. Of two retries that overlap, the second finds
                                    // nothing to erase, so the flow isn't added twice. After a
                                    // failure the id stays for the next try.
                                    if (load == state->loads && state->unusable.erase(id)) state->flows.push_back(flow);
                                })
                                .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); }));
    return Promises::All(downloads);
}

Promise<Ref<Flow>> FlowResourceConsumer::DownloadFlow(const std::string& resourceId) {
    return VersionedText::Read(resourceId, [resourceId](const std::string& text) {
        if (text.empty()) throw InvalidResourceException("Empty Flow: " + resourceId);
        return DeserializeFlow(resourceId, text);
    });
}

Promise<Ref<Flow>> FlowResourceConsumer::DeserializeFlow(const std::string& resourceId, const std::string& json) {
    Console::Log("Deserializing Flow " + resourceId);
    // Parses in the batcher, so the work owns a copy of the text.
    return WorkBatcher::Enqueue([json] { return JsonConverter::Deserialize<Flow>(json); })
        .Then([resourceId, json](const Ref<Flow>& flow) {
            // A text can be valid JSON and still be no flow, such as null or an object without an
            // id. The id is needed because lookups go by it.
            if (!flow || flow->resourceId.empty())
                throw InvalidResourceException("Could not deserialize container, Id: " + resourceId + " Data:\n" +
                                               json);
            Console::Log("Sucessfully deserialized flow " + flow->resourceId + " - " + flow->name);
            return flow;
        });
}

}
