/*
 * Declares the page that puts one statement to the player. The element and its text come in
 * through OnMinigameSet, and AnswerClicked needs both that element and the buttons that
 * BeginShowMinigameInternal has switched on.
 */
#pragma once

#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class Button;

namespace portrait {

class MediaPanel;

/// A statement with two large buttons. One tap decides.
class TrueFalseMinigameElementControl final : public QuestionPanel {
    TYPE(TrueFalseMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<TrueFalseMinigameElementControl>& type);

public:
    // trueClicked tells which button was tapped, not whether the tap was right.
    void AnswerClicked(bool trueClicked);
    void SetButtonsInteractable(bool value);
    std::string GetWikiWords() const override { return questionText; }
    const Ref<TrueFalseMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    Ref<MediaPanel> mediaPanel;
    Color incorrectColor; ///< clear for that of the theme
    Ref<Button> trueButton, falseButton;
    Ref<LayoutElement> questionLayoutElement;
    StringObservable questionText;
    // Null until OnMinigameSet has found data of the right type.
    Ref<TrueFalseMinigameElement> element;
};

}

}
