/*
 * Holds the data of the multiple choice kinds: a question and its answers, with what is derived
 * from them. The base settles what both kinds share, and each kind names its own page and icon.
 * How many answers are asked for follows from the kind and from how many are right.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// Base of the kinds that ask to pick from some answers.
class MultipleChoiceMinigameElement : public MinigameElementBase {
    TYPE(MultipleChoiceMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<MultipleChoiceMinigameElement>& type);

public:
    // The pictures keep this, since one pick ends their page; the texts override it.
    int GetNumAnswers() const override { return 1; }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override;
    std::string ScoreGroup() const override { return "Multiple Choice"; }
    bool HasRecording() const override { return question.HasRecording(); }
    // Depends on the answers themselves, not on the numbers stored next to them.
    bool HasCorrectAnswer() const override { return CountCorrect() > 0; }
    int CountCorrect() const { return merivo::CountCorrect(answers); }

    MediaElement question;
    int numCorrect = 0, numCorrectRequired = 0;
    // Entries can be null, so check them before use.
    std::vector<Ref<MultipleChoiceAnswer>> answers;

protected:
    // Protected, so that only the kinds derived from it can be created.
    MultipleChoiceMinigameElement() = default;
};

class MultipleChoiceTextMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(MultipleChoiceTextMinigameElement, MultipleChoiceMinigameElement)
public:
    // Never more than two, even if four are right, and still 1 if none is. The page divides by
    // this for its percentage, so it must not become 0.
    int GetNumAnswers() const override { return CountCorrect() > 1 ? 2 : 1; }
    std::string PageName() const override { return "choice/TextPage"; }
    std::string IconName() const override { return "MultipleChoiceText"; }
};

class MultipleChoiceImagesMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(MultipleChoiceImagesMinigameElement, MultipleChoiceMinigameElement)
    static void Describe(TypeBuilder<MultipleChoiceImagesMinigameElement>& type);

public:
    std::string PageName() const override { return "choice/PicturePage"; }
    std::string IconName() const override { return "MultipleChoiceImages"; }

    // At 0 or below the page falls back to its usual four.
    int answerCount = 0; ///< how many pictures are shown
};

}
