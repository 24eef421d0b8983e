/*
 * Makes characters from templates and puts them at places collected in one list. OnAwake gathers
 * the places below its own object, and CharacterFactorySpawnPoint adds others through
 * ReportSpawnPoint. The public ways to create differ in who tells the rest of the program: those
 * that choose a place or look one up by name end in Announce, while those that are given a
 * template index and a place or position leave the event to the caller.
 */
#include "npc/characters/CharacterFactory.h"

#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/solid/MeshRenderer.h"
#include "foundation/events/EventBus.h"
#include "npc/NpcEvents.h"
#include "npc/characters/Character.h"

namespace merivo {

void CharacterFactory::Describe(TypeBuilder<CharacterFactory>& type) {
    using CreateByName = Ref<SceneObject> (CharacterFactory::*)(const std::string&, const std::string&);
    using CreateByIndex = Ref<SceneObject> (CharacterFactory::*)(int);
    using CreateAt = Ref<SceneObject> (CharacterFactory::*)(int, Vector3);
    // The name CreateCharacter is overloaded, so each cast picks the one that is meant.
    type.Field("templates", &CharacterFactory::templates)
        .Refers(&CharacterFactory::spawnPoints)
        .Method("CreateRandomCharacter", &CharacterFactory::CreateRandomCharacter)
        .Method("CreateCharacter", static_cast<CreateByIndex>(&CharacterFactory::CreateCharacter), {"templateIndex"})
        .Method("CreateCharacter", static_cast<CreateByName>(&CharacterFactory::CreateCharacter),
                {"templateName", "spawnPointName"})
        .Method("CreateCharacter", static_cast<CreateAt>(&CharacterFactory::CreateCharacter),
                {"templateIndex", "position"})
        .Method("RandomizeSpawn", &CharacterFactory::RandomizeSpawn);
}

void CharacterFactory::OnAwake() {
    auto report = [this](auto& self, SceneObject& object) -> void {
        for (auto& child : std::vector(object.Children())) {
            // Must ask for the object's own state: its parent has just been switched off by
            // ReportSpawnPoint. What is inactive in the scene is left out with everything below
            // it.
            if (!child->IsActive()) continue;
            ReportSpawnPoint(child);
            self(self, *child);
        }
    };
    report(report, Host());
}

// Switched off, a place still gives its position and rotation.
void CharacterFactory::ReportSpawnPoint(const Ref<SceneObject>& place) {
    spawnPoints.push_back(place);
    place->SetActive(false);
}

// Draws again while the result equals the last one: with three places and 1 before, until it is 0
// or 2. With one place that would never end, and with two they would merely alternate. The initial
// -1 matches no index.
int CharacterFactory::RandomizeSpawn() {
    int count = static_cast<int>(spawnPoints.size()), next;
    do next = Random::Range(0, count);
    while (count > 2 && next == previousSpawn);
    return previousSpawn = next;
}

// None passes through without an event.
static Ref<SceneObject> Announce(const Ref<SceneObject>& character) {
    if (character) EventBus::Publish(New<NpcEvent::CharacterSpawned>(character->GetComponent<Character>()));
    return character;
}

// Without any places, at() throws. Only the position of the place is used here; the rotation is
// reset.
Ref<SceneObject> CharacterFactory::CreateCharacter(int templateIndex) {
    return Announce(CreateCharacter(templateIndex, spawnPoints.at(RandomizeSpawn())));
}

Ref<SceneObject> CharacterFactory::CreateRandomCharacter() {
    return CreateCharacter(Random::Range(0, static_cast<int>(templates.size())));
}

// The first template of that name counts. A place is drawn only after the match, so an unknown
// name doesn't change previousSpawn.
Ref<SceneObject> CharacterFactory::CreateCharacter(const std::string& templateName, Ref<SceneObject> spawnPoint) {
    for (auto& each : templates) {
        if (!each || each->Name() != templateName) continue;
        if (!spawnPoint) spawnPoint = spawnPoints.at(RandomizeSpawn());
        auto character = Instantiate(each);
        character->SetPosition(spawnPoint->Position());
        character->SetRotation(spawnPoint->Rotation());
        return Announce(character);
    }
    Console::Warning("Trying to spawn non existent character: " + templateName);
    return {};
}

// An unknown place gives none, which makes the other overload draw one by chance.
Ref<SceneObject> CharacterFactory::CreateCharacter(const std::string& templateName, const std::string& spawnPointName) {
    return CreateCharacter(templateName, GetSpawnPoint(spawnPointName));
}

Ref<SceneObject> CharacterFactory::CreateCharacter(int templateIndex, const Ref<SceneObject>& place) {
    return CreateCharacter(templateIndex, place->Position());
}

// An index out of range throws, negative ones too, while an empty slot gives none.
Ref<SceneObject> CharacterFactory::CreateCharacter(int templateIndex, Vector3 position) {
    auto& original = templates.at(templateIndex);
    if (!original) return {};
    auto character = Instantiate(original);
    character->SetPosition(position);
    character->SetRotation({});
    return character;
}

Ref<SceneObject> CharacterFactory::GetSpawnPoint(std::string_view name) const {
    for (auto& place : spawnPoints)
        if (place && place->Name() == name) return place;
    return {};
}

void SpawnPoint::Started() {
    if (auto renderer = GetComponent<MeshRenderer>()) renderer->SetEnabled(false);
}

// The base hides the mesh first; reporting then switches off the whole object.
void CharacterFactorySpawnPoint::Started() {
    BaseClass::Started();
    CharacterFactory::Instance()->ReportSpawnPoint(&Host());
}

}
