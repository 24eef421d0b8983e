/*
 * Shows the learner's name and anonymity from the profile and sends changes to the backend. A new
 * name passes from the input field through a question to Rename, and reaches the profile only when
 * the backend has accepted it; until then previousUserName is what the panel returns to. Anonymity
 * goes to LocalPlayerSettings, which changes the profile at once. Both announce success with
 * UserInfoUpdated, which also refreshes this panel.
 */
#include "app/shell/settings/PlayerSettingsPanel.h"

#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/UiEvent.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "model/notifications/Notification.h"
#include "services/backend/ApiRequestException.h"
#include "services/backend/Avatars.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"

namespace merivo {

static std::string ProfileName() { return User::Info() ? User::Info()->username : std::string(); }

void PatchUsernameRequest::Describe(TypeBuilder<PatchUsernameRequest>& type) {
    type.Field("username", &PatchUsernameRequest::username);
}

void PlayerSettingsPanel::Describe(TypeBuilder<PlayerSettingsPanel>& type) {
    type.Field("avatarButton", &PlayerSettingsPanel::avatarButton)
        .Field("userNameText", &PlayerSettingsPanel::userNameText)
        .Field("userNameInput", &PlayerSettingsPanel::userNameInput)
        .Field("anonymityToggle", &PlayerSettingsPanel::anonymityToggle)
        .Property("CanEditAvatar", &PlayerSettingsPanel::CanEditAvatar);
}

void PlayerSettingsPanel::OnAwake() {
    canEditAvatar = !AvatarUtils::AvatarSets().empty();
    using Self = PlayerSettingsPanel;
    EventBus::Subscribe<UiEvent::ShowPlayerSettings>(Bind(this, [this] { Show(); }));
    EventBus::Subscribe<UiEvent::UserInfoUpdated>(Bind<&Self::HandleUpdated>(this));
    avatarButton->OnClicked().Subscribe(Bind<&Self::OnAvatarClicked>(this));
    userNameInput->Selected().Subscribe(Bind<&Self::OnUserNameSelected>(this));
    userNameInput->Submitted().Subscribe(Bind<&Self::OnUserNameChanged>(this));
    // However editing ends, the field returns to the name in the profile, so an unfinished text
    // doesn't stay.
    userNameInput->EndedEdit().Subscribe(Bind<&Self::ShowProfile>(this));
    anonymityToggle->Changed().Subscribe(Bind(this, [this](bool isOn) {
        if (isOn != LocalPlayerSettings::UseAnonymity()) OnAnonymityChanged(isOn); // else it only shows what holds
    }));
    // The backend hears of it at each start, should it have missed it.
    if (const bool isAnonymous = LocalPlayerSettings::UseAnonymity(); isAnonymous != anonymityToggle->IsOn())
        LocalPlayerSettings::SetUseAnonymity(isAnonymous);
    // Must follow the comparison above: it sets the toggle to the stored value, after which the
    // two would no longer differ.
    ShowProfile();
}

void PlayerSettingsPanel::OnShow() {
    OverlayPanel::OnShow();
    ShowProfile();
}

void PlayerSettingsPanel::ShowProfile() {
    SetUserName(ProfileName());
    ShowAnonymity();
}

void PlayerSettingsPanel::HandleUpdated() {
    // Only the name field is spared during editing; the toggle is brought up to date in either
    // case.
    if (userNameInput->IsEditing()) ShowAnonymity(); // what is being written stays
    else ShowProfile();
}

void PlayerSettingsPanel::ShowAnonymity() { anonymityToggle->SetOn(LocalPlayerSettings::UseAnonymity()); }

void PlayerSettingsPanel::SetUserName(const std::string& name) {
    userNameText->SetText(name);
    userNameInput->SetTextQuietly(name);
}

void PlayerSettingsPanel::OnAvatarClicked() {
    if (canEditAvatar) EventBus::Publish(New<UiEvent::ShowAvatarSelector>());
}

void PlayerSettingsPanel::OnAnonymityChanged(bool isOn) { LocalPlayerSettings::SetUseAnonymity(isOn); }

void PlayerSettingsPanel::OnUserNameChanged(const std::string& name) {
    // Blank names and names that differ only in case, such as "anna" for "Anna", count as
    // unchanged: the old name returns and nothing is sent.
    if (IsNullOrWhiteSpace(name) || EqualsIgnoringCase(name, ProfileName())) return SetUserName(previousUserName);
    // The name is captured for the answer, because the end of editing may have put the old one
    // back into the field by then.
    Popup::ShowPrompt(Texts::Get("lbl_change_username"), Texts::GetFilled("txt_change_username", {name}),
                      Texts::Get("btn_accept"), Texts::Get("btn_decline"))
        .Then(this, [this, name](PopupAnswer answer) {
            if (answer == PopupAnswer::Accept) Rename(name);
            else SetUserName(previousUserName);
        });
}

/// What went wrong on the way, without the address.
static std::string ErrorOf(const std::exception_ptr& failure) {
    std::string text = MessageOf(failure);
    // Replaces the general message only if the exception carries a web request; otherwise the
    // first text stands.
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& refusal) {
        if (refusal.WebRequest()) text = refusal.WebRequest()->Error();
    });
    return text;
}

static std::string WhyRefused(const std::exception_ptr& failure) {
    std::optional<std::string> reason;
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& refusal) {
        // Only status 422 carries a reason about the name itself. An answer with the message
        // "taken" looks up the text "username.invalid.taken".
        if (refusal.StatusCode() != 422) return;
        if (auto answer = refusal.TryGetResponse<ResponseHelper::Default>())
            reason = Texts::TryGet("username.invalid." + answer->message);
    });
    // Also reached by a 422 whose reason has no text.
    return reason ? *reason : Texts::Get("connection_problem");
}

void PlayerSettingsPanel::Rename(const std::string& name) {
    API::Request(New<PatchUsernameRequest>(name))
        .Then(
            this,
            [this, name, id = User::Id()](const auto&) {
                // The answer belongs to the learner who asked; after a change of learner it must
                // not rename the next one.
                if (User::Id() != id) return;
                User::Info()->username = name;
                User::OfflineUser::KeepProfile();
                // Set directly, because HandleUpdated leaves the name alone while the field is
                // being edited.
                SetUserName(name);
                EventBus::Publish(New<UiEvent::UserInfoUpdated>());
            },
            [this](const std::exception_ptr& failure) {
                Console::Error(GetType().Name() + " ~ " + ErrorOf(failure), this);
                SetUserName(previousUserName);
                ErrorNotification::Tell(WhyRefused(failure), 5);
                // When the connection failed, the backend may have taken the new name all the
                // same, so the profile is fetched to find out. After a refusal the old name simply
                // stays.
                if (IsNetworkFailure(failure)) LocalPlayerSettings::AskWhatHolds();
            })
        .MarkHandled();
}

}
