/*
 * Writes how many answers are still to be chosen, under a short pulse that swaps the text while
 * the line is largest. Set replaces a running pulse by a new one, and Clear ends it and empties
 * the line.
 */
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"

#include "engine/ui/RichTextUi.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void RemainingAnswersIndicator::Describe(TypeBuilder<RemainingAnswersIndicator>& type) {
    type.Needs<RichTextUi>().Refers(&RemainingAnswersIndicator::text).Refers(&RemainingAnswersIndicator::pulse);
}

const Ref<RichTextUi>& RemainingAnswersIndicator::Text() {
    if (!text) text = GetComponent<RichTextUi>();
    return text;
}

void RemainingAnswersIndicator::Set(int numAnswered, int numRequired, HideRule hide) {
    // Without this, the first text would come only with the pulse's callback, 0.11 seconds later,
    // or 0.61 when nothing is answered yet.
    if (!std::exchange(hasBeenSet, true)) Write(numAnswered, numRequired, hide);
    if (pulse) pulse->Kill();
    // With none left, as with 3 of 3, the text changes at once and without a pulse.
    if (numRequired - numAnswered < 1) return Write(numAnswered, numRequired, hide);
    constexpr float seconds = 0.1f, pause = 0.01f, grown = 1.15f;
    pulse = Tweens::Sequence(this);
    if (numAnswered == 0) pulse->AppendInterval(0.5f);
    pulse->Append(TweenScale(&Host(), grown, seconds)->SetEase(Ease::OutQuad))
        ->AppendInterval(pause)
        ->AppendCallback(Bind(this, [=, this] { Write(numAnswered, numRequired, hide); }))
        ->AppendInterval(pause)
        ->Append(TweenScale(&Host(), 1, seconds)->SetEase(Ease::InQuad));
}

void RemainingAnswersIndicator::Write(int numAnswered, int numRequired, HideRule hide) {
    if (numRequired < 1) Console::Error("There are no correct answers!", this);
    if (numRequired < 1 || (numRequired == 1 && hide == HideRule::OneAnswerTotal)) return Text()->SetText("");
    Text()->SetText(Texts::GetFilled("lbl_select_num_to_continue", {std::to_string(numRequired - numAnswered)}));
}

void RemainingAnswersIndicator::Clear() {
    if (pulse) pulse->Kill(); // it would write the line again
    // The killed pulse may have left the line at up to 1.15 of its size.
    Host().SetLocalScale({1, 1, 1});
    Text()->SetText("");
}

}
