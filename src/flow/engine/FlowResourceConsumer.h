#pragma once

#include "engine/promises/Promise.h"
#include "flow/engine/documents/Flow.h"

namespace merivo {

/// Brings the flows of the product, and the templates that they share, once a learner is signed in.
class FlowResourceConsumer {
public:
    static constexpr std::string_view ConsumerId = "DD970891-2E21-4829-8C7E-02AA9A05E085";

    /// Takes the index of all flows. A flow that can't be had is reported, and the others are there.
    static Promise<> InitializeFlow(const std::string& flowIndex);
    /// Asks once more for the flows that were none: something else can have come in their place.
    static Promise<> RetryUnusable();
    static Promise<Ref<Flow>> DownloadFlow(const std::string& resourceId);
    static Promise<Ref<Flow>> DeserializeFlow(const std::string& resourceId, const std::string& json);

    /// In the order of the index.
    static const std::vector<Ref<Flow>>& Flows();
    /// By the id that stands in the flow itself; none when no flow has it.
    static Ref<Flow> TryGetFlowByResourceId(std::string_view resourceId);
};

}
