#pragma once

#include <string>

#include "engine/core/Exceptions.h"

namespace merivo {

class FlowExecPort;
class FluxContext;

/// Base of what goes wrong in flows.
MERIVO_EXCEPTION(FluxException, "A flow has failed.");

/// What stands for an element of a document while the flow runs, and has its id: a node, a port or a variable.
class FluxElement {
public:
    /// Throws when the id is empty: nothing could refer to the element.
    explicit FluxElement(std::string_view id) {
        if (id.empty()) throw ArgumentNullException("id");
    }
    virtual ~FluxElement() = default;
    virtual const std::string& Id() const = 0;
    /// "WaitNode (id)"
    virtual std::string ToText() const = 0;
};

/// What a run can reach, and what computes values for it.
class INode {
public:
    virtual ~INode() = default;
    virtual const std::string& Id() const = 0;
    /// A run has reached the node, or somebody needs its values.
    virtual void Activate(FluxContext& context) = 0;
};

/// Stores the values of its outputs, for those who are linked to them.
class IOutputResolver {
public:
    virtual ~IOutputResolver() = default;
    virtual void ResolveOutputs(FluxContext& context) = 0;
};

/// Takes the values that its inputs are linked to.
class IInputResolver {
public:
    virtual ~IInputResolver() = default;
    virtual void ResolveInputs(FluxContext& context) = 0;
};

/// A node that is told through which of its entries a run comes, before it is activated.
class INodeEntrySelection {
public:
    virtual ~INodeEntrySelection() = default;
    virtual void SelectEntry(const FlowExecPort& port) = 0;
};

/// A node with a graph inside. It is told when a run in there has reached one of its exits.
class INodeExitSelection {
public:
    virtual ~INodeExitSelection() = default;
    virtual void SelectExit(const FlowExecPort& port) = 0;
};

}
