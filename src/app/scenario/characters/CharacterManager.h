#pragma once

#include "app/scenario/characters/TaskNpc.h"
#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// Brings customers and colleagues into the scene, and finds those that are there.
class CharacterManager final : public Lowlander<CharacterManager> {
    TYPE(CharacterManager, Lowlander<CharacterManager>)
    static void Describe(TypeBuilder<CharacterManager>& type);

public:
    /// Somebody who is there already goes to the place; all others come first. Without a place it is the manager's.
    static Promise<Ref<TaskNpc>> Spawn(const std::string& npcName, Ref<SceneObject> spawnPoint = {});
    // None when there is nobody of the name or type who is a task.
    static Ref<TaskNpc> TryGetLoadedNpc(const std::string& npcName);
    static Ref<TaskNpc> TryGetLoadedNpc(CharacterType type);
    static std::vector<Ref<TaskNpc>> GetAllLoadedOfType(const std::vector<CharacterType>& types);
    /// Those whom dialogues of these categories name; without categories all of them.
    static std::vector<Ref<TaskNpc>> GetLoadedNpcsForCategories(const std::vector<std::string>& categories);
    static Promise<> InstantiateByName(const std::vector<std::string>& roleNames);
    static Promise<> InstantiateByDialogueCategory(const std::vector<std::string>& categories);
    /// Each once, in the order in which the dialogues name them.
    static std::vector<std::string> NamesInDialogues(const std::vector<std::string>& categories);

protected:
    void OnAwake() override;

private:
    void HandleModuleReset();
    static void Write(DebugLevel level, const std::string& text);
    static Promise<> Bring(const std::string& roleName);
    Ref<SceneObject> spawnPoint;
};

/// Gives dialogues those speakers who have no body in the scene, for as long as they talk.
class VirtualCharacterManager final : public Component {
    TYPE(VirtualCharacterManager, Component)
    static void Describe(TypeBuilder<VirtualCharacterManager>& type);

protected:
    void Created() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd();
    std::vector<Ref<Character>> npcs;
};

}
