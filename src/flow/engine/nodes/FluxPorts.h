#pragma once

#include <functional>
#include <memory>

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

/// What handlers work with. A handler is a field or a method of the node, a lambda that gets the node first, or any
/// other function.
namespace members {

template <class Function>
struct OfFunction;
template <class Lambda, class Node, class Result, class T>
struct OfFunction<Result (Lambda::*)(Node&, T) const> {
    using Owner = Node;
    using Taken = std::remove_cvref_t<T>;
};
template <class Lambda, class Node, class T>
    requires std::derived_from<std::remove_const_t<Node>, FluxNodeBase>
struct OfFunction<T (Lambda::*)(Node&) const> {
    using Owner = Node;
    using Given = std::remove_cvref_t<T>;
};
template <class Lambda, class Result, class T>
struct OfFunction<Result (Lambda::*)(T) const> {
    using Owner = void;
    using Taken = std::remove_cvref_t<T>;
};
template <class Lambda, class T>
struct OfFunction<T (Lambda::*)() const> {
    using Owner = void;
    using Given = std::remove_cvref_t<T>;
};

template <class Handler>
struct Traits : OfFunction<decltype(&Handler::operator())> {};
template <class Node, class T>
struct Traits<T Node::*> {
    using Owner = Node;
    using Given = T;
    using Taken = T;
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

template <class Handler>
using Owner = typename Traits<Handler>::Owner;
template <class Handler>
using Taken = typename Traits<Handler>::Taken;
template <class Handler>
using Given = typename Traits<Handler>::Given;

}

/// What has a name on a node.
class INodePort {
public:
    virtual const std::string& Name() const = 0;

protected:
    ~INodePort() = default;
};
/// An input that brings a T.
template <class T>
class IInputPort {
public:
    virtual void SetHandler(std::function<void(const T&)> inputHandler) = 0;

protected:
    ~IInputPort() = default;
};
/// An output that needs one.
template <class T>
class IOutputPort {
public:
    virtual void SetHandler(std::function<T()> outputHandler) = 0;

protected:
    ~IOutputPort() = default;
};

/// A port of a node. It serves every visit of a run, each of which has a node of its own: that node is handed in.
class FluxPort : public FluxElement, public INodePort {
public:
    const std::string& Id() const final { return prototype->resourceId; }
    const std::string& Name() const final { return prototype->name; }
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

/// A data input. `FluxInputPort<>` is what those of all types have in common.
template <class T = void>
class FluxInputPort;

template <>
class FluxInputPort<void> : public FluxPort {
public:
    /// With the type and the default that the document names: a `FluxInputPort<int>`, or one of a list. Throws when
    /// flows know no such type.
    static std::unique_ptr<FluxInputPort> Create(const FlowInput& input);
    /// One that only has a type.
    explicit FluxInputPort(const FlowIoPortBase& prototype);

    const FluxType& Type() const { return *type; }
    const Value& DefaultValue() const { return defaultValue; }
    bool HasHandler() const override { return static_cast<bool>(inputHandler); }
    /// What gets the value, in place of the former one.
    template <class Handler>
    void SetHandler(Handler handler) {
        using Owner = members::Owner<Handler>;
        using T = members::Taken<Handler>;
        if constexpr (std::is_void_v<Owner>)
            SetFunction([handler = std::move(handler)](const Value& value) { handler(FluxValue<T>::Read(value)); });
        else
            inputHandler = [handler](FluxNodeBase* node, const Value& value) {
                if constexpr (std::is_member_object_pointer_v<Handler>)
                    static_cast<Owner*>(node)->*handler = FluxValue<T>::Read(value);
                else std::invoke(handler, static_cast<Owner&>(*node), FluxValue<T>::Read(value));
            };
    }
    /// Pulls the value, from wherever it comes, and hands it on. Members need their node for that.
    void ResolveInputValue(FluxContext& context, FluxNodeBase* node = nullptr);
    std::string ToText() const override;

protected:
    explicit FluxInputPort(const FlowInput& input);

private:
    using Function = std::function<void(const Value&)>;
    void SetFunction(Function handler);
    [[noreturn]] void ThrowMissingHandler() const;
    friend class FluxContext;
    friend class FlowDataResolver;
    const FluxType* type;
    Value defaultValue;
    MemberCall<void(FluxNodeBase*, const Value&)> inputHandler;
    std::shared_ptr<Function> function; ///< that the handler calls, when it is no member
    FluxSource source;
    Value pulled; ///< where the value lies that comes from outside the flow
};

template <class T>
class FluxInputPort : public FluxInputPort<>, public IInputPort<T> {
public:
    explicit FluxInputPort(const FlowInput& input) : FluxInputPort<>(input) {}
    using FluxInputPort<>::SetHandler;
    void SetHandler(std::function<void(const T&)> handler) override {
        FluxInputPort<>::SetHandler<std::function<void(const T&)>>(std::move(handler));
    }
};

/// A data output, of the same kinds.
template <class T = void>
class FluxOutputPort;

template <>
class FluxOutputPort<void> : public FluxPort {
public:
    static std::unique_ptr<FluxOutputPort> Create(const FlowOutput& output);

    const FluxType& Type() const { return *type; }
    /// Calls `typeReceiver.template ReceiveType<T>()` with the type of the values.
    template <class TypeReceiver>
    void InvokeWithTypeParameter(TypeReceiver&& typeReceiver) const {
        type->InvokeWithTypeParameter(typeReceiver);
    }
    bool HasHandler() const override { return static_cast<bool>(outputHandler); }
    /// What has the value, in place of the former one.
    template <class Handler>
    void SetHandler(Handler handler) {
        using Owner = members::Owner<Handler>;
        using T = members::Given<Handler>;
        isChecked = std::is_same_v<T, Value> || !FluxValue<T>::Fits(*type);
        if constexpr (std::is_void_v<Owner>)
            SetFunction([handler = std::move(handler)](Value& result) { SetFluxValue(result, handler()); });
        else
            outputHandler = [handler](FluxNodeBase* node, Value& result) {
                SetFluxValue(result, std::invoke(handler, static_cast<Owner&>(*node)));
            };
    }
    /// Throws when nobody has it, or when it is of another type.
    Value GetValue(FluxNodeBase* node = nullptr) const;
    /// Asks for the value, and stores it for those who are linked to the port.
    void SetOutputValue(FluxContext& context, FluxNodeBase* node = nullptr);
    /// The same for who has computed it already.
    template <class T>
    void StoreValue(FluxContext& context, const T& value);
    std::string ToText() const override;

protected:
    explicit FluxOutputPort(const FlowOutput& prototype);

private:
    using Function = std::function<void(Value&)>;
    void SetFunction(Function getter);
    friend class FlowDataResolver;
    const FluxType* type;
    MemberCall<void(FluxNodeBase*, Value&)> outputHandler;
    std::shared_ptr<Function> function; ///< as above
    int place = -1;                     ///< of the value in the store, once the port belongs to a flow
    bool isChecked = true;              ///< the getter can give anything
};

template <class T>
class FluxOutputPort : public FluxOutputPort<>, public IOutputPort<T> {
public:
    explicit FluxOutputPort(const FlowOutput& output) : FluxOutputPort<>(output) {}
    using FluxOutputPort<>::SetHandler;
    void SetHandler(std::function<T()> handler) override {
        FluxOutputPort<>::SetHandler<std::function<T()>>(std::move(handler));
    }
    T GetValue() const { return FluxValue<T>::Read(FluxOutputPort<>::GetValue()); }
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
