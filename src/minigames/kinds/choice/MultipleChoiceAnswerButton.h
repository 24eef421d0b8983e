#pragma once

#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class RichTextUi;

namespace portrait {

/// An answer of a multiple choice. Its pick is final.
class MultipleChoiceAnswerButton : public QuizButton {
    TYPE(MultipleChoiceAnswerButton, QuizButton)
protected:
    /// What was answered doesn't react any more.
    void UpdateInteraction() override;
};

/// A text with a marker that shows whether one or several can be picked.
class MultipleChoiceTextAnswerButton final : public MultipleChoiceAnswerButton {
    TYPE(MultipleChoiceTextAnswerButton, MultipleChoiceAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceTextAnswerButton>& type);

public:
    void OnSelect() override;
    void ShowFeedback() override;
    void ShowCorrectHint() override;
    void SetFontSize(int size) override { fontSize.Set(this, static_cast<float>(size)); }

private:
    Ref<RichTextUi> answerTextField;
    Ref<SceneObject> marker; ///< a radio button or a check box, until the answer has its mark
    FloatObservable fontSize;
};

/// A picture, with its mark in a corner and the colour as a frame.
class MultipleChoiceImageAnswerButton final : public MultipleChoiceAnswerButton {
    TYPE(MultipleChoiceImageAnswerButton, MultipleChoiceAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceImageAnswerButton>& type);

public:
    void ShowFeedback() override;
    void ShowCorrectHint() override;
    void Unload() override;

protected:
    void OnQuestionAnswerSet() override;

private:
    BoolObservable isCorrect, isIncorrect; ///< once that is shown
    SpriteObservable image;
};

}

}
