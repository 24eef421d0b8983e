#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

// Bases of nodes that compute one value from others, and have no effect on anything else. Their ports are found by
// their places: authors may call them what they like. Flows compute in each of their steps, so `Activate` does the same
// as for all nodes, but without a call for each port; and one object does for all visits.

template <class TOperand, class TResult>
class UnaryOperationNode : public IoFluxNode {
    TYPE(UnaryOperationNode, IoFluxNode)
public:
    static constexpr bool keepsNothing = true;
    explicit UnaryOperationNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler(0, &UnaryOperationNode::operand);
        RegisterOutputHandler(0, [](UnaryOperationNode& node) { return node.PerformOperation(node.operand); });
    }
    void Activate(FluxContext& context) override {
        operand = FluxValue<TOperand>::Read(context.Pull(*Inputs()[0]));
        Outputs()[0]->StoreValue(context, PerformOperation(operand));
    }

protected:
    virtual TResult PerformOperation(TOperand operand) = 0;

private:
    TOperand operand{};
};

template <class TOperand, class TResult>
class BinaryOperationNode : public IoFluxNode {
    TYPE(BinaryOperationNode, IoFluxNode)
public:
    static constexpr bool keepsNothing = true;
    explicit BinaryOperationNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler(0, &BinaryOperationNode::leftOperand);
        RegisterInputHandler(1, &BinaryOperationNode::rightOperand);
        RegisterOutputHandler(
            0, [](BinaryOperationNode& node) { return node.Operation(node.leftOperand, node.rightOperand); });
    }
    void Activate(FluxContext& context) override {
        // What computes the right one may need this node, too, in another flow of the same document.
        TOperand left = FluxValue<TOperand>::Read(context.Pull(*Inputs()[0]));
        rightOperand = FluxValue<TOperand>::Read(context.Pull(*Inputs()[1]));
        leftOperand = std::move(left);
        for (size_t i = 2; i < Inputs().size(); i++) Inputs()[i]->ResolveInputValue(context, this);
        Outputs()[0]->StoreValue(context, Operation(leftOperand, rightOperand));
    }

protected:
    virtual TResult Operation(TOperand leftOperand, TOperand rightOperand) = 0;

private:
    TOperand leftOperand{}, rightOperand{};
};

}
