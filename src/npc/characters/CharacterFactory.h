#pragma once

#include "binding/scene/Highlander.h"

namespace merivo {

/// Brings characters into a scene, from templates, at places that the scene names: the objects below its own, and those
/// that report themselves.
class CharacterFactory final : public Highlander<CharacterFactory> {
    TYPE(CharacterFactory, Highlander<CharacterFactory>)
    static void Describe(TypeBuilder<CharacterFactory>& type);

public:
    const std::vector<Ref<SceneObject>>& Templates() const { return templates; }

    // Announced by `NpcEvent::CharacterSpawned`. Those by number throw when there is no such.
    Ref<SceneObject> CreateCharacter(int templateIndex);
    Ref<SceneObject> CreateRandomCharacter();
    /// At one of the places by chance unless one is given. None for an unknown name.
    Ref<SceneObject> CreateCharacter(const std::string& templateName, Ref<SceneObject> spawnPoint = {});
    Ref<SceneObject> CreateCharacter(const std::string& templateName, const std::string& spawnPointName);

    // For callers who announce it themselves.
    Ref<SceneObject> CreateCharacter(int templateIndex, const Ref<SceneObject>& place);
    Ref<SceneObject> CreateCharacter(int templateIndex, Vector3 position);

    Ref<SceneObject> GetSpawnPoint(std::string_view name) const;
    void ReportSpawnPoint(const Ref<SceneObject>& place);
    /// Where somebody comes next. With three places or more it isn't the one before.
    int RandomizeSpawn();

protected:
    void OnAwake() override;

private:
    std::vector<Ref<SceneObject>> templates;
    std::vector<Ref<SceneObject>> spawnPoints;
    int previousSpawn = -1;
};

/// Marks a place in the scene, which nobody sees while the app runs.
class SpawnPoint : public Component {
    TYPE(SpawnPoint, Component)
protected:
    void Started() override;
};

/// One that the factory uses.
class CharacterFactorySpawnPoint final : public SpawnPoint {
    TYPE(CharacterFactorySpawnPoint, SpawnPoint)
protected:
    void Started() override;
};

}
