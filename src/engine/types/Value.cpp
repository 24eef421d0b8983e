#include "engine/types/Value.h"

#include <charconv>

#include "engine/types/TypeBuilder.h"

namespace merivo {

Value::Value(const Value& other) = default;
Value::Value(Value&& other) noexcept = default;
Value& Value::operator=(const Value& other) = default;
Value& Value::operator=(Value&& other) noexcept = default;
Value::~Value() = default;

bool Value::operator==(const Value& other) const { return content == other.content; }

static const Type& TypeOfContent(const Value::Content& content) {
    return std::visit(
        []<class T>(const T& value) -> const Type& {
            if constexpr (std::is_same_v<T, std::monostate>) return TypeOf<void>();
            else if constexpr (std::is_same_v<T, EnumValue>) return *value.type;
            else if constexpr (std::is_same_v<T, Ref<Shared>>) return value->GetType();
            else return TypeOf<T>();
        },
        content);
}

const Type& Value::GetType() const { return TypeOfContent(content); }

Ref<Shared> Value::Object() const {
    auto* object = std::get_if<Ref<Shared>>(&content);
    return object ? *object : nullptr;
}

void Value::ThrowWrongType(const Type& wanted) const {
    throw InvalidCastException("Cannot read a value of type " + ReflectionUtility::GetReadableName(GetType()) + " as " +
                               ReflectionUtility::GetReadableName(wanted) + ".");
}

std::string Value::ToText() const {
    return std::visit(
        []<class T>(const T& value) -> std::string {
            if constexpr (std::is_same_v<T, std::monostate>) return {};
            else if constexpr (std::is_same_v<T, bool>) return value ? "True" : "False";
            else if constexpr (std::is_same_v<T, std::string>) return value;
            else if constexpr (std::is_same_v<T, Ref<Shared>>) return value->ToText();
            else if constexpr (std::is_same_v<T, EnumValue>) {
                auto* member = value.type->FindMember(value.number);
                return member ? std::string(member->name) : std::to_string(value.number);
            } else if constexpr (std::is_arithmetic_v<T>) {
                char digits[32];
                auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
                return {digits, end};
            } else
                return merivo::ToText(value);
        },
        content);
}

}
