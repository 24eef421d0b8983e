#pragma once

#include "flow/engine/documents/FlowNodes.h"

namespace merivo {

enum class FlowLinkType {
    Execution = 0, ///< where a run goes on
    Port = 1,      ///< where a value goes
};

class FlowLink : public FlowElement {
    TYPE(FlowLink, FlowElement)
    static void Describe(TypeBuilder<FlowLink>& type);

public:
    FlowLinkType type = FlowLinkType::Execution;
    std::string fromId, toId;
    std::string ToText() const override;
};

class FlowVariable : public FlowElement {
    TYPE(FlowVariable, FlowElement)
    static void Describe(TypeBuilder<FlowVariable>& type);

public:
    std::string name, type, category, collectionType;
    bool IsCollection() const { return !collectionType.empty() && collectionType != "None"; }
};

template <class T>
class FlowVariableOf : public FlowVariable, public IDefaultValue {
    TYPE(FlowVariableOf, FlowVariable)
    static void Describe(TypeBuilder<FlowVariableOf>& type) {
        type.Named(NameOfTyped<T>("Variable")).Field("default_value", &FlowVariableOf::defaultValue);
    }

public:
    Value GetDefaultValue() const override { return WrittenValue(defaultValue); }
    Written<T> defaultValue{};
};

using FlowBooleanVariable = FlowVariableOf<bool>;
using FlowByteVariable = FlowVariableOf<uint8_t>;
using FlowIntVariable = FlowVariableOf<int>;
using FlowFloatVariable = FlowVariableOf<float>;
using FlowStringVariable = FlowVariableOf<std::string>;

class FlowDataResolver;

/// A graph of nodes: a flow, or what lies in a macro.
class IFlowContainer {
public:
    virtual ~IFlowContainer() = default;
    virtual FlowElement& Element() = 0;

    std::string name, description;
    std::vector<Ref<FlowNodeBase>> nodes;
    std::vector<Ref<FlowLink>> links;
    std::vector<Ref<FlowVariable>> variables;

    /// Its index, made when it first runs.
    Ref<FlowDataResolver> resolver;

    /// After reading: throws when one of them holds none.
    void CheckLists();
};

/// The script of a scenario.
class Flow : public FlowElement, public IFlowContainer {
    TYPE(Flow, FlowElement)
    static void Describe(TypeBuilder<Flow>& type);

public:
    FlowElement& Element() override { return *this; }
    void ListElements(std::vector<FlowElement*>& elements) override;
};

/// A node with a graph of its own. Without entries it only computes values.
class MacroFlowNode : public ExecutionFlowNode, public IFlowContainer {
    TYPE(MacroFlowNode, ExecutionFlowNode)
    static void Describe(TypeBuilder<MacroFlowNode>& type);

public:
    std::string templateResourceId;
    FlowElement& Element() override { return *this; }
    void ListElements(std::vector<FlowElement*>& elements) override;
};

/// A graph that many flows use, each through a `MacroTemplateFlowNode`.
class FlowMacroTemplate : public FlowElement, public IFlowContainer {
    TYPE(FlowMacroTemplate, FlowElement)
    static void Describe(TypeBuilder<FlowMacroTemplate>& type);

public:
    std::vector<Ref<FlowExecPort>> entries, exits;
    std::vector<Ref<FlowInput>> inputs;
    std::vector<Ref<FlowOutput>> outputs;
    FlowElement& Element() override { return *this; }
    void ListElements(std::vector<FlowElement*>& elements) override;
    std::string ToText() const override;

private:
    void CheckPorts();
};

/// Stands for a template. Each port names the template's port that it is linked to.
class MacroTemplateFlowNode : public FlowNodeBase {
    TYPE(MacroTemplateFlowNode, FlowNodeBase)
    static void Describe(TypeBuilder<MacroTemplateFlowNode>& type);

public:
    /// Whether a run goes through it; else it only computes values.
    bool IsExecutionNode() const { return !entries.empty(); }

    std::string templateScope, templateId;
    std::vector<Ref<TemplateExecPort>> entries, exits;
    std::vector<Ref<FlowInputProxy>> inputs;
    std::vector<Ref<FlowOutputProxy>> outputs;
    void ListElements(std::vector<FlowElement*>& elements) override;

private:
    void OnDeserialized();
};

/// Names the classes of flow documents.
void AddFlowDocuments();

}
