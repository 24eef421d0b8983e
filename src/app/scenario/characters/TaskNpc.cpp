/*
 * Takes a character through its life as a task: Created() wires components and events, Spawn()
 * makes it Ready, a dialogue makes it Playing, and the end of that makes it Finished, or Ready
 * again when its own talk is still to come. The behaviour brain steers it in between through named
 * callbacks, which HandleCallback() turns into a greeting, a look or a navigation target. Events
 * reach this code for other characters too, so each handler first checks state and identity.
 * TaskNpcProxy offers the same task interface before the character has been loaded, and passes
 * state on once it is there.
 */
#include "app/scenario/characters/TaskNpc.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/scene/MapViewManager.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/Minigamer.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/appearance/Expressions.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/behaviour/tasks/FlowTasks.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/navigation/NPCNavigator.h"
#include "world/player/Player.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void AdvanceNavNode::Describe(TypeBuilder<AdvanceNavNode>& type) {
    type.Implements<IScenePoint>()
        .Field("isRandom", &AdvanceNavNode::isRandom)
        .Field("focusPoints", &AdvanceNavNode::focusPoints)
        .Field("isCustomerExit", &AdvanceNavNode::isCustomerExit)
        .Field("isCollegeExit", &AdvanceNavNode::isCollegeExit)
        .Field("isManagerExit", &AdvanceNavNode::isManagerExit);
}

// Draws anew on each call, so two calls can give different points. Null when the node has none.
Ref<SceneObject> AdvanceNavNode::FocusPoint() const {
    return focusPoints.empty() ? nullptr : RandomElement(focusPoints);
}

// A type without a flag of its own may leave by an exit of any kind.
bool AdvanceNavNode::IsExitForNpcType(CharacterType type) const {
    switch (type) {
        case CharacterType::Customer:
            return isCustomerExit;
        case CharacterType::Colleague:
            return isCollegeExit;
        case CharacterType::Manager:
            return isManagerExit;
        default:
            return IsExitForAnyNpc();
    }
}

void TaskNpc::Describe(TypeBuilder<TaskNpc>& type) {
    type.Implements<ITask>()
        .Field("debugFilter", &TaskNpc::debugFilter)
        .Field("priorityLevel", &TaskNpc::priorityLevel)
        .Field("characterType", &TaskNpc::characterType)
        .Field("eyeContactScoreID", &TaskNpc::eyeContactScoreID)
        .Refers(&TaskNpc::agent)
        .Refers(&TaskNpc::navigator)
        .Refers(&TaskNpc::character)
        .Refers(&TaskNpc::eyes)
        .Refers(&TaskNpc::expressions)
        .Method("Spawn", &TaskNpc::Spawn)
        .Method("DeSpawn", &TaskNpc::DeSpawn)
        .Method("StartTask", &TaskNpc::StartTask)
        .Method("FinishTask", &TaskNpc::FinishTask, {"successfully"})
        .Method("SetDialogue", &TaskNpc::SetDialogue, {"dialogueName"})
        .Method("EnableNavigation", &TaskNpc::EnableNavigation, {"enable"});
}

// Character and navigator are added where they are missing, while eyes, agent and expressions may
// stay null and are checked before use. The character is fetched first because Identifier() reads
// through it.
void TaskNpc::Created() {
    character = Host().GetOrAddComponent<Character>();
    eyes = GetComponent<EyesAndHead>();
    agent = GetComponent<AIAgent>();
    expressions = GetComponent<Expressions>();
    navigator = Host().GetOrAddComponent<NPCNavigator>();
    auto interactable = Host().GetOrAddComponent<PointerInteractable>();
    interactable->SetInteractionRange(0);
    interactable->OnPointerClick().AddListener(Bind<&TaskNpc::PassOn>(this));
    Host().GetOrAddComponent<RigidBody>()->SetKinematic(true);
    // Nobody walks before Spawn() has chosen a place and switched this on again.
    EnableNavigation(false);
    SceneContent::RegisterTask(this);
    EventBus::Subscribe(Bind<&TaskNpc::HandleCallback>(this));
    EventBus::Subscribe(Bind<&TaskNpc::HandleExit>(this));
    EventBus::Subscribe(Bind<&TaskNpc::HandleDialogStart>(this));
    EventBus::Subscribe(Bind<&TaskNpc::HandleDialogEnd>(this));
}

void TaskNpc::Destroyed() { SceneContent::UnregisterTask(this); }

const std::string& TaskNpc::Identifier() const { return character->Archetype(); }

// Lines that debugFilter doesn't allow are dropped. Of the rest only warnings keep their level;
// the others go to the plain log.
void TaskNpc::Write(DebugLevel level, const std::string& line) const {
    if (!Allow(debugFilter, level)) return;
    if (level == DebugLevel::Warning) Console::Warning(line, &SharedPart());
    else Console::Log(line, &SharedPart());
}

void TaskNpc::EnableNavigation(bool enable) {
    if (auto walker = GetComponent<NavAgent>()) walker->SetEnabled(enable);
}

// Without a spawn point the character still becomes Ready, just where it stands. The event goes
// out last, so that whoever reacts to it finds the state Ready and navigation on.
void TaskNpc::Spawn() {
    if (auto place = SceneContent::TryGetSpawnPoint(characterType)) navigator->Teleport(&place->Host());
    else Write(DebugLevel::Warning, Message("No spawn point for " + Identifier() + ", who stays where it is."));
    EnableNavigation(true);
    state = TaskState::Ready;
    EventBus::Publish(New<NpcEvent::CharacterSpawned>(character));
}

// Takes away the whole scene object, not just this component. Destroyed() then removes the task
// from SceneContent.
void TaskNpc::DeSpawn() {
    Write(DebugLevel::Info, Log::Class(GetType(), "Despawning Npc '" + Identifier() + "'."));
    Destroy(Ref<SceneObject>(&Host()));
}

// Every refusal returns before the state changes, so a task that was Ready stays Ready and can be
// tried again. Movement pauses only once the dialogue has really begun.
void TaskNpc::StartTask() {
    auto dialog = character->DefaultDialog();
    auto manager = DialogManager::Instance();
    std::string failure = "Could not start dialogue on TaskNpc " + Identifier() + " because ";
    if (!dialog) return Write(DebugLevel::Warning, Message(failure + "no dialogue has previously been set."));
    if (manager->IsInDialog()) return Write(DebugLevel::Info, Message(failure + "a dialogue is already in progress."));
    Write(DebugLevel::Info, Message("Started Dialog on TaskNpc " + Identifier()));
    if (!manager->StartDialog(dialog, {character})) return;
    navigator->PauseMovement();
    state = TaskState::Playing;
}

// Also the usual end of a talk, called by HandleDialogEnd() with true. The state is set before the
// event, so listeners that ask for it already see Finished, whether it went well or not.
void TaskNpc::FinishTask(bool successfully) {
    state = TaskState::Finished;
    navigator->UnPauseMovement();
    EventBus::Publish(New<TaskEvent::Ended>(this, successfully));
}

// An unknown name leaves the former dialogue in place.
void TaskNpc::SetDialogue(const std::string& dialogueName) {
    if (auto dialog = Dialogs::GetDialog(dialogueName)) SetDialog(dialog);
    else Write(DebugLevel::Warning, Log::Class(GetType(), "Could not find dialogue '" + dialogueName + "'"));
}

// Null takes the talk away. The name is kept apart from the character's default dialogue, which
// others can set as well; Greet() looks at both before it decides that there is nothing to say.
void TaskNpc::SetDialog(const Ref<Dialog>& dialog) {
    character->SetDefaultDialog(dialog);
    dialogName = dialog ? dialog->name : "";
}

bool TaskNpc::HasSomethingToSay() const { return state == TaskState::Ready && character->DefaultDialog(); }

// Listens to the clicks on this character. If they have nothing to say, the same ray goes on from
// just behind the point that was hit, and the click is handed to the next TaskNpc on it.
void TaskNpc::PassOn(const Ref<PointerData>& tap) {
    auto& hit = tap->hit;
    if (HasSomethingToSay() || !hit.camera) return;
    // Rays pass through what they start in.
    Ray ray = hit.camera->ScreenRay(tap->position);
    // The small step of 0.01 puts the origin inside the body that was hit, so that the new ray
    // doesn't find the same surface again.
    ray.origin = hit.point + ray.direction * 0.01f;
    auto next = Physics::RayCast(ray);
    auto behind = next && next->object ? next->object->FindAbove<TaskNpc>() : nullptr;
    // Meeting a wall, or another part of the same character, ends it here; otherwise the click
    // would come back to this method.
    if (!behind || behind == this) return;
    // The new hit is built from the old one before it replaces it. Distances add up: 2 to the
    // first person and 1.5 more to the second make 3.5 from the camera.
    tap->hit = {next->object, hit.camera, hit.distance + next->distance, next->point};
    // The one behind has PassOn() as a listener too, so a tap can go through several people in a
    // row until one of them has something to say.
    behind->GetComponent<PointerInteractable>()->OnPointerClick(*tap);
}

bool TaskNpc::IsPartOfContext(const DialogContext& context) const {
    return std::ranges::any_of(context.Participants(), [&](auto& participant) {
        return participant && EqualsIgnoringCase(participant->Archetype(), Identifier());
    });
}

void TaskNpc::HandleDialogStart(const DialogEvent::Start& message) {
    bool takesPart = std::ranges::any_of(message.GetDialogContext()->Participants(), [&](auto& participant) {
        return participant && participant->Archetype() == Identifier();
    });
    // Before Spawn() they are no part of the scene, and a dialogue with their archetype is none of
    // their business.
    if (state == TaskState::Inactive || !takesPart) return;
    // They may also wait for what the flow has for them later.
    keepsOwnTalk = Minigamer::HasActiveGame() && state == TaskState::Ready &&
                   message.GetDialogContext()->GetDialog() != character->DefaultDialog();
    // From here on the state is Playing, so keepsOwnTalk, which asks whether it was Ready, has to
    // be worked out before.
    navigator->PauseMovement();
    state = TaskState::Playing;
}

// Ends the task after an ordinary talk. After one in a minigame that wasn't their own, they go
// from Playing back to Ready, and no TaskEvent::Ended is published.
void TaskNpc::HandleDialogEnd(const DialogEvent::End& message) {
    if (state != TaskState::Playing || !IsPartOfContext(*message.GetDialogContext())) return;
    // Reading the flag also clears it, so the next talk, which may be their own, finishes the
    // task.
    if (!std::exchange(keepsOwnTalk, false)) return FinishTask(true);
    state = TaskState::Ready;
    navigator->UnPauseMovement();
    // In the pages of a quiz it was only somebody who looks like them.
    if (character->GetDialogContext() == message.GetDialogContext()) StayForOwnTalk();
}

/// Who has had a talk leaves.
void TaskNpc::StayForOwnTalk() {
    // HasSomethingToSay() asks for Ready, which HandleDialogEnd() has set just before this call.
    if (auto& icons = character->Icons(); icons && HasSomethingToSay())
        icons->ShowIcon(std::string(CharacterIcons::WantInteraction), true);
    // The brain must not act on the HadTalk tag. It rests until the end of the frame, when the tag
    // is removed, even if that was set later in this frame, and only then goes on.
    if (agent) agent->PauseBrain();
    Execute::Promise::OnFrameEnd().Then(this, [this] {
        character->Tags().Remove(NpcTags::HadTalk);
        if (agent) agent->ResumeBrain();
    });
}

// Whoever has walked to the end of their way leaves the scene. The message is sent for any
// character, so it is compared with this one.
void TaskNpc::HandleExit(const NpcEvent::AiNavigationExit& message) {
    if (state == TaskState::Inactive || message.GetCharacter() != character) return;
    Write(DebugLevel::Verbose, Message("NPC " + Identifier() + " reached end of the navigation."));
    DeSpawn();
}

// Holds the look until something else ends it, as the delayed step in Greet() does through the
// navigator. Without eyes or a player nothing happens.
void TaskNpc::LookAtPlayer() {
    if (eyes && Player::Exists()) eyes->LookAt(Player::Instance()->Head(), EyesAndHead::Forever, 0.075f);
}

// Stops the character, turns them to the player and lets them smile, after the map view has shown
// them if there is one. Unless a talk begins, they walk on after 2.5 seconds.
void TaskNpc::Greet() {
    if (MapViewManager::Exists()) MapViewManager::Instance()->ShowFromNear(Host(), Bind<&TaskNpc::Smile>(this));
    else Smile();
    navigator->LookAtPlayer(true); // who comes from the map may stand behind them
    navigator->PauseMovement();
    // A flow may have given them a talk, too.
    if (IsNullOrWhiteSpace(dialogName) && !character->DefaultDialog()) state = TaskState::Finished;
    Execute::Delayed(2.5, Bind(this, [this] {
                         // A talk has begun meanwhile. Its end releases the movement, in
                         // FinishTask() or HandleDialogEnd(), so walking on now would take them
                         // out of the conversation.
                         if (state == TaskState::Playing) return;
                         navigator->UnPauseMovement();
                         navigator->StopLookAt();
                     }));
}

// The score doesn't depend on the smile: a character without expressions still earns it. An empty
// score ID means that eye contact isn't scored, and nothing is logged.
void TaskNpc::Smile() {
    if (expressions) expressions->Run("Smile", 1, 1);
    if (eyeContactScoreID.empty()) return;
    if (auto definition = ScoringDefinition::TryGet(eyeContactScoreID))
        EventBus::Publish(definition->CreateEvent(
            EventLocation::World(character->Head() ? character->Head() : Ref<SceneObject>(&Host()), {})));
    else Write(DebugLevel::Warning, Message("Could not find scoring definition '" + eyeContactScoreID + "'"));
}

// Shuffles a copy, so that the first match in it is a fair choice: of three nodes that fit, each
// comes first in one case of three.
static std::vector<Ref<AdvanceNavNode>> ShuffledNodes() {
    auto nodes = SceneContent::GetAll<AdvanceNavNode>();
    std::ranges::shuffle(nodes, Random::Generator());
    return nodes;
}

// Tells the agent only whether there is something to face, not which point. The agent has to
// exist; HandleCallback() sees to that before it calls any of the methods that lead here.
void TaskNpc::GoTo(const AdvanceNavNode& node) {
    agent->SetNavigationTarget(node.Alias(), node.FocusPoint() != nullptr);
}

// An exit for the own type comes first, then one for anybody. A colleague in a scene with customer
// exits only therefore leaves by one of those instead of staying for good.
void TaskNpc::GoToExit() {
    auto method = Log::Method(this, "GoToExit", Ref(this));
    auto nodes = ShuffledNodes();
    auto exit = std::ranges::find_if(nodes, [&](auto& node) { return node->IsExitForNpcType(characterType); });
    if (exit == nodes.end()) exit = std::ranges::find_if(nodes, [](auto& node) { return node->IsExitForAnyNpc(); });
    if (exit == nodes.end()) return Write(DebugLevel::Warning, method.Warning("No exit navigation node found."));
    Write(DebugLevel::Verbose,
          method.Message("Setting Exit navigation target for " + Identifier() + " to " + (*exit)->Name() + "."));
    GoTo(**exit);
}

// SceneContent chooses here, not ShuffledNodes(), and the target is set without a word about focus
// points.
void TaskNpc::GoToRandomNode() {
    auto method = Log::Method(this, "GoToRandomNode", Ref(this));
    auto node = SceneContent::GetNavNode("");
    if (!node) return Write(DebugLevel::Warning, method.Warning("No navigation node found."));
    Write(DebugLevel::Verbose,
          method.Message("Setting navigation target for " + Identifier() + " to " + node->Name() + "."));
    agent->SetNavigationTarget(node->Alias());
}

// Several nodes may share an alias; the shuffled order then decides which of them is taken. Upper
// and lower case make no difference.
void TaskNpc::GoToNode(const std::string& name) {
    auto method = Log::Method(this, "GoToNode", Ref(this));
    Write(DebugLevel::Verbose, method.Message("Looking for node with name " + name));
    for (auto& node : ShuffledNodes()) {
        if (!EqualsIgnoringCase(node->Alias(), name)) continue;
        Write(DebugLevel::Verbose,
              method.Message("Setting navigation target for " + Identifier() + " to " + node->Name() + "."));
        return GoTo(*node);
    }
    Write(DebugLevel::Warning, method.Warning("No navigation node found."));
}

// Callbacks of all agents arrive here, so the sender is compared first. The exact names have to
// come before the prefix: SetNodeExit also begins with SetNode and would otherwise look for a node
// called "exit". SetNodeShelf goes to the node "shelf". Other names are only logged.
void TaskNpc::HandleCallback(const AITaskCallbackEventMessage& message) {
    if (state == TaskState::Inactive || !agent || message.agent != agent) return;
    auto& method = message.method;
    Console::Log("AITask callback event on " + Identifier() + " named " + method + ".");
    if (method == "SetExitNode" || method == "SetNodeExit") return GoToExit();
    if (method == "DoGreet") return Greet();
    if (method == "LookAtPlayer") return LookAtPlayer();
    if (method == "SetRandomNode" || method == "SetNodeRandom") return GoToRandomNode();
    constexpr std::string_view setNode = "SetNode";
    if (method.starts_with(setNode)) GoToNode(ToLower(method.substr(setNode.size())));
}

void TaskNpcProxy::Describe(TypeBuilder<TaskNpcProxy>& type) {
    type.Implements<ITask>().Refers(&TaskNpcProxy::npc).Refers(&TaskNpcProxy::welcome);
}

// Loads at most one character at a time. A call while one is on the way only replaces the welcome
// and renews the wish: Spawn, DeSpawn, Spawn before the arrival leads to one load, one character
// and the last welcome.
void TaskNpcProxy::Spawn(Action<TaskNpc&> newWelcome) {
    welcome = std::move(newWelcome);
    isWanted = true;
    if (std::exchange(isComing, true)) return;
    CharacterManager::Spawn(identifier)
        .Then(
            this,
            [this](const Ref<TaskNpc>& spawned) {
                isComing = false;
                // Taken out even if nobody is wanted any more, so that an old welcome can't greet
                // a later arrival.
                auto greet = std::exchange(welcome, {});
                if (!std::exchange(isWanted, false)) return spawned->DeSpawn();
                // Set before Spawn(), so that questions to the proxy during the spawn already
                // reach the character. The welcome comes last and meets somebody who is Ready.
                npc = spawned;
                npc->Spawn();
                greet(*npc);
            },
            [this](const std::exception_ptr& problem) {
                // Clearing both makes the proxy Inactive again, and lets a later Spawn() start a
                // new load.
                isComing = isWanted = false;
                Console::Exception(problem);
            });
}

// Somebody still on the way is only marked as unwanted here, and despawned on arrival. The
// reference is emptied first, so the proxy counts as Inactive at once.
void TaskNpcProxy::DeSpawn() {
    isWanted = false;
    if (auto gone = std::exchange(npc, nullptr)) gone->DeSpawn();
}

}
