/*
 * Drives a scenario from its selection through loading and play to the summary or the menu. A
 * Selected event creates a FlowModule and covers the screen; StartCurrentModule then fetches the
 * content, publishes Started and lets the module play its flow, or its single talk or quiz. The
 * exits pass through EndRun, which lets only the first of them publish Ended, while Reset destroys
 * the module and makes room for the next. The static methods share one state record, so callers
 * need no reference to the manager.
 */
#include "app/scenario/lifecycle/ModuleManager.h"

#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/lifecycle/Hud.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/lifecycle/RunContent.h"
#include "app/scenario/minigames/MinigameButtons.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "app/scenario/tasks/TaskSpawner.h"
#include "app/shell/settings/ServerPlayerSettings.h"
#include "binding/scene/ObservableTimer.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "flow/engine/FlowResourceConsumer.h"
#include "flow/engine/nodes/EventNodes.h"
#include "flow/engine/runs/Flux.h"
#include "flow/nodes/Location.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/Minigame.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "model/scenarios/ScenarioData.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterRole.h"
#include "services/config/Deeplink.h"
#include "services/config/DeveloperSettings.h"
#include "services/config/Settings.h"
#include "services/content/AssetBundleProxy.h"
#include "services/content/ResourceProvider.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"
#include "ui/components/LoadingScreen.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

struct State {
    Ref<ModuleManager> manager;
    Ref<FlowModule> module;
    std::optional<double> startTime; ///< none while the run still loads
    std::vector<Ref<TaskSpawner>> spawners;
};
// Inside the methods of FlowModule the bare name means the member with its ModuleState, not this
// record.
PerRun<State> state;

constexpr const char* StartSound = "MissionStart";

void ChangeFrame(std::string_view name) { Storyboard::Instance()->ChangeFrame(name); }

}

void FlowModule::Describe(TypeBuilder<FlowModule>& type) {
    type.Refers(&FlowModule::fluxer).Refers(&FlowModule::scenario);
}

// Takes the first flow step in the order of the list; later ones are ignored. Empty when there is
// none, which is normal for a part.
static Ref<ScenarioFlow> FindFlowStep(const Scenario& scenario) {
    for (auto& step : scenario.steps)
        if (auto flow = As<ScenarioFlow>(step)) return flow;
    return {};
}

Ref<Flow> FlowModule::TryGetFlow(const merivo::Scenario& scenario) {
    auto step = FindFlowStep(scenario);
    return step ? FlowResourceConsumer::TryGetFlowByResourceId(step->flowId) : nullptr;
}

// Turns one step into the list that MinigameManager can play. A talk has no element of its own, so
// one is made for it: dialogue 12 becomes an element named D12. An unknown id or another kind of
// step gives an empty list, which PlayPart takes as a reason to give up.
static std::vector<Ref<MinigameElementBase>> ElementsOf(const Ref<ScenarioStep>& step) {
    if (auto talk = As<ScenarioStepDialog>(step)) {
        if (!Dialogs::GetDialog(talk->dialogId)) return {};
        auto element = New<DialogueMinigameElement>();
        element->uniqueName = "D" + std::to_string(talk->dialogId);
        element->dialogueId = talk->dialogId;
        return {element};
    }
    if (auto single = As<ScenarioStepMinigameElement>(step)) {
        auto element = Minigame::Elements::Get(single->elementId);
        return element ? std::vector{element} : std::vector<Ref<MinigameElementBase>>();
    }
    auto several = As<ScenarioStepMinigameContainer>(step);
    auto container = several ? Minigame::Containers::Get(several->containerId) : nullptr;
    return container ? container->elements : std::vector<Ref<MinigameElementBase>>();
}

/// For authors again and again, each time as it was published by then.
void FlowModule::PlayPart() {
    auto elements = ElementsOf(scenario->steps.front());
    if (elements.empty()) return GiveUp("There is no such talk or quiz.");
    // A scenario that was left can have put the learner anywhere.
    if (auto start = Location::Resolve("Start")) PlayerExtensions::Teleport(Player::Instance(), start->Host());
    // The last quiz can still be on its way out.
    Execute::Promise::OnCondition([] { return !Minigamer::HasActiveGame(); })
        .Then(this, [] { return CameraManager::SwitchCamera(CameraManager::PlayerCamera); })
        .Then(this, &LoadingScreen::Hide)
        .Then(this, [elements] { return MinigameManager::Play(elements); })
        .Then(this, [this](bool) {
            // The run can have been left while the quiz was open. Its exit is then already under
            // way, and a restart or a second exit would get in its way.
            if (state == ModuleState::Ending) return;
            if (Settings::Get<DeveloperSettings>().bringNewContent) ModuleManager::RestartCurrentModule();
            else ModuleManager::ExitToMainMenu(true, 0); // it counts for nobody
        });
}

void FlowModule::Play() {
    if (scenario->IsPart()) return PlayPart();
    auto flow = TryGetFlow(*scenario);
    if (!flow) return GiveUp("Could not find scenario flow!");
    // A short flow ends within the call.
    EventBus::Subscribe<FlowFinishedEvent>(&FlowModule::HandleFlowEnd);
    // The local reference keeps the flux alive through Activate: a flow that ends within the call
    // gets to StopFlow, which empties the member.
    auto run = fluxer = New<Flux>(flow); // which is let go at its end
    run->Activate();
}

/// While the shop loads, so that the run needn't wait for them.
static void DecodeSounds(const Scenario& scenario) {
    RunContent content(scenario);
    for (auto& name : content.Names())
        if (auto* entry = AudioClipCatalog::GetLocalClip(name); entry && entry->Clip()) entry->Clip()->Prepare();
}

// Resolves once the bundles of the actors that this content needs are there; one that fails makes
// the whole promise fail. Roles without an actor name have nothing to fetch, and characters that
// stand in the scene need no bundles at all.
static Promise<> FetchPeople(const RunContent& content) {
    auto settings = Settings::TryGet<DeveloperSettings>();
    if (settings && settings->UseSceneBasedCharacters()) return Promise<>::Resolved();
    std::vector<Promise<Ref<AssetBundleProxy>>> actors;
    for (auto& role : Character::Roles())
        if (content.Brings(*role) && !IsNullOrWhiteSpace(role->actorName))
            actors.push_back(VersionedAssetBundle::Get(role->actorName));
    return Promises::All(actors).Then([](const std::vector<Ref<AssetBundleProxy>>& bundles) {
        // The device has them now. Whoever comes opens their own again.
        for (auto& bundle : bundles) {
            bundle->IncrementReferenceCount();
            bundle->DecrementReferenceCount();
        }
    });
}

// A missing flow is asked for once more before anything else. The content is collected only after
// that, so that it is worked out with a flow that has just arrived. The callback holds its own
// reference to the scenario and so doesn't depend on this module. Whether the flow is there in the
// end is checked by Play.
Promise<> FlowModule::Prepare() const {
    const bool lacksFlow = !scenario->IsPart() && !TryGetFlow(*scenario);
    return (lacksFlow ? FlowResourceConsumer::RetryUnusable() : Promise<>::Resolved()).Then([scenario = scenario] {
        RunContent content(*scenario);
        for (auto& quiz : MinigameGuiButtonManager::UniversalMinigames()) content.AddQuiz(quiz);
        return Promises::All({FetchPeople(content), content.Fetch()});
    });
}

// Stops the flow but leaves the state alone. With Ending set here, EndRun would refuse, and no
// Ended would reach the listeners. Without a flux Update returns at once, so the same problem
// isn't reported again in the next frame.
void FlowModule::GiveUp(const std::string& problem) {
    Console::Error(problem);
    StopFlow();
    ModuleManager::ExitToMainMenu(false, 0); // what was earned by then stays
    Popup::ShowMessage({}, Texts::Get("login_error_missing_resources"));
}

void FlowModule::Update() {
    if (!fluxer) return;
    // Keeps the answer of the previous look. In the first frame after the flow has stopped wentOn
    // is true and goesOn false; in the next both are false. The check for a covered screen below
    // therefore applies just once, at the moment of stopping, while a failure is noticed at any
    // look.
    const bool wentOn = std::exchange(goesOn, fluxer->GoesOn());
    if (goesOn) return;
    const std::string& name = scenario->scenarioToken;
    if (fluxer->HasFailed()) GiveUp("The scenario " + name + " ends, since its flow has failed.");
    // Later it is the learner who leaves.
    else if (wentOn && LoadingScreen::IsShown()) GiveUp("The flow of the scenario " + name + " leads nowhere.");
}

// The member is emptied first, so that a call that comes back in during Abort finds nothing to do.
// The handler goes before Abort as well, or an end reported from there would be taken for a
// regular one and lead to the summary.
void FlowModule::StopFlow() {
    if (auto flux = std::exchange(fluxer, nullptr)) {
        EventBus::Unsubscribe<FlowFinishedEvent>(&FlowModule::HandleFlowEnd);
        flux->Abort();
    }
}

// Can run several times for one module: from EndRun, again on Reset and at last when the object is
// destroyed. The later calls find no flux and set the same state.
void FlowModule::End() {
    StopFlow();
    state = ModuleState::Ending;
}

void FlowModule::HandleFlowEnd(const FlowFinishedEvent&) {
    Console::Log("Fluxer Ended");
    if (!Minigamer::HasActiveGame()) return ModuleManager::ExitToSummary();
    // The learner has just begun a quiz, which would lie over the summary. A branch that has failed ends it no more.
    ModuleManager::CurrentModule()->StopFlow();
    // If the run has been ended in another way by the time the quiz closes, EndRun refuses and the
    // summary doesn't come up.
    Execute::Promise::OnCondition([] { return !Minigamer::HasActiveGame(); }).Then(ModuleManager::CurrentModule(), [] {
        ModuleManager::ExitToSummary();
    });
}

void ModuleManager::Describe(TypeBuilder<ModuleManager>& type) {
    type.Field("debugFilter", &ModuleManager::debugFilter);
}

const Ref<FlowModule>& ModuleManager::CurrentModule() { return state->module; }
void ModuleManager::SetCurrentModule(Ref<FlowModule> value) { state->module = std::move(value); }
const std::vector<Ref<TaskSpawner>>& ModuleManager::Spawners() { return state->spawners; }

// Rounds to the nearest second, with halves going to the even number by default: a start at 40 and
// a clock at 52.5 give 12. It is 0 while the run loads. The start is cleared only when the next
// module is created, so the value goes on growing after the end and has to be read in time.
int ModuleManager::ScenarioPlayTime() {
    return state->startTime ? static_cast<int>(std::nearbyint(Clock::TimeSinceSceneLoad() - *state->startTime)) : 0;
}

bool ModuleManager::CanEndModule() { return !Minigamer::HasActiveGame() && !DialogManager::Instance()->IsInDialog(); }

void ModuleManager::Created() {
    state->manager = this;
    EventBus::Subscribe(Bind<&ModuleManager::HandleModuleSelected>(this));
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&ModuleManager::HandleModuleEnded>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&ModuleManager::HandleModuleReset>(this));
    EventBus::Subscribe<DialogEvent::Start>(Bind<&ModuleManager::HandleDialogStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&ModuleManager::HandleDialogEnd>(this));
    // Made ready ahead, since PlayScenario plays it as soon as a card is pressed.
    if (auto* entry = AudioClipCatalog::GetLocalClip(StartSound); entry && entry->Clip()) entry->Clip()->Prepare();
}

void ModuleManager::Destroyed() {
    // Another manager may have registered itself before this one goes, and its entry must stay.
    if (state->manager == this) state->manager = {};
}

Ref<XuiShowable> ModuleManager::ScenarioHud() { return FindShowable("ScenarioHud"); }
Ref<XuiShowable> ModuleManager::CountdownClock() { return FindShowable("CountdownClock"); }

// The module hangs below the manager's object and so can't outlive it. A second one is refused:
// the existing module has to go through Reset first.
void ModuleManager::CreateModuleObject(const Ref<Scenario>& scenario) {
    auto& manager = state->manager;
    if (!manager) return;
    if (state->module) {
        if (Allow(manager->debugFilter, DebugLevel::Warning))
            Console::Warning("Tried to create a module object while one already exists!");
        return;
    }
    SetCurrentModule(SceneObject::Create("ActiveScenario", &manager->Host())->AddComponent<FlowModule>());
    state->module->SetScenario(scenario);
    // Drops the start of the previous run, or a run that is left while it loads would report the
    // time since then.
    state->startTime = {};
}

void ModuleManager::PlayScenario(const Ref<Scenario>& scenario) {
    if (!FindFlowStep(*scenario) && !scenario->IsPart())
        return Console::Error(
            Log::Class(TypeOf<ModuleManager>(), "Cannot start scenario " + std::to_string(scenario->id) +
                                                    " - no Flow Step was found! Check Wrenfold settings."));
    AudioManager::Instance()->PlayClipByName(StartSound);
    // Created before the screen is covered, because StartCurrentModule needs it to be there. The
    // frame changes only under the loading screen.
    if (!state->module) CreateModuleObject(scenario);
    LoadingScreen::Show().Then([scenario] {
        ChangeFrame("Scenario");
        DecodeSounds(*scenario);
    });
}

// The start time is set before Play, since a flow that ends within that call already asks for the
// play time. Listeners of Started come earlier still and read 0.
static void BeginRun(const Ref<FlowModule>& module) {
    if (module->State() == ModuleState::Ending) return; // it was left before the shop was there
    EventBus::Publish(New<ModuleEvent::Started>(module->Scenario()));
    state->startTime = Clock::TimeSinceSceneLoad();
    if (auto hud = ModuleManager::ScenarioHud()) hud->Show();
    module->Play();
}

// Play waits for the content, and the learner can leave in the meantime. The module is therefore
// held by the callbacks rather than looked up again, and BeginRun checks its state.
void ModuleManager::StartCurrentModule() {
    auto module = state->module;
    if (!module) return Console::Error("Current module was not set!");
    module->Prepare().Then(
        module, [module] { BeginRun(module); },
        [module](const std::exception_ptr& problem) {
            Console::Exception(problem);
            module->GiveUp("Somebody of the scenario " + module->Scenario()->scenarioToken + " can't be had.");
        });
}

// Tells whether this call ended the run. The state turns to Ending before anything is published,
// so a listener that asks for another exit gets false and Ended goes out once. Challenges are
// settled before that event, and not at all when the learner quit. The added time goes on top: 300
// seconds played and 60 added are reported as 360.
static bool EndRun(bool wasQuit, int addedTime) {
    auto module = state->module;
    if (!module || module->State() == ModuleState::Ending) return false;
    module->End();
    if (!wasQuit) ChallengeViewManager::SettleAll();
    EventBus::Publish(
        New<ModuleEvent::Ended>(module->Scenario(), ModuleManager::ScenarioPlayTime() + addedTime, wasQuit));
    return true;
}

// The module stays behind in the state Ending, with its object. Only a Reset, from the way to the
// menu or a restart, takes it down.
void ModuleManager::ExitToSummary() {
    if (EndRun(false, 0)) ChangeFrame("Summary");
}

void ModuleManager::ExitToMainMenu(bool wasQuit, int addedTime) {
    if (!state->module) return;
    LoadingScreen::Show().Then([=] {
        // Covering the screen takes time, in which another exit or a restart can have removed the
        // module.
        if (!state->module) return;
        // The result doesn't matter here: coming from the summary the run has ended already, but
        // it still needs the Reset.
        EndRun(wasQuit, addedTime);
        EventBus::Publish(New<ModuleEvent::Reset>(state->module->Scenario()));
        ChangeFrame("MainMenu");
    });
}

// Goes through Reset and Selected, just as a new choice would, so the next run gets a fresh
// module. No Ended is published, so a run that is broken off this way adds nothing to the saved
// play time.
void ModuleManager::RestartCurrentModule() {
    auto module = state->module;
    if (!module) return;
    LoadingScreen::Show()
        .Then([module, scenario = module->Scenario()] {
            // Another exit was faster. The exception skips the remaining steps and is swallowed by
            // the last one, as this is no error.
            if (state->module != module) throw CancelledException("The run was left.");
            EventBus::Publish(New<ModuleEvent::Reset>(scenario));
            // What Reset has destroyed gets the rest of the frame to go before the next run is
            // built.
            return Execute::Promise::OnFrameEnd();
        })
        // Who writes a talk or a quiz sees what was published since.
        .Then([module] { return module->Scenario()->IsPart() ? ResourceProvider::BringNew() : Promise<>::Resolved(); })
        .Then([scenario = module->Scenario()] {
            if (Deeplink::LeadsToContent()) return ChangeFrame("MainMenu"); // which follows the link
            auto& catalogue = ScenarioData::Data();
            // Looked up by token, as the catalogue can hold a newer version than the one that was
            // played. A part, or a scenario that is no longer listed, is played again as it was.
            auto newest = catalogue && !scenario->IsPart() ? catalogue->GetScenario(scenario->scenarioToken) : nullptr;
            EventBus::Publish(New<ModuleEvent::Selected>(newest ? newest : scenario));
        })
        .Catch<CancelledException>([] {});
}

// The spawner lies below the module's object and goes with it. It is also listed, so that
// HandleModuleEnded can stop its activity while the object still exists.
Ref<TaskSpawner> ModuleManager::CreateTaskSpawner(const Ref<ModuleTaskSettings>& taskSettings) {
    if (!state->module) {
        Console::Error("Can't create spawner while there is no module running!");
        return {};
    }
    auto spawner = SceneObject::Create("TaskSpawner", &state->module->Host())->AddComponent<TaskSpawner>();
    spawner->ApplyTaskSettings(taskSettings);
    state->spawners.push_back(spawner);
    return spawner;
}

// Stops what is going on but leaves the module standing, since the summary may follow. The talk is
// ended first, while the rest of the run is still in place.
void ModuleManager::HandleModuleEnded() {
    if (DialogManager::Instance()->IsInDialog()) DialogManager::Instance()->EndDialog();
    ServerPlayerSettings::SetPlayTimeInSeconds(ServerPlayerSettings::PlayTimeInSeconds() + ScenarioPlayTime());
    ObservableTimer::StopTimer();
    // The list is emptied before the first spawner stops, so nothing that happens on stopping can
    // change it during the loop.
    for (auto& spawner : std::exchange(state->spawners, {}))
        if (spawner) spawner->StopActivity();
    if (auto hud = ScenarioHud())
        hud->Hide().Then([] {
            if (auto clock = CountdownClock()) clock->ImmediateVisibility(false);
        });
}

// Takes down the whole run, whether or not it has ended before. Without a module there is nothing
// to do, so a second Reset is harmless. The checks for the player and the audio are needed because
// either can be missing, for instance when the scene is on its way out.
void ModuleManager::HandleModuleReset() {
    if (!state->module) return;
    // Also what a talk that was broken off has just failed or achieved.
    if (AudioManager::Exists()) AudioManager::Instance()->StopAllChannels();
    Minigame::Selector::ResetAll();
    if (Player::Exists()) Player::Instance()->Tags().Clear();
    state->module->End(); // before anything that it waits for goes
    auto legs = Player::Exists() ? Player::Instance()->GetComponent<NavMeshAgentController>() : nullptr;
    if (legs) legs->StopHard();
    PlayerFreeze::ReleaseAll();
    PlayerFreeze::SetCanFindTask(false); // until the flow of the next one offers it
    Destroy(Ref<SceneObject>(&state->module->Host()));
    // CreateModuleObject refuses as long as a module is set, so the next scenario depends on this.
    SetCurrentModule({});
}

void ModuleManager::HandleDialogStart() { PlayerFreeze::Hold(PlayerFreeze::Reason::Dialogue); }
void ModuleManager::HandleDialogEnd() { PlayerFreeze::Release(PlayerFreeze::Reason::Dialogue); }

}
