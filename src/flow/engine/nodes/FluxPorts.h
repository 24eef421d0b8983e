#pragma once

#include "flow/engine/documents/Flow.h"
#include "flow/engine/nodes/FluxElement.h"
#include "flow/engine/values/FluxTypes.h"

namespace merivo {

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
    const FluxType* type = nullptr; ///< of its values, where that is known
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
    NodePorts* node = nullptr;
    const FlowExecPort* port = nullptr; ///< none when the link leads to the node itself
    std::string problem;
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

/// A port of a node. It serves every visit of a run, each of which has a node of its own: that node is handed in.
class FluxPort : public FluxElement {
public:
    const std::string& Id() const final { return prototype->resourceId; }
    const std::string& Name() const { return prototype->name; }
    virtual bool HasHandler() const = 0;

protected:
    explicit FluxPort(const FlowPortBase& prototype) : FluxElement(prototype.resourceId), prototype(&prototype) {}
    /// "'Seconds' FluxInputPort<float> (id)"
    std::string TextWith(const std::string& typeName) const {
        return "'" + Name() + "' " + typeName + " (" + Id() + ")";
    }

    const FlowPortBase* prototype; // which lives as long as the flow
};

/// Where a run enters or leaves a node.
class FluxExecPort : public FluxPort {
public:
    explicit FluxExecPort(const FlowExecPort& prototype) : FluxPort(prototype) {}
    bool HasHandler() const override { return true; }
    const FlowExecPort& Prototype() const { return static_cast<const FlowExecPort&>(*prototype); }
    std::string ToText() const override { return TextWith("FluxExecPort"); }
    /// Where a run goes on that leaves here.
    const FluxTarget& Target(FlowDataResolver& resolver) const {
        if (target.kind == FluxTarget::Unknown) FindTarget(resolver);
        return target;
    }

private:
    void FindTarget(FlowDataResolver& resolver) const;
    mutable FluxTarget target;
};

/// A data input.
class FluxInputPort : public FluxPort {
public:
    /// With the type and the default that the document names. Throws when flows know no such type.
    static FluxInputPort Create(const FlowInput& input);
    /// One that only has a type.
    explicit FluxInputPort(const FlowIoPortBase& prototype);

    const FluxType& Type() const { return *type; }
    const Value& DefaultValue() const { return defaultValue; }
    bool HasHandler() const override { return static_cast<bool>(inputHandler); }
    /// What gets the value: a field of the node, a method, or a lambda that gets the node first.
    template <class Member>
    void SetHandler(Member member) {
        using Owner = typename members::Traits<Member>::Owner;
        using T = typename members::TakenBy<Member>::Type;
        inputHandler = [member](FluxNodeBase& node, const Value& value) {
            if constexpr (std::is_member_object_pointer_v<Member>)
                static_cast<Owner&>(node).*member = FluxValue<T>::Read(value);
            else std::invoke(member, static_cast<Owner&>(node), FluxValue<T>::Read(value));
        };
    }
    /// Pulls the value, from wherever it comes, and hands it to the node.
    void ResolveInputValue(FluxContext& context, FluxNodeBase& node);
    std::string ToText() const override;

private:
    [[noreturn]] void ThrowMissingHandler() const;
    friend class FluxContext;
    friend class FlowDataResolver;
    const FluxType* type;
    Value defaultValue;
    MemberCall<void(FluxNodeBase&, const Value&)> inputHandler;
    FluxSource source;
    Value pulled; ///< where the value lies that comes from outside the flow
};

/// A data output.
class FluxOutputPort : public FluxPort {
public:
    static FluxOutputPort Create(const FlowOutput& output) { return FluxOutputPort(output); }

    const FluxType& Type() const { return *type; }
    bool HasHandler() const override { return static_cast<bool>(outputHandler); }
    /// What has the value: a field of the node, a method, or a lambda that gets the node.
    template <class Member>
    void SetHandler(Member member) {
        using Owner = typename members::Traits<Member>::Owner;
        isChecked = std::is_same_v<typename members::Traits<Member>::Given, Value>;
        outputHandler = [member](FluxNodeBase& node, Value& result) {
            SetFluxValue(result, std::invoke(member, static_cast<Owner&>(node)));
        };
    }
    /// Throws when nobody has it, or when it is of another type.
    Value GetValue(FluxNodeBase& node) const;
    /// Asks the node for the value, and stores it for those who are linked to the port.
    void SetOutputValue(FluxContext& context, FluxNodeBase& node);
    std::string ToText() const override;

private:
    friend class FlowDataResolver;
    explicit FluxOutputPort(const FlowOutput& prototype);
    const FluxType* type;
    MemberCall<void(FluxNodeBase&, Value&)> outputHandler;
    int place = -1;        ///< of the value in the store, once the port belongs to a flow
    bool isChecked = true; ///< the getter can give anything
};

class FluxPortNotFoundException : public FluxException {
public:
    FluxPortNotFoundException(const FluxElement& node, std::string_view name, const std::string& portType);
    FluxPortNotFoundException(const FluxElement& node, int index, const std::string& portType);
};

/// The port is there, but holds values of another type.
class FluxPortNotFoundTypeException : public FluxException {
public:
    FluxPortNotFoundTypeException(const FluxNodeBase& node, std::string_view nameOrId, const Type& requestedType,
                                  const Type& actualType);
};

/// A handler, such as "SetSeconds(float)", for a port that isn't there.
class PortHandlerRegistrationFailedException : public FluxException {
public:
    PortHandlerRegistrationFailedException(const FluxNodeBase& node, std::string_view portName,
                                           const std::string& handler);
};

/// A port of the document that the class of its node doesn't know.
class MissingPortHandlerException : public FluxException {
public:
    MissingPortHandlerException(const FluxElement& node, const FluxPort& port);
};

}
