#pragma once

#include "flow/engine/documents/FlowPorts.h"
#include "model/records/ResourceData.h"

namespace merivo {

enum class FlowPropertyType { String = 0, Int = 1, Float = 2, Boolean = 3, Byte = 4 };

/// What a property can hold.
template <class T>
concept PropertyValue = std::same_as<T, bool> || std::same_as<T, int> || std::same_as<T, float> ||
                        std::same_as<T, std::string> || std::same_as<T, uint8_t>;

/// A setting of a node.
class FlowProperty : public ResourceData {
    TYPE(FlowProperty, ResourceData)
    static void Describe(TypeBuilder<FlowProperty>& type);

public:
    FlowPropertyType type;
    std::string name;
    virtual Value GetValue() const = 0;
    /// `int score = *property;` throws when it holds another type.
    template <PropertyValue T>
    operator T() const;

protected:
    explicit FlowProperty(FlowPropertyType type) : type(type) {}
};

template <class T>
class FlowPropertyOf : public FlowProperty {
    TYPE(FlowPropertyOf, FlowProperty)
    static void Describe(TypeBuilder<FlowPropertyOf>& type) {
        type.Named(NameOfTyped<T>("Property")).Field("value", &FlowPropertyOf::value);
    }

public:
    FlowPropertyOf()
        : FlowProperty(std::is_same_v<T, int>       ? FlowPropertyType::Int
                       : std::is_same_v<T, float>   ? FlowPropertyType::Float
                       : std::is_same_v<T, bool>    ? FlowPropertyType::Boolean
                       : std::is_same_v<T, uint8_t> ? FlowPropertyType::Byte
                                                    : FlowPropertyType::String) {}
    Value GetValue() const override { return WrittenValue(value); }
    Written<T> value{};
};

using FlowBooleanProperty = FlowPropertyOf<bool>;
using FlowByteProperty = FlowPropertyOf<uint8_t>;
using FlowIntProperty = FlowPropertyOf<int>;
using FlowFloatProperty = FlowPropertyOf<float>;
using FlowStringProperty = FlowPropertyOf<std::string>;

template <PropertyValue T>
FlowProperty::operator T() const {
    auto* typed = dynamic_cast<const FlowPropertyOf<T>*>(this);
    if (!typed) throw InvalidCastException("Property '" + name + "' has another type.");
    if constexpr (std::same_as<T, std::string>) return typed->value.value_or("");
    else return typed->value;
}

class FlowNodeBase : public FlowElement {
    TYPE(FlowNodeBase, FlowElement)
    static void Describe(TypeBuilder<FlowNodeBase>& type);

public:
    std::string type; ///< the name under which the class that runs it is registered

    /// By their names.
    const std::map<std::string, Ref<FlowProperty>, std::less<>>& Properties() const { return properties; }
    /// None when there is no such property, or it is of another type.
    template <class T>
    std::optional<T> TryGetProperty(std::string_view name) const {
        auto found = properties.find(name);
        auto typed = found != properties.end() ? As<FlowPropertyOf<T>>(found->second) : nullptr;
        if (!typed) return {};
        return typed->value;
    }
    /// "Wait (ExecutionFlowNode)"
    std::string ToText() const override;

protected:
    FlowNodeBase() = default;
    /// Makes this node the owner of the ports.
    void Adopt(const auto&... lists);

private:
    void OnDeserialized();
    std::vector<Ref<FlowProperty>> propertyList;
    std::map<std::string, Ref<FlowProperty>, std::less<>> properties;
};

class OutputFlowNode : public FlowNodeBase {
    TYPE(OutputFlowNode, FlowNodeBase)
    static void Describe(TypeBuilder<OutputFlowNode>& type);

public:
    std::vector<Ref<FlowOutput>> outputs;
    void ListElements(std::vector<FlowElement*>& elements) override;

protected:
    OutputFlowNode() = default;

private:
    void OnDeserialized();
};

/// Where a run begins: at the start of the flow, in each frame, or when another part of the app raises an event.
class EventFlowNode : public OutputFlowNode {
    TYPE(EventFlowNode, OutputFlowNode)
public:
    /// Of the event that it waits for; none for the events of the flow itself.
    std::optional<std::string> Name() const { return TryGetProperty<std::string>("Event Name"); }
    std::string ToText() const override;
};

/// Only computes values.
class IoFlowNode : public OutputFlowNode {
    TYPE(IoFlowNode, OutputFlowNode)
    static void Describe(TypeBuilder<IoFlowNode>& type);

public:
    std::vector<Ref<FlowInput>> inputs;
    void ListElements(std::vector<FlowElement*>& elements) override;

private:
    void OnDeserialized();
};

/// Does something when a run reaches it.
class ExecutionFlowNode : public IoFlowNode {
    TYPE(ExecutionFlowNode, IoFlowNode)
    static void Describe(TypeBuilder<ExecutionFlowNode>& type);

public:
    std::vector<Ref<FlowExecPort>> entries, exits;
    void ListElements(std::vector<FlowElement*>& elements) override;

private:
    void OnDeserialized();
};

/// A node that the app contributes, found by `customNodeType` in place of `type`.
class CustomFlowNode : public ExecutionFlowNode {
    TYPE(CustomFlowNode, ExecutionFlowNode)
    static void Describe(TypeBuilder<CustomFlowNode>& type);

public:
    std::string name, description, customNodeType;
    std::string ToText() const override;
};

/// Calls a method of a component in the scene.
class EngineMethodFlowNode : public ExecutionFlowNode {
    TYPE(EngineMethodFlowNode, ExecutionFlowNode)
    static void Describe(TypeBuilder<EngineMethodFlowNode>& type);

public:
    std::string sceneObjectId, component, methodName;
};

class FlowVariableNode : public FlowNodeBase {
    TYPE(FlowVariableNode, FlowNodeBase)
    static void Describe(TypeBuilder<FlowVariableNode>& type);

public:
    std::string variableId;

protected:
    FlowVariableNode() = default;
};

// Inputs link to a getter node itself, and get what its variable holds at that moment.

class FlowVariableGetterNode : public FlowVariableNode {
    TYPE(FlowVariableGetterNode, FlowVariableNode)
};
class GameVariableGetterNode : public FlowVariableNode {
    TYPE(GameVariableGetterNode, FlowVariableNode)
};

/// Sets a variable. Links of both kinds reach and leave the node itself: it has no other ports than its input.
class IVariableSetterNode : public FlowVariableNode {
    TYPE(IVariableSetterNode, FlowVariableNode)
    static void Describe(TypeBuilder<IVariableSetterNode>& type);

public:
    Ref<FlowInput> input;

protected:
    IVariableSetterNode() = default;
};
class FlowVariableSetterNode : public IVariableSetterNode {
    TYPE(FlowVariableSetterNode, IVariableSetterNode)
};
class GameVariableSetterNode : public IVariableSetterNode {
    TYPE(GameVariableSetterNode, IVariableSetterNode)
};

/// A frame around nodes in the authoring tool.
class FlowNodeGroup : public FlowNodeBase {
    TYPE(FlowNodeGroup, FlowNodeBase)
};

}
