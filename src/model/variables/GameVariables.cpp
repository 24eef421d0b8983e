/*
 * Reads definitions of game variables from JSON text and keeps the variables built from them in
 * one registry, as a list in reading order and as a map from token and resource id. LoadVariables,
 * AddNewVariables and InjectVariables all go through Read, which parses the text and hands the
 * models to Add one at a time. Add picks the constructor for the model's type, and that
 * constructor was given a converter which turns the default value into a C++ value through
 * ReadDefault. Lookups work on what the registry holds at that moment, so definitions have to be
 * read first.
 */
#include "model/variables/GameVariables.h"

#include <charconv>

#include "engine/core/PerRun.h"
#include "engine/records/JsonConverter.h"
#include "foundation/extensions/Colors.h"
#include "foundation/extensions/Convert.h"
#include "model/variables/GameVariableConstructor.h"

namespace merivo {

namespace {

struct Registry {
    std::vector<Ref<GameVariable<>>> all;
    // Tokens and resource ids share this map, so the token of one variable also clashes with an
    // equal resource id of another.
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

// A value that is no string, or a string that doesn't parse, gives a default Color without any
// message.
void ReadDefault(const Value& value, Color& result) {
    result = value.Is<std::string>() ? TryParseArgbHexString(value.Get<std::string>()).value_or(Color()) : Color();
}

void ReadDefault(const Value& value, Easing& result) {
    result = Easing::Linear;
    if (value.IsNone()) return;
    const auto text = value.Get<std::string>();
    int number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Names are tried before numbers, and a number counts only if it takes up the whole text: "3"
    // becomes the Easing with value 3, while "3x" stops early, is reported and stays Linear.
    // Whether a member has that number isn't checked.
    if (auto* member = TypeOf<Easing>().FindMember(text)) result = static_cast<Easing>(member->value);
    else if (error == std::errc() && end == text.data() + text.size()) result = static_cast<Easing>(number);
    else Console::Error("Failed parsing default value '" + text + "' as Easing.");
}

// Objects of the scene can't be written as a default, so the two overloads below leave the result
// as it was. No value or an empty text is the normal case and stays silent; other text is logged.
void ReportUnresolvable(const Value& value, const char* what) {
    const auto text = value.IsNone() ? std::string() : value.Get<std::string>();
    if (!text.empty()) Console::Error("GameVariables: Don't know how to resolve '" + text + "' to a " + what);
}
void ReadDefault(const Value& value, Ref<SceneObject>&) { ReportUnresolvable(value, "SceneObject"); }
void ReadDefault(const Value& value, Ref<Component>&) { ReportUnresolvable(value, "Character"); }

using Constructors = std::map<std::string, std::unique_ptr<IGameVariableConstructor>>;

template <class T>
void AddConstructor(Constructors& constructors, const std::string& wrenfoldType) {
    // The type of value chooses the ReadDefault overload. An overload for a further type must
    // stand above this template, as those in an unnamed namespace aren't found later through their
    // arguments. The braces matter too, since some overloads don't write to the value.
    auto converter = [](const Value& defaultValue) {
        T value{};
        ReadDefault(defaultValue, value);
        return value;
    };
    constructors[wrenfoldType] = std::make_unique<GameVariableConstructor<T>>(wrenfoldType, converter);
}

const Constructors& AllConstructors() {
    // Built on the first call and never deleted, so the map can still be used while other static
    // objects are being destroyed. The keys are the type names that definitions must use, with
    // exact case.
    static const auto& constructors = *[] {
        auto* all = new Constructors;
        AddConstructor<bool>(*all, "Boolean");
        AddConstructor<int>(*all, "Int");
        AddConstructor<float>(*all, "Float");
        AddConstructor<std::string>(*all, "String");
        AddConstructor<Color>(*all, "Color");
        AddConstructor<Easing>(*all, "Easing");
        AddConstructor<Ref<Component>>(*all, "Character");
        AddConstructor<Ref<SceneObject>>(*all, "SceneObject");
        return all;
    }();
    return constructors;
}

void Name(const Ref<GameVariable<>>& variable, const std::string& key, Registry& read) {
    if (key.empty()) throw ArgumentNullException("key", "A game variable has no Token or no ResourceId.");
    if (!read.byKey.emplace(key, variable).second)
        throw ArgumentException("Two game variables are named '" + key + "'.", "key");
}

void Add(const GameVariableModel& model, Registry& read) {
    if (!model.type) throw ArgumentNullException("key", "A game variable has no Type.");
    auto constructor = AllConstructors().find(*model.type);
    if (constructor == AllConstructors().end())
        throw NotSupportedException("GameVariables: Can't construct GameVariable of type " + *model.type);
    auto variable = constructor->second->ConstructFromModel(model);
    Name(variable, model.token, read);
    read.all.push_back(variable);
    Name(variable, model.resourceId, read);
}

enum class Known { AreErrors, Stay };

void Read(const std::string& text, BadParts badParts, Known known = Known::AreErrors) {
    auto document = JsonConverter::Deserialize<GameVariablesModel>(text);
    if (!document) throw FormatException("The game variables are missing.");
    // A copy from before this document, which tells variables of earlier documents from repeats
    // within this one. If "gold" was there already, meeting it again throws or is skipped,
    // depending on known; if the document itself names "silver" twice, the second is logged when
    // bad parts are left out.
    const auto earlier = registry->byKey;
    for (auto& model : document->variables) {
        const bool cameEarlier = earlier.contains(model.token) || earlier.contains(model.resourceId);
        if (cameEarlier && known == Known::Stay) continue;
        try {
            Add(model, *registry);
        } catch (const std::exception& problem) {
            if (badParts == BadParts::AreErrors || cameEarlier) throw;
            Console::Error("GameVariables: The definition " + model.ToText() + " is wrong: " + problem.what());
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
    // For a token gold, type Int, default 5 and resource id r1 this gives "'gold' == (5) {Int}
    // [r1]"; a missing type leaves the braces empty.
    return "'" + token + "' == (" + defaultValue.ToText() + ") {" + type.value_or("") + "} [" + resourceId + "]";
}

std::string GameVariable<void>::TypeName(const Type& valueType) {
    std::string name = Log::Source(valueType).TypeName();
    // The class of characters belongs to a room that builds on this one.
    if (size_t at = name.find("Component"); at != std::string::npos) name.replace(at, 9, "Character");
    return name;
}

// All the work is done before the promise is returned, so problems reach the caller as exceptions
// and not as a rejected promise.
Promise<> GameVariables::LoadVariables(const std::string& text) {
    Read(text, BadParts::AreLeftOut);
    return Promise<>::Resolved();
}

void GameVariables::AddNewVariables(const std::string& text) { Read(text, BadParts::AreLeftOut, Known::Stay); }

// Emptying the registry first means that Read finds nothing from earlier, so keys can clash only
// within the new text.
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
    throw InvalidCastException("GameVariable '" + key + "' (" + GameVariable<>::TypeName(variable.ValueType()) +
                               ") is not a '" + GameVariable<>::TypeName(wanted) + "'");
}

std::vector<Ref<GameVariable<>>> GameVariables::All() { return registry->all; }

void GameVariables::ResetAll() {
    // Goes over a copy of the list, so a Reset that leads to changes in the registry can't upset
    // the loop.
    for (auto& variable : std::vector(registry->all)) variable->Reset();
}

}
