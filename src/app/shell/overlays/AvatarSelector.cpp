/*
 * Lets learners pick a picture and saves it to their profile. The buttons are made once on
 * awaking; a ShowAvatarSelector event opens the panel, and each opening marks the picture in use.
 * A tap first moves the mark through ReportSelection and then calls SaveSelection, which reads the
 * shared currentSelection, so this order matters.
 */
#include "app/shell/overlays/AvatarSelector.h"

#include "app/AppUtils.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/UiEvent.h"
#include "engine/core/PerRun.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/texts/Texts.h"

namespace merivo {

static PerRun<Ref<AvatarSelectorButton>> currentSelection;

void AvatarSelectorButton::Describe(TypeBuilder<AvatarSelectorButton>& type) {
    type.Property("Icon", &AvatarSelectorButton::icon).Refers(&AvatarSelectorButton::avatar);
}

// To be called once for each button, since every call subscribes another click handler. A sprite
// that is loaded already is shown at once, any other when it arrives.
void AvatarSelectorButton::Init(const Ref<merivo::Avatar>& newAvatar, const Action<>& onClick) {
    avatar = newAvatar;
    if (avatar->GetSprite()) icon.Set(this, avatar->GetSprite());
    else avatar->LoadSprite().Then(this, [this](const Ref<Sprite>& late) { icon.Set(this, late); }).MarkHandled();
    OnClicked().Subscribe(onClick);
}

void AvatarSelector::Describe(TypeBuilder<AvatarSelector>& type) {
    type.Field("buttonTemplate", &AvatarSelector::buttonTemplate)
        .Field("scrollRect", &AvatarSelector::scrollRect)
        .Refers(&AvatarSelector::buttons);
}

// Empty as long as there is no user info. The result is compared with the URLs of the avatars, so
// it goes through FixExtensions first.
std::string AvatarSelector::UserAvatarUrl() {
    return User::Info() ? AvatarUtils::FixExtensions(User::Info()->avatarImageUrl) : std::string();
}

void AvatarSelector::OnAwake() {
    PopulateButtons();
    EventBus::Subscribe<UiEvent::ShowAvatarSelector>(Bind(this, [this] { Show(); }));
}

void AvatarSelector::OnShow() {
    OverlayPanel::OnShow();
    HighlightCurrentButton();
}

// The selection is reset along with the list, or it would still refer to a button that has been
// destroyed.
void AvatarSelector::PopulateButtons() {
    auto& grid = scrollRect->Content()->Host();
    Utils::DestroyChildren(grid);
    *currentSelection = {};
    buttons.clear();
    for (auto& set : AvatarUtils::AvatarSets())
        for (auto& avatar : set.avatars) {
            auto button = Instantiate(buttonTemplate, &grid);
            button->Host().SetActive(true);
            button->Initialize();
            button->Init(avatar, Bind(this, [this, button = button.Get()] {
                             ReportSelection(button);
                             SaveSelection();
                         }));
            buttons.push_back(button);
        }
}

// Only the former button is deselected, so at most one is marked as long as all marks are set
// through here.
void AvatarSelector::ReportSelection(const Ref<AvatarSelectorButton>& button) {
    if (auto& former = *currentSelection) former->Deselect();
    *currentSelection = button;
    button->Select();
}

void AvatarSelector::HighlightCurrentButton() {
    // Clears all of them, as ReportSelection knows of the last one only.
    for (auto& button : buttons) button->Deselect();
    if (buttons.empty()) return Console::Error("Tried to find current avatar but no buttons were found!", this);
    auto found = std::ranges::find(buttons, UserAvatarUrl(), [](auto& button) { return button->Avatar()->Url(); });
    // A picture that isn't on offer leaves the first button marked. That alone saves nothing; a
    // tap on it does.
    if (found == buttons.end()) found = buttons.begin();
    ReportSelection(*found);
    // The fourth of 12 buttons has index 3, a share of 0.25, and so the position 0.75, where 1 is
    // the top.
    float share = static_cast<float>(found - buttons.begin()) / static_cast<float>(buttons.size());
    Execute::OnEndOfFrame(Bind(this, [this, share] { scrollRect->SetVerticalPosition(1 - share); }));
}

void AvatarSelector::SaveSelection() {
    auto avatar = *currentSelection ? (*currentSelection)->Avatar() : nullptr;
    // Choosing the picture in use just closes the panel, without a request.
    if (!avatar || avatar->Url() == UserAvatarUrl()) {
        Hide();
        return;
    }
    AvatarUtils::SetLocalPlayerAvatar(avatar->Id())
        .Then(
            this,
            [this, avatar, id = User::Id()] {
                // The answer may come after another user has signed in, whose profile must not get
                // this picture.
                if (User::Id() != id) return CloseButton();
                // The URL changes before the profile is kept and the event goes out, so both work
                // with the new picture.
                User::Info()->avatarImageUrl = avatar->Url();
                User::OfflineUser::KeepProfile();
                Hide();
                Console::Log("Avatar updated to " + avatar->Title(), this);
                EventBus::Publish(New<UiEvent::UserInfoUpdated>());
            },
            [this](const std::exception_ptr& failure) {
                // The profile keeps its old picture, and the next opening marks that one again.
                Popup::ShowMessage(Texts::Get("info_connecting_to_quorlan_failed"), {}).MarkHandled();
                Hide();
                Console::Exception(failure, this);
            });
}

}
