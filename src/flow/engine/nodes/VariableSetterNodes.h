#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Sets a variable to the value of its one input. Links of both kinds leave the node itself; those for values bring the
/// value that was just set. `VariableSetterFluxNode<>` is what those for all types have in common.
template <class TNode = void, class T = void>
class VariableSetterFluxNode;

template <>
class VariableSetterFluxNode<void, void> : public FluxNodeBase {
    TYPE(VariableSetterFluxNode, FluxNodeBase)
protected:
    using FluxNodeBase::FluxNodeBase;
};

/// For one kind of record and one type of value, or for a list of them.
template <class TNode, class T>
class VariableSetterFluxNode : public VariableSetterFluxNode<> {
    TYPE(VariableSetterFluxNode, VariableSetterFluxNode<>)
public:
    void Activate(FluxContext& context) override;
    void AssignInputValue(const T& newValue) { value = newValue; }

protected:
    explicit VariableSetterFluxNode(NodePorts& ports);
    virtual void SetVariable(FluxContext& context, const std::string& identifier, const T& value) = 0;

private:
    T value{};
};

/// One of the flow, or of the macro in which the node lies.
template <class T = void>
class FlowVariableSetterFluxNode;

template <>
class FlowVariableSetterFluxNode<void> {
public:
    /// A node for the type of the record's input.
    static Ref<VariableSetterFluxNode<>> Create(const FlowVariableSetterNode& prototype);
};

template <class T>
class FlowVariableSetterFluxNode final : public VariableSetterFluxNode<FlowVariableSetterNode, T> {
    using Base = VariableSetterFluxNode<FlowVariableSetterNode, T>;
    TYPE(FlowVariableSetterFluxNode, Base)
public:
    explicit FlowVariableSetterFluxNode(NodePorts& ports) : Base(ports) {}

private:
    void SetVariable(FluxContext& context, const std::string& identifier, const T& value) override;
};

/// One that the whole app knows.
template <class T = void>
class GameVariableSetterFluxNode;

template <>
class GameVariableSetterFluxNode<void> {
public:
    static Ref<VariableSetterFluxNode<>> Create(const GameVariableSetterNode& prototype);
};

template <class T>
class GameVariableSetterFluxNode final : public VariableSetterFluxNode<GameVariableSetterNode, T> {
    using Base = VariableSetterFluxNode<GameVariableSetterNode, T>;
    TYPE(GameVariableSetterFluxNode, Base)
public:
    explicit GameVariableSetterFluxNode(NodePorts& ports) : Base(ports) {}

private:
    void SetVariable(FluxContext& context, const std::string& identifier, const T& value) override;
};

void AddVariableSetterNodes();

}
