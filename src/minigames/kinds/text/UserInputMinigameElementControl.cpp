#include "minigames/kinds/text/UserInputMinigameElementControl.h"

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
        .Field("mediaPanel", &UserInputMinigameElementControl::mediaPanel)
        .Field("questionLayoutElement", &UserInputMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &UserInputMinigameElementControl::questionText)
        .Property("ButtonColor", &UserInputMinigameElementControl::buttonColor)
        .Property("ShowSubmit", &UserInputMinigameElementControl::showSubmit)
        .Property("ShowSubmitText", &UserInputMinigameElementControl::showSubmitText)
        .Property("ShowCorrect", &UserInputMinigameElementControl::showCorrect)
        .Property("ShowIncorrect", &UserInputMinigameElementControl::showIncorrect)
        .Refers(&UserInputMinigameElementControl::element)
        .Method("Submit", &UserInputMinigameElementControl::Submit);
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

void UserInputMinigameElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    auto isEmpty = [](const LocalizedString& answer) { return IsNullOrWhiteSpace(answer.Value()); };
    if (!element || !isEmpty(element->answer) || !std::ranges::all_of(element->alternatives, isEmpty)) return;
    hasAnswered = true;
    showSubmit.Set(this, false);
    inputField->SetInteractable(false);
    CompleteEmpty("no answer");
}

bool UserInputMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                               const Ref<QuestionPanel>& upcomingQuestion) {
    return Judge() || QuestionPanel::Continue(host, upcomingQuestion);
}

bool UserInputMinigameElementControl::IsRight(std::string_view text) const {
    auto plain = [](std::string_view words) { return ToUtf8(Decomposed(ToCharacters(Trim(words)))); };
    auto matches = [&, written = plain(text)](const LocalizedString& answer) {
        const std::string right = plain(answer.Value());
        // Content can have alternatives without a text. They don't make an empty field right.
        return !right.empty() && EqualsIgnoringCase(written, right);
    };
    return matches(element->answer) || std::ranges::any_of(element->alternatives, matches);
}

bool UserInputMinigameElementControl::Judge() {
    if (!element || !IsPanelActive() || std::exchange(hasAnswered, true)) return false;
    const bool isRight = IsRight(inputField->GetText());
    showSubmit.Set(this, false);
    showSubmitText.Set(this, false);
    showCorrect.Set(this, isRight);
    showIncorrect.Set(this, !isRight);
    constexpr float seconds = 0.4f;
    Tweens::To<Color>(
        this, [this] { return buttonColor.Value(); }, [this](Color color) { buttonColor.Set(this, color); },
        isRight ? ThemeColors::Positive() : ThemeColors::Negative(), seconds)
        ->SetEase(Ease::OutCubic);
    if (!isRight && !element->IsMarked("SkipFeedback")) StartRoutine(ShowCorrectAnswer());
    Score(isRight, EventLocation::ScreenCenter());
    inputField->SetInteractable(false);
    Complete(isRight ? 100 : 0);
    return true;
}

static void FitBesideMark(TextGraphic& text) {
    constexpr float mark = 78, smaller = 0.95f, least = 20;
    const float room = text.Rect().Size().x - mark;
    while (text.PreferredSize(Axis::Horizontal) > room && text.FontSize() > least)
        text.SetFontSize(text.FontSize() * smaller);
}

Routine UserInputMinigameElementControl::ShowCorrectAnswer() {
    const auto answer = ToCharacters(element->answer.Value());
    if (answer.empty()) co_return;
    co_await Wait::Seconds(0.5);
    auto text = ToCharacters(inputField->GetText());
    if (!text.empty()) {
        while (!IsNullOrWhiteSpace(ToUtf8(text))) {
            text.pop_back();
            // Never quite empty, or the placeholder would come up.
            inputField->SetTextQuietly(text.empty() ? " " : ToUtf8(text));
            co_await Wait::Seconds(0.04);
        }
        co_await Wait::Seconds(0.3);
    }
    // Nobody waits for a long one, and all of it can be seen.
    constexpr double perLetter = 0.1, longest = 1.5;
    auto look = inputField->GetComponent<AnswerLook>();
    const auto texts = inputField->Host().FindAllBelow<TextGraphic>();
    for (size_t count = 1; count <= answer.size(); count++) {
        inputField->SetTextQuietly(ToUtf8(answer.substr(0, count)));
        for (auto& text : texts) FitBesideMark(*text);
        co_await Wait::Seconds(std::min(perLetter, longest / static_cast<double>(answer.size())));
    }
    look->Mark(true);
    look->Fill(ThemeColors::Positive());
}

}
