#pragma once

#include "binding/Observable.h"
#include "minigames/portrait/answers/QuestionAnswer.h"

namespace merivo::portrait {

/// Base of the buttons that stand for an answer. One can be selected once, until its page takes that back.
class QuizButton : public ObservableComponent {
    TYPE(QuizButton, ObservableComponent)
    static void Describe(TypeBuilder<QuizButton>& type);

public:
    using EngineQuizButtonEvent = Event<Ref<QuizButton>>;

    virtual const Ref<QuestionAnswer>& Answer() const { return answer; }
    virtual void SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer);
    std::string AnswerText() const { return answerText.Value(); }
    bool IsAnswerCorrect() const { return Answer() && Answer()->IsCorrect(); }
    /// The learner has selected it.
    EngineQuizButtonEvent& AnswerSelected() { return answerSelected; }
    /// What the press of the button calls.
    virtual void OnSelect();

    bool IsSelected() const { return isSelected; }
    void SetIsSelected(bool value);
    /// Can't be selected.
    bool IsDisabled() const { return isDisabled; }
    void SetIsDisabled(bool value);

    /// The class of style sheets for how it was; empty when there is nothing to say.
    std::string GetStatusClass() const;
    virtual void ShowFeedback() {}
    virtual void ShowCorrectHint() {}
    virtual void Unload() {}
    virtual void SetFontSize(int) {}
    /// One for all of them, by the longest.
    static int FontSizeFor(const std::vector<Ref<QuestionAnswer>>& answers);
    static int GetFontSize(int longestAnswer);

protected:
    /// Overrides call it.
    void Created() override { LoadColors(); }
    /// Shows whether it is selected or disabled.
    virtual void UpdateInteraction() {}
    virtual void OnQuestionAnswerSet() {}

    // Of the theme when the button was made.
    Color CorrectColor() const { return correctColor.value_or(Missing); }
    Color IncorrectColor() const { return incorrectColor.value_or(Missing); }
    Color NeutralColor() const { return neutralColor.value_or(Missing); }

private:
    static constexpr Color Missing{1, 0, 1, 1};
    void LoadColors();

    EngineQuizButtonEvent answerSelected;
    StringObservable answerText;
    Ref<QuestionAnswer> answer;
    bool isSelected = false, isDisabled = false;
    std::optional<Color> correctColor, incorrectColor, neutralColor;
};

}
