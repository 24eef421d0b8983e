/*
 * Finds characters in the scene by name, type or dialogue category, and instantiates those who are
 * missing. Spawn and the two Instantiate methods all end in Bring, which waits for an actor and
 * then decides whether it may stay. The tracker of Character is the shared record of who is there,
 * and no list is kept beside it. A second component supplies bodiless speakers for the length of a
 * dialogue and removes them at its end.
 */
#include "app/scenario/characters/CharacterManager.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "dialogue/DialogContext.h"
#include "dialogue/model/Dialogs.h"
#include "engine/audio/AudioSource.h"
#include "engine/log/Console.h"
#include "engine/solid/SolidStage.h"
#include "foundation/events/EventBus.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"

namespace merivo {

void CharacterManager::Describe(TypeBuilder<CharacterManager>& type) {
    type.Field("spawnPoint", &CharacterManager::spawnPoint);
}

void CharacterManager::OnAwake() {
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&CharacterManager::HandleModuleReset>(this));
}

void CharacterManager::Write(DebugLevel level, const std::string& text) {
    if (Allow(Self()->DebugFilter(), level)) Console::Log(text);
}

// Asks the tracker directly, so characters without a TaskNpc are destroyed as well.
void CharacterManager::HandleModuleReset() {
    auto all = Character::Tracker::All();
    for (auto character = all.rbegin(); character != all.rend(); ++character)
        if (*character) Destroy(Ref<SceneObject>(&(*character)->Host()));
}

Ref<TaskNpc> CharacterManager::TryGetLoadedNpc(const std::string& npcName) {
    auto character = Character::Tracker::TryGet(npcName);
    return character ? character->GetComponent<TaskNpc>() : nullptr;
}

std::vector<Ref<TaskNpc>> CharacterManager::GetAllLoadedOfType(const std::vector<CharacterType>& types) {
    std::vector<Ref<TaskNpc>> found;
    for (auto& character : Character::Tracker::All())
        if (auto npc = character->GetComponent<TaskNpc>();
            npc && std::ranges::find(types, npc->GetCharacterType()) != types.end())
            found.push_back(npc);
    return found;
}

// With several of the type, the first in the tracker's order is taken.
Ref<TaskNpc> CharacterManager::TryGetLoadedNpc(CharacterType type) {
    auto all = GetAllLoadedOfType({type});
    return all.empty() ? nullptr : all.front();
}

// A category matches as part of the dialogue's category, with case respected: "shop" also finds
// "workshop". Results come in the order of the categories asked for, and a dialogue that matches
// two of them is kept once, at its first place. Dialogues without a category or without speakers
// are left out.
static std::vector<Ref<Dialog>> DialoguesOf(const std::vector<std::string>& categories) {
    std::vector<Ref<Dialog>> found;
    for (auto& category : categories)
        for (auto& dialog : Dialogs::All())
            if (!dialog->category.empty() && !dialog->npcs.empty() &&
                dialog->category.find(category) != std::string::npos && std::ranges::find(found, dialog) == found.end())
                found.push_back(dialog);
    return found;
}

std::vector<std::string> CharacterManager::NamesInDialogues(const std::vector<std::string>& categories) {
    std::vector<std::string> names;
    for (auto& dialog : DialoguesOf(categories))
        for (auto& npc : dialog->npcs)
            if (std::ranges::find(names, npc.name) == names.end()) names.push_back(npc.name);
    return names;
}

std::vector<Ref<TaskNpc>> CharacterManager::GetLoadedNpcsForCategories(const std::vector<std::string>& categories) {
    std::vector<Ref<TaskNpc>> found;
    if (categories.empty() || std::ranges::find(categories, "") != categories.end()) {
        // Takes everybody from the tracker, including people whom no dialogue names. The way below
        // can't find those.
        for (auto& character : Character::Tracker::All())
            if (auto npc = character->GetComponent<TaskNpc>()) found.push_back(npc);
        return found;
    }
    for (auto& name : NamesInDialogues(categories))
        if (auto npc = TryGetLoadedNpc(name)) found.push_back(npc);
    return found;
}

// Handles two states of the navigator. Bring leaves it off for newcomers, so their position and
// rotation are set directly before it is switched on. For somebody whose navigator already runs,
// Teleport has to do the move. Without a place, nobody moves and the navigator is merely enabled.
static void Place(const TaskNpc& npc, const Ref<SceneObject>& place) {
    if (place && npc.NpcNavigator()->IsEnabled()) return npc.NpcNavigator()->Teleport(place);
    if (place) {
        npc.Host().SetPosition(place->Position());
        npc.Host().SetRotation(place->Rotation());
    }
    npc.NpcNavigator()->SetEnabled(true); // whoever gets a place later turns to people, too
}

Promise<Ref<TaskNpc>> CharacterManager::Spawn(const std::string& npcName, Ref<SceneObject> spawnPoint) {
    // If the manager has no place either, the person stays where they are.
    if (!spawnPoint) spawnPoint = Self()->spawnPoint;
    if (auto npc = TryGetLoadedNpc(npcName)) {
        const std::string place = spawnPoint ? spawnPoint->Name() : "";
        Write(DebugLevel::Info, Log::Class(TypeOf<CharacterManager>(), "Spawning " + npcName + " @ " + place));
        Place(*npc, spawnPoint);
        return Promise<Ref<TaskNpc>>::Resolved(npc);
    }
    Write(DebugLevel::Verbose, "Couldn't find npc " + npcName + " in loaded pool, attempting to instantiate.");
    // The name and place are captured by value, as the references may be gone when the actor
    // arrives. The person is then looked up again by name, since Bring may have kept another actor
    // than the one this call asked for.
    return InstantiateByName({npcName}).Then([=] {
        auto npc = TryGetLoadedNpc(npcName);
        // Also reached when a character of this name is there but has no TaskNpc:
        // InstantiateByName then brings nobody, and the lookup fails a second time.
        if (!npc)
            throw InvalidOperationException("Npc " + npcName +
                                            " was not loaded, have you added it in the character manager?");
        Place(*npc, spawnPoint);
        return npc;
    });
}

/// Voices have no body, and quizzes a stage of their own.
static bool IsInScene(const Character& character) { return !character.Virtual() && !SolidStage::Of(character.Host()); }

Promise<> CharacterManager::Bring(const std::string& roleName) {
    // Rejected, not thrown, for a role that there isn't: others may come all the same.
    Promise<Ref<SceneObject>> coming(
        [&](auto& promise) { promise.Follow(Character::InstantiateActorForRole(roleName)); });
    // The module is noted when the call is made and compared when the actor arrives. If another
    // run has begun meanwhile, the actor is destroyed and the promise rejected, so nobody from an
    // old run turns up in the new one.
    return coming.Then([roleName, module = ModuleManager::CurrentModule()](const Ref<SceneObject>& actor) {
        if (module.Get() != ModuleManager::CurrentModule().Get()) {
            Destroy(actor);
            throw CancelledException("The run for which they were to come is over.");
        }
        auto first = Character::Tracker::TryGet(roleName, &IsInScene);
        // While neither actor exists, two calls for one role both pass the check in
        // InstantiateByName. The one that the tracker finds first stays. The other is destroyed,
        // yet its promise succeeds, because the role is filled.
        if (first && &first->Host() != actor) return Destroy(actor); // two had called for them at once
        actor->SetTag("Npc");
        // Stays off until Place switches it on. People who come through InstantiateByName alone
        // keep it off until somebody spawns them.
        if (auto navigator = actor->GetComponent<NPCNavigator>()) navigator->SetEnabled(false);
        if (auto place = Self()->spawnPoint) actor->SetPosition(place->Position());
        if (module) actor->SetParent(&module->Host());
    });
}

// Skips names that are already tracked. A name given twice can start two arrivals, of which Bring
// keeps one.
Promise<> CharacterManager::InstantiateByName(const std::vector<std::string>& roleNames) {
    std::vector<Promise<>> coming;
    for (auto& name : roleNames)
        if (!Character::Tracker::TryGet(name)) coming.push_back(Bring(name));
    return Promises::All(coming);
}

Promise<> CharacterManager::InstantiateByDialogueCategory(const std::vector<std::string>& categories) {
    for (auto& dialog : DialoguesOf(categories)) Write(DebugLevel::Verbose, "Found dialogue " + dialog->name);
    auto names = NamesInDialogues(categories);
    auto self = Self();
    if (Allow(self->DebugFilter(), DebugLevel::Verbose)) {
        // Lists everyone wanted, even those who are there already and won't be loaded again.
        Console::Log(Log::Message(self, "Loading Npcs:"));
        for (auto& name : names) Console::Log(Log::Message(self, name));
    }
    return InstantiateByName(names);
}

void VirtualCharacterManager::Describe(TypeBuilder<VirtualCharacterManager>& type) {
    type.Refers(&VirtualCharacterManager::npcs);
}

void VirtualCharacterManager::Created() {
    EventBus::Subscribe(Bind<&VirtualCharacterManager::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&VirtualCharacterManager::HandleEnd>(this));
}

void VirtualCharacterManager::HandleStart(const DialogEvent::Start& message) {
    auto& context = message.GetDialogContext();
    for (auto& npc : context->GetDialog()->npcs) {
        // Whoever is tracked already speaks for themselves. Only characters created here go into
        // npcs, so HandleEnd never destroys somebody with a body in the scene.
        if (Character::Tracker::TryGet(npc.name)) continue;
        Console::Log(Log::Class(TypeOf<VirtualCharacterManager>(), "Creating virtual character '" + npc.name + "'"));
        auto character = Character::Create(npc.name, npc.gender);
        character->Host().GetOrAddComponent<AudioSource>();
        npcs.push_back(character);
        context->AddParticipant(character);
    }
}

void VirtualCharacterManager::HandleEnd() {
    // The list is emptied before the first character is destroyed, so a further end event finds
    // nothing to destroy twice. Empty references are skipped.
    for (auto& character : std::exchange(npcs, {}))
        if (character) Destroy(Ref<SceneObject>(&character->Host()));
}

}
