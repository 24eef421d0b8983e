#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"

#include "engine/drawing/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void MultipleChoiceAnswerButton::UpdateInteraction() {
    if (IsDisabled() || IsSelected()) GetComponent<Button>()->SetInteractable(false);
}

// Texts

void MultipleChoiceTextAnswerButton::Describe(TypeBuilder<MultipleChoiceTextAnswerButton>& type) {
    type.Needs<AnswerLook>()
        .Field("answerTextField", &MultipleChoiceTextAnswerButton::answerTextField)
        .Field("marker", &MultipleChoiceTextAnswerButton::marker)
        .Property("FontSize", &MultipleChoiceTextAnswerButton::fontSize);
}

void MultipleChoiceTextAnswerButton::OnSelect() {
    if (IsDisabled() || IsSelected()) return;
    const float height = answerTextField->PreferredSize(Axis::Vertical);
    answerTextField->SetStyle(FontStyles::Bold);
    // Wider letters can need another line, which would move the answers under the finger.
    if (answerTextField->PreferredSize(Axis::Vertical) > height) answerTextField->SetStyle(FontStyles::Normal);
    QuizButton::OnSelect();
}

void MultipleChoiceTextAnswerButton::ShowFeedback() {
    marker->SetActive(false);
    GetComponent<AnswerLook>()->Show(IsAnswerCorrect() ? AnswerOutcome::Right : AnswerOutcome::Wrong);
}

void MultipleChoiceTextAnswerButton::ShowCorrectHint() {
    if (IsSelected()) return;
    marker->SetActive(false);
    GetComponent<AnswerLook>()->Show(IsAnswerCorrect() ? AnswerOutcome::Missed : AnswerOutcome::Other);
}

// Pictures

void MultipleChoiceImageAnswerButton::Describe(TypeBuilder<MultipleChoiceImageAnswerButton>& type) {
    type.Needs<AnswerLook>()
        .Property("IsCorrect", &MultipleChoiceImageAnswerButton::isCorrect)
        .Property("IsIncorrect", &MultipleChoiceImageAnswerButton::isIncorrect)
        .Property("Image", &MultipleChoiceImageAnswerButton::image);
}

void MultipleChoiceImageAnswerButton::OnQuestionAnswerSet() {
    if (!Answer()) return;
    // One that never comes leaves its place empty, and can be picked all the same.
    VersionedSprite::Get(Answer()->Alternative().image)
        .Then(this, [this](const Ref<Sprite>& sprite) { image.Set(this, sprite); }, [](const std::exception_ptr&) {});
}

void MultipleChoiceImageAnswerButton::ShowFeedback() {
    isCorrect.Set(this, IsAnswerCorrect());
    isIncorrect.Set(this, !IsAnswerCorrect());
    auto look = GetComponent<AnswerLook>();
    look->Mark(IsAnswerCorrect());
    look->Fill(IsAnswerCorrect() ? CorrectColor() : IncorrectColor());
}

void MultipleChoiceImageAnswerButton::ShowCorrectHint() {
    if (IsSelected()) return;
    if (IsAnswerCorrect()) ShowFeedback();
    else GetComponent<AnswerLook>()->Show(AnswerOutcome::Other);
}

void MultipleChoiceImageAnswerButton::Unload() { image.Set(this, nullptr); }

}
