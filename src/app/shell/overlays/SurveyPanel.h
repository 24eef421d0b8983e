#pragma once

#include "app/shell/UiEvent.h"
#include "app/shell/overlays/OverlayPanel.h"
#include "engine/drawing/Texture.h"

namespace merivo {

/// Invites the learner to surveys, one after another.
class SurveyPanel final : public OverlayPanel {
    TYPE(SurveyPanel, OverlayPanel)
    static void Describe(TypeBuilder<SurveyPanel>& type);

public:
    static constexpr std::string_view Token = "[userid]"; ///< stands for the learner in the links of surveys

    void ShowSurveys(UiEvent::ShowSurveys& request);

    // For its buttons.
    void TakeSurvey();
    void DeclineSurvey();
    void ShowAnySurvey();

    std::string Title() const { return title; }
    std::string Description() const { return description; }
    std::string ButtonText() const { return buttonText; }
    bool CanClose() const { return canClose; }
    Ref<Texture> Icon() const { return icon; }
    bool HasIcon() const { return hasIcon; }
    bool ShowWebGlPermissionReminder() const { return false; }

protected:
    void OnAwake() override;
    void OnHideComplete() override;
    void Destroyed() override;

private:
    void ShowNextSurveyInQueue();
    void ShowWith(const Ref<Texture>& picture);
    /// To the next visit of the menu.
    void Postpone();
    std::string Link() const;

    std::string title{"title"}, description{"description"}, buttonText{"buttonText"};
    bool canClose = false, hasIcon = false;
    Ref<Texture> icon;
    std::vector<Ref<ProjectSurvey>> surveysToShow;
    Ref<ProjectSurvey> currentSurvey;
    Ref<UiEvent::ShowSurveys> currentEvent;
};

}
