#pragma once

#include "binding/Observable.h"
#include "ui/components/XuiButton.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

/// The menu at the side, which leads to the overlays.
class PlayerMenu final : public ObservableComponent {
    TYPE(PlayerMenu, ObservableComponent)
    static void Describe(TypeBuilder<PlayerMenu>& type);

public:
    /// Puts another entry before those that are there.
    static void AddButton(const std::string& labelToken, Action<> onClicked);

    bool HasTutorial() const { return hasTutorial; }

    // For buttons.
    void Toggle();
    void Close();
    void OnGameSettingsClicked();
    void OnPlayerSettingsClicked();
    void OnTutorialClicked();
    void OnSignOut();

protected:
    void Created() override;
    void Started() override;

private:
    Ref<XuiMovable> menu;
    Ref<XuiButton> buttonTemplate;
    Ref<UiRect> buttonParent;
    BoolObservable hasTutorial;
};

}
