#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"

namespace merivo {

class Flow;
class FlowFinishedEvent;
class Flux;
class ModuleTaskSettings;
class TaskSpawner;
class XuiShowable;

enum class ModuleState { SettingUp = 0, WaitingToRun = 1, Running = 2, Ending = 3 };

/// The running scenario. All that belongs to the run lies below its object, and goes with it.
class FlowModule final : public Component {
    TYPE(FlowModule, Component)
    static void Describe(TypeBuilder<FlowModule>& type);

public:
    const Ref<merivo::Scenario>& Scenario() const { return scenario; }
    void SetScenario(Ref<merivo::Scenario> value) { scenario = std::move(value); }
    ModuleState State() const { return state; }

    /// Has those whom the flow brings in on the device, what they say and the pictures of its quizzes, so that all of
    /// it also comes when the network has gone by then.
    Promise<> Prepare() const;
    void Play();
    /// The flow does nothing more.
    void End();
    /// To the menu, since the run can't go on. Tells the learner what helps.
    void GiveUp(const std::string& problem);
    /// That of its first step that is one; none when it was not delivered.
    static Ref<Flow> TryGetFlow(const merivo::Scenario& scenario);
    /// Of the one that runs.
    static void HandleFlowEnd(const FlowFinishedEvent& message);

protected:
    void Destroyed() override { End(); }
    /// Looks whether a flow that is over has failed, or has left the screen covered.
    void Update() override;

private:
    void PlayPart();
    void StopFlow();

    Ref<Flux> fluxer;
    Ref<merivo::Scenario> scenario;
    ModuleState state = ModuleState::SettingUp;
    bool goesOn = true; ///< the flow, when it was last looked at
};

/// Runs one scenario at a time, from the card that asks for it to the way back to the menu.
class ModuleManager final : public Component {
    TYPE(ModuleManager, Component)
    static void Describe(TypeBuilder<ModuleManager>& type);

public:
    /// None between two runs.
    static const Ref<FlowModule>& CurrentModule();
    static void SetCurrentModule(Ref<FlowModule> value);
    /// In whole seconds since the start.
    static int ScenarioPlayTime();
    /// Not in the middle of a quiz or a talk.
    static bool CanEndModule();

    // What the scene shows during a run; none where it has no such panel.
    static Ref<XuiShowable> ScenarioHud();
    static Ref<XuiShowable> CountdownClock();

    static void PlayScenario(const Ref<Scenario>& scenario);
    /// The running scenario. There is one at a time.
    static void CreateModuleObject(const Ref<Scenario>& scenario);
    /// Once the screen is covered.
    static void StartCurrentModule();
    static void ExitToSummary();
    /// Ends the run if it still goes on, and takes everything away.
    static void ExitToMainMenu(bool wasQuit, int addedTime);
    /// The same scenario, anew.
    static void RestartCurrentModule();

    /// Of the current run.
    static const std::vector<Ref<TaskSpawner>>& Spawners();
    /// None outside a run.
    static Ref<TaskSpawner> CreateTaskSpawner(const Ref<ModuleTaskSettings>& taskSettings);

    void HandleModuleSelected(const ModuleEvent::Selected& message) { PlayScenario(message.Scenario()); }
    void HandleModuleEnded();
    void HandleModuleReset();
    void HandleDialogStart();
    void HandleDialogEnd();

protected:
    void Created() override;
    void Destroyed() override;

private:
    DebugLevel debugFilter = DebugLevel::Warning;
};

}
