#pragma once

#include "engine/promises/Promise.h"
#include "engine/scene/SceneObject.h"
#include "model/Easing.h"
#include "model/variables/GameVariable.h"

namespace merivo {

/// The game variables that the content defines, each known by its token and by its resource id alike.
/// Their types are Boolean, Int, Float, String, Color, Easing, SceneObject and Character; each also comes as a list.
class GameVariables {
public:
    static constexpr std::string_view ConsumerId = "03C18FF0-7079-4C0D-9DF4-562DD35E10CF";

    /// Adds what a document defines; wrong definitions are left out. Throws at the first one that an earlier document
    /// has defined already: those variables stay as they are.
    static Promise<> LoadVariables(const std::string& text);
    /// The same, but those that are known only stay as they are.
    static void AddNewVariables(const std::string& text);
    /// In place of all that were there before. Throws at the first one that is wrong, and leaves it at that.
    static void InjectVariables(const std::string& text);

    static bool Has(const std::string& nameOrResourceId);
    /// Throws when there is none of that name, or it is of another type.
    template <class T>
    static Ref<GameVariable<T>> Get(const std::string& nameOrResourceId) {
        auto variable = Find(nameOrResourceId);
        auto typed = As<GameVariable<T>>(variable);
        if (!typed) ThrowWrongType(nameOrResourceId, *variable, TypeOf<T>());
        return typed;
    }
    template <class T>
    static Ref<GameListVariable<T>> GetList(const std::string& nameOrResourceId) {
        auto variable = Find(nameOrResourceId);
        auto typed = As<GameListVariable<T>>(variable);
        if (!typed) ThrowWrongType(nameOrResourceId, *variable, TypeOf<T>());
        return typed;
    }

    // The same by type. Names and resource ids do for both of a pair.
    static constexpr auto GetString = Get<std::string>, GetStringById = GetString;
    static constexpr auto GetStringList = GetList<std::string>, GetStringListById = GetStringList;
    static constexpr auto GetBool = Get<bool>, GetBoolById = GetBool;
    static constexpr auto GetBoolList = GetList<bool>, GetBoolListById = GetBoolList;
    static constexpr auto GetFloat = Get<float>, GetFloatById = GetFloat;
    static constexpr auto GetFloatList = GetList<float>, GetFloatListById = GetFloatList;
    static constexpr auto GetInt = Get<int>, GetIntById = GetInt;
    static constexpr auto GetIntList = GetList<int>, GetIntListById = GetIntList;
    static constexpr auto GetColor = Get<Color>, GetColorById = GetColor;
    static constexpr auto GetColorList = GetList<Color>, GetColorListById = GetColorList;
    static constexpr auto GetEasing = Get<Easing>, GetEasingById = GetEasing;
    static constexpr auto GetEasingList = GetList<Easing>, GetEasingListById = GetEasingList;
    static constexpr auto GetCharacter = Get<Ref<Component>>, GetCharacterById = GetCharacter;
    static constexpr auto GetCharacterList = GetList<Ref<Component>>, GetCharacterListById = GetCharacterList;
    static constexpr auto GetSceneObject = Get<Ref<SceneObject>>, GetSceneObjectById = GetSceneObject;
    static constexpr auto GetSceneObjectList = GetList<Ref<SceneObject>>, GetSceneObjectListById = GetSceneObjectList;

    /// In the order of their definitions.
    static std::vector<Ref<GameVariable<>>> All();
    static void ResetAll();

private:
    static Ref<GameVariable<>> Find(const std::string& key);
    [[noreturn]] static void ThrowWrongType(const std::string& key, const GameVariable<>& variable, const Type& wanted);
};

}
