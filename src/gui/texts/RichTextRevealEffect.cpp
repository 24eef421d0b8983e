/*
 * Reveals a text by raising one of its limits, on visible characters, words or lines, from 0 to
 * the full count with a tween. RevealText ends a running reveal, sets the text and has Reveal
 * build the tween for the chosen mode. OnTextRevealComplete then lifts the limits and raises the
 * event. Listeners may start another reveal from within that event, so the tween field is emptied
 * before a tween is completed or killed.
 */
#include "gui/texts/RichTextRevealEffect.h"

#include "engine/ui/RichTextUi.h"
#include "foundation/extensions/Enums.h"
#include "gui/texts/RichTextTweens.h"

namespace merivo {

// Limits are lifted by setting them this high; a longer text would still be cut off here.
static constexpr int all = 99999;

void RichTextRevealEffect::Describe(TypeBuilder<RichTextRevealEffect>& type) {
    type.Needs<RichTextUi>()
        .Field("reveal", &RichTextRevealEffect::reveal)
        .Field("charsPerSecond", &RichTextRevealEffect::charsPerSecond)
        .Field("wordsPerMinute", &RichTextRevealEffect::wordsPerMinute)
        .Field("linesPerSecond", &RichTextRevealEffect::linesPerSecond)
        .Field("overrideDuration", &RichTextRevealEffect::overrideDuration)
        .Field("effectDuration", &RichTextRevealEffect::effectDuration)
        .Field("ease", &RichTextRevealEffect::ease)
        .Field("onTextRevealCompleted", &RichTextRevealEffect::onTextRevealCompleted)
        .Refers(&RichTextRevealEffect::textComponent)
        .Refers(&RichTextRevealEffect::tween)
        .Method("RevealText", &RichTextRevealEffect::RevealText, {"text"})
        .Method("RevealCurrent", &RichTextRevealEffect::RevealCurrent)
        .Method("Complete", &RichTextRevealEffect::Complete);
}

bool RichTextRevealEffect::FindText() {
    if (!textComponent) textComponent = GetComponent<RichTextUi>();
    return !!textComponent;
}

void RichTextRevealEffect::RevealCurrent() {
    if (FindText()) RevealText(textComponent->GetText());
}

void RichTextRevealEffect::Complete() {
    // Emptied first, because completing can run a listener that stores a new tween here; clearing
    // the field afterwards would lose that one.
    if (auto running = std::exchange(tween, nullptr); running.Get()) running->Complete();
}

void RichTextRevealEffect::RevealText(std::string text) {
    if (!FindText()) return;
    if (text.empty() || !Host().IsActiveInHierarchy()) {
        textComponent->SetText(std::move(text));
        // The event is raised here too, before RevealText returns, so that whoever waits for the
        // end isn't left waiting.
        return OnTextRevealComplete();
    }
    // Listeners hear the end of the old text while it is still the one in the component.
    Complete();
    // A listener has begun another one, which nobody is going to see.
    if (auto unseen = std::exchange(tween, nullptr); unseen.Get()) unseen->Kill();
    // Must come before Reveal, which takes its counts from the text.
    textComponent->SetText(std::move(text));
    tween = Reveal();
    tween->SetEase(ease)->OnComplete(Bind<&RichTextRevealEffect::OnTextRevealComplete>(this));
}

Ref<Tween> RichTextRevealEffect::Reveal() const {
    // Without a speed it is all there at once.
    auto seconds = [this](int count, float perSecond) {
        // A fixed duration wins over the speed. Otherwise 80 characters at 40 per second take 2
        // seconds.
        return overrideDuration ? effectDuration : perSecond > 0 ? static_cast<float>(count) / perSecond : 0;
    };
    auto& text = textComponent;
    switch (reveal) {
        case Mode::Characters: {
            // Hides everything at once, as in the other modes, so that the full text doesn't show
            // before the tween's first step.
            text->SetMaxVisibleCharacters(0);
            const int count = text->CharacterCount();
            return TweenMaxVisibleCharacters(text, count, seconds(count, charsPerSecond));
        }
        case Mode::Words: {
            text->SetMaxVisibleWords(0);
            const int count = text->WordCount();
            // The speed is per minute here: 220 is about 3.67 words per second, so 11 words take 3
            // seconds.
            return TweenMaxVisibleWords(text, count, seconds(count, wordsPerMinute / 60));
        }
        case Mode::Lines: {
            text->SetMaxVisibleLines(0);
            const int count = text->LineCount();
            return TweenMaxVisibleLines(text, count, seconds(count, linesPerSecond));
        }
    }
    // Reached just for a value outside the enum, since each mode returns above.
    ThrowUnknown("reveal", reveal);
}

void RichTextRevealEffect::Destroyed() {
    // It belongs to the text, and would go on hiding parts of that.
    if (auto running = std::exchange(tween, nullptr); running.Get()) running->Kill();
    // Called directly and not through OnTextRevealComplete, so this step raises no event.
    ResetMaxVisible();
}

void RichTextRevealEffect::ResetMaxVisible() {
    if (!FindText()) return;
    // Lifts the limits of all three modes, so it doesn't matter which one the reveal was using.
    textComponent->SetMaxVisibleCharacters(all);
    textComponent->SetMaxVisibleWords(all);
    textComponent->SetMaxVisibleLines(all);
}

void RichTextRevealEffect::OnTextRevealComplete() {
    // Has to come before the event: listeners find the whole text visible, and a reveal that one
    // of them starts doesn't have its limits lifted again.
    ResetMaxVisible();
    onTextRevealCompleted.Invoke();
}

}
