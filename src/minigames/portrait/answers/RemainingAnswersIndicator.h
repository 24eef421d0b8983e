#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class RichTextUi;
class TweenSequence;

namespace portrait {

/// The line that says how many answers are still to be chosen. It pulses when that changes.
class RemainingAnswersIndicator final : public Component {
    TYPE(RemainingAnswersIndicator, Component)
    static void Describe(TypeBuilder<RemainingAnswersIndicator>& type);

public:
    /// Whether there is a line at all for questions with one answer.
    enum class HideRule { Never = 0, OneAnswerTotal = 1 };

    void Set(int numAnswered, int numRequired, HideRule hide);
    void Clear();

private:
    void Write(int numAnswered, int numRequired, HideRule hide);
    const Ref<RichTextUi>& Text();

    Ref<RichTextUi> text;
    Ref<TweenSequence> pulse; ///< while it runs
    bool hasBeenSet = false;
};

}

}
