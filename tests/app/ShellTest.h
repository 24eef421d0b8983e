#pragma once

#include "app/Rooms.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/config/App.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"

namespace merivo {

/// How those begin that flows always tell of their steps.
inline const std::initializer_list<std::string_view> FlowLines = {"Retrieving output from a 'Flow",
                                                                  "ExecutionMacroFluxNode.SelectExit",
                                                                  "MacroTemplateFluxNode.SelectExit",
                                                                  "PlayDialogue ",
                                                                  "Failed to start dialog ", // yet
                                                                  "WalkCharacterNode ",
                                                                  "TeleportCharacterNode ",
                                                                  "Variable '"};

/// The whole app, on a phone.
struct ShellTest : ScreenTest {
    explicit ShellTest(int width = 360, int height = 640) : ScreenTest(width, height) { AddRooms(); }
    ~ShellTest() override { EndEngine(); }
};

}
