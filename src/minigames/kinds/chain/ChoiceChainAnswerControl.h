#pragma once

#include "binding/Observable.h"
#include "minigames/framework/content/MinigameAnswers.h"

namespace merivo {

class Button;
class Tween;

namespace portrait {

class AnswerLook;

/// One of the two answers of a row: a text, or a picture in a frame.
class ChoiceChainAnswerControl final : public ObservableComponent {
    TYPE(ChoiceChainAnswerControl, ObservableComponent)
    static void Describe(TypeBuilder<ChoiceChainAnswerControl>& type);

public:
    void SetAnswer(const Ref<CompetenceAnswer>& value);
    const Ref<CompetenceAnswer>& Answer() const { return answer; }
    std::string AnswerText() const { return answerText; }
    Ref<Sprite> AnswerImage() const { return answerImage; }
    bool HasImage() const { return hasImage; }
    Ref<Tween> SetColor(Color color, float duration);
    /// That it was right, and the learner didn't take it.
    void ShowMissed();

    Event<>& Click() { return click; }
    void OnClick();
    void DisableInput();
    Ref<Button> GetButton() const;

private:
    Ref<AnswerLook> background, frame;
    StringObservable answerText;
    SpriteObservable answerImage;
    BoolObservable hasImage;
    Event<> click;
    Ref<CompetenceAnswer> answer;
    bool isDisabled = false;
};

}

}
