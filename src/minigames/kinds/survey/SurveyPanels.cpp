/*
 * Implements the portrait panels for the survey kinds. Each one casts the survey to its own kind,
 * fills its controls and returns whether the continue button shows at once. Ranking and free text
 * can be left as they are, so they show it right away; multiple choice waits for a pick and the
 * slider for a touch, after which the panel shows the button itself. On reporting, the current
 * state of the controls goes out as a list of strings: ids for choices and rankings, plain text
 * for the other two.
 */
#include "minigames/kinds/survey/SurveyPanels.h"

#include "foundation/extensions/Sequences.h"

namespace merivo::portrait {

// Throws if the survey is of another kind, so that a panel paired with the wrong data fails while
// it is filled and not when it reports.
template <class T>
static Ref<T> Cast(const Ref<SurveyMinigameBase>& data) {
    auto survey = As<T>(data);
    if (!survey) throw InvalidCastException();
    return survey;
}

/// None of them is wrong.
static std::vector<Ref<QuestionAnswer>> AnswersOf(const std::vector<Ref<CompetenceAnswer>>& content) {
    std::vector<Ref<QuestionAnswer>> answers;
    // The `true` marks the answer as right, because the quiz controls used here expect a verdict
    // on each.
    for (auto& answer : Pruned(content)) answers.push_back(New<QuestionAnswer>(answer, true));
    if (answers.empty()) Console::Warning("No elements for survey");
    return answers;
}

// Multiple choice

void SurveyMinigameRadioButton::Describe(TypeBuilder<SurveyMinigameRadioButton>& type) {
    type.Field("textField", &SurveyMinigameRadioButton::textField)
        .Property("ButtonSelected", &SurveyMinigameRadioButton::buttonSelected)
        .Refers(&SurveyMinigameRadioButton::clicked)
        .Method("ButtonClickedHandler", &SurveyMinigameRadioButton::ButtonClickedHandler);
}

// Ends by deselecting, which also resets weight and spacing, so the look does not depend on what
// the template was left with.
void SurveyMinigameRadioButton::Populate(const CompetenceAnswer& answer, Handler whenClicked, int fontSize) {
    textField->SetText(answer.alternative.text.Value());
    textField->SetFontSize(static_cast<float>(fontSize));
    clicked = std::move(whenClicked);
    answerId = answer.resourceId;
    SetButtonSelected(false);
}

void SurveyMinigameRadioButton::ButtonClickedHandler() {
    // A chosen button ignores further taps. A choice can thus be changed by picking another
    // button, but not taken back.
    if (buttonSelected) return;
    if (!clicked) Console::Error("Survey minigame radio button click handler not set, skipping", this);
    // The button only passes itself on. The panel marks it, since the others have to be cleared at
    // the same time.
    clicked(this);
}

void SurveyMinigameRadioButton::SetButtonSelected(bool selected) {
    buttonSelected.Set(this, selected);
    textField->SetStyle(selected ? FontStyles::Bold : FontStyles::Normal);
    textField->SetCharacterSpacing(selected ? -0.8f : 0); // so that the line is about as long
}

void SurveyMultipleChoiceMinigamePanel::Describe(TypeBuilder<SurveyMultipleChoiceMinigamePanel>& type) {
    type.Field("radioButtonTemplate", &SurveyMultipleChoiceMinigamePanel::radioButtonTemplate)
        .Field("buttonParent", &SurveyMultipleChoiceMinigamePanel::buttonParent)
        .Refers(&SurveyMultipleChoiceMinigamePanel::selectedButton)
        .Refers(&SurveyMultipleChoiceMinigamePanel::spawnedButtons);
}

SurveyMinigamePanel::ButtonState SurveyMultipleChoiceMinigamePanel::PopulateInternal(
    const Ref<SurveyMinigameBase>& data) {
    PopulateWithRadio(Cast<SurveyMultipleChoiceMinigame>(data)->answers);
    // With no answers there is nothing to pick, so the button shows at once; otherwise the survey
    // could not be left.
    return spawnedButtons.empty() ? ButtonState::Visible : ButtonState::Hidden;
}

void SurveyMultipleChoiceMinigamePanel::PopulateWithRadio(const std::vector<Ref<CompetenceAnswer>>& content) {
    const auto answers = AnswersOf(content);
    // One size worked out from all answers together, so that the buttons match.
    const int fontSize = QuizButton::FontSizeFor(answers);
    for (auto& answer : answers) {
        // `button` is a copy of the reference, so it stays valid when the vector grows in a later
        // round.
        auto button = spawnedButtons.emplace_back(Instantiate(radioButtonTemplate, &buttonParent->Host()));
        button->Populate(*answer->CompetenceAnswer(),
                         Bind<&SurveyMultipleChoiceMinigamePanel::RadioButtonClickedHandler>(this), fontSize);
    }
}

void SurveyMultipleChoiceMinigamePanel::AnswerSelected(const Button& button) {
    // Stored before the continue button appears, so that listeners who report at once find the
    // choice.
    selectedButton = button;
    SetContinueButtonVisible(ButtonState::Visible);
}

void SurveyMultipleChoiceMinigamePanel::RadioButtonClickedHandler(const Button& pressed) {
    AnswerSelected(pressed);
    // Sets all buttons anew and needs no memory of the last choice: if A was chosen and B is
    // pressed among A, B and C, they become false, true and false.
    for (auto& button : spawnedButtons) button->SetButtonSelected(button == pressed);
}

void SurveyMultipleChoiceMinigamePanel::ReportResultInternal() {
    // Sends nothing if no button was chosen, as when the survey had no answers.
    if (selectedButton) Answer({selectedButton->AnswerId()});
}

// Ranking

void SurveyRankingMinigamePanel::Describe(TypeBuilder<SurveyRankingMinigamePanel>& type) {
    type.Field("rankList", &SurveyRankingMinigamePanel::rankList)
        .Field("rankingButtonTemplate", &SurveyRankingMinigamePanel::rankingButtonTemplate)
        .Field("buttonParent", &SurveyRankingMinigamePanel::buttonParent)
        .Field("answersLayoutElement", &SurveyRankingMinigamePanel::answersLayoutElement)
        .Field("numberTemplate", &SurveyRankingMinigamePanel::numberTemplate);
}

SurveyMinigamePanel::ButtonState SurveyRankingMinigamePanel::PopulateInternal(const Ref<SurveyMinigameBase>& data) {
    InitializeRankingStuff(Cast<SurveyRankingMinigame>(data)->answers);
    return ButtonState::Visible;
}

RankList& SurveyRankingMinigamePanel::List() {
    // Not when it is created: the first survey is filled before its overlay is active.
    rankList->SetParts({rankingButtonTemplate, numberTemplate, buttonParent, answersLayoutElement, ButtonHeight,
                        ButtonPadding, NumberLeftOffset});
    return *rankList;
}

void SurveyRankingMinigamePanel::InitializeRankingStuff(const std::vector<Ref<CompetenceAnswer>>& content) {
    // An empty survey leaves the list untouched, and its parts are not set either.
    if (const auto answers = AnswersOf(content); !answers.empty()) List().Populate(answers);
}

int SurveyRankingMinigamePanel::GetIndexOfY(float y) const {
    // The check only adds the warning; the index returned comes from the list in both cases.
    if (!rankList->FindIndexOfY(y))
        Console::Warning("Unable to determine position of survey swipe element, moving to end");
    return rankList->GetIndexOfY(y);
}

void SurveyRankingMinigamePanel::ReportResultInternal() {
    std::vector<std::string> answers;
    // The position in the sent list is the rank, so the ids must keep the order of the buttons.
    for (auto& button : rankList->Buttons()) answers.push_back(button->Answer()->AnswerResourceId());
    Answer(std::move(answers));
}

// Slider

void SurveySliderMinigamePanel::Describe(TypeBuilder<SurveySliderMinigamePanel>& type) {
    type.Field("mouth", &SurveySliderMinigamePanel::mouth)
        .Field("startMouthAnchor", &SurveySliderMinigamePanel::startMouthAnchor)
        .Field("endMouthAnchor", &SurveySliderMinigamePanel::endMouthAnchor)
        .Field("startHandleMin", &SurveySliderMinigamePanel::startHandleMin)
        .Field("startHandleMax", &SurveySliderMinigamePanel::startHandleMax)
        .Field("endHandleMin", &SurveySliderMinigamePanel::endHandleMin)
        .Field("endHandleMax", &SurveySliderMinigamePanel::endHandleMax)
        .Property("LeftLabel", &SurveySliderMinigamePanel::leftLabel)
        .Property("RightLabel", &SurveySliderMinigamePanel::rightLabel)
        .Method("OnSliderChanged", &SurveySliderMinigamePanel::OnSliderChanged, {"value"})
        .Method("OnSliderTapped", &SurveySliderMinigamePanel::OnSliderTapped);
}

SurveyMinigamePanel::ButtonState SurveySliderMinigamePanel::PopulateInternal(const Ref<SurveyMinigameBase>& data) {
    auto survey = Cast<SurveySliderMinigame>(data);
    leftLabel.Set(this, survey->from.Value());
    rightLabel.Set(this, survey->to.Value());
    // Hidden until the slider is moved or tapped, so that the starting value is not sent as an
    // opinion by accident.
    return ButtonState::Hidden;
}

void SurveySliderMinigamePanel::OnSliderChanged(float value) {
    // Stored first, because `UpdateFace` and the report both read it from the field.
    currentSliderValue = value;
    SetContinueButtonVisible(ButtonState::Visible);
    UpdateFace();
}

void SurveySliderMinigamePanel::UpdateFace() {
    // The corners rise, and the middle falls from a frown to a smile.
    const Vector2 lift{0, (currentSliderValue + 0.5f) * 20};
    // With the default points, values 0, 0.5 and 1 lift the corners by 10, 20 and 30, from y 8 to
    // 18, 28 and 38, while the handles go from y 53 through 0 to -53. Only the handles use the
    // clamped share: a value of 1.2 would lift the corners by 34 but leave the handles at -53.
    const float share = Clamp01(currentSliderValue);
    mouth->UpdateLine(startMouthAnchor + lift, endMouthAnchor + lift);
    mouth->UpdateHandles(Lerp(startHandleMin, startHandleMax, share), Lerp(endHandleMin, endHandleMax, share));
}

// Someone who only tapped the slider in its starting place sends the middle value, 0.5, as text.
void SurveySliderMinigamePanel::ReportResultInternal() { Answer({Value(currentSliderValue).ToText()}); }

// Free text

void SurveyFreeTextMinigamePanel::Describe(TypeBuilder<SurveyFreeTextMinigamePanel>& type) {
    type.Method("InputFieldValueChangedHandler", &SurveyFreeTextMinigamePanel::InputFieldValueChangedHandler,
                {"newText"});
}

SurveyMinigamePanel::ButtonState SurveyFreeTextMinigamePanel::PopulateInternal(const Ref<SurveyMinigameBase>& data) {
    // The result is dropped on purpose: the call is there to throw if the survey is of another
    // kind.
    Cast<SurveyFreeTextMinigame>(data);
    // Text is not required. Going on without typing reports one empty string.
    return ButtonState::Visible;
}

}
