/*
 * Judges a typed answer once and shows the result on the page. The button, the Enter key and
 * Continue all lead to Judge, which compares the text, sets the observables, scores and completes.
 * After a wrong answer, unless feedback is hidden, a routine rubs out the text and types the right
 * one in its place. OnUnload stops that routine if the page goes first.
 */
#include "minigames/kinds/text/UserInputMinigameElementControl.h"

#include "engine/input/Input.h"
#include "engine/input/Unread.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/time/Tween.h"
#include "engine/ui/InputField.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/extensions/Strings.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

void UserInputMinigameElementControl::Describe(TypeBuilder<UserInputMinigameElementControl>& type) {
    type.Field("inputField", &UserInputMinigameElementControl::inputField)
        .Field("submitButton", &UserInputMinigameElementControl::submitButton)
        .Field("mediaPanel", &UserInputMinigameElementControl::mediaPanel)
        .Field("questionLayoutElement", &UserInputMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &UserInputMinigameElementControl::questionText)
        .Property("ButtonColor", &UserInputMinigameElementControl::buttonColor)
        .Property("ShowSubmit", &UserInputMinigameElementControl::showSubmit)
        .Property("ShowSubmitText", &UserInputMinigameElementControl::showSubmitText)
        .Property("ShowCorrect", &UserInputMinigameElementControl::showCorrect)
        .Property("ShowIncorrect", &UserInputMinigameElementControl::showIncorrect)
        .Refers(&UserInputMinigameElementControl::element)
        .Refers(&UserInputMinigameElementControl::solution)
        .Method("Submit", &UserInputMinigameElementControl::Submit)
        .Method("OnEndEdit", &UserInputMinigameElementControl::OnEndEdit);
}

void UserInputMinigameElementControl::OnMinigameSet() {
    showSubmitText.Set(this, true);
    showSubmit.Set(this, true);
    element = MinigameAs<UserInputMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    ShowMedia(element->question, mediaPanel, questionLayoutElement);
    buttonColor.Set(this, ThemeColors::Primary());
}

void UserInputMinigameElementControl::BeginShowMinigameInternal() { HideContinueButton(); }

void UserInputMinigameElementControl::OnEndEdit() {
    if (!inputField->IsWithinReach()) return; // Enter is for what has come over it
    if (inputField->GetText().empty() && Unread::Contains(inputField->Host())) return; // or for the page before
    if (Input::Down(Key::Return) || Input::Down(Key::KeypadEnter)) Submit();
}

bool UserInputMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                               const Ref<QuestionPanel>& upcomingQuestion) {
    // The first call judges and is used up by that. On the next, Judge returns false, and the base
    // class goes on to the upcoming question.
    return Judge() || QuestionPanel::Continue(host, upcomingQuestion);
}

bool UserInputMinigameElementControl::IsRight(std::string_view text) const {
    // Both sides go through the same steps, so outer spaces don't matter, nor whether an accented
    // letter was entered as one character or as a letter plus its accent. With case ignored below,
    // " Paris" matches "paris".
    auto plain = [](std::string_view words) { return ToUtf8(Decomposed(ToCharacters(Trim(words)))); };
    auto matches = [&, written = plain(text)](const LocalizedString& answer) {
        return EqualsIgnoringCase(written, plain(answer.Value()));
    };
    // One without words in this language is none, or an empty field would be right.
    return matches(element->answer) || std::ranges::any_of(element->alternatives, [&](auto& other) {
               return !IsNullOrWhiteSpace(other.Value()) && matches(other);
           });
}

bool UserInputMinigameElementControl::Judge() {
    if (!element || hasAnswered) return false;
    // Set before anything else happens, so that a second click or Enter can't score again.
    hasAnswered = true;
    const bool isRight = IsRight(inputField->GetText());
    showSubmit.Set(this, false);
    showSubmitText.Set(this, false);
    showCorrect.Set(this, isRight);
    showIncorrect.Set(this, !isRight);
    constexpr float seconds = 0.4f;
    // The observable itself is tweened, so whatever is bound to ButtonColor follows each step.
    Tweens::To<Color>(
        this, [this] { return buttonColor.Value(); }, [this](Color color) { buttonColor.Set(this, color); },
        isRight ? ThemeColors::Positive() : ThemeColors::Negative(), seconds)
        ->SetEase(Ease::OutCubic);
    // Kept so that OnUnload can stop it, as it goes on for a while after the judging is done.
    if (!isRight && !HideFeedback()) solution = StartRoutine(ShowCorrectAnswer());
    Score(isRight, EventLocation::ScreenCenter());
    inputField->SetInteractable(false);
    Complete(isRight ? 100 : 0);
    return true;
}

void UserInputMinigameElementControl::OnUnload() {
    if (solution) solution->Stop();
}

static void FitIntoField(TextGraphic& text) {
    constexpr float smaller = 0.95f, least = 20;
    // Each step takes off 5 percent until the text fits or the size is no longer above 20. The
    // last step may end just below that: 24, 22.8, 21.7, 20.6, 19.5.
    while (text.PreferredSize(Axis::Horizontal) > text.Rect().Size().x && text.FontSize() > least)
        text.SetFontSize(text.FontSize() * smaller);
}

Routine UserInputMinigameElementControl::ShowCorrectAnswer() {
    const auto answer = ToCharacters(element->answer.Value());
    if (answer.empty()) co_return; // what was written stays
    co_await Wait::Seconds(0.5);
    // Held as characters, not as UTF-8 bytes, so that taking one off or cutting the answer can't
    // split a letter.
    auto text = ToCharacters(inputField->GetText());
    // Ends once only blanks are left. An empty text counts as blank too, so pop_back always has
    // something to take.
    while (!IsNullOrWhiteSpace(ToUtf8(text))) {
        text.pop_back();
        // Never quite empty, or the placeholder would come up.
        inputField->SetTextQuietly(text.empty() ? " " : ToUtf8(text));
        co_await Wait::Seconds(0.04);
    }
    // The mark was for what was written.
    showIncorrect.Set(this, false);
    if (submitButton) submitButton->ShowMissed();
    if (auto look = inputField->GetComponent<AnswerLook>()) look->ShowMissed();
    co_await Wait::Seconds(0.3);
    const auto labels = inputField->Host().FindAllBelow<TextGraphic>();
    // Writes one letter more each time, "P", "Pa", "Par", up to the whole answer. The fit is
    // checked after each, as the text grows wider with every step.
    for (size_t count = 1; count <= answer.size(); count++) {
        inputField->SetTextQuietly(ToUtf8(answer.substr(0, count)));
        for (auto& label : labels) FitIntoField(*label);
        co_await Wait::Seconds(0.1);
    }
}

}
