/*
 * Declares the panel that shows one Popup and the manager that spreads popups over a pool of such
 * panels. ShowPopup copies the popup's texts into properties whose setters report changes by name,
 * so what is bound to them can follow. The panel holds on to the popup until it is hidden or the
 * popup is rejected.
 */
#pragma once

#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/overlays/OverlayPanel.h"
#include "binding/SetNotify.h"
#include "engine/ui/Text.h"

namespace merivo {

/// A message, or a question with two answers.
class PopupPanel final : public OverlayPanel {
    TYPE(PopupPanel, OverlayPanel)
    static void Describe(TypeBuilder<PopupPanel>& type);

public:
    // Call it on a free panel: it replaces the current popup without settling it.
    void ShowPopup(const Ref<Popup>& popup);
    /// Hidden, and its last request has its answer.
    bool IsFree();

    // For its buttons.
    void AcceptButtonClicked() { Answer(PopupAnswer::Accept, "Accepted."); }
    void DeclineButtonClicked() { Answer(PopupAnswer::Decline, "Rejected."); }

    std::string Title() const { return title; }
    void SetTitle(std::string value) { SetNotify(this, title, std::move(value), "Title"); }
    std::string Content() const { return content; }
    void SetContent(std::string value) { SetNotify(this, content, std::move(value), "Content"); }
    std::string AcceptText() const { return acceptText; }
    void SetAcceptText(std::string value) { SetNotify(this, acceptText, std::move(value), "AcceptText"); }
    std::string DeclineText() const { return declineText; }
    void SetDeclineText(std::string value) { SetNotify(this, declineText, std::move(value), "DeclineText"); }
    bool ShowTitle() const { return showTitle; }
    void SetShowTitle(bool value) { SetNotify(this, showTitle, value, "ShowTitle"); }
    bool ShowContent() const { return showContent; }
    void SetShowContent(bool value) { SetNotify(this, showContent, value, "ShowContent"); }
    bool ShowAccept() const { return showAccept; }
    void SetShowAccept(bool value) { SetNotify(this, showAccept, value, "ShowAccept"); }
    bool ShowDecline() const { return showDecline; }
    void SetShowDecline(bool value) { SetNotify(this, showDecline, value, "ShowDecline"); }
    bool IsWarning() const { return isWarning; }
    void SetIsWarning(bool value) { SetNotify(this, isWarning, value, "IsWarning"); }

protected:
    void OnHideComplete() override;
    void Destroyed() override;

private:
    void Answer(PopupAnswer answer, const char* line);

    // Placeholders; ShowPopup sets all four before the panel opens.
    std::string title{"popupTitle"}, content{"popupContent"}, acceptText{"accept"}, declineText{"decline"};
    bool showTitle = true, showContent = true, showAccept = true, showDecline = true, isWarning = false;
    void Place(bool below);
    void RaiseOverCover();

    Ref<UiRect> dialog;
    Ref<Text> headline;
    // Null while nobody waits for an answer; IsFree relies on that.
    Ref<Popup> currentPromptEvent;
    // Empty until a button is pressed, which tells an answered popup from one closed by a click
    // outside.
    std::optional<PopupAnswer> currentAnswer;
};

/// Shows whatever popups are asked for, at once and each on a panel of its own.
class PopupManager final : public Component {
    TYPE(PopupManager, Component)
    static void Describe(TypeBuilder<PopupManager>& type);

public:
    void OnPopup(Popup& popup) { SpawnPopup(&popup); }
    void SpawnPopup(const Ref<Popup>& popup);
    // The caller has to pass the panel on to ShowPopup before asking again, as nothing marks it as
    // taken until then.
    Ref<PopupPanel> GetOrCreatePopupPanel();
    void Test() { Popup::ShowMessage("Test", "Test Content", "OK"); }

protected:
    void Created() override;

private:
    DebugLevel debugFilter = DebugLevel::Warning;
    Ref<PopupPanel> panelTemplate;
    // Starts with the template and only grows, up to the largest number of popups open at once.
    std::vector<Ref<PopupPanel>> pool;
};

}
