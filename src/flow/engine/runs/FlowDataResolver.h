#pragma once

#include <memory>
#include <unordered_map>

#include "flow/engine/nodes/NodePorts.h"

namespace merivo {

/// The index of a flow or macro: its elements by their ids, what is linked to what, and the classes that run its nodes.
/// Made once for each document.
class FlowDataResolver : public Shared {
    TYPE(FlowDataResolver, Shared)
public:
    /// Of the graph; made when it is asked for the first time. Throws when two elements have the same id, or one has
    /// none.
    static Ref<FlowDataResolver> Of(IFlowContainer& container);

    explicit FlowDataResolver(IFlowContainer& container);

    IFlowContainer& FlowData() const { return container; }
    bool Contains(std::string_view id) const { return elements.contains(id); }
    /// None when there is no such element, or it is of another class.
    template <class T = FlowElement>
    T* TryResolve(std::string_view id) const {
        auto found = elements.find(id);
        return found != elements.end() ? dynamic_cast<T*>(found->second.element) : nullptr;
    }
    /// The first event node of this type.
    EventFlowNode* TryGetEventNode(std::string_view eventName) const;

    // Links, in the order of the document.
    std::vector<FlowLink*> GetLinksTo(std::string_view id) const;
    std::vector<FlowLink*> GetLinksFrom(std::string_view id) const;
    std::vector<FlowLink*> GetLinksTo(const FlowInput& input) const;     ///< only those for values
    std::vector<FlowLink*> GetLinksFrom(const FlowOutput& output) const; ///< the same
    std::vector<FlowLink*> GetExitLinks(std::string_view exitId) const;  ///< only those for runs
    // One link or none; they throw when there are several.
    FlowLink* GetLinkTo(std::string_view id) const;
    FlowLink* GetPortLinkTo(std::string_view id) const;
    FlowLink* GetLinkFrom(const FlowExecPort& exitPort) const;

    /// What the context needs while the flow runs.
    NodePorts& PortsOf(const FlowNodeBase& record);
    FluxSource SourceOf(const FluxInputPort<>& input);
    FluxSource SourceOf(std::string_view sourceId, const FluxType& type);
    FluxTarget TargetOf(const FlowLink* link);
    /// Of the link for runs that leaves an exit, or a node itself.
    FluxTarget TargetFrom(std::string_view exitId);
    /// Of the value that the element gives; -1 when it gives none.
    int PlaceOf(std::string_view id) const;
    int PlaceCount() const { return placeCount; }
    /// What was known of classes and templates has changed: documents that run from now on look anew.
    static void Forget() { generation++; }
    /// How often that was.
    static int Generation() { return generation; }
    /// At the end of the engine: a template that uses itself would keep itself.
    void LetGo() { nodes.clear(); }

private:
    struct Entry {
        FlowElement* element;
        int place;
    };
    IFlowContainer& container; // which holds this
    std::unordered_map<std::string_view, Entry> elements;
    int placeCount = 0;
    std::vector<FlowLink*> byTarget, bySource; // sorted
    std::unordered_map<const FlowNodeBase*, std::unique_ptr<NodePorts>> nodes;
    int ownGeneration = generation;
    static inline int generation = 0;
};

}
