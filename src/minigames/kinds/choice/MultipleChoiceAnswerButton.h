#pragma once

#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class Graphic;
class RichTextUi;

namespace portrait {

/// An answer of a multiple choice. Its pick is final.
class MultipleChoiceAnswerButton : public QuizButton {
    TYPE(MultipleChoiceAnswerButton, QuizButton)
public:
    /// Of an answer that wasn't picked, in the end.
    static constexpr float AlphaOnUnselected = 0.6f;

protected:
    /// What was answered doesn't react any more.
    void UpdateInteraction() override;
};

/// A text, with a marker until it has its mark.
class MultipleChoiceTextAnswerButton : public MultipleChoiceAnswerButton {
    TYPE(MultipleChoiceTextAnswerButton, MultipleChoiceAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceTextAnswerButton>& type);

public:
    void OnSelect() override;
    void ShowFeedback() override;
    void ShowCorrectHint() override;
    void SetFontSize(int size) override { fontSize.Set(this, static_cast<float>(size)); }
    float FontSize() const { return fontSize; }
    /// The style sheet's class for the text of one that was.
    static constexpr const char* ScoreContentClass = "score-content";

protected:
    Ref<SceneObject> marker;

private:
    /// In the colour of the result.
    void ShowMark(bool isCorrect, bool isIncorrect);

    Ref<RichTextUi> answerTextField;
    Ref<Graphic> correctImage, incorrectImage;       ///< the marks
    Ref<SceneObject> correctBorder, incorrectBorder; ///< the grounds of an answer that was picked
    Ref<SceneObject> backgroundShadow;               ///< of an answer that can be pressed
    FloatObservable fontSize;
};

/// Its marker is a radio button.
class MultipleChoiceOneTextAnswerButton final : public MultipleChoiceTextAnswerButton {
    TYPE(MultipleChoiceOneTextAnswerButton, MultipleChoiceTextAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceOneTextAnswerButton>& type);
};

/// Its marker is a check box: others are to be picked as well.
class MultipleChoiceMultipleTextAnswersButton final : public MultipleChoiceTextAnswerButton {
    TYPE(MultipleChoiceMultipleTextAnswersButton, MultipleChoiceTextAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceMultipleTextAnswersButton>& type);
};

/// A picture in a frame.
class MultipleChoiceImageAnswerButton final : public MultipleChoiceAnswerButton {
    TYPE(MultipleChoiceImageAnswerButton, MultipleChoiceAnswerButton)
    static void Describe(TypeBuilder<MultipleChoiceImageAnswerButton>& type);

public:
    void ShowFeedback() override;
    void ShowCorrectHint() override;
    void Unload() override;
    // Once its result is shown.
    bool IsCorrect() const { return isCorrect; }
    bool IsIncorrect() const { return isIncorrect; }
    Ref<Sprite> Image() const { return image; }

protected:
    void OnQuestionAnswerSet() override;

private:
    void ShowFrame();

    Ref<Graphic> feedbackBackground; ///< the frame in the colour of the result
    BoolObservable isCorrect, isIncorrect;
    SpriteObservable image;
};

}

}
