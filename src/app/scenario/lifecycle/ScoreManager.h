#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"
#include "dialogue/DialogResult.h"
#include "services/backend/replies/PlaythroughData.h"

namespace merivo {

class Playthrough;
class ScoreEventMessage;
class StreakBonusView;

/// What a run has earned, as the backend is told.
class ScenarioScores {
public:
    static constexpr const char* ScoreCategory = "Total";
    explicit ScenarioScores(int maxScore = 0) : maxScore(maxScore) {}

    void AddScore(int score);
    void AddTimeData(int playTime);
    void ResetScores() { subScores.clear(); }

    int MaxScore() const { return maxScore; }
    int CurrentScore() const;
    const std::vector<PlaythroughScore>& SubScores() const { return subScores; }

private:
    PlaythroughScore& Entry(const char* category);
    int maxScore;
    std::vector<PlaythroughScore> subScores;
};

/// Counts the points of a run, and reports it at its end. Points outside a run don't count.
class ScoreManager final : public Lowlander<ScoreManager> {
    TYPE(ScoreManager, Lowlander<ScoreManager>)
    static void Describe(TypeBuilder<ScoreManager>& type);

public:
    // They stay until the next run begins.
    static int GetCurrentScore() { return Exists() ? Self()->CurrentScore() : 0; }
    static int GetCurrentStars() { return Exists() ? Self()->CurrentStars() : 0; }
    /// In place of all that was earned.
    static void SetScore(int value);

    // What a run does by itself.
    static void StartScoring(const Ref<Scenario>& scenario);
    static void StopScoring() { Self()->canScore = false; }
    static void AddScore(const ScoreEventMessage& score);
    static void PlayScoreSound(const ScoreEventMessage& score);
    /// Tells the backend.
    static void PostPlaythrough();
    /// Those that a setting of this name lists, once all of them are there.
    static Promise<std::vector<std::string>> DownloadSounds(const std::string& category);

    void HandleModuleStarted(const ModuleEvent::Started& message) { StartScoring(message.Scenario()); }
    void HandleModuleEnded(const ModuleEvent::Ended& message);
    void HandleModuleReset() { StopScoring(); }
    void HandleScoreEvent(const ScoreEventMessage& message);

    int CurrentScore() const { return currentScore; }
    /// From 0 to 1.
    float CurrentScorePercent() const;
    int CurrentStars() const;

protected:
    void OnAwake() override;
    void OnStart() override;

private:
    void ShowScore() { currentScore.Set(this, scores.CurrentScore(), "CurrentScore"); }

    IntObservable currentScore{0, DependentProperties{"CurrentScorePercent", "CurrentStars"}};
    std::vector<std::string> scoreUpSoundNames, scoreDownSoundNames;
    Ref<Playthrough> currentPlaythrough;
    ScenarioScores scores;
    bool canScore = false;
};

/// Lights a row of successes for each dialogue that was led in the best way.
class PerfectDialogueStreakBonusCatcher final : public Lowlander<PerfectDialogueStreakBonusCatcher> {
    TYPE(PerfectDialogueStreakBonusCatcher, Lowlander<PerfectDialogueStreakBonusCatcher>)
    static void Describe(TypeBuilder<PerfectDialogueStreakBonusCatcher>& type);

public:
    static void RegisterStreakBonus(std::vector<std::string> categories, Ref<StreakBonusView> view);

protected:
    void OnAwake() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleSelected(const DialogEvent::NodeSelected& message);
    void HandleEnd(const DialogEvent::End& message);
    void HandleReset();

    std::vector<std::string> perfectDialogueScoreCategories;
    Ref<StreakBonusView> view;
    std::vector<DialogResult> results; ///< of the dialogues that run or stand still
};

}
