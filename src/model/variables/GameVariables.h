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

    /// Takes the definitions of a document; wrong ones are left out. Variables that were there before and are defined
    /// as before stay, with their listeners, and with their values until another learner comes; others make way for new
    /// ones of the same names.
    static Promise<> LoadVariables(const std::string& text);
    /// In place of all that were there before. Throws when one is wrong.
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

    /// In the order of their definitions.
    static const std::vector<Ref<GameVariable<>>>& All();
    static void ResetAll();

private:
    static Ref<GameVariable<>> Find(const std::string& key);
    [[noreturn]] static void ThrowWrongType(const std::string& key, const GameVariable<>& variable, const Type& wanted);
};

}
