/*
 * Calls the Add function of every room listed here, one after another, beginning with services and
 * the model and ending with startup, scenarios and the shell. A new room needs its call in this
 * sequence.
 */
#include "app/Rooms.h"

#include "app/scenario/Scenarios.h"
#include "app/shell/Shell.h"
#include "binding/BindingTypes.h"
#include "dialogue/Dialogue.h"
#include "flow/engine/FlowEngine.h"
#include "flow/nodes/FlowNodes.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "services/Services.h"
#include "startup/Startup.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

void AddRooms() {
    AddServices();
    AddModel();
    AddFlowEngine();
    AddWorld();
    AddDialogue();
    AddNpc();
    AddFlowNodes();
    AddBindingTypes();
    AddGui();
    AddUi();
    AddMinigames();
    AddStartup();
    AddScenarios();
    AddShell();
}

}
