#pragma once

#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

class QuestionAnswer;
class QuizButton;

/// Base of the pages on which answers are picked from a few. Each pick counts at once; the last one shows what was
/// right.
class MultipleChoiceMinigameElementControl : public QuestionPanel {
    TYPE(MultipleChoiceMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<MultipleChoiceMinigameElementControl>& type);

public:
    std::string QuestionText() const { return questionText; }
    /// What each answer calls.
    virtual void OnAnswerSelected(const Ref<QuizButton>& button) = 0;

protected:
    void SetQuestion(const MediaElement& question) { questionText.Set(this, question.text.Value()); }
    /// So many of the right answers and of the others, if there are so many, in random order.
    static std::vector<Ref<QuestionAnswer>> DrawAnswers(const MultipleChoiceMinigameElement& element, int correct,
                                                        int incorrect);
    void AddButton(const Ref<QuizButton>& button, const Ref<QuestionAnswer>& answer);

    /// No more can be picked, and one sees what was right.
    void ShowSolution();
    int CountPicked() const;
    /// Of the answers that are asked for, those that were picked.
    float PercentCorrect() const;
    void OnUnload() override;

    Ref<LayoutElement> questionLayoutElement;
    Ref<RemainingAnswersIndicator> footerText;
    std::vector<Ref<QuizButton>> buttons; ///< as they are shown

private:
    StringObservable questionText;
};

}
