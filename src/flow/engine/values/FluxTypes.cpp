#include "flow/engine/values/FluxTypes.h"

#include "model/variables/GameVariables.h"

namespace merivo {

namespace {

template <class T>
FluxType MakeType(std::string_view alias) {
    return {alias,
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

const std::vector<Alias>& Aliases() {
    static const auto& aliases =
        *new std::vector<Alias>{MakeAlias<bool>("Boolean"),         MakeAlias<int>("Int"),
                                MakeAlias<float>("Float"),          MakeAlias<std::string>("String"),
                                MakeAlias<uint8_t>("Byte"),         MakeAlias<Color>("Color"),
                                MakeAlias<FlowEasing>("Easing"),    MakeAlias<Ref<Component>>("Character"),
                                MakeAlias<std::string>("Resource"), MakeAlias<Ref<SceneObject>>("SceneObject")};
    return aliases;
}

/// "80FF0000" is a half transparent red. Documents write all eight digits; of fewer, too, the first two go behind.
Color ParseArgbColorString(const std::string& text) {
    std::optional<Color> color;
    if (text.size() >= 2) color = Color::Parse("#" + text.substr(2) + text.substr(0, 2));
    if (!color) throw ArgumentOutOfRangeException("argbString", text);
    return *color;
}

FlowEasing ConvertToFlowEasing(const std::string& text) {
    auto* member = TypeOf<FlowEasing>().FindMember(text);
    if (!member) throw ArgumentException("Requested value '" + text + "' was not found.");
    return static_cast<FlowEasing>(member->value);
}

}

const FluxType* FluxTypes::TryFind(std::string_view alias, bool isList) {
    for (auto& known : Aliases())
        if (known.single.alias == alias) return isList ? &known.list : &known.single;
    return nullptr;
}

const FluxType& FluxTypes::Find(std::string_view alias, bool isList, const std::string& of) {
    if (auto* type = TryFind(alias, isList)) return *type;
    throw ArgumentOutOfRangeException("fluxType",
                                      "'" + std::string(alias) + "' is not a registered 'fluxtype' (" + of + ")");
}

const FluxType& FluxTypes::Find(bool (*fits)(const FluxType&)) {
    for (auto& known : Aliases())
        for (auto* type : {&known.single, &known.list})
            if (fits(*type)) return *type;
    throw ArgumentException("Flows know no values of this type.");
}

std::string_view FluxTypes::TryGetTypeAlias(const Type& type) {
    for (auto& known : Aliases())
        if (&known.single.type == &type) return known.single.alias;
    return {};
}

Value FluxTypes::ResolveDefault(const Value& written, bool isWritten, const FluxType& type) {
    if (!isWritten) return type.zero;
    if (!written.IsNone() && &written.GetType() == &type.type) return written;
    bool isText = written.IsNone() || written.Is<std::string>();
    if (isText && &type.type == &TypeOf<Color>()) return ParseArgbColorString(FluxValue<std::string>::Read(written));
    if (isText && &type.type == &TypeOf<FlowEasing>())
        return ConvertToFlowEasing(FluxValue<std::string>::Read(written));
    return type.zero;
}

}
