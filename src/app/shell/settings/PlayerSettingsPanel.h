/*
 * Declares the request that carries a new name, and the panel that sends it. The panel keeps the
 * name in its own fields only for display and for going back; the profile in User remains the
 * source.
 */
#pragma once

#include "app/shell/overlays/OverlayPanel.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Toggle.h"
#include "ui/components/XuiButton.h"

namespace merivo {

class PatchUsernameRequest final : public OwnAccountRequest {
    TYPE(PatchUsernameRequest, OwnAccountRequest)
    static void Describe(TypeBuilder<PatchUsernameRequest>& type);

public:
    explicit PatchUsernameRequest(std::string username) : username(std::move(username)) {}
    std::string username;
};

/// The learner's name and picture, and whether others see who it is.
class PlayerSettingsPanel final : public OverlayPanel {
    TYPE(PlayerSettingsPanel, OverlayPanel)
    static void Describe(TypeBuilder<PlayerSettingsPanel>& type);

public:
    // Depends on whether there are any avatar sets, which OnAwake checks once; false before that.
    bool CanEditAvatar() const { return canEditAvatar; }
    void SetUserName(const std::string& name);

    // What the learner does to the fields.
    void OnUserNameSelected(const std::string& text) { previousUserName = text; }
    void OnUserNameChanged(const std::string& name);
    void OnAnonymityChanged(bool isOn);

protected:
    void OnAwake() override;
    void OnShow() override;

private:
    void ShowProfile();
    // Apart from ShowProfile, so that the toggle can be renewed without touching a name being
    // written.
    void ShowAnonymity();
    void HandleUpdated();
    void OnAvatarClicked();
    void Rename(const std::string& name);

    Ref<XuiButton> avatarButton;
    Ref<RichTextUi> userNameText;
    Ref<InputField> userNameInput;
    Ref<Toggle> anonymityToggle;
    bool canEditAvatar = false;
    // Text of the field when it was last selected, put back after a declined, refused or unchanged
    // name.
    std::string previousUserName;
};

}
