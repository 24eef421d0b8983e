#pragma once

#include "app/scenario/Scenarios.h"
#include "app/shell/Shell.h"
#include "binding/BindingTypes.h"
#include "dialogue/Dialogue.h"
#include "flow/engine/FlowEngine.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "services/Services.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/config/App.h"
#include "startup/Startup.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

/// The classes of the menu, on a phone.
struct ShellTest : ScreenTest {
    explicit ShellTest(int width = 360, int height = 640) : ScreenTest(width, height) { AddClasses(); }
    ~ShellTest() override { EndEngine(); }

    static void AddClasses() {
        AddModel();
        AddFlowEngine();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddBindingTypes();
        AddGui();
        AddUi();
        AddMinigames();
        AddStartup();
        AddScenarios();
        AddShell();
    }
};

}
