#pragma once

#include "minigames/kinds/code/CodeInputMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class Button;
class RichTextUi;

namespace portrait {

class AnswerLook;
class CodeBox;
class MediaPanel;

/// A number to type with keys of the page, digit by digit. There is one attempt.
class CodeInputMinigameElementControl final : public QuestionPanel {
    TYPE(CodeInputMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<CodeInputMinigameElementControl>& type);

public:
    /// What parts a number.
    static constexpr std::string_view DecimalCharacters = ",.";
    /// Marks elements whose answer isn't told.
    static constexpr const char* SkipInputGameFeedbackKey = "SkipFeedback";

    // What the keys call.
    void EnterNumber(const std::string& number);
    void RemoveLast();
    void SetButtonsInteractable(bool value);

    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;
    float TimeBonusGracePeriod() const override { return QuestionPanel::TimeBonusGracePeriod() + 0.5f; }
    std::string GetWikiWords() const override;

    const Ref<CodeInputMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    std::string Prefix() const { return prefix; }
    std::string Postfix() const { return postfix; }
    /// Nothing tells the right code.
    bool HideFeedback() const { return element && element->IsMarked(SkipInputGameFeedbackKey); }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    /// Those who have digits on their keys type them.
    void Update() override;

private:
    void ShowNext();
    /// Where there is little room, the boxes get narrower before a short word is broken.
    void KeepShortWords();
    /// Of the digits.
    void SetStatus(bool isCorrect);
    void ShowCorrect();
    Ref<AnswerLook> Look() const;

    Ref<CodeBox> answerElementTemplate;
    Ref<UiRect> answerElementsContainer;
    std::vector<Ref<RichTextUi>> wordsAround; ///< the prefix and the postfix
    Ref<MediaPanel> mediaPanel;
    std::vector<Ref<Button>> numPadButtons;
    Ref<LayoutElement> questionLayoutElement;
    StringObservable questionText, prefix, postfix;
    std::vector<Ref<CodeBox>> answerElements; ///< those for digits
    size_t currentIndex = 0;                  ///< so many are typed
    std::string correctAnswer;                ///< its digits alone
    bool hasAnswered = false;
    Ref<CodeInputMinigameElement> element;
};

}

}
