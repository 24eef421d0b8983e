#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// Images over an answer that show how it was: a single one that takes a colour, or else one for each case.
struct AnswerSignals {
    static void Describe(TypeBuilder<AnswerSignals>& type);

    void Hide() const;
    void Show(bool isRight) const;
    /// That it was right, and nobody has picked it. A single image only flashes.
    void ShowMissed() const;

    Ref<Image> single, right, wrong, missed;
};

}
