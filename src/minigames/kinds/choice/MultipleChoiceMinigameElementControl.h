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

protected:
    void SetQuestion(const MediaElement& question) { questionText.Set(this, question.text.Value()); }
    std::string Question() const { return questionText; }
    /// So many of the right answers and of the others, if there are so many, in random order.
    static std::vector<Ref<QuestionAnswer>> DrawAnswers(const MultipleChoiceMinigameElement& element, int correct,
                                                        int incorrect);
    void AddButton(const Ref<QuizButton>& button, const Ref<QuestionAnswer>& answer);

    /// To be called when the page is shown.
    void Begin(RemainingAnswersIndicator::HideRule hide);
    void OnUnload() override;

    Ref<LayoutElement> questionLayoutElement;

private:
    void OnAnswerSelected(const Ref<QuizButton>& button);

    Ref<RemainingAnswersIndicator> footerText;
    StringObservable questionText;
    std::vector<Ref<QuizButton>> buttons; ///< as they are shown
};

}
