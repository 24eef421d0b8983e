#pragma once

#include "engine/ui/RichTextUi.h"
#include "minigames/kinds/survey/SurveyMinigamePanel.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/effects/BezierStroke.h"

namespace merivo::portrait {

/// One of several answers to a survey.
class SurveyMinigameRadioButton final : public ObservableComponent {
    TYPE(SurveyMinigameRadioButton, ObservableComponent)
    static void Describe(TypeBuilder<SurveyMinigameRadioButton>& type);

public:
    using Handler = Action<Ref<SurveyMinigameRadioButton>>;
    void Populate(const CompetenceAnswer& answer, Handler whenClicked, int fontSize);
    void ButtonClickedHandler();
    void SetButtonSelected(bool selected);
    bool ButtonSelected() const { return buttonSelected; }
    const std::string& AnswerId() const { return answerId; }
    std::string ToText() const override { return textField ? textField->GetText() : BaseClass::ToText(); }

private:
    Ref<RichTextUi> textField;
    BoolObservable buttonSelected;
    std::string answerId;
    Handler clicked;
};

/// One can go on once one of them is chosen.
class SurveyMultipleChoiceMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveyMultipleChoiceMinigamePanel, SurveyMinigamePanel)
    static void Describe(TypeBuilder<SurveyMultipleChoiceMinigamePanel>& type);

public:
    using Button = Ref<SurveyMinigameRadioButton>;
    void PopulateWithRadio(const std::vector<Ref<CompetenceAnswer>>& content);
    void RadioButtonClickedHandler(const Button& pressed);
    /// Without showing it on the buttons.
    void AnswerSelected(const Button& button);
    static int GetFontSize(int longestAnswer) { return QuizButton::GetFontSize(longestAnswer); }

protected:
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>& data) override;
    void ReportResultInternal() override;

private:
    Button radioButtonTemplate, selectedButton;
    Ref<UiRect> buttonParent;
    std::vector<Button> spawnedButtons;
};

/// The order in which the answers are shown at first counts as well.
class SurveyRankingMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveyRankingMinigamePanel, SurveyMinigamePanel)
    static void Describe(TypeBuilder<SurveyRankingMinigamePanel>& type);

public:
    static constexpr int ButtonHeight = 160, ButtonPadding = 20, NumberLeftOffset = 50;

    void InitializeRankingStuff(const std::vector<Ref<CompetenceAnswer>>& content);
    static int GetFontSize(int longestAnswer) { return QuizButton::GetFontSize(longestAnswer); }

    // As the list does it.
    void CreateElements(int count) { List().CreateElements(count); }
    void ClearElements() { List().ClearElements(); }
    void OnStartDragButton(int index) { rankList->OnStartDragButton(index); }
    void OnDragButton(int index) { rankList->OnDragButton(index); }
    void OnEndDragButton(int index) { rankList->OnEndDragButton(index); }
    int GetIndexOfY(float y) const;
    void MoveButtons(int index, int newIndex) { rankList->MoveButtons(index, newIndex); }

protected:
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>& data) override;
    void ReportResultInternal() override;

private:
    /// With the parts of this panel.
    RankList& List();

    Ref<RankList> rankList;
    Ref<RankTextAlternativeButton> rankingButtonTemplate;
    Ref<UiRect> buttonParent;
    Ref<LayoutElement> answersLayoutElement;
    Ref<RichTextUi> numberTemplate;
};

/// A face whose mouth follows the slider. One can go on once that was touched.
class SurveySliderMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveySliderMinigamePanel, SurveyMinigamePanel)
    static void Describe(TypeBuilder<SurveySliderMinigamePanel>& type);

public:
    void OnSliderChanged(float value);
    /// Who has no opinion leaves it in the middle.
    void OnSliderTapped() { SetContinueButtonVisible(ButtonState::Visible); }

    void UpdateFace();
    // What the two ends mean.
    std::string LeftLabel() const { return leftLabel; }
    std::string RightLabel() const { return rightLabel; }

protected:
    void Started() override { UpdateFace(); }
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>& data) override;
    void ReportResultInternal() override;

private:
    StringObservable leftLabel, rightLabel;
    Ref<BezierStroke> mouth;
    // Its corners, and where its line leads from them: at the left end of the slider, and at the right.
    Vector2 startMouthAnchor{-60, 8}, endMouthAnchor{60, 8};
    Vector2 startHandleMin{-8, 53}, startHandleMax{-8, -53}, endHandleMin{8, 53}, endHandleMax{8, -53};
    float currentSliderValue = 0.5f;
};

class SurveyFreeTextMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveyFreeTextMinigamePanel, SurveyMinigamePanel)
    static void Describe(TypeBuilder<SurveyFreeTextMinigamePanel>& type);

public:
    void InputFieldValueChangedHandler(const std::string& newText) { currentText = newText; }

protected:
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>& data) override;
    void ReportResultInternal() override { Answer({currentText}); }

private:
    std::string currentText;
};

// Their texts are those of their templates.

class SurveyIntroMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveyIntroMinigamePanel, SurveyMinigamePanel)
protected:
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>&) override { return ButtonState::Visible; }
    void ReportResultInternal() override {}
};

class SurveyOutroMinigamePanel final : public SurveyMinigamePanel {
    TYPE(SurveyOutroMinigamePanel, SurveyMinigamePanel)
protected:
    ButtonState PopulateInternal(const Ref<SurveyMinigameBase>&) override { return ButtonState::Visible; }
    void ReportResultInternal() override {}
};

}
