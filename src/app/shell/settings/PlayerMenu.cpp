/*
 * Runs the side menu: its entries close the menu and then ask UiManager for an overlay or the
 * sign-out. The current menu registers itself in Created, and AddButton finds it there to add
 * entries from a template. The menu also closes at its start and whenever a module is reset.
 */
#include "app/shell/settings/PlayerMenu.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/shell/overlays/TutorialViewManager.h"
#include "app/shell/overlays/UiManager.h"
#include "engine/core/PerRun.h"
#include "foundation/events/EventBus.h"
#include "gui/texts/LocalizedUIText.h"

namespace merivo {

static PerRun<Ref<PlayerMenu>> instance;

void PlayerMenu::Describe(TypeBuilder<PlayerMenu>& type) {
    type.Field("menu", &PlayerMenu::menu)
        .Field("buttonTemplate", &PlayerMenu::buttonTemplate)
        .Field("buttonParent", &PlayerMenu::buttonParent)
        .Property("HasTutorial", &PlayerMenu::hasTutorial)
        .Method("Toggle", &PlayerMenu::Toggle)
        .Method("Close", &PlayerMenu::Close)
        .Method("OnGameSettingsClicked", &PlayerMenu::OnGameSettingsClicked)
        .Method("OnPlayerSettingsClicked", &PlayerMenu::OnPlayerSettingsClicked)
        .Method("OnTutorialClicked", &PlayerMenu::OnTutorialClicked)
        .Method("OnSignOut", &PlayerMenu::OnSignOut);
}

void PlayerMenu::Created() {
    *instance = this;
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&PlayerMenu::Close>(this));
}

void PlayerMenu::Started() {
    Close();
    hasTutorial.Set(this, TutorialViewManager::HasSlides());
}

void PlayerMenu::Toggle() {
    // While the menu is still moving it is in neither state, and a press is ignored.
    if (menu->State() == TransitionState::Shown) menu->Hide();
    else if (menu->State() == TransitionState::Hidden) menu->Show();
}

void PlayerMenu::Close() { menu->Hide(); }

void PlayerMenu::OnGameSettingsClicked() {
    Close();
    UiManager::RequestGameSettingsWindow();
}
void PlayerMenu::OnPlayerSettingsClicked() {
    Close();
    UiManager::RequestPlayerSettingsWindow();
}
void PlayerMenu::OnTutorialClicked() {
    Close();
    UiManager::RequestTutorial();
}
void PlayerMenu::OnSignOut() {
    Close();
    UiManager::RequestLogout();
}

void PlayerMenu::AddButton(const std::string& labelToken, Action<> onClicked) {
    auto self = *instance;
    // Entries added before a menu was created are dropped, so callers must come after Created.
    if (!self) return;
    auto button = Instantiate(self->buttonTemplate, &self->buttonParent->Host());
    button->Host().SetActive(true);
    button->Host().SetName("ScriptedButton");
    // The newest entry stands first: adding A and then B gives B, A.
    button->Host().SetSiblingIndex(0);
    button->Initialize();
    if (auto label = button->Host().FindBelow<LocalizedUIText>(Inactive::Include)) label->SetToken(labelToken);
    // Removes listeners that came along from the template, so that the new entry runs nothing but
    // its own action.
    button->OnClicked().Clear();
    button->OnClicked().AddListener(Bind(self.Get(), [self = self.Get(), onClicked] {
        self->Close();
        onClicked();
    }));
}

}
