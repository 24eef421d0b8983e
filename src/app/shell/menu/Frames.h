#pragma once

#include "app/shell/menu/Leaderboards.h"
#include "binding/scene/Storyboard.h"
#include "model/surveys/Surveys.h"

namespace merivo {

/// The menu with its music, before a scene of its own.
class MainMenuStoryboard final : public StoryboardFrame {
    TYPE(MainMenuStoryboard, StoryboardFrame)
    static void Describe(TypeBuilder<MainMenuStoryboard>& type);

public:
    static constexpr const char* MenuMusicName = "MenuMusic";

    void Enter() override;
    void Exit() override;
    void UpdatePlayerData();
    bool ShowLeaderboardsButton() const { return showLeaderboardsButton; }

    /// Offered at the next visit of the menu.
    static void AddSurveysToTake(const std::vector<Ref<ProjectSurvey>>& surveys);
    static void CheckSurveys();
    static void ShowSurveys();

    // What its entrance waits for, and what it doesn't.
    static Promise<> TryLoadMenuScene();
    static Promise<> DownloadAndPlayMenuMusic();

protected:
    void Created() override;
    void Started() override;
    void OnSubState(const std::string&) override {}

private:
    void ShowMenu();
    /// Straight to what a link names.
    void OpenLink();
    void HandleLink(const std::string& link);
    /// Who got no cards, since the backend didn't say which, may ask again.
    void SeeToScenarios();

    BoolObservable showLeaderboardsButton{true};
    bool hasNewLink = false;
    Ref<LeaderboardEntry> localPlayerView;
};

/// A run.
class ScenarioStoryboard final : public StoryboardFrame {
    TYPE(ScenarioStoryboard, StoryboardFrame)
public:
    void Enter() override;

protected:
    void OnSubState(const std::string&) override {}
};

/// How it went.
class SummaryStoryboard final : public StoryboardFrame {
    TYPE(SummaryStoryboard, StoryboardFrame)
public:
    void Enter() override;
    void Exit() override;

protected:
    void OnSubState(const std::string&) override {}
};

}
