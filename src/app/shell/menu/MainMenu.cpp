/*
 * Keeps the row of tabs, the notice and the logo of the current menu, which static calls reach
 * through a shared reference. A new tab is instantiated, joined to the button collection that
 * handles selection, and given its label, icon and handlers only after a delay. Each added tab
 * also realigns the whole row, since the former last tab has to lose its rounding. The notice is
 * worked out anew at each update.
 */
#include "app/shell/menu/MainMenu.h"

#include "engine/core/PerRun.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Enums.h"
#include "services/backend/DataStore.h"
#include "services/backend/Playthrough.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"

namespace merivo {

// Set by Created, so the static calls reach the menu that was created last.
static PerRun<Ref<MainMenu>> self;

void MainMenuButton::Describe(TypeBuilder<MainMenuButton>& type) {
    type.Property("Icon", &MainMenuButton::icon)
        .Property("Label", &MainMenuButton::label)
        .Field("labelToken", &MainMenuButton::labelToken)
        .Field("deselectedBackground", &MainMenuButton::deselectedBackground)
        .Field("selectedBackground", &MainMenuButton::selectedBackground);
}

void MainMenuButton::Started() { Localizer::Register(*this); }

void MainMenuButton::Initialize(const MainMenuButtonSetup& setup) {
    labelToken = setup.labelToken;
    SetIcon(setup.icon);
    Localize();
    if (auto button = GetComponent<XuiSelectableButton>()) {
        button->OnSelected().Subscribe(setup.onSelected);
        button->OnDeselected().Subscribe(setup.onDeselected);
        // AddButton delays this call, so ForceButtonSelection may have selected the tab before its
        // handlers were subscribed; the missed event is made up for here.
        if (button->IsSelected()) setup.onSelected(); // somebody was quicker
    }
}

void MainMenuButton::Localize() { SetLabel(Texts::Get(labelToken)); }

void MainMenuButton::SetAlignment(MainMenuButtonAlignment alignment) {
    using enum MainMenuButtonAlignment;
    if (alignment != Left && alignment != Right && alignment != None) ThrowUnknown("alignment", alignment);
    for (auto& background : {deselectedBackground, selectedBackground}) {
        if (!background) continue;
        // RoundedSide tells which side to flatten: a former last tab goes from Right to None when
        // another is added behind it.
        if (alignment == None) background->SetEdge(background->RoundedSide(), 0);
        else background->SetEdge(alignment == Left ? CornerImage::Side::Left : CornerImage::Side::Right, EdgeRadius);
    }
}

void MainMenu::Describe(TypeBuilder<MainMenu>& type) {
    type.Field("buttonTemplate", &MainMenu::buttonTemplate)
        .Field("buttonCollection", &MainMenu::buttonCollection)
        .Field("logoButton", &MainMenu::logoButton)
        .Property("BackgroundImage", &MainMenu::backgroundImage)
        .Property("HasBackgroundImage", &MainMenu::HasBackgroundImage)
        .Property("HasNotice", &MainMenu::hasNotice)
        .Property("Notice", &MainMenu::notice);
}

void MainMenu::Created() { *self = this; }

void MainMenu::Started() {
    // Testers reach their tools by the logo.
    if (logoButton) logoButton->SetIsInteractable(DataStore::IsForTesters());
    SetButtonAlignments();
}

/// Who has no network wants to know what becomes of the points.
void MainMenu::Update() {
    // Points at risk take precedence, even with a network. Online with nothing at risk, notice
    // still holds "note_offline", but hasNotice is false.
    const bool isAtRisk = Playthrough::IsAnyAtRisk();
    notice.Set(this, isAtRisk ? "note_unsaved" : "note_offline");
    hasNotice.Set(this, isAtRisk || App::State::IsOffline());
}

void MainMenu::SetBackgroundImage(const Ref<Sprite>& image) {
    if (auto menu = *self) menu->backgroundImage.Set(menu.Get(), image);
}

void MainMenu::SetButtonAlignments() {
    auto menu = *self;
    if (!menu) return;
    using enum MainMenuButton::MainMenuButtonAlignment;
    auto buttons = menu->buttonCollection->Host().FindAllBelow<MainMenuButton>();
    // Three tabs get Left, None and Right; a single one is the first and gets Left.
    for (size_t i = 0; i < buttons.size(); i++)
        buttons[i]->SetAlignment(i == 0 ? Left : i + 1 == buttons.size() ? Right : None);
}

void MainMenu::AddButton(const MainMenuButtonSetup& setup) {
    auto menu = *self;
    if (!menu) return;
    auto button = Instantiate(menu->buttonTemplate, &menu->buttonCollection->Host());
    button->Host().SetActive(true);
    menu->buttonCollection->AddButton(button->GetComponent<XuiSelectableButton>());
    SetButtonAlignments();
    // The setup is captured by copy, since the caller's object may be gone when this runs.
    Execute::Delayed(1, Bind(button.Get(), [button = button.Get(), setup] { button->Initialize(setup); }));
}

void MainMenu::ForceButtonSelection(int buttonIndex) {
    auto menu = *self;
    if (!menu) return;
    auto select = [menu, buttonIndex] { menu->buttonCollection->ForceSelect(buttonIndex); };
    // A hidden panel defers the selection until it shows. The listener is one-time, so later shows
    // don't select this tab again.
    auto panel = menu->GetComponent<XuiShowable>();
    if (!panel || panel->IsShown()) select();
    else panel->OnShowStart().AddOneTimeListener(Bind(menu.Get(), select));
}

void MainMenu::AddLogoButtonAction(Action<> action) {
    if (auto menu = *self; menu && menu->logoButton) menu->logoButton->OnClicked().AddListener(std::move(action));
}

}
