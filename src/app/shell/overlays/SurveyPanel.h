/*
 * Declares the overlay that works through the surveys of one request at a time. The texts, the
 * icon and the switches are properties for the view, and their setters report changes by name. The
 * panel keeps the request until its surveys are done or postponed, a newer request replaces it or
 * the panel is destroyed.
 */
#pragma once

#include "app/shell/UiEvent.h"
#include "app/shell/overlays/OverlayPanel.h"
#include "binding/SetNotify.h"
#include "engine/drawing/Texture.h"

namespace merivo {

/// Invites the learner to surveys, one after another.
class SurveyPanel final : public OverlayPanel {
    TYPE(SurveyPanel, OverlayPanel)
    static void Describe(TypeBuilder<SurveyPanel>& type);

public:
    // Has to stay in lower case, as Link looks for it in a lower-cased copy.
    static constexpr std::string_view Token = "[userid]"; ///< stands for the learner in the links of surveys

    void ShowSurveys(UiEvent::ShowSurveys& request);

    // For its buttons.
    void TakeSurvey();
    void DeclineSurvey();
    void ShowAnySurvey();

    std::string Title() const { return title; }
    void SetTitle(std::string value) { SetNotify(this, title, std::move(value), "Title"); }
    std::string Description() const { return description; }
    void SetDescription(std::string value) { SetNotify(this, description, std::move(value), "Description"); }
    std::string ButtonText() const { return buttonText; }
    void SetButtonText(std::string value) { SetNotify(this, buttonText, std::move(value), "ButtonText"); }
    bool CanClose() const { return canClose; }
    void SetCanClose(bool value) { SetNotify(this, canClose, value, "CanClose"); }
    Ref<Texture> Icon() const { return icon; }
    void SetIcon(const Ref<Texture>& value);
    bool HasIcon() const { return hasIcon; }
    bool ShowWebGlPermissionReminder() const { return showWebGlPermissionReminder; }
    void SetShowWebGlPermissionReminder(bool value) {
        SetNotify(this, showWebGlPermissionReminder, value, "ShowWebGlPermissionReminder");
    }

protected:
    void OnAwake() override;
    void Started() override { SetShowWebGlPermissionReminder(false); }
    void OnHideComplete() override;
    void Destroyed() override;

private:
    void ShowNextSurveyInQueue();
    // Comes after the texts are set, as it may open the panel at once.
    void ShowWith(const Ref<Texture>& picture);
    /// To the next visit of the menu.
    void Postpone();
    std::string Link() const;

    std::string title{"title"}, description{"description"}, buttonText{"buttonText"};
    bool canClose = false, hasIcon = false, showWebGlPermissionReminder = false;
    Ref<Texture> icon;
    // Those still to come; the current one is taken out before it is shown.
    std::vector<Ref<ProjectSurvey>> surveysToShow;
    // Stays set after the panel has closed, and tells a late icon whether its survey is still the
    // one to show.
    Ref<ProjectSurvey> currentSurvey;
    Ref<UiEvent::ShowSurveys> currentEvent;
};

}
