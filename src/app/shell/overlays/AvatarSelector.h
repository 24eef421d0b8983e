/*
 * Declares the panel for choosing a picture and the button it makes for each avatar. The panel
 * fills its grid from buttonTemplate, and the buttons report taps through the action given to
 * Init.
 */
#pragma once

#include "app/shell/overlays/OverlayPanel.h"
#include "binding/Observable.h"
#include "engine/ui/ScrollView.h"
#include "services/backend/Avatars.h"
#include "ui/components/XuiButton.h"

namespace merivo {

class AvatarSelectorButton final : public XuiSelectableButton {
    TYPE(AvatarSelectorButton, XuiSelectableButton)
    static void Describe(TypeBuilder<AvatarSelectorButton>& type);

public:
    void Init(const Ref<merivo::Avatar>& newAvatar, const Action<>& onClick);
    Ref<Sprite> Icon() const { return icon; }
    const Ref<merivo::Avatar>& Avatar() const { return avatar; }

private:
    // Stays empty until the avatar's sprite has loaded.
    SpriteObservable icon;
    // Found again by its URL, but saved under its id.
    Ref<merivo::Avatar> avatar;
};

/// The pictures that learners can choose for themselves.
class AvatarSelector final : public OverlayPanel {
    TYPE(AvatarSelector, OverlayPanel)
    static void Describe(TypeBuilder<AvatarSelector>& type);

public:
    static std::string UserAvatarUrl();
    /// Makes it the chosen one.
    static void ReportSelection(const Ref<AvatarSelectorButton>& button);
    // Saves what ReportSelection was given last, so that has to be called first.
    void SaveSelection();

protected:
    void OnAwake() override;
    void OnShow() override;

private:
    void PopulateButtons();
    void HighlightCurrentButton();

    Ref<AvatarSelectorButton> buttonTemplate;
    Ref<ScrollView> scrollRect;
    // In the order of the grid, because the index of a button decides how far to scroll.
    std::vector<Ref<AvatarSelectorButton>> buttons;
};

}
