#pragma once

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Stands for an operator where somebody asks for a node: flows compute without one.
class OperatorNode : public IoFluxNode {
    TYPE(OperatorNode, IoFluxNode)
public:
    explicit OperatorNode(const FlowNodeBase& prototype) : IoFluxNode(prototype) {
        if (!GetPorts().AreBound()) GetPorts().Class().bind(*this);
    }
    template <class Member>
    void RegisterOperand(int index, int count, Member member) {
        using T = typename members::TakenBy<Member>::Type;
        const std::string_view name = index == count - 1 ? GetPorts().Class().lastInput : "";
        FluxInputPort& port = name.empty() ? FindInput(index, &FluxValue<T>::Fits, InputTypeName<T>())
                                           : FindInput(name, &FluxValue<T>::Fits, InputTypeName<T>());
        port.SetHandler(member);
        GetPorts().operands[index] = static_cast<uint8_t>(&port - GetPorts().Inputs().data());
    }
    void Activate(FluxContext& context) override {
        Value result;
        GetPorts().Class().operation(GetPorts(), context, result);
        context.StoreOutputValue(Outputs().front().Id(), result);
    }
};

/// A node that computes one value from one to three others, written as a lambda without captures. Its operands are the
/// first inputs of the node, whatever these are called; the last one can be found by a name instead. The lambda must
/// have no effect on anything else, nor depend on it.
struct FluxOperator {
    template <class Function>
    FluxOperator(std::string_view typeName, Function, std::string_view lastInput = {}) : typeName(typeName) {
        static_assert(std::is_empty_v<Function>, "An operator captures nothing.");
        nodeClass.create = [](const FlowNodeBase& record) -> FluxNodeBase* { return new OperatorNode(record); };
        nodeClass.lastInput = lastInput;
        Take<Function>(&Function::operator());
    }

    std::string_view typeName;
    NodeClass nodeClass;

private:
    template <class Function, class Result, class... Operands>
    void Take(Result (Function::*)(Operands...) const) {
        constexpr int count = sizeof...(Operands);
        static_assert(count >= 1 && count <= 3);
        nodeClass.bind = [](OperatorNode& node) {
            int next = 0;
            (node.RegisterOperand(next++, count, [](OperatorNode&, const std::remove_cvref_t<Operands>&) {}), ...);
            node.RegisterOutputHandler(0, [](OperatorNode&) { return std::remove_cvref_t<Result>(); });
        };
        nodeClass.operation = [](NodePorts& ports, FluxContext& context, Value& result) {
            int next = 0;
            auto take = [&]<class T>(std::type_identity<T>) -> T {
                return FluxValue<T>::Read(context.Pull(ports.Inputs()[ports.operands[next++]]));
            };
            // Braces keep the order of the operands.
            std::tuple<std::remove_cvref_t<Operands>...> operands{
                take(std::type_identity<std::remove_cvref_t<Operands>>())...};
            SetFluxValue(result, std::apply(Function(), operands));
        };
    }
};

}
