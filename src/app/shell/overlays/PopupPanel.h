#pragma once

#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/overlays/OverlayPanel.h"

namespace merivo {

/// A message, or a question with two answers.
class PopupPanel final : public OverlayPanel {
    TYPE(PopupPanel, OverlayPanel)
    static void Describe(TypeBuilder<PopupPanel>& type);

public:
    void ShowPopup(const Ref<Popup>& popup);
    /// Hidden, and its last request has its answer.
    bool IsFree();

    // For its buttons.
    void AcceptButtonClicked() { Answer(PopupAnswer::Accept, "Accepted."); }
    void DeclineButtonClicked() { Answer(PopupAnswer::Decline, "Rejected."); }

    std::string Title() const { return title; }
    std::string Content() const { return content; }
    std::string AcceptText() const { return acceptText; }
    std::string DeclineText() const { return declineText; }
    bool ShowTitle() const { return showTitle; }
    bool ShowContent() const { return showContent; }
    bool ShowAccept() const { return showAccept; }
    bool ShowDecline() const { return showDecline; }

protected:
    void OnHideComplete() override;
    void Destroyed() override;

private:
    void Answer(PopupAnswer answer, const char* line);

    std::string title{"popupTitle"}, content{"popupContent"}, acceptText{"accept"}, declineText{"decline"};
    bool showTitle = true, showContent = true, showAccept = true, showDecline = true;
    void Place(bool below);

    Ref<UiRect> dialog;
    Ref<Popup> currentPromptEvent;
    std::optional<PopupAnswer> currentAnswer;
};

/// Shows whatever popups are asked for, at once and each on a panel of its own.
class PopupManager final : public Component {
    TYPE(PopupManager, Component)
    static void Describe(TypeBuilder<PopupManager>& type);

public:
    void OnPopup(Popup& popup) { SpawnPopup(&popup); }
    void SpawnPopup(const Ref<Popup>& popup);
    Ref<PopupPanel> GetOrCreatePopupPanel();
    void Test() { Popup::ShowMessage("Test", "Test Content", "OK"); }

protected:
    void Created() override;

private:
    DebugLevel debugFilter = DebugLevel::Warning;
    Ref<PopupPanel> panelTemplate;
    std::vector<Ref<PopupPanel>> pool;
};

}
