#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"
#include "engine/ui/Image.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

/// A tab of the menu that shows how far the learner's team has grown: by one level for each certified scenario of the
/// client's first course.
class TeamScreen final : public ObservableComponent {
    TYPE(TeamScreen, ObservableComponent)
    static void Describe(TypeBuilder<TeamScreen>& type);

public:
    static constexpr int MinScenarioId = 2, MaxScenarioId = 6, TabIndex = 2;
    static bool AffectsTeam(const Scenario& scenario);
    static int TeamLevel();
    /// Of all scenarios together.
    int Score() const { return score; }
    /// Back to the first tab.
    void CloseTeamScreen();

protected:
    void Created() override;
    void Started() override;

private:
    void HandleCertified(const ModuleEvent::Certified& message);
    void Open();
    void Close();
    void ShowTeamScreen(int level, bool isNew);
    void ShowScore();
    void Celebrate(int level);

    Ref<Sprite> teamButtonIcon;
    Ref<XuiShowable> teamScreen;
    Ref<XuiMovable> newTeamPhoto, progressPanel;
    std::vector<Ref<SceneObject>> oldTeamImages, newTeamImages; ///< one for each level
    std::vector<Ref<Image>> progressBlips;                      ///< one for each step
    std::vector<Ref<UiRect>> progressChecks;
    IntObservable score;
};

/// Offers the client's surveys when they are due.
class SurveyChecker final : public Component {
    TYPE(SurveyChecker, Component)
public:
    static void CheckSurveys();

protected:
    void Created() override;
    void Started() override { CheckSurveys(); }
};

/// What flows of this client can do besides.
void AddClientNodes();

}
