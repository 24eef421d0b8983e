#pragma once

#include <cstring>

#include "flow/engine/nodes/FluxPorts.h"

namespace merivo {

/// The class that runs a node.
struct NodeClass {
    using Constructor = void (*)(); // of any signature, which only `create` knows
    const Type* type = nullptr;
    FluxNodeBase* (*create)(NodePorts& ports) = nullptr; ///< counted once
    Constructor constructor = nullptr;                   ///< where a function makes the nodes
    /// None for those that have no entries.
    void (*selectEntry)(FluxNodeBase& node, const FlowExecPort& port) = nullptr;
    bool onlyComputes = false; ///< no run can go there
    bool keepsNothing = false; ///< one object can do for all visits
};

/// The ports of one node of a document, and the class that runs it. Every visit of a run makes a new object of the
/// class, whose constructor ties the ports to its members: nearly always to those of the visit before.
class NodePorts {
public:
    NodePorts(const FlowNodeBase& record, const NodeClass& nodeClass, std::string_view factory = {});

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

    /// Whether a first object has named its members.
    bool AreBound() const { return areBound; }
    /// What they stand for has changed: the next object makes them anew.
    void Unbind() {
        areBound = false;
        bindings.clear();
    }
    /// Calls `tie`, which gives the port at this place its handler, unless all objects so far have named the same ones.
    template <class Place, class Handler, class Tie>
    void Bind(Place place, const Handler& handler, Tie tie);
    /// Throws when a port has no handler.
    void Validate(const FluxElement& node) const;

    /// An object for one visit of a run.
    Ref<FluxNodeBase> Create();
    /// The one that does for all of them, where there is such.
    FluxNodeBase* Common() const { return common.Get(); }
    void SetCommon(Ref<FluxNodeBase> node) { common = std::move(node); }
    /// The same by a function of the caller's, which hands the ports to the constructor.
    template <class Function>
    auto CreateWith(Function create);
    /// For those who follow each step.
    void TellConstruction() const;

    /// What the class keeps for all its objects of this node.
    Ref<Shared> shared;

private:
    /// What a constructor has tied to which port.
    struct Binding {
        template <class Place, class Handler>
        Binding(const void* kind, Place place, const Handler& handler);
        bool operator==(const Binding&) const = default;

        const void* kind; ///< of port and handler; none when there is nothing to compare
        intptr_t place = 0;
        std::array<char, 2 * sizeof(void*)> member{};
    };
    void FindTarget(FlowDataResolver& resolver);
    void TellCreation() const;
    void Check(const FluxNodeBase& node);

    const FlowNodeBase& record;
    const NodeClass nodeClass;
    const std::string_view factory;
    std::vector<std::unique_ptr<FluxInputPort<>>> inputs;
    std::vector<std::unique_ptr<FluxOutputPort<>>> outputs;
    std::vector<FluxExecPort> entries, exits;
    FluxTarget target;
    Ref<FluxNodeBase> common;
    std::vector<Binding> bindings; ///< in the order in which they were named
    size_t turn = 0;               ///< of the next one in the constructor that runs
    bool areBound = false;
    bool vary = false; ///< from visit to visit: each object ties all of its own
};

template <class Place, class Handler>
NodePorts::Binding::Binding(const void* kind, Place place, const Handler& handler) : kind(kind) {
    if constexpr (std::is_integral_v<Place>) this->place = place;
    else if constexpr (std::is_same_v<Place, const char*>) this->place = reinterpret_cast<intptr_t>(place);
    else this->kind = nullptr;
    if constexpr (!std::is_empty_v<Handler>) {
        if constexpr (!std::is_trivially_copyable_v<Handler> || sizeof(handler) > sizeof(member)) this->kind = nullptr;
        else std::memcpy(member.data(), &handler, sizeof(handler));
    }
}

template <class Place, class Handler, class Tie>
void NodePorts::Bind(Place place, const Handler& handler, Tie tie) {
    static char kind; // one for each type of `tie`, and so for each kind of port and handler
    const Binding binding(&kind, place, handler);
    const size_t at = turn++;
    if (!vary && at < bindings.size() && binding.kind && bindings[at] == binding) return;
    vary = areBound;
    tie();
    if (!vary) bindings.push_back(binding);
}

}
