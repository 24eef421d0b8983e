/*
 * Builds the texts of log entries, without writing them anywhere. An entry starts with a head that
 * tells where it comes from, followed by the separator and the message. A source supplies the type
 * name for that head, and the name of its component where there is one.
 */
#include "foundation/logging/Log.h"

#include "engine/scene/Component.h"

namespace merivo {

static constexpr std::string_view separator = " ~ ";

// The parts may be views of temporary strings, since those live until the call is over and are
// copied here.
static std::string Joined(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (auto part : parts) text += part;
    return text;
}

/// Without namespace, and plain values by the names that log readers know; `ReflectionUtility::GetReadableName` gives
/// those of source text. Of what a class is made for, only the number is told: "List`1".
static std::string SimpleName(const Type& type) {
    switch (type.GetKind()) {
        case Kind::None:
            return "";
        case Kind::Bool:
            return "Boolean";
        case Kind::Byte:
            return "Byte";
        case Kind::Int32:
            return "Int32";
        case Kind::Int64:
            return "Int64";
        case Kind::Float:
            return "Single";
        case Kind::Double:
            return "Double";
        case Kind::Text:
            return "String";
        case Kind::List:
            return "List`1";
        case Kind::Map:
            return "Dictionary`2";
        default:
            // The backtick is followed by the number of type arguments, so a class with two of
            // them ends in "`2".
            return type.Arguments().empty() ? type.Name() : type.Name() + "`" + std::to_string(type.Arguments().size());
    }
}

std::string Log::Source::TypeName() const {
    // A type that was given wins over that of the object. With neither, the name is empty.
    if (type) return SimpleName(type->Referred());
    return object ? SimpleName(object->GetType()) : "";
}

std::string Log::Source::Prefix() const {
    // The cast also copes with no object at all, and the name is read only while the component is
    // alive.
    auto* component = dynamic_cast<const Component*>(object);
    return component && component->IsAlive() ? component->Name() + "." : "";
}

std::string Log::LoggedItem::Message(std::string_view message, std::optional<Color>) const {
    // Without a message the separator is left out too.
    return message.empty() ? text : Joined({text, separator, message});
}

std::string Log::Message(const Source& source, std::string_view message, LogType) {
    return Joined({source.Prefix(), source.TypeName(), separator, message});
}

std::string Log::Class(const Type& type, std::string_view message) {
    return Joined({SimpleName(type), separator, message});
}

Log::LoggedMethod Log::MethodWith(const Source& source, std::string_view name, const std::vector<Value>& arguments) {
    std::string list;
    // After the first argument the list is never empty, as each adds at least " : ", so the comma
    // comes between arguments only. Two whole numbers read "(Int32 : 5,Int32 : 7)".
    for (auto& argument : arguments)
        list += Joined({list.empty() ? "" : ",", SimpleName(argument.GetType()), " : ", argument.ToText()});
    return LoggedMethod(Joined({source.TypeName(), ".", name, "(", list, ")"}));
}

Log::LoggedProperty Log::Property(const Source& source, std::string_view name, const Value& value) {
    // Like methods, properties go by the type name alone, without the prefix that Message puts
    // before it.
    return LoggedProperty(Joined({source.TypeName(), ".", name, " = ", value.ToText()}));
}

}
