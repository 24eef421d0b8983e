/*
 * Holds the data of the four kinds of survey: multiple choice, ranking, slider and free text. The
 * base carries the question and the settings for how it appears, and the kinds add what their
 * controls need. They share one page name, so the page has to tell them apart by type. The
 * settings can be taken over from a group's leader, and the once-only flag is written when a panel
 * reports its result.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// Surveys ask for an opinion. No answer is right or wrong, and none is scored.
class SurveyMinigameBase : public MinigameElementBase {
    TYPE(SurveyMinigameBase, MinigameElementBase)
    static void Describe(TypeBuilder<SurveyMinigameBase>& type);

public:
    std::string PageName() const override { return "survey/Page"; }
    /// Takes over how a group of surveys appears, but for `spawnOnlyOnce`.
    void PopulateFromGroupLeader(const SurveyMinigameBase& leader);
    // Kept with the learner's schedule.
    bool HasSpawnedOnlyOnce() const;
    void MarkSpawnedOnlyOnce();

    MediaElement question;
    bool hasIntro = false, hasOutro = false, canSkip = false;
    int spawnChance = 0;
    bool spawnSingle = false, spawnOnlyOnce = false;

protected:
    // Protected, so that a survey is created as one of its kinds.
    SurveyMinigameBase() = default;

private:
    std::string SpawnKey() const;
};

class SurveyMultipleChoiceMinigame final : public SurveyMinigameBase {
    TYPE(SurveyMultipleChoiceMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveyMultipleChoiceMinigame>& type);

public:
    int GetNumAnswers() const override { return 1; }
    std::vector<Ref<CompetenceAnswer>> answers;
};

class SurveyRankingMinigame final : public SurveyMinigameBase {
    TYPE(SurveyRankingMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveyRankingMinigame>& type);

public:
    // Stays 1 however many answers are listed: a ranking is given as one ordered whole.
    int GetNumAnswers() const override { return 1; }
    std::vector<Ref<CompetenceAnswer>> answers;
};

class SurveySliderMinigame final : public SurveyMinigameBase {
    TYPE(SurveySliderMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveySliderMinigame>& type);

public:
    int GetNumAnswers() const override { return 1; }
    LocalizedString from, to; ///< what the two ends mean
};

class SurveyFreeTextMinigame final : public SurveyMinigameBase {
    TYPE(SurveyFreeTextMinigame, SurveyMinigameBase)
public:
    int GetNumAnswers() const override { return 1; }
};

}
