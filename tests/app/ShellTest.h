#pragma once

#include "app/Rooms.h"
#include "app/shell/menu/MainMenu.h"
#include "app/shell/menu/ScenarioView.h"
#include "engine/ui/Text.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/config/App.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// How those begin that flows always tell of their steps, and that of who plays again before the backend has answered.
inline const std::initializer_list<std::string_view> FlowLines = {"Retrieving output from a 'Flow",
                                                                  "ExecutionMacroFluxNode.SelectExit",
                                                                  "MacroTemplateFluxNode.SelectExit",
                                                                  "PlayDialogue ",
                                                                  "Failed to start dialog ", // yet
                                                                  "WalkCharacterNode ",
                                                                  "TeleportCharacterNode ",
                                                                  "Variable '",
                                                                  "Universal actor: Configuring ",
                                                                  "The previous playthrough was not closed/finished"};

/// What authors have set, as the product's content says it.
inline std::string SettingsDocument(std::initializer_list<std::pair<std::string, int>> values) {
    std::string settings;
    for (auto& [name, value] : values)
        settings += "<LocalizedSettings><Name>" + name + "</Name><Languages><LocalizedSetting><Language>default" +
                    "</Language><OptionalDataFloat><Name>" + name + "</Name><Value>" + std::to_string(value) +
                    "</Value></OptionalDataFloat></LocalizedSetting></Languages></LocalizedSettings>";
    return "<ArrayOfLocalizedSettingsCategory><LocalizedSettingsCategory><Name>App</Name><Settings>" + settings +
           "</Settings></LocalizedSettingsCategory></ArrayOfLocalizedSettingsCategory>";
}

/// The whole app, on a phone.
struct ShellTest : ScreenTest {
    explicit ShellTest(int width = 360, int height = 640) : ScreenTest(width, height) { AddRooms(); }
    ~ShellTest() override { EndEngine(); }

    /// On slow machines the cards can be open before the menu is there, and the tabs work a second after they came.
    static bool IsMenuReady() {
        auto menu = Scenes::FindActive<MainMenu>();
        return menu && menu->GetComponent<XuiShowable>()->IsShown() && ScenarioView::CanBeClicked() &&
               !LoadingScreen::IsShown() && std::ranges::all_of(Scenes::FindAllActive<MainMenuButton>(), [](auto& tab) {
                   return !tab->Host().Find("Label")->template GetComponent<TextGraphic>()->GetText().empty();
               });
    }
};

}
