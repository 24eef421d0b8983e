/*
 * Runs an NPC's kernel each frame and gives its states one place for events, timers, properties,
 * movement and mouse pointers. Pointer input, due timers and global events all end in FireEvent,
 * which calls the listeners stored under that name. Movement takes two steps: a
 * SetNavigationTarget call records where to go, and MoveToNavigationTarget hands that to the
 * navigator. Dialogue messages pause and resume the kernel. The list of agents, the game's
 * properties, the global pause and the list of pointers are shared by all agents through one
 * State.
 */
#include "npc/behaviour/AIAgent.h"

#include "dialogue/DialogContext.h"
#include "dialogue/model/Dialogs.h"
#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "npc/NpcEvents.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/NavigationNode.h"
#include "world/cursor/MouseCursor.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

struct State {
    std::vector<Ref<AIAgent>> agents;
    Ref<PropertyBag> gameProperties = New<PropertyBag>();
    bool arePaused = false;
    // The state and agent pointers serve only to recognise an entry again. They are compared here
    // and not followed.
    struct Pointer {
        AIState* state;
        const AIAgent* agent;
        Ref<MouseCursorAsset> cursor;
    };
    std::vector<Pointer> pointers;
};
PerRun<State> state;

bool IsPlayer(const std::string& name) { return EqualsIgnoringCase(name, "player"); }

}

void AIAgent::NavigationTarget::Describe(TypeBuilder<NavigationTarget>& type) {
    type.Refers(&NavigationTarget::node).Refers(&NavigationTarget::object);
}

// SetNavigationTarget is overloaded, so its bare address is ambiguous. Casting to this type picks
// the overload by its parameters.
template <class... Where>
using GoTo = bool (AIAgent::*)(Where...);

void AIAgent::Describe(TypeBuilder<AIAgent>& type) {
    type.Implements<ICharacterProperties>()
        .Field("brainName", &AIAgent::brainName)
        .Field("debugLevel", &AIAgent::debugLevel)
        .Field("debug", &AIAgent::shouldDebug)
        .Field("debugInfo", &AIAgent::debugInfo)
        .Refers(&AIAgent::brain)
        .Refers(&AIAgent::navigator)
        .Refers(&AIAgent::properties)
        .Refers(&AIAgent::eventListeners)
        .Refers(&AIAgent::target)
        .Property("DebugInfo", &AIAgent::DebugInfo)
        .Method("FireEvent", &AIAgent::FireEvent, {"eventName"})
        .Method("FireGlobalEvent", &AIAgent::FireGlobalEvent, {"eventName"})
        .Method("StartEventTimer", &AIAgent::StartEventTimer, {"eventName", "time"})
        .Method("StopEventTimer", &AIAgent::StopEventTimer, {"eventName"})
        .Method("PauseBrain", &AIAgent::PauseBrain)
        .Method("ResumeBrain", &AIAgent::ResumeBrain)
        .Method("SetNavigationTarget", static_cast<GoTo<Vector3>>(&AIAgent::SetNavigationTarget), {"pos"})
        .Method("SetNavigationTarget", static_cast<GoTo<const std::string&>>(&AIAgent::SetNavigationTarget),
                {"targetName"})
        .Method("SetNavigationTarget", static_cast<GoTo<const std::string&, bool>>(&AIAgent::SetNavigationTarget),
                {"targetName", "align"})
        .Method("SetNavigationTargetAndDir", &AIAgent::SetNavigationTargetAndDir, {"pos", "dir"})
        .Method("MoveToNavigationTarget", &AIAgent::MoveToNavigationTarget)
        .Method("StopMoving", &AIAgent::StopMoving)
        .Method("StartIdle", &AIAgent::StartIdle)
        .Method("EnableDialog", &AIAgent::EnableDialog, {"dialogName"})
        .Method("DisableDialog", &AIAgent::DisableDialog)
        .Method("StartLookAt", &AIAgent::StartLookAt, {"lookAtName"})
        .Method("StopLookAt", &AIAgent::StopLookAt);
}

const std::vector<Ref<AIAgent>>& AIAgent::All() { return state->agents; }
PropertyBag& AIAgent::GameProperties() { return *state->gameProperties; }
bool AIAgent::Global::Paused() { return state->arePaused; }
void AIAgent::Global::SetPaused(bool value) { state->arePaused = value; }

// Joins the shared list and picks the kernel by name, unless one is already set. The kernel isn't
// started before Started, when the dialogue handlers are in place.
void AIAgent::Created() {
    properties->PropertyModified().AddListener(Bind<&AIAgent::TellPropertyChanged>(this));
    state->agents.push_back(this);
    navigator = GetComponent<NPCNavigator>();
    if (!brain) brain = AIKernels::Get(brainName);
}

void AIAgent::Started() {
    if (Allow(debugLevel, DebugLevel::Info))
        Console::Log("LOADED KERNEL: " + brainName + " " + (brain ? brain->GetType().Name() : ""), this);
    EventBus::Subscribe(Bind<&AIAgent::HandleDialogStart>(this));
    EventBus::Subscribe(Bind<&AIAgent::HandleDialogResume>(this));
    EventBus::Subscribe(Bind<&AIAgent::HandleDialogEnd>(this));
    StartBrain(); // its first step may begin a dialogue
}

// Takes the agent out of everything shared that could still point to it. All nodes are asked, not
// just target.node, and its pointers go before the kernel ends.
void AIAgent::Destroyed() {
    std::erase(state->agents, Ref<AIAgent>(this));
    for (auto& node : NavigationNodes::Nodes()) node->Forget(*this);
    AIMousePointer::PopAllOf(*this);
    if (brain) brain->End();
}

// Does nothing for a kernel that has already started, so calling it again is harmless. The agent
// is set first, then the kernel is initialized, then started.
void AIAgent::StartBrain() {
    if (!brain || brain->IsStarted()) return;
    brain->SetAgent(*this);
    brain->InitializeKernel();
    brain->StartKernel();
}

// The former kernel is paused, not ended. Without a new one the call logs an error and the present
// kernel stays. Handing in the present kernel doesn't pause it.
void AIAgent::PerformBrainTransplant(const Ref<AIKernel>& freshBrain) {
    if (!freshBrain) return Console::Error("Lobotimization is not supported.", this);
    if (brain && brain != freshBrain) brain->PauseKernel();
    brain = freshBrain;
    brainName = freshBrain->Name();
    StartBrain();
}

void AIAgent::PauseBrain() {
    if (brain) brain->PauseKernel();
}

void AIAgent::ResumeBrain() {
    if (brain) brain->ResumeKernel();
}

void AIAgent::StopOtherStates(AIState& excludedState) {
    if (brain) brain->StopOtherStates(excludedState);
}

// At a time scale of 0 nothing runs at all. Under the global pause the kernel still ticks, but
// gameTime stands still and no timer fires.
void AIAgent::Update() {
    if (Clock::TimeScale() == 0) return;
    if (!state->arePaused) gameTime += Clock::DeltaTime();
    if (brain) brain->Tick();
    if (state->arePaused) return;
    // Names are gathered first, because erasing a timer, or a listener that starts or stops one,
    // would change the map during the loop. Timers due in the same frame fire in the order of
    // their names, not of their times.
    std::vector<std::string> due;
    for (auto& [name, time] : timedEvents)
        if (time <= gameTime) due.push_back(name);
    for (auto& name : due) {
        timedEvents.erase(name); // its listeners may start it anew
        FireEvent(name);
    }
}

void AIAgent::Write(std::string_view what, const std::string& eventName) const {
    if (!Allow(debugLevel, DebugLevel::Verbose)) return;
    Console::Log(Log::Message(this, std::string(what) + eventName), &SharedPart());
}

void AIAgent::FireEvent(const std::string& eventName) {
    if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log("Firing Event: " + eventName, this);
    auto known = eventListeners.find(eventName);
    if (known == eventListeners.end()) return;
    for (auto& listener : std::vector(known->second)) listener(eventName); // they may come and go meanwhile
}

void AIAgent::AddEventListener(const Action<std::string>& function, const std::string& eventName) {
    Write("Adding Event Listener: ", eventName);
    eventListeners[eventName].push_back(function);
}

// Removes the first match only, so a function that was added twice stays once. One that isn't
// there is ignored.
void AIAgent::RemoveEventListener(const Action<std::string>& function, const std::string& eventName) {
    Write("Removing Event Listener: ", eventName);
    auto& listeners = eventListeners[eventName];
    if (auto found = std::ranges::find(listeners, function); found != listeners.end()) listeners.erase(found);
}

void AIAgent::FireGlobalEventStatic(const std::string& eventName) {
    // Goes through a copy, since a listener may create or destroy agents and so change the shared
    // list. An agent created meanwhile doesn't get this event.
    for (auto& agent : std::vector(state->agents))
        if (agent) agent->FireEvent(eventName);
}

// Stores a deadline on this agent's own clock, not a countdown. Started at a gameTime of 12 with 3
// seconds, it is due at 15 and fires in the first unpaused Update that reaches that. With 0
// seconds it is due at the next such Update.
void AIAgent::StartEventTimer(const std::string& eventName, float seconds) {
    timedEvents[eventName] = gameTime + seconds;
}

void AIAgent::StopEventTimer(const std::string& eventName) { timedEvents.erase(eventName); }

// Null for the player's bag while there is no player, and for a type that isn't listed. The
// getters turn null into 0, empty or false.
PropertyBag* AIAgent::FindProperties(GamePropertyType type) const {
    switch (type) {
        case GamePropertyType::Character:
            return properties.Get();
        case GamePropertyType::Player:
            return Player::Exists() ? &Player::Instance()->Properties() : nullptr;
        case GamePropertyType::Game:
            return state->gameProperties.Get();
    }
    return nullptr;
}

template <class T>
void AIAgent::Store(GamePropertyType type, const std::string& name, const T& value) {
    // A missing player is an ordinary case and the value is dropped silently. Any other type
    // without a bag is logged as an error.
    if (auto* bag = FindProperties(type)) bag->SetProperty(name, value);
    else if (type != GamePropertyType::Player) Console::Error("Unknown property type " + Value(type).ToText(), this);
}

void AIAgent::SetProperty(GamePropertyType type, const std::string& name, const std::string& value) {
    Store(type, name, value);
}
void AIAgent::SetProperty(GamePropertyType type, const std::string& name, float value) { Store(type, name, value); }
void AIAgent::SetProperty(GamePropertyType type, const std::string& name, bool value) { Store(type, name, value); }

float AIAgent::GetFloatProperty(GamePropertyType type, const std::string& name) const {
    auto* bag = FindProperties(type);
    return bag ? bag->GetFloat(name) : 0;
}

std::string AIAgent::GetStringProperty(GamePropertyType type, const std::string& name) const {
    auto* bag = FindProperties(type);
    return bag ? bag->GetString(name) : "";
}

int AIAgent::GetIntProperty(GamePropertyType type, const std::string& name) const {
    auto* bag = FindProperties(type);
    return bag ? bag->GetInt(name) : 0;
}

bool AIAgent::GetBoolProperty(GamePropertyType type, const std::string& name) const {
    auto* bag = FindProperties(type);
    return bag && bag->GetBool(name);
}

// Listens to the NPC's own bag alone, as wired in Created. Changes to the player's or the game's
// bag don't come through here.
void AIAgent::TellPropertyChanged(PropertyBag&, const PropertyModifiedEventArgs& change) {
    EventBus::Publish(New<NpcEvent::PropertyChanged>(GetComponent<Character>(), change));
}

// Gives up the room at the node but keeps target.node, which is why CurrentNavigationNode still
// names it afterwards.
void AIAgent::LeaveNavigationNode() {
    if (target.node) target.node->RemoveAgent(*this);
}

bool AIAgent::SetNavigationTarget(Vector3 position) {
    LeaveNavigationNode();
    SetPlaceAtNode(position, {});
    return true;
}

bool AIAgent::SetNavigationTargetAndDir(Vector3 position, Vector3 direction) {
    LeaveNavigationNode();
    SetPlaceAtNode(position, direction);
    return true;
}

// The object is cleared because MoveToNavigationTarget prefers an object to a position. Alignment
// is cleared with it, as it needs an object.
void AIAgent::SetPlaceAtNode(Vector3 position, std::optional<Vector3> direction) {
    target.object = {};
    target.position = position;
    navigationDirection = direction;
    alignWithTarget = false;
}

bool AIAgent::SetNavigationTarget(const std::string& targetName, bool align) {
    if (IsPlayer(targetName)) {
        if (!Player::Exists()) return false;
        target.object = &Player::Instance()->Host();
        target.position = {};
        return true;
    }
    // Looks for a node before leaving the present one, so a failed search costs the NPC neither
    // its place nor its target.
    auto node = NavigationNodes::FindRandomNodeByAlias(targetName, this);
    if (!node) return false;
    SetTargetNavigationNode(node);
    // Comes after SetTargetNavigationNode, which leaves this flag as it was.
    alignWithTarget = align;
    return true;
}

// Leaves before it joins. If the new node is the present one, the other order would take away the
// entry just made.
void AIAgent::SetTargetNavigationNode(const Ref<NavigationNode>& node) {
    LeaveNavigationNode();
    node->AddAgent(this);
    target = {node, {}, &node->Host()};
    navigationDirection = {};
}

void AIAgent::RestoreNavigationTarget(const NavigationTarget& value) {
    if (target.node != value.node) LeaveNavigationNode(); // others may go there now
    target = value;
}

// Aligning hands the object itself to the navigator. Otherwise the object's position is read once,
// at this call, so an object that moves later needs another call. A direction, if set, goes along
// with the place.
void AIAgent::MoveToNavigationTarget() {
    if (!navigator) return;
    if (alignWithTarget && target.object) return navigator->MoveTo(target.object, true, true);
    Vector3 place = target.object ? target.object->Position() : target.position;
    if (navigationDirection) navigator->MoveTo(place, *navigationDirection);
    else navigator->MoveTo(place);
}

void AIAgent::StopMoving() {
    if (navigator) navigator->StopInPlace();
}

void AIAgent::EnableDialog(const std::string& dialogName) {
    if (auto character = GetComponent<Character>()) character->SetDefaultDialog(Dialogs::GetDialog(dialogName));
}

void AIAgent::DisableDialog() {
    if (auto character = GetComponent<Character>()) character->ClearDefaultDialog();
}

// Only "player" has an effect; other names are ignored without a message.
void AIAgent::StartLookAt(const std::string& lookAtName) {
    if (navigator && IsPlayer(lookAtName)) navigator->LookAtPlayer(true);
}

void AIAgent::StopLookAt() {
    if (navigator) navigator->StopLookAt();
    else Console::Error("Need CharacterSetup to do that!", this);
}

// Compares squares to spare the root: for a distance of 5 the squared length must be below 25.
// Exactly 5 away is not nearer.
bool AIAgent::IsPlayerNearerThan(float distance) const {
    return Player::Exists() &&
           (Player::Instance()->Host().Position() - Host().Position()).SquaredLength() < distance * distance;
}

void AIAgent::OnPointerEnter(PointerData&) {
    // Fires before the flag changes, so listeners that ask IsMouseOver still get the former
    // answer. OnPointerExit keeps the same order.
    FireEvent(EventNames::MouseEnter);
    isMouseOver = true;
}

void AIAgent::OnPointerExit(PointerData&) {
    FireEvent(EventNames::MouseLeave);
    isMouseOver = false;
}

// False for an NPC without a dialogue participant. The handlers rely on this, since the bus brings
// them the dialogues of others as well.
bool AIAgent::TakesPartIn(const DialogEvent& message) const {
    auto self = GetComponent<IDialogParticipant>();
    auto& participants = message.GetDialogContext()->Participants();
    return self && std::ranges::find(participants, self) != participants.end();
}

// Used for both start and resume. HandleDialogEnd undoes the pause but not the stop, so moving
// again is up to the kernel.
void AIAgent::WaitFor(const DialogEvent& message) {
    if (!TakesPartIn(message)) return;
    StopMoving();
    PauseBrain();
}

void AIAgent::HandleDialogEnd(const DialogEvent::End& message) {
    if (TakesPartIn(message)) ResumeBrain();
}

Ref<MouseCursorAsset> AIMousePointer::GetMousePointer(const std::string& pointerName) {
    return Cursors::Get(pointerName);
}

// Remembers who asked besides pushing the cursor, so that it can be taken back by state or by
// agent.
void AIMousePointer::PushMousePointer(AIState& asking, const Ref<MouseCursorAsset>& cursor) {
    state->pointers.push_back({&asking, &asking.Agent(), cursor});
    MouseCursor::Push(cursor);
}

// Tells MouseCursor only when the last entry goes: with A below B, taking back A leaves it alone.
// The position must be checked before erasing, which invalidates the iterator.
static void TakeBack(std::vector<State::Pointer>::iterator entry) {
    bool wasOnTop = entry + 1 == state->pointers.end();
    state->pointers.erase(entry);
    if (!wasOnTop) return;
    if (state->pointers.empty()) MouseCursor::ResetCursor();
    else MouseCursor::Pop({});
}

// Both the state and the cursor must match, so one state can't take back another's. Without a
// match nothing happens.
void AIMousePointer::PopMousePointer(AIState& asking, const Ref<MouseCursorAsset>& cursor) {
    auto& all = state->pointers;
    auto entry =
        std::ranges::find_if(all, [&](auto& known) { return known.state == &asking && known.cursor == cursor; });
    if (entry != all.end()) TakeBack(entry);
}

void AIMousePointer::PopAllOf(const AIAgent& agent) {
    auto& all = state->pointers;
    // Searches afresh after each removal, because TakeBack erases from the vector and makes
    // iterators into it invalid.
    for (;;) {
        auto entry = std::ranges::find(all, &agent, &State::Pointer::agent);
        if (entry == all.end()) return;
        TakeBack(entry);
    }
}

// Empties only the list kept here; MouseCursor isn't told.
void AIMousePointer::ClearStack() { state->pointers.clear(); }

}
