/*
 * Answers what depends on a Value's kind: its type, equality and text. Numbers, vectors, colors
 * and enumerators lie in the plain bytes, while texts, references and boxed values hang on the
 * shared object, so each switch reads the storage that the kind makes valid. The constructors in
 * the header set kind and storage together, and Get calls ThrowWrongType when Is refuses.
 */
#include "engine/types/Value.h"

#include "engine/text/NumberText.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

// The text is copied, so the view need only last for the call. Boxed keeps it const, which lets
// copies of this Value share one object.
void Value::SetText(std::string_view text) {
    kind = Kind::Text;
    object = New<Boxed<std::string>>(std::string(text));
}

const Type& Value::GetType() const {
    switch (kind) {
        case Kind::None:
            return TypeOf<void>();
        case Kind::Bool:
            return TypeOf<bool>();
        case Kind::Byte:
            return TypeOf<uint8_t>();
        case Kind::Int32:
            return TypeOf<int32_t>();
        case Kind::Int64:
            return TypeOf<int64_t>();
        case Kind::Float:
            return TypeOf<float>();
        case Kind::Double:
            return TypeOf<double>();
        case Kind::Color:
            return TypeOf<Color>();
        case Kind::Vector2:
            return TypeOf<Vector2>();
        case Kind::Vector3:
            return TypeOf<Vector3>();
        case Kind::Enum:
            return enumeration();
        // Text, Class and Opaque answer through the object, which must not be null here; a null
        // reference leaves kind at None when constructed.
        default:
            return object->GetType();
    }
}

void Value::ThrowWrongType(const Type& wanted) const {
    throw InvalidCastException("Cannot read a value of type " + ReflectionUtility::GetReadableName(GetType()) + " as " +
                               ReflectionUtility::GetReadableName(wanted) + ".");
}

bool Value::operator==(const Value& other) const {
    if (kind != other.kind) return false;
    switch (kind) {
        case Kind::None:
            return true;
        // Compared as numbers, not as bytes: 0.0 equals -0.0, and a NaN differs even from itself.
        case Kind::Float:
            return GetPlain<float>() == other.GetPlain<float>();
        case Kind::Double:
            return GetPlain<double>() == other.GetPlain<double>();
        case Kind::Color:
            return GetPlain<Color>() == other.GetPlain<Color>();
        case Kind::Vector2:
            return GetPlain<Vector2>() == other.GetPlain<Vector2>();
        case Kind::Vector3:
            return GetPlain<Vector3>() == other.GetPlain<Vector3>();
        case Kind::Text:
            return Get<std::string>() == other.Get<std::string>();
        case Kind::Class:
        case Kind::Opaque:
            return object == other.object;
        // Compares all 16 bytes, even for a bool: plain starts zeroed and SetPlain writes only the
        // front, so the rest matches. Enumerators with the same number still differ when their
        // types do.
        default:
            return std::memcmp(plain, other.plain, sizeof plain) == 0 &&
                   (kind != Kind::Enum || &GetType() == &other.GetType());
    }
}

std::string Value::ToText() const {
    switch (kind) {
        case Kind::None:
            return {};
        case Kind::Bool:
            return GetPlain<bool>() ? "True" : "False";
        case Kind::Byte:
            return std::to_string(GetPlain<uint8_t>());
        case Kind::Int32:
            return std::to_string(GetPlain<int32_t>());
        case Kind::Int64:
            return std::to_string(GetPlain<int64_t>());
        case Kind::Float:
            return NumberText(GetPlain<float>());
        case Kind::Double:
            return NumberText(GetPlain<double>());
        case Kind::Color:
            return merivo::ToText(GetPlain<Color>());
        case Kind::Vector2:
            return merivo::ToText(GetPlain<Vector2>());
        case Kind::Vector3:
            return merivo::ToText(GetPlain<Vector3>());
        case Kind::Text:
            return Get<std::string>();
        case Kind::Enum: {
            auto* member = enumeration().FindMember(EnumNumber());
            // A number that no member has comes out as digits.
            return member ? std::string(member->name) : std::to_string(EnumNumber());
        }
        default:
            return object->ToText();
    }
}

}
