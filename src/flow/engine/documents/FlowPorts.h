#pragma once

#include "flow/engine/documents/FlowElement.h"

namespace merivo {

class FlowNodeBase;

class FlowPortBase : public FlowElement {
    TYPE(FlowPortBase, FlowElement)
    static void Describe(TypeBuilder<FlowPortBase>& type);

public:
    std::string name;

    /// None for the ports of templates, and for the input of a node that sets a variable.
    FlowNodeBase* Owner() const { return owner; }
    /// Throws when it has one that must stay.
    static void SetOwner(FlowPortBase& port, FlowNodeBase* owner, bool allowReassign = false);
    std::string ToText() const override;

protected:
    FlowPortBase() = default;

private:
    FlowNodeBase* owner = nullptr; // which holds this port
};

/// Where a run enters or leaves a node.
class FlowExecPort : public FlowPortBase {
    TYPE(FlowExecPort, FlowPortBase)
};

/// The entry or exit of a node that stands for a template.
class TemplateExecPort : public FlowExecPort {
    TYPE(TemplateExecPort, FlowExecPort)
    static void Describe(TypeBuilder<TemplateExecPort>& type);

public:
    std::string targetId; ///< of the template's own port
    std::string ToText() const override;
};

class FlowIoPortBase : public FlowPortBase {
    TYPE(FlowIoPortBase, FlowPortBase)
    static void Describe(TypeBuilder<FlowIoPortBase>& type);

public:
    std::string type; ///< an alias that `FluxTypes` knows
    std::string collectionType;
    bool IsCollection() const { return !collectionType.empty() && collectionType != "None"; }

protected:
    FlowIoPortBase() = default;
};

class FlowOutput : public FlowIoPortBase {
    TYPE(FlowOutput, FlowIoPortBase)
};

class FlowOutputProxy : public FlowOutput {
    TYPE(FlowOutputProxy, FlowOutput)
    static void Describe(TypeBuilder<FlowOutputProxy>& type);

public:
    std::string targetId;
    std::string ToText() const override;
};

class FlowInput : public FlowIoPortBase {
    TYPE(FlowInput, FlowIoPortBase)
public:
    std::string ToText() const override;
};

/// One that says what it gets when no link leads to it.
template <class T>
class FlowInputOf : public FlowInput, public IDefaultValue {
    TYPE(FlowInputOf, FlowInput)
    static void Describe(TypeBuilder<FlowInputOf>& type) {
        type.Named(NameOfTyped<T>("Input")).Field("default_value", &FlowInputOf::defaultValue);
    }

public:
    Value GetDefaultValue() const override { return WrittenValue(defaultValue); }
    Written<T> defaultValue{};
};

using FlowBooleanInput = FlowInputOf<bool>;
using FlowByteInput = FlowInputOf<uint8_t>;
using FlowIntInput = FlowInputOf<int>;
using FlowFloatInput = FlowInputOf<float>;
using FlowStringInput = FlowInputOf<std::string>;

/// A text that names a piece of content.
class FlowResourceInput : public FlowInputOf<std::string> {
    TYPE(FlowResourceInput, FlowInputOf<std::string>)
};

class FlowInputProxy : public FlowInput {
    TYPE(FlowInputProxy, FlowInput)
    static void Describe(TypeBuilder<FlowInputProxy>& type);

public:
    std::string targetId;
    std::string ToText() const override;
};

template <class T>
class FlowInputProxyOf : public FlowInputProxy, public IDefaultValue {
    TYPE(FlowInputProxyOf, FlowInputProxy)
    static void Describe(TypeBuilder<FlowInputProxyOf>& type) {
        type.Named(NameOfTyped<T>("InputProxy")).Field("default_value", &FlowInputProxyOf::defaultValue);
    }

public:
    Value GetDefaultValue() const override { return WrittenValue(defaultValue); }
    Written<T> defaultValue{};
};

using FlowBooleanInputProxy = FlowInputProxyOf<bool>;
using FlowByteInputProxy = FlowInputProxyOf<uint8_t>;
using FlowIntInputProxy = FlowInputProxyOf<int>;
using FlowFloatInputProxy = FlowInputProxyOf<float>;
using FlowStringInputProxy = FlowInputProxyOf<std::string>;

}
