#include "model/variables/GameVariables.h"

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Colors.h"
#include "foundation/extensions/Convert.h"

namespace merivo {

namespace {

struct Registry {
    std::vector<Ref<GameVariable<>>> all;
    std::unordered_map<std::string, Ref<GameVariable<>>> byKey;
};
PerRun<Registry> registry;

struct GameVariablesModel {
    static void Describe(TypeBuilder<GameVariablesModel>& type) {
        type.Field("Variables", &GameVariablesModel::variables).Required().SkipsBadItems();
    }
    std::vector<GameVariableModel> variables;
};

// What a definition's default means for each type of value.

void ReadDefault(const Value& value, bool& result) { result = Convert::ToBool(value); }
void ReadDefault(const Value& value, int& result) { result = Convert::ToInt(value); }
void ReadDefault(const Value& value, float& result) { result = Convert::ToFloat(value); }
void ReadDefault(const Value& value, std::string& result) {
    if (value.Is<std::vector<Value>>() || value.Is<std::map<std::string, Value>>())
        throw InvalidCastException("A text can't begin as a list or an object.");
    result = value.ToText();
}

void ReadDefault(const Value& value, Color& result) {
    result = value.Is<std::string>() ? TryParseArgbHexString(value.Get<std::string>()).value_or(Color()) : Color();
}

void ReadDefault(const Value& value, Easing& result) {
    result = Easing::Linear;
    if (value.IsNone()) return;
    const auto text = value.Get<std::string>();
    if (auto* member = TypeOf<Easing>().FindMember(text)) result = static_cast<Easing>(member->value);
    else if (!text.empty() && text.find_first_not_of("0123456789") == text.npos)
        result = static_cast<Easing>(Convert::ToInt(text));
    else Console::Error("Failed parsing default value '" + text + "' as Easing.");
}

void ReportUnresolvable(const Value& value, const char* what) {
    const auto text = value.IsNone() ? std::string() : value.Get<std::string>();
    if (!text.empty()) Console::Error("GameVariables: Don't know how to resolve '" + text + "' to a " + what);
}
void ReadDefault(const Value& value, Ref<SceneObject>&) { ReportUnresolvable(value, "SceneObject"); }
void ReadDefault(const Value& value, Ref<Component>&) { ReportUnresolvable(value, "Character"); }

template <class T>
Ref<GameVariable<>> Construct(const GameVariableModel& model) {
    if (model.collectionType.empty() || model.collectionType == "None") {
        T value{};
        ReadDefault(model.defaultValue, value);
        return New<GameVariable<T>>(model, std::move(value));
    }
    if (model.collectionType != "List")
        throw ArgumentOutOfRangeException("CollectionType",
                                          "Unsupported CollectionType '" + model.collectionType + "'");
    std::vector<T> items;
    if (!model.defaultValue.IsNone())
        for (auto& item : model.defaultValue.Get<std::vector<Value>>()) {
            T value{};
            ReadDefault(item.IsNone() ? item : Value(item.ToText()), value); // items count as texts
            items.push_back(std::move(value));
        }
    return New<GameListVariable<T>>(model, std::move(items));
}

const std::map<std::string, Ref<GameVariable<>> (*)(const GameVariableModel&), std::less<>>& Constructors() {
    static const auto& constructors =
        *new std::map<std::string, Ref<GameVariable<>> (*)(const GameVariableModel&), std::less<>>{
            {"Boolean", Construct<bool>},
            {"Int", Construct<int>},
            {"Float", Construct<float>},
            {"String", Construct<std::string>},
            {"Color", Construct<Color>},
            {"Easing", Construct<Easing>},
            {"Character", Construct<Ref<Component>>},
            {"SceneObject", Construct<Ref<SceneObject>>}};
    return constructors;
}

void Name(const Ref<GameVariable<>>& variable, const std::string& key, Registry& read) {
    if (key.empty()) throw ArgumentNullException("key", "A game variable has no Token or no ResourceId.");
    if (!read.byKey.emplace(key, variable).second)
        throw ArgumentException("Two game variables are named '" + key + "'.", "key");
}

void Add(const GameVariableModel& model, Registry& read) {
    if (!model.type) throw ArgumentNullException("key", "A game variable has no Type.");
    auto construct = Constructors().find(*model.type);
    if (construct == Constructors().end())
        throw NotSupportedException("GameVariables: Can't construct GameVariable of type " + *model.type);
    auto variable = construct->second(model);
    Name(variable, model.token, read);
    read.all.push_back(variable);
    Name(variable, model.resourceId, read);
}

void Read(const std::string& text, BadParts badParts) {
    auto document = JsonConverter::Deserialize<GameVariablesModel>(text);
    if (!document) throw FormatException("The game variables are missing.");
    const auto earlier = registry->byKey;
    for (auto& model : document->variables) {
        try {
            Add(model, *registry);
        } catch (const std::exception& problem) {
            Console::Error("GameVariables: The definition " + model.ToText() + " is wrong: " + problem.what());
            const bool cameEarlier = earlier.contains(model.token) || earlier.contains(model.resourceId);
            if (badParts == BadParts::AreErrors || cameEarlier) throw;
        }
    }
}

}

void GameVariableModel::Describe(TypeBuilder<GameVariableModel>& type) {
    type.Field("ResourceId", &GameVariableModel::resourceId)
        .Field("Token", &GameVariableModel::token)
        .Field("Type", &GameVariableModel::type)
        .Field("CollectionType", &GameVariableModel::collectionType)
        .Field("DefaultValue", &GameVariableModel::defaultValue);
}

std::string GameVariableModel::ToText() const {
    return "'" + token + "' == (" + defaultValue.ToText() + ") {" + type.value_or("") + "} [" + resourceId + "]";
}

Promise<> GameVariables::LoadVariables(const std::string& text) {
    Read(text, BadParts::AreLeftOut);
    return Promise<>::Resolved();
}

void GameVariables::InjectVariables(const std::string& text) {
    *registry = {};
    Read(text, BadParts::AreErrors);
}

bool GameVariables::Has(const std::string& nameOrResourceId) { return registry->byKey.contains(nameOrResourceId); }

Ref<GameVariable<>> GameVariables::Find(const std::string& key) {
    auto found = registry->byKey.find(key);
    if (found == registry->byKey.end()) throw KeyNotFoundException("GameVariable '" + key + "' not found.");
    return found->second;
}

void GameVariables::ThrowWrongType(const std::string& key, const GameVariable<>& variable, const Type& wanted) {
    throw InvalidCastException("GameVariable '" + key + "' (" + Log::Source(variable.ValueType()).TypeName() +
                               ") is not a '" + Log::Source(wanted).TypeName() + "'");
}

std::vector<Ref<GameVariable<>>> GameVariables::All() { return registry->all; }

void GameVariables::ResetAll() {
    for (auto& variable : std::vector(registry->all)) variable->Reset();
}

}
