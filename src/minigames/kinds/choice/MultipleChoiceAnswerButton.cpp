/*
 * Shows an answer of a multiple choice, as a text or as a picture, from the pick to the result. A
 * picked answer gets its look from ShowFeedback, the others get theirs from ShowCorrectHint, which
 * returns at once for a picked one, so that the two never overwrite each other. The colours of the
 * result come from the status class in both kinds.
 */
#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"

#include "engine/drawing/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

// This only switches the button off. Nothing here makes it interactive again.
void MultipleChoiceAnswerButton::UpdateInteraction() {
    if (IsDisabled() || IsSelected()) GetComponent<Button>()->SetInteractable(false);
}

// Texts

void MultipleChoiceTextAnswerButton::Describe(TypeBuilder<MultipleChoiceTextAnswerButton>& type) {
    type.Field("answerTextField", &MultipleChoiceTextAnswerButton::answerTextField)
        .Field("correctImage", &MultipleChoiceTextAnswerButton::correctImage)
        .Field("incorrectImage", &MultipleChoiceTextAnswerButton::incorrectImage)
        .Field("correctBorder", &MultipleChoiceTextAnswerButton::correctBorder)
        .Field("incorrectBorder", &MultipleChoiceTextAnswerButton::incorrectBorder)
        .Field("backgroundShadow", &MultipleChoiceTextAnswerButton::backgroundShadow)
        .Property("FontSize", &MultipleChoiceTextAnswerButton::fontSize);
}

void MultipleChoiceOneTextAnswerButton::Describe(TypeBuilder<MultipleChoiceOneTextAnswerButton>& type) {
    // The marker is a member of the base, but each kind binds it under a name of its own. That
    // lets the base hide it without knowing which one it is.
    type.Field("radioButton", &MultipleChoiceOneTextAnswerButton::marker);
}

void MultipleChoiceMultipleTextAnswersButton::Describe(TypeBuilder<MultipleChoiceMultipleTextAnswersButton>& type) {
    type.Field("checkBox", &MultipleChoiceMultipleTextAnswersButton::marker);
}

void MultipleChoiceTextAnswerButton::OnSelect() {
    if (IsDisabled() || IsSelected()) return;
    // Measured before the text turns bold, since this is the height that the bold text has to
    // keep.
    const float height = answerTextField->PreferredSize(Axis::Vertical);
    answerTextField->SetStyle(FontStyles::Bold);
    // Wider letters could need another line, which would move the answers under the finger.
    constexpr float smaller = 0.98f, least = 20;
    // Each round takes off 2 percent, so 40 becomes 39.2. It ends when the old height is kept or
    // the size is no longer above the least one, so a text that is still too high then stays so.
    while (answerTextField->PreferredSize(Axis::Vertical) > height && answerTextField->FontSize() > least)
        answerTextField->SetFontSize(answerTextField->FontSize() * smaller);
    QuizButton::OnSelect();
}

// The marker and the shadow belong to an answer that is still open. From here on one border and
// one mark are seen, both chosen by whether the answer is right.
void MultipleChoiceTextAnswerButton::ShowFeedback() {
    backgroundShadow->SetActive(false);
    correctBorder->SetActive(IsAnswerCorrect());
    incorrectBorder->SetActive(!IsAnswerCorrect());
    marker->SetActive(false);
    AnswerLook::SetClass(*answerTextField, ScoreContentClass);
    ShowMark(IsAnswerCorrect(), !IsAnswerCorrect());
}

void MultipleChoiceTextAnswerButton::ShowMark(bool isCorrect, bool isIncorrect) {
    correctImage->Host().SetActive(isCorrect);
    incorrectImage->Host().SetActive(isIncorrect);
    // With both false the marks are just hidden, which is the case of a wrong answer that wasn't
    // picked.
    if (!isCorrect && !isIncorrect) return;
    auto& mark = isCorrect ? *correctImage : *incorrectImage;
    AnswerLook::SetClass(mark, GetStatusClass());
    AnswerLook::Pop(mark);
}

void MultipleChoiceTextAnswerButton::ShowCorrectHint() {
    // The page calls this for all its buttons, the picked ones included.
    if (IsSelected()) return;
    marker->SetActive(false);
    backgroundShadow->SetActive(false); // it would shine through
    if (auto group = GetComponent<CanvasGroup>()) group->SetAlpha(AlphaOnUnselected);
    // The second value is false even for a wrong answer: it turns paler, but is not marked as a
    // mistake, because nobody picked it.
    ShowMark(IsAnswerCorrect(), false);
    if (IsAnswerCorrect()) GetComponent<AnswerLook>()->ShowMissed(); // over that mark
}

// Pictures

void MultipleChoiceImageAnswerButton::Describe(TypeBuilder<MultipleChoiceImageAnswerButton>& type) {
    type.Field("feedbackBackground", &MultipleChoiceImageAnswerButton::feedbackBackground)
        .Needs<AnswerLook>()
        .Property("IsCorrect", &MultipleChoiceImageAnswerButton::isCorrect)
        .Property("IsIncorrect", &MultipleChoiceImageAnswerButton::isIncorrect)
        .Property("Image", &MultipleChoiceImageAnswerButton::image);
}

void MultipleChoiceImageAnswerButton::OnQuestionAnswerSet() {
    // Without an answer no picture is asked for, and the image stays as it was.
    if (!Answer()) return;
    // One that never comes leaves its place empty, and can be picked all the same.
    VersionedSprite::Get(Answer()->Alternative().image)
        .Then(this, [this](const Ref<Sprite>& sprite) { image.Set(this, sprite); }, [](const std::exception_ptr&) {});
}

void MultipleChoiceImageAnswerButton::ShowFeedback() {
    ShowFrame();
    GetComponent<AnswerLook>()->Mark(IsAnswerCorrect());
}

// Both flags are false until this runs, and then exactly one is true. A wrong picture that wasn't
// picked therefore counts as incorrect too.
void MultipleChoiceImageAnswerButton::ShowFrame() {
    feedbackBackground->Host().SetActive(true);
    isCorrect.Set(this, IsAnswerCorrect());
    isIncorrect.Set(this, !IsAnswerCorrect());
    AnswerLook::SetClass(*feedbackBackground, GetStatusClass());
}

void MultipleChoiceImageAnswerButton::ShowCorrectHint() {
    if (IsSelected()) return;
    ShowFrame();
    auto look = GetComponent<AnswerLook>();
    // Unlike with the texts, a right answer that was missed keeps its full strength, and only the
    // wrong ones fade.
    if (IsAnswerCorrect()) look->ShowMissed(); // over that frame
    else look->Fade(AlphaOnUnselected);
}

void MultipleChoiceImageAnswerButton::Unload() { image.Set(this, nullptr); }

}
