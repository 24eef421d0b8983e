#pragma once

#include "minigames/kinds/text/UserInputMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class InputField;

namespace portrait {

class AnswerLook;
class MediaPanel;

/// A question with a field to write the answer in. Its own button judges that, and turns into the mark.
class UserInputMinigameElementControl final : public QuestionPanel {
    TYPE(UserInputMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<UserInputMinigameElementControl>& type);

public:
    /// What the button calls.
    void Submit() { Judge(); }
    /// What the field calls. Whoever leaves it by a tap hasn't answered.
    void OnEndEdit();

    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;
    float TimeBonusGracePeriod() const override { return QuestionPanel::TimeBonusGracePeriod() + 3; }
    float TimeBonusPeriod() const override { return QuestionPanel::TimeBonusPeriod() + 1; }
    std::string GetWikiWords() const override { return questionText; }

    const Ref<UserInputMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    Color ButtonColor() const { return buttonColor; }
    bool ShowSubmit() const { return showSubmit; }
    bool ShowSubmitText() const { return showSubmitText; }
    bool ShowCorrect() const { return showCorrect; }
    bool ShowIncorrect() const { return showIncorrect; }
    /// Nothing tells the right answer.
    bool HideFeedback() const { return element && element->IsMarked("SkipFeedback"); }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void OnUnload() override;

private:
    /// False when that was done already, or there is nothing to judge.
    bool Judge();
    bool IsRight(std::string_view text) const;
    /// Rubs out what was written, and writes the answer there.
    Routine ShowCorrectAnswer();

    Ref<InputField> inputField;
    Ref<AnswerLook> submitButton;
    Ref<MediaPanel> mediaPanel;
    Ref<LayoutElement> questionLayoutElement;
    StringObservable questionText;
    ColorObservable buttonColor;
    BoolObservable showSubmit, showSubmitText, showCorrect, showIncorrect;
    bool hasAnswered = false;
    Ref<RoutineRun> solution; ///< while it is written
    Ref<UserInputMinigameElement> element;
};

}

}
