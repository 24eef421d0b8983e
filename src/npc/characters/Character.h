#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/IDialogParticipant.h"
#include "dialogue/model/Dialog.h"
#include "engine/promises/Promise.h"
#include "foundation/logging/Log.h"
#include "npc/characters/CharacterRole.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

class CharacterIcons;
class Mindsets;

/// Tags that the parts of a character tell each other with.
struct NpcTags {
    static constexpr std::string_view HadTalk = "HadTalk", Leaving = "leaving", MoodUp = "mood_up",
                                      MoodDown = "mood_down", Talking = "Talking", WantToTalk = "WantToTalk",
                                      LookedAt = "LookedAt";
};

/// Whoever wants to prepare each new actor.
class ICharacterSetup {
    INTERFACE(ICharacterSetup)
    virtual void SetupCharacter(const Ref<SceneObject>& root) = 0;
};

/// Makes a scene object somebody to talk with: an archetype by which dialogues and behaviours find it, and all that it
/// remembers. The active ones are found through `Character::Tracker`.
class Character final : public Component, public IDialogParticipant {
    TYPE(Character, Component)
    static void Describe(TypeBuilder<Character>& type);

public:
    static constexpr std::string_view ConsumerId = "97226A57-C59C-4D9D-934F-46A4F0454F9A";

    // The roles of the content

    /// Takes the roles of a document in place of those before.
    static Promise<> Initialize(const std::string& serializedRoles);
    /// The bundles of their actors.
    static std::vector<VersionedResourceDependency> GetResources();
    static const std::vector<Ref<CharacterRole>>& Roles();

    // Actors. Each role is played by one at a time.
    static Promise<std::vector<Ref<SceneObject>>> InstantiateActorsForRoles(const std::vector<std::string>& roleNames);
    static Promise<Ref<SceneObject>> InstantiateActorForRole(std::string_view roleName);
    static Promise<Ref<SceneObject>> InstantiateByRoleId(std::string_view resourceId);
    static Promise<Ref<SceneObject>> LoadAndInstantiateActorForRole(const Ref<CharacterRole>& role);
    /// Somebody without a body, for a dialogue whose speaker isn't there.
    static Ref<Character> Create(const std::string& archetype, Gender gender);
    static void UseSetup(Ref<ICharacterSetup> setup);

    /// The active characters by archetype, to the letter, in the order in which they came.
    class Tracker {
    public:
        using Filter = std::function<bool(const Character&)>;
        static std::vector<Ref<Character>> All();
        static std::map<std::string, std::vector<Ref<Character>>> Archetypes();
        /// None when nobody is there, or passes the filter.
        static Ref<Character> TryGet(const std::string& archetype, const Filter& filter = {});
        /// In any letter case.
        static Ref<Character> Find(std::string_view archetype);
        /// As `TryGet`, with a line in the log.
        static Ref<Character> Get(const std::string& archetype, const Filter& filter = {});
    };

    // IDialogParticipant
    const std::string& Archetype() const override { return archetypeName; }
    Ref<Dialog> DefaultDialog() const override { return defaultDialog; }
    void AssignDefaultDialog(Ref<Dialog> value) override { defaultDialog = std::move(value); }
    TagContainer& Tags() override { return tags; }
    Ref<Mindsets> GetMindsets() const override { return mindsets; }
    Ref<DialogContext> GetDialogContext() const override { return dialogContext; }
    void SetDialogContext(Ref<DialogContext> value) override { dialogContext = std::move(value); }
    Ref<SceneObject> GetSceneObject() const override { return &Host(); }

    /// Nobody who looks for the character is told: for who isn't enabled yet.
    void SetArchetype(std::string value) { archetypeName = std::move(value); }
    struct Util {
        /// Those who look for the character by its archetype find it under the new one.
        static void SetArchetype(const Ref<Character>& character, const std::string& archetype);
    };
    Gender GetGender() const { return gender; }
    const Ref<SceneObject>& Head() const { return head; }
    void SetHead(Ref<SceneObject> value) { head = std::move(value); }
    bool Virtual() const { return isVirtual; }
    void SetVirtual(bool value) { isVirtual = value; }
    const Ref<CharacterIcons>& Icons() const { return icons; }
    bool CanTalk() const;
    void SetCanTalk(bool value);

    /// Makes it the dialogue that the character wants to have, and prepares the character for it. None leaves the one
    /// it has.
    void SetDefaultDialog(const Ref<Dialog>& dialog);
    void ClearDefaultDialog() { defaultDialog = {}; }
    void ProcessTag(std::string_view tag);
    void RequestDialog();

    class CharacterEvent;
    class DialogRequested;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    void AssignRole(const CharacterRole& role);
    void ResolveHeadTransform();
    void HandleCustomDialogTag(const DialogTagEvent::CustomTag& message);

    DebugLevel debugFilter = DebugLevel::Info;
    Ref<SceneObject> head;
    bool isVirtual = false;
    std::string archetypeName;
    Gender gender = Gender::Male;
    Ref<Mindsets> mindsets;
    Ref<CharacterIcons> icons;
    TagContainer tags;
    bool canTalk = false;
    Ref<Dialog> defaultDialog;
    Ref<DialogContext> dialogContext;
};

class Character::CharacterEvent : public EventMessage {
    TYPE(CharacterEvent, EventMessage)
public:
    explicit CharacterEvent(Ref<Character> character) : character(std::move(character)) {}
    const Ref<Character> character;
};

class Character::DialogRequested final : public CharacterEvent {
    TYPE(DialogRequested, CharacterEvent)
public:
    using CharacterEvent::CharacterEvent;
};

}
