#pragma once

#include "engine/physics2d/ContactHandler2D.h"
#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/landscape/AnswerList.h"
#include "minigames/framework/landscape/AnswerSignals.h"

namespace merivo {

/// An answer that floats about until it is popped.
class SelectableBubblesMinimageAnswer : public MediaAlternative<Ref<MultipleChoiceAnswer>>,
                                        public AnswerSignals,
                                        public IContact2D {
    TYPE(SelectableBubblesMinimageAnswer, MediaAlternative<Ref<MultipleChoiceAnswer>>)
    static void Describe(TypeBuilder<SelectableBubblesMinimageAnswer>& type);

public:
    /// Out of everybody's way until its text has a size.
    void SetupBegin();
    /// As large as its content, at the middle of the play area, and on its way.
    void Setup(float maxWidth);
    /// Bursts.
    virtual void Reveal();

    void OnContact(const Contact2D& contact) override;

protected:
    void FixedUpdate() override;

private:
    /// Answers its diameter. A layout, where there is one, gives it that.
    float FitSize(float maxWidth);

    bool debugMe = false; ///< writes down how it moves
    float lastCollisionTime = 0;
    Ref<Tween> punch;
};

class BubblesMinigameSelectionView final
    : public AnswerList<Ref<MultipleChoiceAnswer>, SelectableBubblesMinimageAnswer> {
    using Base = AnswerList<Ref<MultipleChoiceAnswer>, SelectableBubblesMinimageAnswer>;
    TYPE(BubblesMinigameSelectionView, Base)
    static void Describe(TypeBuilder<BubblesMinigameSelectionView>& type);

public:
    const Ref<RichTextUi>& NumberOfAnswersText() const { return numberOfAnswersText; }
    void ShowTheCorrectOnes();
    void SetNumberOfSelectedString();

protected:
    void HandleOnItemSelected(const Item& alternative) override;
    void OnAfterPopulate() override;
    /// None stays beyond the new walls.
    void RectChanged() override;

private:
    int CountCorrect();
    int CountSelected();

    Ref<RichTextUi> numberOfAnswersText;
};

}
