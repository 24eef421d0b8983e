/*
 * Takes a code digit by digit, from keys on the page or a keyboard, and judges it when the learner
 * goes on. OnMinigameSet turns the answer into boxes for digits and separators for the rest, and
 * keeps the digits alone in correctAnswer. Both ways of typing go through EnterNumber and
 * RemoveLast, which move currentIndex, the number of digits typed and the index of the next box.
 * The first Continue judges and locks the input through hasAnswered; a later one is left to the
 * base class.
 */
#include "minigames/kinds/code/CodeInputMinigameElementControl.h"

#include "engine/input/Input.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichTextUi.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/code/CodeBox.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void CodeInputMinigameElementControl::Describe(TypeBuilder<CodeInputMinigameElementControl>& type) {
    type.Field("answerElementTemplate", &CodeInputMinigameElementControl::answerElementTemplate)
        .Field("answerElementsContainer", &CodeInputMinigameElementControl::answerElementsContainer)
        .Field("wordsAround", &CodeInputMinigameElementControl::wordsAround)
        .Field("mediaPanel", &CodeInputMinigameElementControl::mediaPanel)
        .Field("numPadButtons", &CodeInputMinigameElementControl::numPadButtons)
        .Field("questionLayoutElement", &CodeInputMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &CodeInputMinigameElementControl::questionText)
        .Property("Prefix", &CodeInputMinigameElementControl::prefix)
        .Property("Postfix", &CodeInputMinigameElementControl::postfix)
        .Refers(&CodeInputMinigameElementControl::answerElements)
        .Refers(&CodeInputMinigameElementControl::element)
        .Method("EnterNumber", &CodeInputMinigameElementControl::EnterNumber, {"number"})
        .Method("RemoveLast", &CodeInputMinigameElementControl::RemoveLast);
}

std::string CodeInputMinigameElementControl::GetWikiWords() const {
    return questionText.Value() + " " + postfix.Value() + " " + prefix.Value();
}

/// The digit that the keys have for one of any script. Scripts have theirs in a row, from 0 to 9.
static char ToKey(char32_t digit) {
    // Counts the digits that stand directly before this one: the Arabic-Indic four has four of
    // them, from three down to zero, which gives '4'.
    int value = 0;
    while (IsDigit(digit - 1 - value)) value++;
    // Where one row of ten follows directly on another, the count passes 9: the 3 of the second
    // row counts 13 and still gives '3'.
    return static_cast<char>('0' + value % 10);
}

void CodeInputMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<CodeInputMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    prefix.Set(this, element->prefix.Value());
    postfix.Set(this, element->postfix.Value());
    ShowMedia(element->question, mediaPanel, questionLayoutElement);

    answerElements.clear();
    correctAnswer.clear();
    // An answer of 12.5 makes three boxes for digits, a narrow separator for the point, and 125 as
    // correctAnswer.
    for (char32_t character : ToCharacters(element->answer.Value())) {
        auto box = Instantiate(answerElementTemplate, &answerElementsContainer->Host());
        if (IsDigit(character)) {
            correctAnswer += ToKey(character);
            answerElements.push_back(box);
        } else {
            // What isn't a digit is shown from the start and needn't be typed. It joins neither
            // answerElements nor correctAnswer, so their indexes keep matching.
            const std::string separator = ToUtf8({&character, 1});
            box->MakeSeparator(separator, DecimalCharacters.find(separator) != DecimalCharacters.npos);
        }
    }
    ShowNext();
}

void CodeInputMinigameElementControl::BeginShowMinigameInternal() {
    SetButtonsInteractable(true);
    KeepShortWords();
    ShowAnswerButton();
}

void CodeInputMinigameElementControl::KeepShortWords() {
    // Words 200 wide can't be squeezed below 200, while those 500 wide may shrink to 330.
    constexpr float isShort = 330;
    for (auto& words : wordsAround)
        words->GetComponent<LayoutElement>()->SetMinSize(Axis::Horizontal,
                                                         std::min(isShort, words->PreferredSize(Axis::Horizontal)));
}

void CodeInputMinigameElementControl::SetButtonsInteractable(bool value) {
    for (auto& button : numPadButtons) button->SetInteractable(value);
}

void CodeInputMinigameElementControl::EnterNumber(const std::string& number) {
    // When the boxes are full a further digit is dropped and doesn't replace the last one.
    if (hasAnswered || currentIndex >= answerElements.size()) return;
    answerElements[currentIndex++]->SetText(number);
    ShowNext();
}

void CodeInputMinigameElementControl::RemoveLast() {
    // This undoes EnterNumber, which writes and then steps on: with two digits typed, it steps
    // back to index 1 and empties that box.
    if (hasAnswered || currentIndex == 0) return;
    answerElements[--currentIndex]->SetText("");
    ShowNext();
}

void CodeInputMinigameElementControl::Update() {
    const auto strokes = Input::KeyStrokes();
    if (!IsPanelActive() || !IsShown() || strokes.empty()) return;
    // What lies over the page has the keyboard, such as the search of the articles.
    if (std::ranges::none_of(numPadButtons, &Selectable::IsWithinReach)) return;
    for (auto& stroke : strokes) {
        if (stroke.key == Key::Backspace) RemoveLast();
        // Digits of other scripts become 0 to 9 here just as in correctAnswer, or the comparison
        // in Continue would fail for them. Other characters are passed over.
        for (char32_t character : ToCharacters(stroke.text))
            if (IsDigit(character)) EnterNumber(std::string(1, ToKey(character)));
        // The stroke that fills the last box already leads the keys on.
        if (!stroke.text.empty() && currentIndex == answerElements.size() && !hasAnswered) LeadKeysToButton();
    }
}

void CodeInputMinigameElementControl::ShowNext() {
    // With the last digit typed, currentIndex equals the number of boxes, and none is marked.
    for (size_t i = 0; i < answerElements.size(); i++) answerElements[i]->SetIsNext(i == currentIndex && !hasAnswered);
}

bool CodeInputMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                               const Ref<QuestionPanel>& upcomingQuestion) {
    if (hasAnswered || !element) return QuestionPanel::Continue(host, upcomingQuestion);
    std::string typed;
    // Separators aren't among these boxes, so 12.5 is compared as 125.
    for (auto& box : answerElements) typed += box->GetText();
    // This has to be set before ShowNext, which then takes the mark off the next box; it also
    // makes EnterNumber and RemoveLast do nothing.
    hasAnswered = true;
    SetButtonsInteractable(false);
    ShowNext();
    const bool isCorrect = typed == correctAnswer;
    SetStatus(isCorrect);
    Look()->Mark(isCorrect);
    // The typed digits stay for a second, marked as wrong, before the right ones replace them.
    if (!isCorrect && !HideFeedback()) Execute::Delayed(1, Bind<&CodeInputMinigameElementControl::ShowCorrect>(this));
    constexpr float above = 100;
    const Vector2 place = GetScreenRect(*answerElementsContainer).Center();
    Score(isCorrect, EventLocation::Screen({place.x, place.y + above}));
    Complete(isCorrect ? 100 : 0);
    return true;
}

void CodeInputMinigameElementControl::SetStatus(bool isCorrect) {
    for (auto& box : answerElements)
        if (box) AnswerLook::SetClass(*box->Label(), AnswerLook::StatusClass(isCorrect));
}

void CodeInputMinigameElementControl::ShowCorrect() {
    // Each key in correctAnswer takes one byte, so the index of a box is also the place of its
    // digit.
    for (size_t i = 0; i < answerElements.size(); i++)
        if (answerElements[i]) answerElements[i]->SetText(correctAnswer.substr(i, 1));
    SetStatus(true);
    Look()->Reset(); // the mark was for what was typed
    Look()->ShowMissed();
}

Ref<AnswerLook> CodeInputMinigameElementControl::Look() const {
    // Callers use the result unchecked, so the container has to lie below an AnswerLook, which may
    // be inactive.
    return answerElementsContainer->Host().FindAbove<AnswerLook>(Inactive::Include);
}

}
