#pragma once

#include <vector>

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Anything in a flow document that others refer to. Documents are read once; nobody changes them afterwards.
class FlowElement : public Shared {
    TYPE(FlowElement, Shared)
    static void Describe(TypeBuilder<FlowElement>& type);

public:
    std::string resourceId;

    /// This element and all that belong to it.
    std::vector<FlowElement*> GetNestedElements() {
        std::vector<FlowElement*> elements;
        ListElements(elements);
        return elements;
    }
    /// Appends them.
    virtual void ListElements(std::vector<FlowElement*>& elements) { elements.push_back(this); }
    /// "[id]"
    std::string ToText() const override { return "[" + resourceId + "]"; }

protected:
    FlowElement() = default;
};

/// A port or variable whose document can say what it begins with.
class IDefaultValue {
public:
    virtual ~IDefaultValue() = default;
    /// As it is written, of the record's own type; none where a text is missing.
    virtual Value GetDefaultValue() const = 0;
};

/// A text, a number or a truth value as documents write it; none where they have none.
template <class T>
Value WrittenValue(const T& value) {
    if constexpr (requires { value.has_value(); }) return value ? Value(*value) : Value();
    else return value;
}

/// What a document can write as a default of type T. Only a text can be missing.
template <class T>
using Written = std::conditional_t<std::is_same_v<T, std::string>, std::optional<std::string>, T>;

/// "FlowIntInput" for int and "Input".
template <class T>
std::string NameOfTyped(const char* kind) {
    const char* word = std::is_same_v<T, bool>      ? "Boolean"
                       : std::is_same_v<T, uint8_t> ? "Byte"
                       : std::is_same_v<T, int>     ? "Int"
                       : std::is_same_v<T, float>   ? "Float"
                                                    : "String";
    return std::string("Flow") + word + kind;
}

}
