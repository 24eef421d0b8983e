/*
 * Reads the roles of the content, brings actors for them into the scene and keeps the register by
 * which characters are found. Roles, setup and register share one State. Enabled puts a character
 * into the register under its archetype and Disabled takes it out, so Tracker knows only those in
 * between. An actor comes from the bundle of its role, takes over the role's gender and name, and
 * is then handed to the setup. The role's name becomes the archetype, which is also how a role
 * that is already being played is recognised.
 */
#include "npc/characters/Character.h"

#include "dialogue/DialogContext.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/records/XmlConverter.h"
#include "engine/solid/SolidStage.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/characters/Mindset.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/VersionedResources.h"

namespace merivo {

namespace {

struct CharacterRoles {
    static void Describe(TypeBuilder<CharacterRoles>& type) {
        type.Named("Characters").Field("Character", &CharacterRoles::roles).Unwrapped().SkipsBadItems();
    }
    std::vector<Ref<CharacterRole>> roles;
};

// Order matters in the lists of `active`: the first entry that isn't null is what an unfiltered
// TryGet gives.
struct State {
    CharacterRoles roles;
    Ref<ICharacterSetup> setup;
    std::map<std::string, std::vector<Ref<Character>>> active;
};
PerRun<State> state;

// Doesn't check whether the character is in the register already, and Unregister takes out a
// single entry, so the two must be called in pairs.
void Register(const Ref<Character>& character) {
    auto& archetype = character->Archetype();
    if (archetype.empty()) return Console::Warning("Tried to register Character with no Archetype.", character);
    auto& same = state->active[archetype];
    // Who talks in a quiz is meant while that lasts, also when the same person stands in the shop.
    if (SolidStage::Of(character->Host())) {
        // In front, because TryGet takes the first. With {shop} registered, the one on the stage
        // makes it {stage, shop}; when it is disabled, {shop} is left and found again.
        same.insert(same.begin(), character);
        return;
    }
    // The second is kept in spite of the warning and moves up once the first has gone.
    if (!same.empty())
        Console::Warning("A character with Archetype '" + archetype + "' already exists.", &character->Host());
    same.push_back(character);
}

// Looks under the archetype that the character has now, so it must run before a new one is
// written.
void Unregister(const Ref<Character>& character) {
    auto& archetype = character->Archetype();
    if (archetype.empty()) return;
    auto known = state->active.find(archetype);
    if (known == state->active.end())
        return Console::Warning("Character " + archetype + " already removed", &character->Host());
    auto& same = known->second;
    if (auto found = std::ranges::find(same, character); found != same.end()) same.erase(found);
    // Last, since it destroys the list that `same` refers to. Thus an archetype in the register
    // has at least one entry.
    if (same.empty()) state->active.erase(known);
}

}

void CharacterRole::Describe(TypeBuilder<CharacterRole>& type) {
    type.Named("Character")
        .Field("Name", &CharacterRole::name)
        .Field("DisplayName", &CharacterRole::displayName)
        .Field("Description", &CharacterRole::description)
        .Field("ProfileImage", &CharacterRole::profileImage)
        .Field("Gender", &CharacterRole::gender)
        .Field("Actor", &CharacterRole::actorName)
        .Field("ActorResourceId", &CharacterRole::actorResourceId);
}

std::string CharacterRole::ToText() const {
    return "'" + name + "' (" + (gender == Gender::Male ? "Male" : "Female") + ") '" + description + "' played by " +
           actorName + " [" + actorResourceId + "]";
}

void Character::Describe(TypeBuilder<Character>& type) {
    type.AtMostOnePerObject()
        .Implements<IDialogParticipant>()
        .Field("debugFilter", &Character::debugFilter)
        .Field("head", &Character::head)
        .Field("virtual", &Character::isVirtual)
        .Field("archetypeName", &Character::archetypeName)
        .Field("gender", &Character::gender)
        .Field("mindsets", &Character::mindsets)
        .Field("icons", &Character::icons)
        .Field("tags", &Character::tags)
        .Field("canTalk", &Character::canTalk)
        .Refers(&Character::defaultDialog)
        .Refers(&Character::dialogContext)
        .Method("ProcessTag", &Character::ProcessTag, {"tag"})
        .Method("ClearDefaultDialog", &Character::ClearDefaultDialog)
        .Method("RequestDialog", &Character::RequestDialog);
}

// A document that can't be read leaves no roles at all, not the former ones, and the promise
// resolves all the same.
Promise<> Character::Initialize(const std::string& serializedRoles) {
    if (auto read = XmlConverter::Deserialize<CharacterRoles>(serializedRoles)) state->roles = *std::move(read);
    else state->roles = {};
    for (auto& role : state->roles.roles) Console::Log(role->ToText());
    return Promise<>::Resolved();
}

// A role without an actor has nothing to load and is left out. Two roles with the same actor give
// two entries.
std::vector<VersionedResourceDependency> Character::GetResources() {
    std::vector<VersionedResourceDependency> bundles;
    for (auto& role : Roles())
        if (!IsNullOrWhiteSpace(role->actorName)) bundles.emplace_back(role->actorName, VersionType::AssetBundle);
    return bundles;
}

const std::vector<Ref<CharacterRole>>& Character::Roles() { return state->roles.roles; }

// Starts the loads one after another without waiting for any. A name that is refused throws out of
// the loop, before there is a promise to return.
Promise<std::vector<Ref<SceneObject>>> Character::InstantiateActorsForRoles(const std::vector<std::string>& roleNames) {
    std::vector<Promise<Ref<SceneObject>>> actors;
    for (auto& name : roleNames) actors.push_back(InstantiateActorForRole(name));
    return Promises::All(actors);
}

// Goes on through the list after a match, to notice a second role of that name. Both errors are
// thrown at the caller and don't arrive as a rejected promise.
Promise<Ref<SceneObject>> Character::InstantiateActorForRole(std::string_view roleName) {
    Ref<CharacterRole> wanted;
    for (auto& role : Roles()) {
        if (role->name != roleName) continue;
        if (wanted) throw InvalidOperationException("Several roles are named '" + std::string(roleName) + "'.");
        wanted = role;
    }
    if (!wanted) throw InvalidOperationException("No role is named '" + std::string(roleName) + "'.");
    return LoadAndInstantiateActorForRole(wanted);
}

// Takes the first match and, unlike the search by name, reports a missing role through the
// promise.
Promise<Ref<SceneObject>> Character::InstantiateByRoleId(std::string_view resourceId) {
    for (auto& role : Roles())
        if (role->resourceId == resourceId) return LoadAndInstantiateActorForRole(role);
    return Promise<Ref<SceneObject>>::Rejected(
        InvalidOperationException("No role has the resource id '" + std::string(resourceId) + "'."));
}

// A role counts as played while an enabled character has its name as archetype, to the letter. The
// callbacks hold the role themselves, as Initialize may replace the list during the load.
Promise<Ref<SceneObject>> Character::LoadAndInstantiateActorForRole(const Ref<CharacterRole>& role) {
    if (auto playing = Tracker::TryGet(role->name))
        return Promise<Ref<SceneObject>>::Rejected(
            InvalidOperationException(role->name + " is already being played by " + playing->Host().Name()));
    return VersionedAssetBundle::Get(role->actorName)
        .Then([role](const Ref<AssetBundleProxy>& bundle) {
            // Nothing tells which of several assets would be the actor, so any number but one
            // rejects the promise.
            auto names = bundle->GetAllAssetNames();
            if (names.size() != 1)
                throw InvalidOperationException("The bundle " + role->actorName + " of " + role->name + " holds " +
                                                std::to_string(names.size()) + " assets, not one.");
            return bundle->InstantiateTemplateAsset(names.front());
        })
        .Then([role](const Ref<SceneObject>& actor) {
            // The template may bring its own Character. The role is assigned before the setup
            // runs, so that SetupCharacter finds archetype and gender in place.
            auto character = actor->GetOrAddComponent<Character>();
            character->isVirtual = false;
            character->AssignRole(*role);
            if (state->setup) state->setup->SetupCharacter(actor);
            return actor;
        });
}

// Gender comes first: whoever finds the character under its new archetype then sees the right one.
void Character::AssignRole(const CharacterRole& role) {
    gender = role.gender;
    Util::SetArchetype(this, role.name);
}

Ref<Character> Character::Create(const std::string& archetype, Gender gender) {
    auto object = SceneObject::Create(archetype);
    // Inactive until the fields are filled: Enabled registers only a character that has an
    // archetype, and ResolveHeadTransform reports a missing head unless isVirtual is set.
    object->SetActive(false);
    auto character = object->AddComponent<Character>();
    character->archetypeName = archetype;
    character->gender = gender;
    character->isVirtual = true;
    if (state->setup) state->setup->SetupCharacter(object);
    object->SetActive(true);
    return character;
}

// None takes the setup away. Characters that exist already aren't set up again. The warning must
// come before the move, which empties `setup`.
void Character::UseSetup(Ref<ICharacterSetup> setup) {
    if (state->setup)
        Console::Warning(setup ? "Replacing existing ICharacterSetup: " + state->setup->SharedPart().ToText() +
                                     " with " + setup->SharedPart().ToText()
                               : "Clearing ICharacterSetup: " + state->setup->SharedPart().ToText());
    state->setup = std::move(setup);
}

// Sorted by archetype, and within one in the order of its list. As a copy, it stays valid while
// characters come and go.
std::vector<Ref<Character>> Character::Tracker::All() {
    std::vector<Ref<Character>> all;
    for (auto& [archetype, characters] : state->active) all.insert(all.end(), characters.begin(), characters.end());
    return all;
}

std::map<std::string, std::vector<Ref<Character>>> Character::Tracker::Archetypes() { return state->active; }

// The warning is for a known archetype of which nobody passes the filter; an unknown one gives
// none without a word.
Ref<Character> Character::Tracker::TryGet(const std::string& archetype, const Filter& filter) {
    auto known = state->active.find(archetype);
    if (known == state->active.end()) return {};
    for (auto& character : known->second)
        if (character && (!filter || filter(*character))) return character;
    if (filter)
        Console::Warning("Supplied filter did not match any active character with archetype '" + archetype + "'");
    return {};
}

// Walks through everybody, where TryGet looks up a key. If "Anna" and "anna" are both active,
// "Anna" is found, as capitals sort first.
Ref<Character> Character::Tracker::Find(std::string_view archetype) {
    for (auto& character : All())
        if (character && EqualsIgnoringCase(character->Archetype(), archetype)) return character;
    return {};
}

// Reports an error only without a filter; with one, it leaves the log to TryGet.
Ref<Character> Character::Tracker::Get(const std::string& archetype, const Filter& filter) {
    auto character = TryGet(archetype, filter);
    if (!character && !filter) Console::Error("No characters of archetype '" + archetype + "' are active");
    return character;
}

// What was assigned beforehand stays. The search below the object includes inactive parts.
void Character::Created() {
    ResolveHeadTransform();
    if (!mindsets) mindsets = Host().FindBelow<Mindsets>(Inactive::Include);
    if (!icons) icons = Host().FindBelow<CharacterIcons>(Inactive::Include);
}

// Without an archetype the character still hears dialogue tags but isn't in the register until
// Util::SetArchetype names it.
void Character::Enabled() {
    if (!archetypeName.empty()) Register(this);
    EventBus::Subscribe(Bind<&Character::HandleCustomDialogTag>(this));
}

void Character::Disabled() {
    Unregister(this);
    EventBus::Unsubscribe(Bind<&Character::HandleCustomDialogTag>(this));
}

void Character::Destroyed() {
    // Nobody else could take a dialogue up again that was put aside.
    if (auto context = dialogContext; context && context->IsPaused()) context->Close();
}

// The register is keyed by archetype, so the character leaves under the old one and enters under
// the new. If it isn't active, only the field changes and Enabled registers it later.
void Character::Util::SetArchetype(const Ref<Character>& character, const std::string& archetype) {
    if (character->IsActiveAndEnabled()) Unregister(character);
    character->archetypeName = archetype;
    if (character->IsActiveAndEnabled()) Register(character);
}

// Depth first, the object itself before its children, and any name that contains "head" will do:
// "Head_01" matches, and so does "Forehead". A head that is already set is kept.
void Character::ResolveHeadTransform() {
    if (head) return;
    auto find = [](auto& self, SceneObject& object) -> Ref<SceneObject> {
        if (ToLower(object.Name()).find("head") != std::string::npos) return &object;
        for (auto& child : object.Children())
            if (auto found = self(self, *child)) return found;
        return {};
    };
    head = find(find, Host());
    if (!head && !isVirtual) Console::Error(Log::Method(this, "ResolveHeadTransform").Error("No head found!"), this);
}

// Either is enough: the field, or the tag, which others can set through Tags().
bool Character::CanTalk() const { return canTalk || tags.Contains(NpcTags::WantToTalk); }

// Keeps field and tag in step, so that after false CanTalk() is false as well. The tag is added
// only if it is missing.
void Character::SetCanTalk(bool value) {
    canTalk = value;
    if (!value) {
        tags.Remove(NpcTags::WantToTalk);
    } else if (!tags.Contains(NpcTags::WantToTalk)) {
        if (Allow(debugFilter, DebugLevel::Verbose))
            Console::Log("Setting CanTalk on: " + Host().Name() + " [" + archetypeName + "]", this);
        tags.Add(NpcTags::WantToTalk);
    }
}

// Even without a dialogue the character can talk afterwards.
void Character::SetDefaultDialog(const Ref<Dialog>& dialog) {
    SetCanTalk(true);
    if (!dialog) return;
    // Runs before the assignment, so the actions still find the former default dialogue on the
    // character.
    dialog->meta.spawnGameActions.Run(&Host());
    defaultDialog = dialog;
}

void Character::ProcessTag(std::string_view tag) {
    if (mindsets) mindsets->ProcessDialogTag(tag);
}

void Character::RequestDialog() { EventBus::Publish(New<DialogRequested>(this)); }

// Each enabled character hears the tags of every dialogue, so only the one whose turn it is in
// that context may react.
void Character::HandleCustomDialogTag(const DialogTagEvent::CustomTag& message) {
    auto& context = message.GetDialogContext();
    if (context && context->CurrentParticipant() == Ref<IDialogParticipant>(this)) ProcessTag(message.Tag());
}

}
