#pragma once

#include "flow/engine/nodes/FluxPorts.h"

namespace merivo {

/// The class that runs a node.
struct NodeClass {
    const Type* type = nullptr;
    FluxNodeBase* (*create)(const FlowNodeBase& record) = nullptr; ///< counted once
    /// None for those that have no entries.
    void (*selectEntry)(FluxNodeBase& node, const FlowExecPort& port) = nullptr;
    bool onlyComputes = false; ///< no run can go there
    bool keepsNothing = false; ///< one object can do for all visits
};

/// The ports of one node of a document, and the class that runs it. Every visit of a run makes a new object of the
/// class; the constructor of the first one ties the ports to its members, for all that follow.
class NodePorts {
public:
    NodePorts(const FlowNodeBase& record, const NodeClass& nodeClass, std::string_view factory = {});
    ~NodePorts() {
        if (next == this) next = nullptr; // the node has failed before it took them
    }

    /// What the document says of the node.
    template <class R = FlowNodeBase>
    const R& Record() const {
        return static_cast<const R&>(record);
    }
    const std::string& Id() const { return record.resourceId; }
    const NodeClass& Class() const { return nodeClass; }
    /// "WaitNode (id)"
    std::string ToText() const;

    std::vector<std::unique_ptr<FluxInputPort<>>>& Inputs() { return inputs; }
    std::vector<std::unique_ptr<FluxOutputPort<>>>& Outputs() { return outputs; }
    std::vector<FluxExecPort>& Entries() { return entries; }
    std::vector<FluxExecPort>& Exits() { return exits; }
    /// Where a run goes on from the node itself: events and nodes that set variables have no exits.
    const FluxTarget& Target(FlowDataResolver& resolver) {
        if (target.kind == FluxTarget::Unknown) FindTarget(resolver);
        return target;
    }

    /// Whether a first object has named its members. What later ones say of that is ignored.
    bool AreBound() const { return areBound; }
    /// What they stand for has changed: the next object makes them anew.
    void Unbind() { areBound = false; }
    /// Throws when a port has no handler.
    void Validate(const FluxElement& node) const;

    /// An object for one visit of a run.
    Ref<FluxNodeBase> Create();
    /// The one that does for all of them, where there is such.
    FluxNodeBase* Common() const { return common.Get(); }
    void SetCommon(Ref<FluxNodeBase> node) { common = std::move(node); }
    /// The same by a function of the caller's.
    template <class Function>
    auto CreateWith(Function create);
    /// Those that were made for the next node, if it stands for this record.
    static NodePorts* Take(const FlowNodeBase& record) {
        NodePorts* ports = std::exchange(next, nullptr);
        return ports && &ports->record == &record ? ports : nullptr;
    }
    /// For those who follow each step.
    void TellConstruction() const;

    /// What the class keeps for all its objects of this node.
    Ref<Shared> shared;

private:
    void FindTarget(FlowDataResolver& resolver);
    void TellCreation() const;
    void Bind(const FluxNodeBase& node);

    static inline NodePorts* next = nullptr;
    const FlowNodeBase& record;
    const NodeClass nodeClass;
    const std::string_view factory;
    std::vector<std::unique_ptr<FluxInputPort<>>> inputs;
    std::vector<std::unique_ptr<FluxOutputPort<>>> outputs;
    std::vector<FluxExecPort> entries, exits;
    FluxTarget target;
    Ref<FluxNodeBase> common;
    bool areBound = false;
};

}
