#pragma once

#include <map>

#include "flow/engine/nodes/FluxNodes.h"

namespace merivo {

/// Makes the nodes for one class of records.
class INodeFactory {
public:
    virtual ~INodeFactory() = default;
    /// The class of the records, and that of their nodes.
    virtual std::pair<std::string_view, std::string_view> TypeKey() const = 0;
    virtual Ref<FluxNodeBase> Construct(const FlowNodeBase& flowNode) const = 0;
    virtual bool CanConstruct(const FlowNodeBase& proto) const = 0;
};

/// Finds the class of a node by the type that its record names.
class FluxFactory : public INodeFactory {
public:
    explicit FluxFactory(const char* name) : name(name) {}
    std::string Name() const { return name; }

    /// Chooses the class, once for each node of a document.
    using ClassFunction = std::function<NodeClass(const FlowNodeBase&)>;
    /// Of two for one type the later one wins.
    void RegisterClass(std::string nodeTypeName, ClassFunction classFunction,
                       NodeClass::Constructor constructorFunction = nullptr);

    /// A node that belongs to no flow yet. Throws when no class is known, or when it leaves a port without a handler.
    Ref<FluxNodeBase> Construct(const FlowNodeBase& flowNode) const override;
    bool CanConstruct(const FlowNodeBase& proto) const override { return FindConstructor(proto); }
    /// For authors and those who help them.
    void LogNodeTypes() const;

protected:
    virtual bool Takes(const FlowNodeBase& record) const = 0;
    /// What the record names its class by; none where there is one class for all.
    virtual const std::string* TypeStringSelector(const FlowNodeBase& record) const = 0;
    /// Whose ports have their handlers by now.
    virtual void OnConstructed(FluxNodeBase&) const {}
    void Unregister(NodeClass::Constructor constructorFunction);

private:
    struct Known {
        ClassFunction choose;
        NodeClass::Constructor constructor; ///< none for a class that makes its nodes itself
    };
    const Known* FindConstructor(const FlowNodeBase& record) const;
    const char* const name; // which outlives the documents that refer to it
    std::map<std::string, Known, std::less<>> constructorFunctions;
};

/// What a run must know of a class, but how it is made.
template <class Node>
NodeClass OutlineOf() {
    NodeClass found;
    if constexpr (std::derived_from<Node, INodeEntrySelection>)
        found.selectEntry = [](FluxNodeBase& node, const FlowExecPort& port) {
            static_cast<Node&>(node).SelectEntry(port);
        };
    else found.onlyComputes = std::derived_from<Node, IoFluxNode>;
    return found;
}

template <class TNodeIn, class TNodeOut>
class FluxNodeFactory : public FluxFactory {
public:
    using Record = TNodeIn;
    using FluxFactory::FluxFactory;
    static constexpr std::pair typeKey{names::Simple<TNodeIn>(), names::Simple<TNodeOut>()};
    std::pair<std::string_view, std::string_view> TypeKey() const override { return typeKey; }

    /// Makes the node, at each visit.
    using ConstructorFunction = Ref<TNodeOut> (*)(NodePorts& ports);
    void RegisterConstructor(std::string nodeTypeName, ConstructorFunction constructorFunction) {
        NodeClass made = OutlineOf<TNodeOut>();
        made.constructor = reinterpret_cast<NodeClass::Constructor>(constructorFunction);
        made.create = [](NodePorts& ports) -> FluxNodeBase* {
            auto node = reinterpret_cast<ConstructorFunction>(ports.Class().constructor)(ports);
            node->Retain();
            return node.Get();
        };
        RegisterClass(std::move(nodeTypeName), [made](const FlowNodeBase&) { return made; }, made.constructor);
    }
    /// The first type that has it.
    void UnregisterConstructor(ConstructorFunction constructorFunction) {
        Unregister(reinterpret_cast<NodeClass::Constructor>(constructorFunction));
    }

protected:
    bool Takes(const FlowNodeBase& record) const override { return dynamic_cast<const TNodeIn*>(&record); }
    const std::string* TypeStringSelector(const FlowNodeBase& record) const override {
        if constexpr (std::derived_from<TNodeIn, IVariableSetterNode>) return nullptr;
        else if constexpr (std::same_as<TNodeIn, CustomFlowNode>)
            return &static_cast<const CustomFlowNode&>(record).customNodeType;
        else return &record.type;
    }
};

template <class T>
class FlowVariableSetterFluxNode;
template <class T>
class GameVariableSetterFluxNode;

using EventNodeFactory = FluxNodeFactory<EventFlowNode, class EventFluxNode>;
using ExecutionFluxNodeFactory = FluxNodeFactory<ExecutionFlowNode, ExecutionFluxNode>;
using IoFluxNodeFactory = FluxNodeFactory<IoFlowNode, IoFluxNode>;
using FluxVariableSetterNodeFactory = FluxNodeFactory<FlowVariableSetterNode, FlowVariableSetterFluxNode<void>>;
using MacroNodeFactory = FluxNodeFactory<MacroFlowNode, class MacroFluxNode>;
using TemplateMacroNodeFactory = FluxNodeFactory<MacroTemplateFlowNode, class MacroTemplateFluxNode>;
using CustomExecNodeFactory = FluxNodeFactory<CustomFlowNode, CustomExecutionFluxNode>;
using CustomIoNodeFactory = FluxNodeFactory<CustomFlowNode, CustomIoFluxNode>;
using EngineMethodNodeFactory = FluxNodeFactory<EngineMethodFlowNode, class EngineMethodFluxNode>;
using GameVariableSetterNodeFactory = FluxNodeFactory<GameVariableSetterNode, GameVariableSetterFluxNode<void>>;

/// Which input of a node tells the type of the values that it handles.
enum class ElementType { OfFirstInput, OfOnlyList, OfElementInput };

/// Knows which class runs which node of a document. Each room that has nodes names them once, before the first flow:
///
///     NodeFactory::Add<WaitNode>("Wait");
///     NodeFactory::AddForElements<AddToListNode>("AddToList", ElementType::OfFirstInput);
class NodeFactory {
public:
    /// A new node for the record, which must outlive it. Throws when no factory can make one, or several can.
    static Ref<FluxNodeBase> Create(const FlowNodeBase* prototype);
    /// The factory that makes it.
    static const FluxFactory& Find(const FlowNodeBase& record);
    template <class Factory>
    static Factory& GetFactory() {
        return static_cast<Factory&>(GetFactory(Factory::typeKey.second));
    }

    /// What documents write as the "type" of the node, or as its "custom_node_type" for nodes of the app.
    template <class Node>
    static void Add(std::string typeName) {
        GetFactory<typename Node::Factory>().RegisterClass(std::move(typeName),
                                                           [](const FlowNodeBase&) { return ClassOf<Node>(); });
    }
    /// A class template, to be made for the type of the values that the node handles.
    template <template <class> class Node>
    static void AddForElements(std::string typeName, ElementType elements) {
        GetFactory<typename Node<int>::Factory>().RegisterClass(
            std::move(typeName), [elements](const FlowNodeBase& record) {
                return FluxTypes::InvokeConstructor(ClassFor<Node>(), FindInput(record, elements).type, record);
            });
    }

    template <class Node>
    static NodeClass ClassOf() {
        NodeClass found = OutlineOf<Node>();
        found.type = &TypeOf<Node>();
        found.create = [](NodePorts& ports) -> FluxNodeBase* { return new Node(ports); };
        found.keepsNothing = requires { Node::keepsNothing; };
        return found;
    }

private:
    template <template <class> class Node>
    struct ClassFor {
        template <class T>
        NodeClass Construct(const FlowNodeBase&) const {
            return ClassOf<Node<T>>();
        }
    };
    static FluxFactory& GetFactory(std::string_view nodeClass);
    static const FlowInput& FindInput(const FlowNodeBase& record, ElementType elements);
};

}
