#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/landscape/AnswerList.h"
#include "minigames/framework/landscape/AnswerSignals.h"

namespace merivo {

/// One answer.
class SelectableMultipleChoiceAnswer : public MediaAlternative<Ref<MultipleChoiceAnswer>>, public AnswerSignals {
    TYPE(SelectableMultipleChoiceAnswer, MediaAlternative<Ref<MultipleChoiceAnswer>>)
    static void Describe(TypeBuilder<SelectableMultipleChoiceAnswer>& type);

public:
    /// Shows whether it is right.
    virtual void Reveal();
    /// It is right, and nobody has picked it.
    void RevealMissed();
    /// It was neither picked nor missed.
    void Fade();
    /// Those that were picked are bold.
    void SetFont(bool isSelected);

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
};

class MultipleChoiceSelectionView final : public AnswerList<Ref<MultipleChoiceAnswer>, SelectableMultipleChoiceAnswer> {
    using Base = AnswerList<Ref<MultipleChoiceAnswer>, SelectableMultipleChoiceAnswer>;
    TYPE(MultipleChoiceSelectionView, Base)
    static void Describe(TypeBuilder<MultipleChoiceSelectionView>& type);

public:
    /// Those that were missed, if the view was authored to do that. Others that nobody picked fade.
    void ShowTheCorrectOnes();

protected:
    void HandleOnItemSelected(const Item& alternative) override;
    void OnAfterPopulate() override;

private:
    bool showTheCorrect = false;
};

}
