/*
 * Defines the kinds of elements that a quiz can hold, as data with a few rules on top. Each kind
 * tells how many answers make a full result, and some also tell which answers are scored, under
 * which group and on which page they are played. The base class combines the first two into the
 * highest score. Kinds that leave `ScoredAnswers` alone inherit an empty list, for which that sum
 * is 0. Two bases, for multiple choice and for surveys, carry what their kinds share.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// Makes all kinds of elements and answers known to documents.
void AddMinigameElements();

class MultipleChoiceMinigameElement : public MinigameElementBase {
    TYPE(MultipleChoiceMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<MultipleChoiceMinigameElement>& type);

public:
    // One answer is enough, however many are right; a kind that wants more overrides this.
    int GetNumAnswers() const override { return 1; }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override;
    std::string ScoreGroup() const override { return "Multiple Choice"; }
    bool HasVideo() const override { return question.HasVideo(); }
    // Counts the flags of the answers themselves and doesn't rely on `numCorrect`.
    int CountCorrect() const;

    MediaElement question;
    int numCorrect = 0, numCorrectRequired = 0;
    std::vector<Ref<MultipleChoiceAnswer>> answers;

protected:
    // Protected, so that only the kinds derived from it can be created.
    MultipleChoiceMinigameElement() = default;
};

class MultipleChoiceTextMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(MultipleChoiceTextMinigameElement, MultipleChoiceMinigameElement)
public:
    // Never asks for more than two: one right answer gives 1, two give 2, and five still give 2.
    // The highest score then counts the first two right ones.
    int GetNumAnswers() const override { return CountCorrect() > 1 ? 2 : 1; }
};

class MultipleChoiceImagesMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(MultipleChoiceImagesMinigameElement, MultipleChoiceMinigameElement)
    static void Describe(TypeBuilder<MultipleChoiceImagesMinigameElement>& type);

public:
    int answerCount = 0; ///< how many pictures are shown
};

// Differs from its base by its type alone, which is enough for code that asks for just this kind.
class ImageCarouselMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(ImageCarouselMinigameElement, MultipleChoiceMinigameElement)
};

class BubblesMinigameElement final : public MinigameElementBase {
    TYPE(BubblesMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<BubblesMinigameElement>& type);

public:
    // Pictures and texts follow different rules here, so `isImageAnswers` changes the number as
    // well as the page.
    int GetNumAnswers() const override;
    std::string ScoreGroup() const override { return "Bubbles"; }
    std::string PageName() const override { return isImageAnswers ? "BubblesImage" : "BubblesText"; }
    bool HasVideo() const override { return question.HasVideo(); }
    // Goes by the flags of the answers, as with multiple choice.
    int CountCorrect() const;

    MediaElement question;
    int numCorrect = 0, numCorrectRequired = 0;
    bool isImageAnswers = false;
    std::vector<Ref<MultipleChoiceAnswer>> answers;
};

/// The question's picture has places to find.
class HotspotMinigameElement final : public MinigameElementBase {
    TYPE(HotspotMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<HotspotMinigameElement>& type);

public:
    // 0 means that every place has to be found. With five places and 2 required the result is 2.
    int GetNumAnswers() const override {
        return numCorrectRequired != 0 ? numCorrectRequired : static_cast<int>(answers.size());
    }
    // All places are listed, even if fewer are required. `FullScore` then takes the first ones in
    // the order of the content, so that order matters when they differ in worth.
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {answers.begin(), answers.end()}; }
    std::string ScoreGroup() const override { return "Hotspot"; }
    // The mark is optional; without it the ordinary page is used.
    std::string PageName() const override { return IsMarked("IsProcessStep") ? "ProcessStep" : "Hotspot"; }

    MediaElement question;
    std::vector<Ref<HotspotAnswer>> answers;
    int numCorrectRequired = 0;
};

/// The answers stand in their right order.
class RankingMinigameElement final : public MinigameElementBase {
    TYPE(RankingMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<RankingMinigameElement>& type);

public:
    // Every position counts as an answer of its own, so four entries make four answers.
    int GetNumAnswers() const override { return static_cast<int>(answers.size()); }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {answers.begin(), answers.end()}; }
    std::string ScoreGroup() const override { return "Ranking"; }
    bool HasVideo() const override { return question.HasVideo(); }

    MediaElement question;
    // The order is the solution. Whoever shows the answers has to mix a copy and leave this list
    // alone.
    std::vector<Ref<CompetenceAnswer>> answers;
};

/// Cards that belong to one side or the other.
class SwipeMinigameElement final : public MinigameElementBase {
    TYPE(SwipeMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<SwipeMinigameElement>& type);

public:
    // One side of the swipe, with its hint and the cards that belong there.
    struct CompetenceAnswerBucket {
        static void Describe(TypeBuilder<CompetenceAnswerBucket>& type);
        bool IsContained(const Ref<CompetenceAnswer>& answer) const;

        MediaElement hint;
        std::vector<Ref<CompetenceAnswer>> answers;
    };

    // Every card has to be sorted, whichever side it belongs to.
    int GetNumAnswers() const override { return static_cast<int>(left.answers.size() + right.answers.size()); }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override;
    std::string ScoreGroup() const override { return "Swipe"; }
    std::string PageName() const override { return "QuickSwipe"; }
    std::vector<Ref<CompetenceAnswer>> GetRandomizedAnswers() const;
    // "Right" is the side here, not a verdict: for a card of the left bucket this is false
    // although swiping it left is correct. A card that is in neither bucket gives false too.
    bool IsRight(const Ref<CompetenceAnswer>& answer) const { return right.IsContained(answer); }

    LocalizedString question;
    bool isImageAnswers = false;
    CompetenceAnswerBucket left, right;
    float enterDuration = 0, travelDuration = 0, interval = 0; // in seconds
};

// A statement to be judged; `answer` holds the correct verdict.
class TrueFalseMinigameElement final : public MinigameElementBase {
    TYPE(TrueFalseMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<TrueFalseMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    // A list with one empty reference, not an empty list. The empty reference stands for the
    // element itself, which has no answer records to score. An empty list would make the highest
    // score 0.
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {nullptr}; }
    std::string ScoreGroup() const override { return "TrueFalse"; }
    bool HasVideo() const override { return question.HasVideo(); }

    MediaElement question;
    bool answer = false;
};

// Has no score group of its own, so the default "Score" of the base class applies.
class ConnectMinigameElement final : public MinigameElementBase {
    TYPE(ConnectMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<ConnectMinigameElement>& type);

public:
    // Counts whole `ConnectAnswer` records, not the single items within them.
    int GetNumAnswers() const override { return static_cast<int>(answers.size()); }

    LocalizedString question;
    std::vector<Ref<ConnectAnswer>> answers;
};

class ChoiceChainMinigameElement final : public MinigameElementBase {
    TYPE(ChoiceChainMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<ChoiceChainMinigameElement>& type);

public:
    // One answer for each step of the chain: three pairs make 3.
    int GetNumAnswers() const override { return static_cast<int>(answerPairs.size()); }

    bool isImageAnswers = false;
    MediaElement question;
    std::vector<Ref<ChoiceChainAnswerPair>> answerPairs;
};

// Expects a single code, with optional texts for before and after it.
class CodeInputMinigameElement final : public MinigameElementBase {
    TYPE(CodeInputMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<CodeInputMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }

    MediaElement question;
    // Localized, so the expected code may differ from one language to another.
    LocalizedString answer, prefix, postfix;
};

class UserInputMinigameElement final : public MinigameElementBase {
    TYPE(UserInputMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<UserInputMinigameElement>& type);

public:
    // The alternatives don't raise the number, since any one match is a full result.
    int GetNumAnswers() const override { return 1; }

    MediaElement question;
    LocalizedString answer;
    std::vector<LocalizedString> alternatives; ///< that are right as well
};

// A sentence with words left out. The right words stand in the statement itself, so only the wrong
// ones need a list.
class BlanksMinigameElement final : public MinigameElementBase {
    TYPE(BlanksMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<BlanksMinigameElement>& type);

public:
    // Stays 1 however many gaps the statement has.
    int GetNumAnswers() const override { return 1; }

    LocalizedString statement; ///< "Fish lies on [ice]."
    std::vector<LocalizedString> incorrectAnswers;
    std::string image;
};

class InfoMinigameElement final : public MinigameElementBase {
    TYPE(InfoMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<InfoMinigameElement>& type);

public:
    // There is nothing to get right, yet the page still counts as one answer. As no answers are
    // scored, it adds nothing to the highest score.
    int GetNumAnswers() const override { return 1; }
    bool HasVideo() const override { return info.HasVideo(); }

    MediaElement info;
};

class DialogueMinigameElement final : public MinigameElementBase {
    TYPE(DialogueMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<DialogueMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    // Both pages play the same kind of data; the mark in the content alone decides between them.
    std::string PageName() const override { return IsMarked("IsStorybook") ? "Storybook" : "Dialogue"; }

    int dialogueId = 0;
    std::string background;
};

// Surveys ask for an opinion. No answer is right or wrong, and none is scored.

class SurveyMinigameBase : public MinigameElementBase {
    TYPE(SurveyMinigameBase, MinigameElementBase)
    static void Describe(TypeBuilder<SurveyMinigameBase>& type);

public:
    std::string PageName() const override { return "Survey"; }
    /// Takes over how a group of surveys appears, but for `spawnOnlyOnce`.
    void PopulateFromGroupLeader(const SurveyMinigameBase& leader);
    // Kept with the learner's schedule.
    bool HasSpawnedOnlyOnce() const;
    // Doesn't happen by itself. Whoever shows a survey with `spawnOnlyOnce` has to call this, or
    // the survey will still count as not shown.
    void MarkSpawnedOnlyOnce();

    MediaElement question;
    bool hasIntro = false, hasOutro = false, canSkip = false;
    int spawnChance = 0;
    bool spawnSingle = false, spawnOnlyOnce = false;

protected:
    SurveyMinigameBase() = default;

private:
    // Both flag methods go through this key, so that they can't drift apart.
    std::string SpawnKey() const;
};

class SurveyMultipleChoiceMinigame final : public SurveyMinigameBase {
    TYPE(SurveyMultipleChoiceMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveyMultipleChoiceMinigame>& type);

public:
    int GetNumAnswers() const override { return 1; }
    // Plain `CompetenceAnswer` records, which have no flag for being right.
    std::vector<Ref<CompetenceAnswer>> answers;
};

class SurveyRankingMinigame final : public SurveyMinigameBase {
    TYPE(SurveyRankingMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveyRankingMinigame>& type);

public:
    // The whole order is one answer: four entries give 1 here, but 4 in `RankingMinigameElement`.
    int GetNumAnswers() const override { return 1; }
    std::vector<Ref<CompetenceAnswer>> answers;
};

class SurveySliderMinigame final : public SurveyMinigameBase {
    TYPE(SurveySliderMinigame, SurveyMinigameBase)
    static void Describe(TypeBuilder<SurveySliderMinigame>& type);

public:
    // The position of the slider is the single answer.
    int GetNumAnswers() const override { return 1; }
    LocalizedString from, to; ///< what the two ends mean
};

// Adds no fields, as the question of the base class is all that it needs.
class SurveyFreeTextMinigame final : public SurveyMinigameBase {
    TYPE(SurveyFreeTextMinigame, SurveyMinigameBase)
public:
    int GetNumAnswers() const override { return 1; }
};

}
