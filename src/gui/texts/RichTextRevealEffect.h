#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Tween.h"

namespace merivo {

class RichTextUi;

/// Shows the text beside it bit by bit, as if it was being said.
class RichTextRevealEffect final : public Component {
    TYPE(RichTextRevealEffect, Component)
    static void Describe(TypeBuilder<RichTextRevealEffect>& type);

public:
    enum class Mode { Characters, Words, Lines };

    /// One that is still on its way is completed first, unless there is nothing to reveal: an empty text, or one that
    /// nobody sees, is there at once.
    void RevealText(std::string text);
    void RevealCurrent();
    /// All of it at once, for who reads faster.
    void Complete();
    void ResetMaxVisible();
    /// Shows all of the text and tells those who wait for it.
    void OnTextRevealComplete();
    /// At the end of every text, also of one that was cut short.
    IEngineEvent<>& OnTextRevealCompleted() { return onTextRevealCompleted; }

protected:
    void Destroyed() override;

private:
    /// False when there is none any more.
    bool FindText();
    Ref<Tween> Reveal() const;

    Mode reveal = Mode::Characters;
    float charsPerSecond = 40, wordsPerMinute = 220, linesPerSecond = 3;
    bool overrideDuration = false;
    float effectDuration = 0;
    Ease ease = Ease::Linear;
    Event<> onTextRevealCompleted;
    Ref<RichTextUi> textComponent;
    Ref<Tween> tween;
};

}
