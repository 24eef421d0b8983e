/*
 * Supplies the flow nodes that spawn, remove, move and tag characters, and those that move the
 * player or ask for its tags. Ports are bound by name to fields, setters or getters. The execution
 * nodes work in BeginExecute and hold the flow until EndExecute, which comes at once or from a
 * later callback. The tag questions have no such step and answer through an output method. A
 * developer setting decides whether characters live in scenes of their own, and spawning and
 * destroying both follow it.
 */
#include "binding/scene/TagContainer.h"
#include "engine/navigation/NavAgent.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/Location.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/CompositeFormat.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "services/config/DeveloperSettings.h"
#include "world/player/Player.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

// Without developer settings the answer is no, and characters are instantiated by role id.
bool UsesSceneBasedCharacters() {
    auto settings = Settings::TryGet<DeveloperSettings>();
    return settings && settings->UseSceneBasedCharacters();
}

/// None for an unknown name, which the log tells: the flow goes on without the move.
Ref<SceneObject> FindPlace(const std::string& locationName) {
    auto place = Location::PlaceOf(Location::Resolve(locationName));
    if (!place) Console::Error("Could not resolve location '" + locationName + "'");
    return place;
}

// Without a place the object stays where it is, so callers can pass on the result of FindPlace
// unchecked. An object with a navigator is moved through it, and its transform is not set from
// here.
void Put(const Ref<SceneObject>& object, const Ref<SceneObject>& place) {
    if (!place) return;
    if (auto navigator = object->GetComponent<NPCNavigator>()) return navigator->Teleport(place);
    object->SetPosition(place->Position());
    object->SetRotation(place->Rotation());
}

// Characters

class SpawnCharacterNode : public ExecutionFluxNode {
    TYPE(SpawnCharacterNode, ExecutionFluxNode)
public:
    // "Character" names two ports: the input takes a role id as text, the output gives the
    // Character that was made.
    explicit SpawnCharacterNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Character", &SpawnCharacterNode::roleId);
        RegisterInputHandler("Location", &SpawnCharacterNode::locationName);
        RegisterInputHandler("AI", &SpawnCharacterNode::kernelId);
        RegisterOutputHandler("Character", &SpawnCharacterNode::character);
    }

private:
    // Spawning finishes later, when this node may be gone. That is why the callbacks hold a Ref
    // and test it instead of using this directly.
    void BeginExecute() override {
        Spawn()
            .Then([self = Ref(this)](const Ref<SceneObject>& object) {
                // With scene-based characters the object is part of a loaded scene, so it is not
                // destroyed here when nobody is left to receive it.
                if (self) self->Welcome(object);
                else if (!UsesSceneBasedCharacters()) Destroy(object); // the flow has ended meanwhile
            })
            .Catch([self = Ref(this)](const std::exception_ptr& problem) {
                Console::Exception(problem);
                // The output then stays without a character, so nodes behind this one must cope
                // with none.
                if (self && self->Context()) self->EndExecute(); // better without somebody than not at all
            });
    }
    // The order counts: the object stands at its place before its behaviour starts, and the output
    // is set before EndExecute lets the following nodes read it.
    void Welcome(const Ref<SceneObject>& object) {
        Put(object, FindPlace(locationName));
        StartBehaviour(object);
        character = object->GetComponent<Character>();
        EndExecute();
    }

    Promise<Ref<SceneObject>> Spawn() const {
        if (!UsesSceneBasedCharacters()) return Character::InstantiateByRoleId(roleId);
        auto& roles = Character::Roles();
        auto role = std::ranges::find(roles, roleId, [](auto& each) { return each->resourceId; });
        // Handed back as a rejected promise and not thrown, so that it reaches the Catch in
        // BeginExecute and the flow goes on.
        if (role == roles.end())
            return Promise<Ref<SceneObject>>::Rejected(
                InvalidOperationException("No role has the resource id '" + roleId + "'."));
        // Scene and object both bear the name of the role: for a role "Guard" the scene "Guard" is
        // loaded and searched for an object "Guard". The name is copied into the callback, which
        // runs after this method has returned.
        return SceneController::LoadTransient((*role)->name, false).Then([name = (*role)->name] {
            // A root may be the object itself or have it somewhere below. A missing scene and a
            // scene without the object both end in the exception.
            if (auto scene = Scenes::Find(name))
                for (auto& root : scene->RootObjects())
                    if (auto found = root->Name() == name ? root : root->Find(name)) return found;
            throw InvalidOperationException("The scene of " + name + " has no object of that name.");
        });
    }

    void StartBehaviour(const Ref<SceneObject>& object) const {
        // An empty or unknown kernel id leaves the object with whatever behaviour it already has.
        auto kernel = kernelId.empty() ? nullptr : AIKernels::TryGetByResourceId(kernelId);
        if (!kernel) return;
        auto agent = object->GetComponent<AIAgent>();
        // The kernel needs an agent to run in, so one is added when the object came without it.
        if (!agent) {
            Console::Warning("Adding AIAgent component to " + object->ToText());
            agent = object->AddComponent<AIAgent>();
        }
        agent->PerformBrainTransplant(kernel);
    }

    std::string roleId, locationName, kernelId;
    Ref<Character> character;
};

// Base of the nodes that act on one character. It binds the "Character" port, and a derived node
// only adds its own ports.
class CharacterNode : public ExecutionFluxNode {
    TYPE(CharacterNode, ExecutionFluxNode)
public:
    explicit CharacterNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Character", &CharacterNode::character);
    }

protected:
    /// The log tells when nobody is there.
    bool HasCharacter() const {
        // Callers can test and report in one step, and still have to end the node themselves when
        // the answer is no.
        if (!character) Console::Error(ToText() + " has no character.");
        return static_cast<bool>(character);
    }
    Ref<Character> character;
};

class DestroyCharacterNode : public CharacterNode {
    TYPE(DestroyCharacterNode, CharacterNode)
public:
    using CharacterNode::CharacterNode;

private:
    // Without a character there is nothing to remove, and the node ends without a message.
    void BeginExecute() override {
        // The archetype serves as the name of the scene. If no such scene is loaded, the character
        // is destroyed as an object even when the setting is on.
        if (character && UsesSceneBasedCharacters() && SceneController::IsSceneLoaded(character->Archetype())) {
            // The flow waits for the unloading. The return keeps the node from ending a second
            // time below.
            SceneController::Unload(character->Archetype()).Then(this, [this] { EndExecute(); });
            return;
        }
        if (character) Destroy(&character->Host());
        EndExecute();
    }
};

class TeleportCharacterNode : public CharacterNode {
    TYPE(TeleportCharacterNode, CharacterNode)
public:
    explicit TeleportCharacterNode(NodePorts& ports) : CharacterNode(ports) {
        // Binds the port to a setter instead of the plain field that the base class uses.
        RegisterInputHandler("Character", &TeleportCharacterNode::SetCharacter);
        RegisterInputHandler("Location", &TeleportCharacterNode::locationName);
    }

private:
    // An empty character is refused as soon as it arrives. BeginExecute relies on this and uses
    // the character without asking HasCharacter.
    void SetCharacter(const Ref<Character>& value) {
        if (!value) throw ArgumentNullException("value");
        character = value;
    }
    void BeginExecute() override {
        Console::Warning(ToText() + " ~ [Character: " + character->ToText() + " Location: " + locationName + "]");
        // An unknown location is logged by FindPlace and leaves the character where it stands; the
        // node ends all the same.
        Put(&character->Host(), FindPlace(locationName));
        EndExecute();
    }
    std::string locationName;
};

class WalkCharacterNode : public CharacterNode {
    TYPE(WalkCharacterNode, CharacterNode)
public:
    explicit WalkCharacterNode(NodePorts& ports) : CharacterNode(ports) {
        RegisterInputHandler("Location", &WalkCharacterNode::locationName);
        RegisterInputHandler("Speed", &WalkCharacterNode::speed);
    }

private:
    void BeginExecute() override {
        // Each step needs the one before: no character means no navigator, and no navigator means
        // no place. The single test of place below therefore covers all three cases.
        auto navigator = HasCharacter() ? character->GetComponent<NPCNavigator>() : nullptr;
        auto place = navigator ? FindPlace(locationName) : nullptr;
        // Only for a character without a navigator, since HasCharacter has already reported a
        // missing one.
        if (character && !navigator) Console::Error(character->ToText() + " can't walk.", character);
        if (!place) return EndExecute();
        Console::Warning(ToText() + " ~ [Character: " + character->ToText() +
                         " Position: " + place->GetComponent<Location>()->ToText() +
                         " @ Speed: " + FormatValue("{0}", speed) + " m/s]");
        // The walk is started before the waiting begins, because IsOver compares the position with
        // the agent's current destination.
        navigator->MoveTo(place, true, true);
        // The navigator is captured as a Ref, so IsOver can notice that it has gone.
        Execute::OnCondition([this, navigator] { return IsOver(navigator); },
                             Bind<&WalkCharacterNode::EndExecute>(this));
    }
    // Asked repeatedly until it says yes. Arrival, a taken place, a vanished navigator and being
    // stuck all end the node in the same way, so the flow can't tell them apart.
    bool IsOver(const Ref<NPCNavigator>& navigator) {
        // Somebody who is taken away on the way arrives nowhere, and who is there already needs no way.
        auto agent = navigator ? navigator->GetComponent<NavAgent>() : nullptr;
        // The missing agent must be tested first, as the next test reads its destination.
        if (!agent || navigator->IsAtPosition(agent->Destination()) || navigator->HasFoundPlaceTaken()) return true;
        // Only reached when nothing else has ended the walk. A character that is merely under way
        // gives false, and one that is stuck is stopped before the flow goes on, so it doesn't
        // keep trying.
        if (!navigator->IsStuck()) return false;
        Console::Warning(character->ToText() + " can't get to " + locationName + ".", character);
        navigator->StopInPlace();
        return true;
    }
    std::string locationName;
    float speed = 0; ///< how they walk decides how fast they are
};

class AddTagToCharacterNode : public CharacterNode {
    TYPE(AddTagToCharacterNode, CharacterNode)
public:
    explicit AddTagToCharacterNode(NodePorts& ports) : CharacterNode(ports) {
        RegisterInputHandler("Tag", &AddTagToCharacterNode::tag);
    }

private:
    void BeginExecute() override {
        // Without a character the log tells, no tag is added, and the flow goes on.
        if (HasCharacter()) character->Tags().Add(tag);
        EndExecute();
    }
    std::string tag;
};

// Has a character field of its own, because it is no execution node and can't derive from
// CharacterNode.
class CharacterHasTagNode : public IoFluxNode {
    TYPE(CharacterHasTagNode, IoFluxNode)
public:
    explicit CharacterHasTagNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Character", &CharacterHasTagNode::character);
        RegisterInputHandler("Tag", &CharacterHasTagNode::tag);
        RegisterOutputHandler("Has Tag", &CharacterHasTagNode::HasTag);
    }

private:
    // No character counts as not having the tag, and nothing is logged.
    bool HasTag() const { return character && character->Tags().Contains(tag); }
    Ref<Character> character;
    std::string tag;
};

// The player

class TeleportPlayerNode : public ExecutionFluxNode {
    TYPE(TeleportPlayerNode, ExecutionFluxNode)
public:
    explicit TeleportPlayerNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Location", &TeleportPlayerNode::locationName);
    }

private:
    void BeginExecute() override {
        Console::Log(ToText() + " ~ [Location: " + locationName + "]");
        auto location = Location::Get(locationName);
        PlayerExtensions::Teleport(Player::Instance(), location->Host());
        EndExecute();
    }
    std::string locationName;
};

class WalkPlayerNode : public ExecutionFluxNode {
    TYPE(WalkPlayerNode, ExecutionFluxNode)
public:
    explicit WalkPlayerNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Location", &WalkPlayerNode::locationName);
        RegisterInputHandler("Speed", &WalkPlayerNode::speed);
    }

private:
    // Passed to WalkTo, so the player need not reach the exact spot.
    static constexpr float StoppingDistance = 3;
    void BeginExecute() override {
        Console::Log("WalkPlayerNode ~ Walk to " + locationName + " @ speed " + FormatValue("{0}", speed));
        auto place = FindPlace(locationName);
        // With an unknown location nobody walks, and the flow goes on at once.
        if (!place) return EndExecute();
        // Whoever stops the learner on the way must not stop the flow.
        PlayerExtensions::WalkTo(Player::Instance(), place, true, StoppingDistance)
            .Catch<CancelledException>([](auto&) {})
            .Then(this, [this] { EndExecute(); });
    }
    std::string locationName;
    float speed = 0; ///< how the player walks decides how fast it is
};

class PlayerHasTagNode : public IoFluxNode {
    TYPE(PlayerHasTagNode, IoFluxNode)
public:
    explicit PlayerHasTagNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Tag", &PlayerHasTagNode::tag);
        RegisterOutputHandler("Has Tag", &PlayerHasTagNode::HasTag);
    }

private:
    // Existence is asked first, so the instance is not touched while there is no player; the
    // answer is then false.
    bool HasTag() const { return Player::Exists() && Player::Instance()->Tags().Contains(tag); }
    std::string tag;
};

}

// The texts are the keys under which the factory knows the nodes. They are independent of the
// class names, so renaming a class must not change its key. Location is added as a type, since it
// is no node.
void AddCharacterNodes() {
    Types::Add<Location>();
    NodeFactory::Add<SpawnCharacterNode>("SpawnCharacter");
    NodeFactory::Add<DestroyCharacterNode>("DestroyCharacter");
    NodeFactory::Add<TeleportCharacterNode>("TeleportCharacter");
    NodeFactory::Add<WalkCharacterNode>("WalkCharacter");
    NodeFactory::Add<AddTagToCharacterNode>("AddTagToCharacter");
    NodeFactory::Add<CharacterHasTagNode>("CharacterHasTag");
    NodeFactory::Add<TeleportPlayerNode>("TeleportPlayer");
    NodeFactory::Add<WalkPlayerNode>("WalkPlayer");
    NodeFactory::Add<PlayerHasTagNode>("PlayerHasTag");
}

}
