/*
 * Flow nodes that steer a running scenario: task spawners, the player, characters, scene objects,
 * the loading screen, the score and popups. Constructors bind ports to members, BeginExecute()
 * acts on them, and EndExecute() lets the flow go on. Nodes that wait for a walk, a dialogue, a
 * popup or the loading screen end from a callback, the others at once. A path that never reaches
 * EndExecute() stops the flow there, which is why missing characters, tasks and spawners are
 * passed over. Base classes keep the shared steps and leave the specific one to their derived
 * nodes.
 */
#include "app/scenario/nodes/ScenarioNodes.h"

#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "app/scenario/tasks/MinigameNode.h"
#include "app/scenario/tasks/NpcSpawnController.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/animation/Animator.h"
#include "engine/log/Console.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/navigation/NPCNavigator.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/player/Player.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

// Lets an input hold either a text key or the wording itself: what Texts doesn't know comes back
// unchanged.
std::string TextOrItself(const std::string& value) { return Texts::TryGet(value).value_or(value); }

// Spawners

class SpawnerNode : public CustomExecutionFluxNode {
    // Common part of the nodes that start a spawner. A derived node creates the settings for its
    // kind of task, fills in what is special to it and hands them to Start().
    TYPE(SpawnerNode, CustomExecutionFluxNode)
public:
    explicit SpawnerNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("SpawnAllAtStart", &SpawnerNode::spawnAllAtStart);
        RegisterInputHandler("SpawnCooldown", &SpawnerNode::spawnCooldown);
        RegisterInputHandler("MaxTaskCount", &SpawnerNode::maxTaskCount);
        // This id is what StopSpawnerNode needs to find the spawner again.
        RegisterOutputHandler("InstanceID", &SpawnerNode::instanceId);
    }

protected:
    // Has to be the last step of a derived BeginExecute(), because it ends the node. It overwrites
    // the timing fields set below, so only other settings, such as taskIdentifier, are worth
    // filling in beforehand.
    void Start(const Ref<ModuleTaskSettings>& settings) {
        auto& timing = settings->spawnSettings;
        timing.spawnLogic = spawnAllAtStart ? TaskSpawnLogic::AllAtStart : TaskSpawnLogic::OnCooldown;
        timing.firstSpawnDelay = 0;
        timing.spawnCooldown = spawnCooldown;
        timing.maxTaskCount = maxTaskCount;
        // If no spawner could be created, the flow goes on all the same, and instanceId keeps its
        // former value, at first 0.
        if (auto spawner = ModuleManager::CreateTaskSpawner(settings)) {
            instanceId = spawner->InstanceId();
            spawner->StartActivity();
        }
        EndExecute();
    }

private:
    bool spawnAllAtStart = false;
    int spawnCooldown = 0, maxTaskCount = 0, instanceId = 0;
};

class StartSpawnerNode final : public SpawnerNode {
    TYPE(StartSpawnerNode, SpawnerNode)
public:
    explicit StartSpawnerNode(NodePorts& ports) : SpawnerNode(ports) {
        RegisterInputHandler("TaskIdentifier", &StartSpawnerNode::taskIdentifier);
        RegisterInputHandler("OnClickedScoreDefinition", &StartSpawnerNode::onClickedScoreDefinition);
    }

private:
    void BeginExecute() override {
        auto settings = New<ModuleTaskSettings>();
        settings->onClickedScoreDefinition = onClickedScoreDefinition;
        // Lies in spawnSettings beside the timing, but Start() leaves it as it is.
        settings->spawnSettings.taskIdentifier = taskIdentifier;
        Start(settings);
    }
    std::string taskIdentifier, onClickedScoreDefinition;
};

class StartNpcSpawnerNode final : public SpawnerNode {
    TYPE(StartNpcSpawnerNode, SpawnerNode)
public:
    explicit StartNpcSpawnerNode(NodePorts& ports) : SpawnerNode(ports) {
        RegisterInputHandler("DialogueCategory", &StartNpcSpawnerNode::dialogueCategory);
        RegisterInputHandler("AI", &StartNpcSpawnerNode::ai);
    }

private:
    void BeginExecute() override {
        auto settings = New<ModuleNpcTaskSettings>();
        settings->dialogCategories = {dialogueCategory};
        // The node has one input for the AI, so customers, colleagues and managers all get the
        // same.
        settings->defaultCustomerAiName = settings->defaultColleagueAiName = settings->defaultManagerAiName = ai;
        Console::Log("Start spawner with ai " + ai);
        Start(settings);
    }
    std::string dialogueCategory, ai;
};

class StartMinigameSpawnerNode final : public SpawnerNode {
    TYPE(StartMinigameSpawnerNode, SpawnerNode)
public:
    explicit StartMinigameSpawnerNode(NodePorts& ports) : SpawnerNode(ports) {
        RegisterInputHandler("MinigameContainer", &StartMinigameSpawnerNode::minigameContainer);
        RegisterInputHandler("ChainLength", &StartMinigameSpawnerNode::chainLength);
        RegisterInputHandler("Randomize", &StartMinigameSpawnerNode::randomize);
    }

private:
    void BeginExecute() override {
        auto settings = New<ModuleMinigameTaskSettings>();
        settings->minigameContainer = minigameContainer;
        // Zero or less counts as not given and leaves the default of the settings in place: 3
        // replaces it, 0 doesn't.
        if (chainLength > 0) settings->chainLength = chainLength;
        settings->randomizeOrder = randomize;
        settings->takesAllPlaces = true;
        Start(settings);
    }
    std::string minigameContainer;
    int chainLength = 0;
    bool randomize = false;
};

class StopSpawnerNode final : public CustomExecutionFluxNode {
    TYPE(StopSpawnerNode, CustomExecutionFluxNode)
public:
    explicit StopSpawnerNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("InstanceID", &StopSpawnerNode::instanceId);
        RegisterInputHandler("ResetTasks", &StopSpawnerNode::resetTasks);
    }

private:
    void BeginExecute() override {
        // Goes through a copy of the list, since stopping or resetting a spawner may change the
        // original. An id that matches no spawner has no effect, and the node still ends.
        for (auto& spawner : std::vector(ModuleManager::Spawners())) {
            if (!spawner || spawner->InstanceId() != instanceId) continue;
            // It is one or the other: with resetTasks the controller is reset, and StopActivity()
            // isn't called from here.
            if (resetTasks) spawner->ResetController();
            else spawner->StopActivity();
            // An id stands for one spawner, so the search is over.
            break;
        }
        EndExecute();
    }

    int instanceId = 0;
    bool resetTasks = false;
};

// The player

class SetPlayerCanFindTaskNode final : public CustomExecutionFluxNode {
    TYPE(SetPlayerCanFindTaskNode, CustomExecutionFluxNode)
public:
    explicit SetPlayerCanFindTaskNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Allowed", &SetPlayerCanFindTaskNode::allowed);
    }

private:
    void BeginExecute() override {
        PlayerFreeze::SetCanFindTask(allowed);
        EndExecute();
    }
    bool allowed = false;
};

class SetPlayerMovementNode final : public CustomExecutionFluxNode {
    TYPE(SetPlayerMovementNode, CustomExecutionFluxNode)
public:
    explicit SetPlayerMovementNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Allowed", &SetPlayerMovementNode::allowed);
    }

private:
    void BeginExecute() override {
        PlayerFreeze::SetMovementAllowed(allowed);
        EndExecute();
    }
    bool allowed = false;
};

/// A walk that is broken off ends it too, else the flow would stand still.
class WalkPlayerToObjectNode : public CustomExecutionFluxNode {
    TYPE(WalkPlayerToObjectNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

protected:
    // Accepts null, so callers can pass on the result of a failed lookup: with no object or no
    // player the node ends without a walk.
    void WalkTo(const Ref<SceneObject>& object) {
        if (!object || !Player::Exists()) return EndExecute();
        // The player stops short of the object by the same distance for characters as for tasks.
        PlayerExtensions::WalkToObject(Player::Instance(), object, FindTaskManager::StopDistance)
            .Then(this, [this] { EndExecute(); }, [this](const std::exception_ptr&) { EndExecute(); });
    }
};

class WalkPlayerToTaskNode final : public WalkPlayerToObjectNode {
    TYPE(WalkPlayerToTaskNode, WalkPlayerToObjectNode)
public:
    explicit WalkPlayerToTaskNode(NodePorts& ports) : WalkPlayerToObjectNode(ports) {
        RegisterInputHandler("Identifier", &WalkPlayerToTaskNode::identifier);
    }

private:
    void BeginExecute() override {
        // Looked up when the node runs, so the task has to exist by then. An unknown identifier
        // becomes null, and WalkTo() goes on without a walk.
        auto task = FindTaskManager::TryGetTask(identifier);
        WalkTo(task ? task->GetSceneObject() : nullptr);
    }
    std::string identifier;
};

// Characters

class DirectCharacterNode : public CustomExecutionFluxNode {
    // Common part of the nodes that do one immediate thing to a character. Whatever has to wait,
    // such as a walk, doesn't fit here, because the node ends right after Direct().
    TYPE(DirectCharacterNode, CustomExecutionFluxNode)
public:
    explicit DirectCharacterNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Character", &DirectCharacterNode::character);
    }

protected:
    // Direct() can rely on character being set and must not end the node itself, since that
    // happens here in either case.
    void BeginExecute() override {
        if (character) Direct();
        EndExecute();
    }
    // Empty by default, so that a node which replaces BeginExecute() as a whole, as
    // SetDefaultDialogueNode does, needs no override.
    virtual void Direct() {}
    Ref<Character> character;
};

class WalkPlayerToCharacterNode final : public WalkPlayerToObjectNode {
    // Derives from the walking node and not from DirectCharacterNode, because it may end only when
    // the walk is over. That is why it has a character port of its own.
    TYPE(WalkPlayerToCharacterNode, WalkPlayerToObjectNode)
public:
    explicit WalkPlayerToCharacterNode(NodePorts& ports) : WalkPlayerToObjectNode(ports) {
        RegisterInputHandler("Character", &WalkPlayerToCharacterNode::character);
    }

private:
    void BeginExecute() override { WalkTo(character ? Ref<SceneObject>(&character->Host()) : nullptr); }
    Ref<Character> character;
};

/// One tap begins the talk that a character has to offer, however often that was offered.
class TalkOnTap final : public Component {
    TYPE(TalkOnTap, Component)
public:
    // Begin() calls this too, to renew the offer when the talk couldn't start.
    void Offer() { Taps().Subscribe(Bind<&TalkOnTap::Begin>(this)); }

private:
    // Adds the PointerInteractable if there is none, so a character needs no preparation to be
    // tapped.
    IEngineEvent<Ref<PointerData>>& Taps() { return Host().GetOrAddComponent<PointerInteractable>()->OnPointerClick(); }
    void Begin() {
        Taps().RemoveListener(Bind<&TalkOnTap::Begin>(this)); // first: whoever hears of the start may offer the next
        // A tap during another talk takes nothing away.
        if (!DialogManager::Instance()->StartDialog(GetComponent<Character>()->DefaultDialog())) Offer();
    }
};

class SetCharacterInteractableNode final : public DirectCharacterNode {
    TYPE(SetCharacterInteractableNode, DirectCharacterNode)
public:
    using DirectCharacterNode::DirectCharacterNode;

private:
    void Direct() override {
        // The icon is only a hint; a character without icons can be tapped all the same.
        if (auto& icons = character->Icons()) icons->ShowIcon(std::string(CharacterIcons::WantInteraction), true);
        // Reuses the component if it is there, so running the node again renews the offer on the
        // same TalkOnTap instead of adding a second one.
        character->Host().GetOrAddComponent<TalkOnTap>()->Offer();
    }
};

class SetDefaultDialogueNode final : public DirectCharacterNode {
    TYPE(SetDefaultDialogueNode, DirectCharacterNode)
public:
    explicit SetDefaultDialogueNode(NodePorts& ports) : DirectCharacterNode(ports) {
        RegisterInputHandler("Dialogue", &SetDefaultDialogueNode::dialogue);
    }

private:
    // Stricter than its base: an unknown or ambiguous dialogue throws, and it does so before the
    // character is looked at. Only a missing character is passed over. As this replaces the method
    // of the base, it has to call EndExecute() itself.
    void BeginExecute() override {
        auto dialog = Dialogs::GetDialogByResourceId(dialogue);
        if (!dialog)
            throw InvalidOperationException("Dialog '" + dialogue + "' was not found among " +
                                            std::to_string(Dialogs::All().size()) + " dialogs");
        // The lookup above returns just one dialogue and can't reveal duplicates, so they are
        // counted here. Two dialogues with the same resource id give 2, and the node throws rather
        // than take whichever was found.
        if (std::ranges::count(Dialogs::All(), dialogue, [](auto& each) { return each->resourceId; }) > 1)
            throw InvalidOperationException("Several dialogs have the resource id '" + dialogue + "'.");
        if (character) character->SetDefaultDialog(dialog);
        EndExecute();
    }
    std::string dialogue;
};

class LookAtCharacterNode final : public DirectCharacterNode {
    TYPE(LookAtCharacterNode, DirectCharacterNode)
public:
    explicit LookAtCharacterNode(NodePorts& ports) : DirectCharacterNode(ports) {
        RegisterInputHandler("LookAt", &LookAtCharacterNode::lookAt);
    }

private:
    void Direct() override {
        // Turning needs both a navigator on this character and somebody to look at; if either is
        // missing, nothing happens and the node still ends. The target is the other's head, not
        // the character's own position.
        auto navigator = character->GetComponent<NPCNavigator>();
        if (navigator && lookAt) navigator->LookAt(lookAt->Head(), true);
    }
    Ref<Character> lookAt;
};

class LookAtPlayerNode final : public DirectCharacterNode {
    TYPE(LookAtPlayerNode, DirectCharacterNode)
public:
    using DirectCharacterNode::DirectCharacterNode;

private:
    void Direct() override {
        // Without a navigator the character stays as it is.
        if (auto navigator = character->GetComponent<NPCNavigator>()) navigator->LookAtPlayer(true);
    }
};

class RunAnimationNode final : public DirectCharacterNode {
    TYPE(RunAnimationNode, DirectCharacterNode)
public:
    explicit RunAnimationNode(NodePorts& ports) : DirectCharacterNode(ports) {
        RegisterInputHandler("Animation", &RunAnimationNode::animation);
    }

private:
    void Direct() override {
        auto animator = character->Host().FindBelow<Animator>();
        // Logged and not thrown, so DirectCharacterNode still ends the node and the flow goes on
        // without the animation.
        if (!animator) return Console::Error(character->Archetype() + " has no animator.", character);
        // The input may name a parameter or a state of the animator, and the parameter goes first:
        // if "Wave" is both, the trigger is set. Only a name that is no parameter is played
        // directly.
        if (animator->HasParameter(animation)) animator->SetTrigger(animation);
        else animator->Play(animation);
    }
    std::string animation;
};

class EnableCharacterClothingNode final : public DirectCharacterNode {
    TYPE(EnableCharacterClothingNode, DirectCharacterNode)
public:
    using DirectCharacterNode::DirectCharacterNode;

private:
    void Direct() override {
        // Characters without this component are left as they are; the same holds for the node that
        // hides the clothes.
        if (auto clothes = character->GetComponent<NpcClothingEnabler>()) clothes->Show();
    }
};
class DisableCharacterClothingNode final : public DirectCharacterNode {
    TYPE(DisableCharacterClothingNode, DirectCharacterNode)
public:
    using DirectCharacterNode::DirectCharacterNode;

private:
    void Direct() override {
        if (auto clothes = character->GetComponent<NpcClothingEnabler>()) clothes->Hide();
    }
};

class SetTaskNpcReadyNode final : public DirectCharacterNode {
    TYPE(SetTaskNpcReadyNode, DirectCharacterNode)
public:
    using DirectCharacterNode::DirectCharacterNode;

private:
    void Direct() override {
        // Only a character with a TaskNpc has a state to set; for others the node just ends.
        if (auto npc = character->GetComponent<TaskNpc>()) npc->SetCurrentState(TaskState::Ready);
    }
};

class WaitForDialogueEndNode final : public CustomExecutionFluxNode {
    TYPE(WaitForDialogueEndNode, CustomExecutionFluxNode)
public:
    explicit WaitForDialogueEndNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Dialogue", &WaitForDialogueEndNode::dialogueResourceId);
    }

private:
    // Doesn't ask whether the dialogue has ended already, so the flow must reach this node before
    // that happens. Otherwise it waits until the same dialogue ends another time.
    void BeginExecute() override { EventBus::Subscribe(Bind<&WaitForDialogueEndNode::HandleEnd>(this)); }
    void HandleEnd(const DialogEvent::End& message) {
        // Other dialogues may end in the meantime. The resource id has to match exactly, including
        // its case.
        if (message.GetDialogContext()->GetDialog()->resourceId != dialogueResourceId) return;
        // Comes before the end of the node: what follows may start the same dialogue again, and
        // its end must not be taken for this node's a second time.
        EventBus::Unsubscribe(Bind<&WaitForDialogueEndNode::HandleEnd>(this));
        EndExecuteGuarded();
    }
    std::string dialogueResourceId;
};

// The scene

class SceneObjectNode : public CustomExecutionFluxNode {
    TYPE(SceneObjectNode, CustomExecutionFluxNode)
public:
    explicit SceneObjectNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Name", &SceneObjectNode::sceneObjectName);
    }

protected:
    // Ends the node whether or not the object is found, so an unregistered name costs a warning
    // and doesn't stop the flow. Derived nodes only choose the direction.
    void Switch(bool isOn) {
        if (auto object = SceneContent::TryGetSceneObject(sceneObjectName)) object->SetActive(isOn);
        else Console::Warning(Log::Class(GetType(), "Could not find registered SceneObject '" + sceneObjectName + "'"));
        EndExecute();
    }
    std::string sceneObjectName;
};

class EnableSceneObjectNode final : public SceneObjectNode {
    TYPE(EnableSceneObjectNode, SceneObjectNode)
public:
    using SceneObjectNode::SceneObjectNode;

private:
    void BeginExecute() override { Switch(true); }
};
class DisableSceneObjectNode final : public SceneObjectNode {
    TYPE(DisableSceneObjectNode, SceneObjectNode)
public:
    using SceneObjectNode::SceneObjectNode;

private:
    void BeginExecute() override { Switch(false); }
};

class PlayAmbienceNode final : public CustomExecutionFluxNode {
    TYPE(PlayAmbienceNode, CustomExecutionFluxNode)
public:
    static constexpr float FadeInTime = 2;

    explicit PlayAmbienceNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("ResourceId", &PlayAmbienceNode::audioResourceId);
    }

private:
    void BeginExecute() override {
        // Both values are copied, because the lambda may run after the node has ended. run
        // remembers the module that asked, and comparing it with the current one shows whether the
        // scenario has ended or changed since.
        auto play = [id = audioResourceId, run = ModuleManager::CurrentModule()] {
            if (ModuleManager::CurrentModule() != run) return; // it has come too late, the menu has music
            AudioManager::Instance()->PlayAmbience(id, FadeInTime);
        };
        // A clip that has a version for the current language is fetched first, and the music
        // starts when the fetch is done. The fetched clip isn't passed on: PlayAmbience() gets the
        // id in both cases. A failed fetch is logged and leaves the ambience unchanged.
        if (VersionHandler::HasResourceVersion(audioResourceId, App::State::Language()))
            AudioClipCatalog::GetClip(audioResourceId).Then([play] { play(); }).Catch([id = audioResourceId] {
                Console::Error("Unable to download audio with resource ID:" + id);
            });
        else play();
        // Doesn't wait for the clip, so the flow goes on while it is still loading.
        EndExecute();
    }
    std::string audioResourceId;
};

class ShowLoadingScreenNode final : public CustomExecutionFluxNode {
    TYPE(ShowLoadingScreenNode, CustomExecutionFluxNode)
public:
    explicit ShowLoadingScreenNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Color", &ShowLoadingScreenNode::color);
        RegisterInputHandler("Text", &ShowLoadingScreenNode::text);
        RegisterInputHandler("TextColor", &ShowLoadingScreenNode::textColor);
        RegisterInputHandler("LoadingBarColor", &ShowLoadingScreenNode::loadingBarColor);
        RegisterInputHandler("ShowWidget", &ShowLoadingScreenNode::showWidget);
    }

private:
    void BeginExecute() override {
        std::string shown = TextOrItself(text);
        if (textColor.a == 0) textColor = Color::White(); // it was left out
        // With nothing to read, the text gets alpha 0, whatever color was asked for. This has to
        // follow the line above, which would otherwise turn a transparent color into white.
        Color shownColor = IsNullOrWhiteSpace(shown) ? Color{0, 0, 0, 0} : textColor;
        // Held only until Show() resolves, not until the screen is hidden again;
        // HideLoadingScreenNode doesn't touch the freeze. Hold and Release must name the same
        // reason.
        PlayerFreeze::Hold(PlayerFreeze::Reason::LoadingScreen);
        LoadingScreen::Show(LoadingScreenConfig{{}, color, shown, shownColor, loadingBarColor, showWidget})
            .Then(this, [this] {
                PlayerFreeze::Release(PlayerFreeze::Reason::LoadingScreen);
                EndExecute();
            });
    }
    Color color, textColor, loadingBarColor;
    std::string text;
    bool showWidget = false;
};

class HideLoadingScreenNode final : public CustomExecutionFluxNode {
    TYPE(HideLoadingScreenNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

private:
    void BeginExecute() override {
        // The flow goes on only when hiding is finished, so nodes that follow don't begin behind
        // the screen.
        LoadingScreen::Hide().Then(this, [this] { EndExecute(); });
    }
};

class SetScoreNode final : public CustomExecutionFluxNode {
    TYPE(SetScoreNode, CustomExecutionFluxNode)
public:
    explicit SetScoreNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Score", &SetScoreNode::score);
    }

private:
    void BeginExecute() override {
        ScoreManager::SetScore(score);
        EndExecute();
    }
    int score = 0;
};

// Popups

/// A message that nobody can show holds nobody up.
class PopupNode : public CustomExecutionFluxNode {
    TYPE(PopupNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

protected:
    // Keeps the promise as a member, so that Free() can still reach an open popup. Both outcomes
    // end the node, and which answer was given plays no part.
    void WaitFor(Promise<PopupAnswer> asked) {
        answer = std::move(asked);
        answer.Then(
            this, [this](PopupAnswer) { EndExecute(); },
            [this](const std::exception_ptr& problem) {
                Console::Exception(problem, this);
                EndExecute();
            });
    }
    /// A run that ends before the answer takes its popup along.
    void Free() override {
        CustomExecutionFluxNode::Free();
        // The member is emptied before the rejection: should the handlers that this runs lead back
        // here, there is nothing left to reject. A popup that has been answered is no longer
        // pending and is left alone.
        if (auto open = std::exchange(answer, nullptr); open && open.IsPending()) open.Reject(CancelledException());
    }

private:
    // Null until a popup is asked for, and again after Free(), which tests for that.
    Promise<PopupAnswer> answer{nullptr};
};

class MessagePopupNode final : public PopupNode {
    TYPE(MessagePopupNode, PopupNode)
public:
    explicit MessagePopupNode(NodePorts& ports) : PopupNode(ports) {
        RegisterInputHandler("Header", &MessagePopupNode::header);
        RegisterInputHandler("Message", &MessagePopupNode::message);
        RegisterInputHandler("Button", &MessagePopupNode::button);
    }

private:
    void BeginExecute() override {
        // With no button text given, a default Popup::Text is passed on instead of an empty label.
        auto label = button.empty() ? Popup::Text() : Popup::Text(TextOrItself(button));
        WaitFor(Popup::ShowMessageInScene(TextOrItself(header), TextOrItself(message), label));
    }
    std::string header, message, button;
};

class ModuleIntroPopupNode final : public PopupNode {
    TYPE(ModuleIntroPopupNode, PopupNode)
public:
    using PopupNode::PopupNode;

private:
    void BeginExecute() override {
        Console::Log("Module Intro Popup!");
        auto& module = ModuleManager::CurrentModule();
        // Without a module there is nothing to introduce, and the flow goes on without a popup.
        if (!module) return EndExecute();
        auto& scenario = *module->Scenario();
        std::string label = Texts::Get("btn_start");
        // If btn_start reads "Start" and the first name is "Kim", the button says "Start Kim".
        // Without user info both the name and the space before it are left out.
        if (auto* learner = User::Info()) label += " " + learner->firstName;
        WaitFor(Popup::ShowMessageInScene(scenario.GetName(), scenario.description.Value(), label));
    }
};

}

// Makes the nodes known to the factory, so it has to run before one of them is asked for by name.
// Only the final classes are listed; bases such as SpawnerNode, DirectCharacterNode and PopupNode
// do nothing useful alone. A new node needs its line here, or the factory doesn't know it.
void AddScenarioNodes() {
    NodeFactory::Add<DisableCharacterClothingNode>("DisableCharacterClothing");
    NodeFactory::Add<DisableSceneObjectNode>("DisableSceneObject");
    NodeFactory::Add<EnableCharacterClothingNode>("EnableCharacterClothing");
    NodeFactory::Add<EnableSceneObjectNode>("EnableSceneObject");
    NodeFactory::Add<HideLoadingScreenNode>("HideLoadingScreen");
    NodeFactory::Add<LookAtCharacterNode>("LookAtCharacter");
    NodeFactory::Add<LookAtPlayerNode>("LookAtPlayer");
    NodeFactory::Add<MessagePopupNode>("MessagePopup");
    NodeFactory::Add<ModuleIntroPopupNode>("ModuleIntroPopup");
    NodeFactory::Add<PlayAmbienceNode>("PlayAmbience");
    NodeFactory::Add<RunAnimationNode>("RunAnimation");
    NodeFactory::Add<SetCharacterInteractableNode>("SetCharacterInteractable");
    NodeFactory::Add<SetDefaultDialogueNode>("SetDefaultDialogue");
    NodeFactory::Add<SetPlayerCanFindTaskNode>("SetPlayerCanFindTask");
    NodeFactory::Add<SetPlayerMovementNode>("SetPlayerMovement");
    NodeFactory::Add<SetScoreNode>("SetScore");
    NodeFactory::Add<SetTaskNpcReadyNode>("SetTaskNpcReady");
    NodeFactory::Add<ShowLoadingScreenNode>("ShowLoadingScreen");
    NodeFactory::Add<StartMinigameSpawnerNode>("StartMinigameSpawner");
    NodeFactory::Add<StartNpcSpawnerNode>("StartNpcSpawner");
    NodeFactory::Add<StartSpawnerNode>("StartSpawner");
    NodeFactory::Add<StopSpawnerNode>("StopSpawner");
    NodeFactory::Add<WaitForDialogueEndNode>("WaitForDialogueEnd");
    NodeFactory::Add<WalkPlayerToCharacterNode>("WalkPlayerToCharacter");
    NodeFactory::Add<WalkPlayerToTaskNode>("WalkPlayerToTask");
}

}
