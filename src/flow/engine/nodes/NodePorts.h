#pragma once

#include "flow/engine/values/FluxVariables.h"

namespace merivo {

class FluxContext;
class FluxNodeBase;
class FlowDataResolver;
class NodePorts;

/// Where an input finds its value. Worked out when it is pulled for the first time.
struct FluxSource {
    enum Kind : uint8_t {
        Unknown,
        Default,  ///< no link leads here
        Stored,   ///< by a node that a run has passed
        Computed, ///< by a node without entries, whenever somebody asks
        Variable,
        GameVariable,
        Missing ///< the link comes from nowhere
    };
    Kind kind = Unknown;
    bool isPlain = false;   ///< a default or an output, as nearly all are
    bool isUnusual = false; ///< it comes from an element that is no output
    int place = 0;          ///< of the value or the variable
    NodePorts* node = nullptr;
    const FlowLink* link = nullptr;
    const FlowElement* element = nullptr;
};

/// A data input of a node: what it takes, and which member of the node gets it.
struct FluxInputPort {
    std::string_view id, name;
    const FluxType* type = nullptr;
    Value defaultValue;
    MemberCall<void(FluxNodeBase&, const Value&)> handler;
    FluxSource source;
    Value pulled; ///< where the value lies that comes from outside the flow
    bool HasHandler() const { return static_cast<bool>(handler); }
    /// "'Seconds' FluxInputPort<float> (id)"
    std::string ToText() const;
};

/// A data output: what it gives, and which member of the node has it.
struct FluxOutputPort {
    std::string_view id, name;
    const FluxType* type = nullptr;
    MemberCall<void(FluxNodeBase&, Value&)> getter;
    int place = 0;          ///< of the value in the store
    bool isChecked = false; ///< the getter can give anything
    bool HasHandler() const { return static_cast<bool>(getter); }
    std::string ToText() const;
};

/// Where a link for runs leads.
struct FluxTarget {
    enum Kind : uint8_t {
        Unknown,
        Nowhere, ///< there is no link: the run is over
        Node,
        OwnExit,   ///< out of the macro whose graph this is
        EndOfFlow, ///< an end node itself, in place of its entry
        Itself,    ///< the macro whose graph this is, in place of an exit
        Ownerless, ///< an entry of the template whose graph this is
        Broken
    };
    Kind kind = Unknown;
    bool isEntry = true; ///< else the link leads into an exit, and whoever follows it fails
    NodePorts* node = nullptr;
    const FlowExecPort* port = nullptr; ///< none when the link leads to the node itself
    std::string problem;
};

/// An exit of a node.
struct FluxExit {
    std::string_view id, name;
    FluxTarget target;
};

class FluxPortNotFoundException : public FluxException {
public:
    FluxPortNotFoundException(const std::string& node, std::string_view name, const std::string& portType);
    FluxPortNotFoundException(const std::string& node, int index, const std::string& portType);
};

/// The port is there, but holds values of another type.
class FluxPortNotFoundTypeException : public FluxException {
public:
    FluxPortNotFoundTypeException(const std::string& nodeClass, std::string_view nameOrId,
                                  const std::string& requestedType, const std::string& actualType);
};

/// A handler, such as "SetSeconds(float)", for a port that isn't there.
class PortHandlerRegistrationFailedException : public FluxException {
public:
    PortHandlerRegistrationFailedException(const std::string& nodeClass, const std::string& handler,
                                           std::string_view portName);
};

/// A port of the document that the class of its node doesn't know.
class MissingPortHandlerException : public FluxException {
public:
    MissingPortHandlerException(const std::string& node, const std::string& port);
};

/// The kinds of nodes in documents. Names of classes are unique within one.
enum class NodeFamily {
    Event,
    Execution,
    Io,
    VariableSetter,
    Macro,
    MacroTemplate,
    CustomExecution,
    CustomIo,
    EngineMethod,
    GameVariableSetter
};

/// The class that runs a node.
struct NodeClass {
    const Type* type = nullptr;          ///< none for operators
    FluxNodeBase* (*create)() = nullptr; ///< counted once
    void (*bind)(NodePorts& ports) = nullptr;
    /// In place of an object, for those that only compute one value from others.
    void (*operation)(NodePorts& ports, FluxContext& context, Value& result) = nullptr;
    std::string_view lastInput; ///< the name of an operation's last operand, where it has one
    const char* factory = "";   ///< who knows the class, for the log
};

namespace members {

// What a member takes or gives.
template <class Member>
struct Traits : Traits<decltype(&Member::operator())> {};
template <class Node, class T>
struct Traits<T Node::*> {
    using Owner = Node;
    using Given = T;
};
template <class Node, class Result, class T>
struct Traits<Result (Node::*)(T)> {
    using Owner = Node;
    using Taken = std::remove_cvref_t<T>;
};
template <class Node, class T>
struct Traits<T (Node::*)()> {
    using Owner = Node;
    using Given = std::remove_cvref_t<T>;
};
template <class Node, class T>
struct Traits<T (Node::*)() const> : Traits<T (Node::*)()> {};
template <class Lambda, class Node, class Result, class T>
struct Traits<Result (Lambda::*)(Node&, T) const> {
    using Owner = Node;
    using Taken = std::remove_cvref_t<T>;
};
template <class Lambda, class Node, class T>
struct Traits<T (Lambda::*)(Node&) const> {
    using Owner = Node;
    using Given = std::remove_cvref_t<T>;
};

/// What an input must have for the member.
template <class Member>
struct TakenBy {
    using Type = typename Traits<Member>::Given; // a field
};
template <class Member>
    requires requires { typename Traits<Member>::Taken; }
struct TakenBy<Member> {
    using Type = typename Traits<Member>::Taken;
};

}

/// The ports of one node of a document, tied to the members of the class that runs it. That happens once for each
/// document; every visit of a run makes a new object of the class.
///
///     void WaitNode::Ports(NodePorts& ports) { ports.Input("Seconds", &WaitNode::seconds); }
///
/// A member is a field, a method (`void SetSeconds(float)`, `int Index() const`), or a lambda that gets the node first.
/// Its type must be that of the port; a `Value` takes any. Each port of the document needs one.
class NodePorts {
public:
    NodePorts(FlowDataResolver& resolver, const FlowNodeBase& record, NodeClass nodeClass);

    /// The first one of this name and type.
    template <class Member>
    void Input(std::string_view name, Member member) {
        using T = typename members::TakenBy<Member>::Type;
        SetHandler(FindInput(name, &FluxValue<T>::Fits, InputTypeName<T>()), member);
    }
    template <class Member>
    void Input(int index, Member member) {
        using T = typename members::TakenBy<Member>::Type;
        SetHandler(FindInput(index, &FluxValue<T>::Fits, InputTypeName<T>()), member);
    }
    /// The inputs of an operator.
    template <class Member>
    void Operand(int index, int count, Member member) {
        if (index == count - 1 && !nodeClass.lastInput.empty()) Input(nodeClass.lastInput, member);
        else Input(index, member);
        operands[index] = static_cast<uint8_t>(lastBound);
    }
    /// The only one of this name.
    template <class Member>
    void Output(std::string_view name, Member member) {
        using T = typename members::Traits<Member>::Given;
        SetGetter(FindOutput(name, &FluxValue<T>::Fits, FluxValue<T>::Name()), member);
    }
    template <class Member>
    void Output(int index, Member member) {
        using T = typename members::Traits<Member>::Given;
        SetGetter(FindOutput(index, &FluxValue<T>::Fits, FluxValue<T>::Name()), member);
    }

    // For the ports of templates, whose types stand elsewhere.
    void AddInput(const FlowInput& input, const FlowIoPortBase& typed);
    void AddOutput(const FlowOutput& output, const FlowIoPortBase& typed);
    void AddExit(std::string_view id, std::string_view name) { exits.push_back({id, name, {}}); }

    /// Throws when a port has no handler.
    void Validate() const;

    /// What the document says of the node.
    template <class R = FlowNodeBase>
    const R& Record() const {
        return static_cast<const R&>(record);
    }
    std::vector<FluxInputPort>& Inputs() { return inputs; }
    std::vector<FluxOutputPort>& Outputs() { return outputs; }
    std::vector<FluxExit>& Exits() { return exits; }
    FlowDataResolver& Resolver() const { return resolver; }
    /// Where the exit leads.
    const FluxTarget& TargetOf(FluxExit& exit) {
        if (exit.target.kind == FluxTarget::Unknown) FindTarget(exit);
        return exit.target;
    }

    const NodeClass& Class() const { return nodeClass; }
    Ref<FluxNodeBase> Create();
    const std::string& Id() const { return record.resourceId; }
    /// "WaitNode (id)"
    std::string ToText() const;
    /// For those who follow each step.
    void TellConstruction() const;

    /// What the class keeps for all its objects of this node.
    Ref<Shared> shared;
    /// Which inputs an operator takes, in the order of its operands.
    uint8_t operands[3]{};

private:
    template <class T>
    static std::string InputTypeName() {
        return std::is_same_v<T, Value> ? "FluxInputPort" : "IInputPort<" + FluxValue<T>::Name() + ">";
    }
    using Fits = bool (*)(const FluxType&);
    FluxInputPort& FindInput(std::string_view name, Fits fits, const std::string& typeName);
    FluxInputPort& FindInput(int index, Fits fits, const std::string& typeName);
    FluxOutputPort& FindOutput(std::string_view name, Fits fits, const std::string& typeName);
    FluxOutputPort& FindOutput(int index, Fits fits, const std::string& typeName);

    template <class Member>
    static void SetHandler(FluxInputPort& port, Member member) {
        using Owner = typename members::Traits<Member>::Owner;
        using T = typename members::TakenBy<Member>::Type;
        port.handler = [member](FluxNodeBase& node, const Value& value) {
            if constexpr (std::is_member_object_pointer_v<Member>)
                static_cast<Owner&>(node).*member = FluxValue<T>::Read(value);
            else std::invoke(member, static_cast<Owner&>(node), FluxValue<T>::Read(value));
        };
    }
    template <class Member>
    static void SetGetter(FluxOutputPort& port, Member member) {
        using Owner = typename members::Traits<Member>::Owner;
        port.isChecked = std::is_same_v<typename members::Traits<Member>::Given, Value>;
        port.getter = [member](FluxNodeBase& node, Value& result) {
            SetFluxValue(result, std::invoke(member, static_cast<Owner&>(node)));
        };
    }

    void FindTarget(FluxExit& exit);
    void TellCreation() const;
    int lastBound = 0;

    FlowDataResolver& resolver;
    const FlowNodeBase& record;
    NodeClass nodeClass;
    std::vector<FluxInputPort> inputs;
    std::vector<FluxOutputPort> outputs;
    std::vector<FluxExit> exits;
};

}
