#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// A step that runs on a character's object when a dialogue becomes that character's default one.
class GameAction : public Shared {
    TYPE(GameAction, Shared)
public:
    virtual void Run() {}
    virtual void Revert() {}

    const Ref<SceneObject>& Owner() const { return owner; }
    void SetOwner(Ref<SceneObject> value) { owner = std::move(value); }

private:
    Ref<SceneObject> owner;
};

/// Adds to a property of the character's behaviour.
class GameActionSetProperty final : public GameAction {
    TYPE(GameActionSetProperty, GameAction)
    static void Describe(TypeBuilder<GameActionSetProperty>& type);

public:
    void Run() override;

    std::string propertyName, value;
};

/// Tells the components of the character's object what its portrait says.
class GameActionSetCharacterPortraitText final : public GameAction {
    TYPE(GameActionSetCharacterPortraitText, GameAction)
    static void Describe(TypeBuilder<GameActionSetCharacterPortraitText>& type);

public:
    void Run() override;

    std::string text;
};

struct GameActionContainer {
    static void Describe(TypeBuilder<GameActionContainer>& type);

    void Run(const Ref<SceneObject>& target) const;
    void Revert() const;

    std::vector<Ref<GameAction>> actions;
};

}
