/*
 * Three one-line helpers animate a text's limits on visible characters, words and lines by handing
 * Tweens::To a getter, a setter, the end value and the duration. They differ in that pair alone,
 * whose two halves must belong to the same limit.
 */
#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/RichTextUi.h"

namespace merivo {

// How much of a text is seen, from the present limit to another one.

inline Ref<Tween> TweenMaxVisibleCharacters(const Ref<RichTextUi>& text, int end, float duration) {
    return Tweens::To(text, &RichTextUi::MaxVisibleCharacters, &RichTextUi::SetMaxVisibleCharacters, end, duration);
}
inline Ref<Tween> TweenMaxVisibleWords(const Ref<RichTextUi>& text, int end, float duration) {
    return Tweens::To(text, &RichTextUi::MaxVisibleWords, &RichTextUi::SetMaxVisibleWords, end, duration);
}
inline Ref<Tween> TweenMaxVisibleLines(const Ref<RichTextUi>& text, int end, float duration) {
    return Tweens::To(text, &RichTextUi::MaxVisibleLines, &RichTextUi::SetMaxVisibleLines, end, duration);
}

}
