/*
 * Sets up the app's world for scenario tests and records what happens as text that a test can
 * compare. The base fixture registers the modules, loads the sounds and builds a player that also
 * carries the main camera. The fixture derived from it adds a storyboard of recording frames and a
 * module manager, and listens for module events. Frame changes and events each gather in a string,
 * and the Take methods hand that string over and empty it, so every check sees just what came
 * since the last one.
 */
#pragma once

#include "app/scenario/Scenarios.h"
#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/scene/TwoStateObject.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "app/scenario/tasks/TaskSpawner.h"
#include "app/shell/Shell.h"
#include "binding/BindingTypes.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/Dialogue.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "flow/engine/FlowEngine.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "model/Model.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/Npc.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/LoadingScreen.h"
#include "world/World.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"

namespace merivo {

class TestFrame final : public StoryboardFrame {
    TYPE(TestFrame, StoryboardFrame)
public:
    // Static, so it outlives a single test; the fixture's constructor clears it, or names from an
    // earlier test would show up in the next.
    static inline std::string entered;
    // Appends the name and a space: going from MainMenu to Scenario leaves "MainMenu Scenario ".
    void Enter() override {
        StoryboardFrame::Enter();
        entered += Name() + " ";
    }

protected:
    void OnSubState(const std::string&) override {}
};

struct ScenarioTest : ScreenTest {
    ScenarioTest() {
        AddBindingTypes();
        AddModel();
        AddFlowEngine();
        AddGui();
        AddUi();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddScenarios();
        AddShell();
        // The type has to be registered before a scene that names "TestFrame" among its components
        // is loaded.
        Types::Add<TestFrame>();
        TestFrame::entered.clear();
        scene.Load(R"({"name": "Sounds", "template": "Templates/World/Sounds"})");
        player = Object("Player")->AddComponent<Player>();
        player->Host().AddComponent<NavMeshAgentController>();
        player->Host().AddComponent<Camera>();
        player->Host().SetTag("MainCamera");
    }

    std::string TakeEntered() { return std::exchange(TestFrame::entered, {}); }
    Ref<Player> player;
};

/// A whole run, from the card to the menu.
struct RunTest : ScenarioTest {
    RunTest() {
        scene.Load(R"({"name": "Board", "components": [{"type": "Storyboard", "startFrame": "MainMenu"}], "children": [
            {"name": "MainMenu", "components": ["TestFrame"]}, {"name": "Scenario", "components": ["TestFrame"]},
            {"name": "Summary", "components": ["TestFrame"]}]})");
        scene.Load(R"({"name": "Manager", "components": ["ModuleManager"]})");
        EventBus::Subscribe<ModuleEvent>(
            [this](const ModuleEvent& message) { told += message.GetType().Name() + " "; });
        // Lets the start frame be entered and then throws that record away, so a test begins with
        // an empty one.
        Run(0.1);
        TakeEntered();
    }
    // Without a flow the scenario keeps its id and token but has no steps, which lets a test see
    // what happens when there is nothing to run.
    static Ref<Scenario> MakeScenario(bool hasFlow) {
        auto scenario = New<Scenario>();
        scenario->id = 7;
        scenario->scenarioToken = "intro";
        if (hasFlow) {
            auto step = New<ScenarioFlow>();
            step->flowId = "flow-a";
            scenario->steps.push_back(step);
        }
        return scenario;
    }
    std::string TakeTold() { return std::exchange(told, {}); }
    std::string told;
};

}
