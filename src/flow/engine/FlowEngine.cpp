/*
 * Registers what flows need before one can be read: the classes of their documents, the engine's
 * node classes under the names that the factory knows them by, and the reader that hands the flow
 * index to FlowResourceConsumer.
 */
#include "flow/engine/FlowEngine.h"

#include "flow/engine/FlowResourceConsumer.h"
#include "flow/engine/nodes/EngineMethodNode.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/engine/nodes/VariableSetterNodes.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddFlowEngine() {
    AddFlowDocuments();
    Types::Add<FlowObject>();

    // Two names share this class, so start and load events run through the same kind of node.
    NodeFactory::Add<EventFluxNode>("StartEvent");
    NodeFactory::Add<EventFluxNode>("LoadEvent");
    NodeFactory::Add<TickEventNode>("TickEvent");
    NodeFactory::Add<EndOfFlowNode>("EndOfFlow");
    NodeFactory::Add<RaiseEventNode>("RaiseEvent");
    NodeFactory::Add<EngineMethodFluxNode>("EngineMethod");
    AddVariableSetterNodes();
    AddMacroNodes();

    // Ties the "FlowIndex" resource to InitializeFlow, which then fetches the flows themselves.
    ResourceProvider::AddReader({"FlowResourceConsumer.InitializeFlow",
                                 std::string(FlowResourceConsumer::ConsumerId),
                                 "FlowIndex",
                                 &FlowResourceConsumer::InitializeFlow,
                                 {},
                                 {},
                                 true});
}

}
