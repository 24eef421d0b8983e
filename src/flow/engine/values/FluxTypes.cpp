/*
 * Keeps two tables for the life of the program: aliases with their single and list types, and
 * converters between pairs of types. Look-ups scan the aliases in order, so the earliest match
 * wins. A default from a document is taken as it is when its type is exactly the wanted one;
 * otherwise it needs a converter, and without one the type's zero stands.
 */
#include "flow/engine/values/FluxTypes.h"

#include <deque>

#include "flow/engine/documents/FlowElement.h"
#include "model/variables/GameVariables.h"

namespace merivo {

namespace {

template <class T>
FluxType MakeType(std::string_view alias) {
    // The zero of a text is a Value with nothing in it, so that a std::optional member can tell a
    // missing text from an empty one; a plain std::string member reads both as "".
    return {std::string(alias),
            TypeOf<T>(),
            false,
            std::is_same_v<T, std::string> ? Value() : Value(T()),
            nullptr,
            [](const std::string& key) -> Value { return GameVariables::Get<T>(key)->GetValue(); },
            [](const std::string& key, const Value& value) {
                GameVariables::Get<T>(key)->SetValue(FluxValue<T>::Read(value));
            }};
}

template <class T>
FluxType MakeListType(std::string_view alias) {
    FluxType type = MakeType<Ref<ObservableList<T>>>(alias);
    type.isList = true;
    // The zero of a list type is a null Ref, not an empty list; this makes the list itself.
    type.newList = []() -> Value { return New<ObservableList<T>>(); };
    return type;
}

struct Alias {
    FluxType single, list;
};
template <class T>
Alias MakeAlias(std::string_view alias) {
    return {MakeType<T>(alias), MakeListType<T>(alias)};
}

/// Ports keep pointers to them.
std::deque<Alias>& Aliases() {
    // A deque, because push_back leaves pointers to its elements valid. "String" stands before
    // "Resource" and both hold std::string, so look-ups by type give "String".
    static auto& aliases =
        *new std::deque<Alias>{MakeAlias<bool>("Boolean"),         MakeAlias<int>("Int"),
                               MakeAlias<float>("Float"),          MakeAlias<std::string>("String"),
                               MakeAlias<uint8_t>("Byte"),         MakeAlias<Color>("Color"),
                               MakeAlias<FlowEasing>("Easing"),    MakeAlias<Ref<Component>>("Character"),
                               MakeAlias<std::string>("Resource"), MakeAlias<Ref<SceneObject>>("SceneObject")};
    return aliases;
}

using TypePair = std::pair<const Type*, const Type*>;

std::map<TypePair, std::function<Value(const Value&)>>& Converters() {
    static auto& converters = *new std::map<TypePair, std::function<Value(const Value&)>>{
        {{&TypeOf<std::string>(), &TypeOf<Color>()},
         [](const Value& text) -> Value {
             return TypeConverters::ParseArgbColorString(FluxValue<std::string>::Read(text));
         }},
        {{&TypeOf<std::string>(), &TypeOf<FlowEasing>()}, [](const Value& text) -> Value {
             return TypeConverters::ConvertToFlowEasing(FluxValue<std::string>::Read(text));
         }}};
    return converters;
}

}

Color TypeConverters::ParseArgbColorString(const std::string& argbString) {
    std::optional<Color> color;
    // "80FF0000" becomes "#FF000080". With fewer than two characters substr(2) would throw
    // std::out_of_range, so such texts skip this and end in the exception below.
    if (argbString.size() >= 2) color = Color::Parse("#" + argbString.substr(2) + argbString.substr(0, 2));
    if (!color) throw ArgumentOutOfRangeException("argbString", argbString);
    return *color;
}

FlowEasing TypeConverters::ConvertToFlowEasing(const std::string& enumString) {
    auto* member = TypeOf<FlowEasing>().FindMember(enumString);
    if (!member) throw ArgumentException("Requested value '" + enumString + "' was not found.");
    return static_cast<FlowEasing>(member->value);
}

template <class T>
void FluxTypes::RegisterType(const std::string& typeAliasName) {
    if (auto* known = TryFind(typeAliasName))
        throw InvalidOperationException("Cannot register type " + ReflectionUtility::GetReadableName(TypeOf<T>()) +
                                        " with alias '" + typeAliasName + "', because alias is already in use by " +
                                        known->ToText());
    // Goes to the end, so a further alias for a type never becomes the one that look-ups by type
    // return.
    Aliases().push_back(MakeAlias<T>(typeAliasName));
}
// The template's body stands only here, so other files can link only to these instantiations.
// FluxTypes::With tells the same types apart and takes whatever is left for Ref<SceneObject>: a
// new type needs a branch there too.
template void FluxTypes::RegisterType<bool>(const std::string&);
template void FluxTypes::RegisterType<int>(const std::string&);
template void FluxTypes::RegisterType<float>(const std::string&);
template void FluxTypes::RegisterType<std::string>(const std::string&);
template void FluxTypes::RegisterType<uint8_t>(const std::string&);
template void FluxTypes::RegisterType<Color>(const std::string&);
template void FluxTypes::RegisterType<FlowEasing>(const std::string&);
template void FluxTypes::RegisterType<Ref<Component>>(const std::string&);
template void FluxTypes::RegisterType<Ref<SceneObject>>(const std::string&);

void FluxTypes::AddConverter(const Type& from, const Type& to, Converter converter) {
    if (!Converters().emplace(TypePair(&from, &to), std::move(converter)).second)
        throw ArgumentException("There is a converter from " + ReflectionUtility::GetReadableName(from) + " to " +
                                ReflectionUtility::GetReadableName(to) + " already.");
}

const FluxTypes::Converter* FluxTypes::FindConverter(const Type& from, const Type& to) {
    auto found = Converters().find({&from, &to});
    // Map nodes stay in place when others are added, so the pointer that TryGetConverter captures
    // remains good.
    return found != Converters().end() ? &found->second : nullptr;
}

const FluxType* FluxTypes::TryFind(std::string_view alias, bool isList) {
    for (auto& known : Aliases())
        if (known.single.typeAliasName == alias) return isList ? &known.list : &known.single;
    return nullptr;
}

const FluxType& FluxTypes::Find(std::string_view alias, bool isList, const std::string& of) {
    if (auto* type = TryFind(alias, isList)) return *type;
    throw ArgumentOutOfRangeException("fluxType",
                                      "'" + std::string(alias) + "' is not a registered 'fluxtype' (" + of + ")");
}

const FluxType& FluxTypes::Find(bool (*fits)(const FluxType&)) {
    // For Ref<ObservableList<int>> this passes Boolean, its list and Int before the list of Int
    // fits. A member that takes any list gets the Boolean one.
    for (auto& known : Aliases())
        for (auto* type : {&known.single, &known.list})
            if (fits(*type)) return *type;
    throw ArgumentException("Flows know no values of this type.");
}

std::string_view FluxTypes::TryGetTypeAlias(const Type& type) {
    // Only single types are compared, so a list type gives an empty view.
    for (auto& known : Aliases())
        if (&known.single.type == &type) return known.single.typeAliasName;
    return {};
}

bool DefaultValueResolver::TryResolve(const IDefaultValue& defaultValue, const FluxType& type, Value& resolved) {
    resolved = type.zero;
    const Value written = defaultValue.GetDefaultValue();
    if (!written.IsNone() && &written.GetType() == &type.type) {
        resolved = written;
        return true;
    }
    // Only texts can be missing.
    const Type& given = written.IsNone() ? TypeOf<std::string>() : written.GetType();
    // An int for a Float finds no converter unless one was registered: the result is false and 0.
    // A missing default for a Color is read as "", which makes the parser throw.
    auto* converter = FluxTypes::FindConverter(given, type.type);
    if (converter) resolved = (*converter)(written);
    return converter;
}

Value DefaultValueResolver::Resolve(const FlowElement& record, const FluxType& type) {
    Value resolved = type.zero;
    // The result can be ignored, since on false the zero is in place.
    if (auto* written = dynamic_cast<const IDefaultValue*>(&record)) TryResolve(*written, type, resolved);
    return resolved;
}

}
