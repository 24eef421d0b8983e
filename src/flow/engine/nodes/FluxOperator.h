#pragma once

#include "flow/engine/nodes/NodePorts.h"
#include "flow/engine/runs/FluxContext.h"

namespace merivo {

/// A node that computes one value from one to three others, written as a lambda without captures. Its operands are the
/// first inputs of the node, whatever these are called; the last one can be found by a name instead. The lambda must
/// have no effect on anything else, nor depend on it.
struct FluxOperator {
    template <class Function>
    FluxOperator(std::string_view typeName, Function, std::string_view lastInput = {}) : typeName(typeName) {
        static_assert(std::is_empty_v<Function>, "An operator captures nothing.");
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
        nodeClass.bind = [](NodePorts& ports) {
            int next = 0;
            (ports.Operand(next++, count, [](FluxNodeBase&, const std::remove_cvref_t<Operands>&) {}), ...);
            ports.Output(0, [](FluxNodeBase&) { return std::remove_cvref_t<Result>(); });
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
