#pragma once

#include "engine/types/TypeBuilder.h"
#include "engine/ui/Image.h"

namespace merivo {

/// Images over an answer that show how it was: one in the background that takes a colour, or else one for each case.
/// Answers derive from it.
struct AnswerSignals {
    template <class Answer>
    static void AddFields(TypeBuilder<Answer>& type) {
        type.Field("backgroundSignalImage", &Answer::backgroundSignalImage)
            .Field("correctSignalImage", &Answer::correctSignalImage)
            .Field("wrongSignalImage", &Answer::wrongSignalImage)
            .Field("missedSignalImage", &Answer::missedSignalImage);
    }

    void HideSignals() const;
    void ShowSignal(bool isRight) const;
    /// That it was right, and nobody has picked it. The one in the background only flashes.
    void ShowMissedSignal() const;

    Ref<Image> backgroundSignalImage, correctSignalImage, wrongSignalImage, missedSignalImage;
};

}
