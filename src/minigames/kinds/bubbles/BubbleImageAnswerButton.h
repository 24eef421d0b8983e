#pragma once

#include "engine/ui/RichTextUi.h"
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"

namespace merivo::portrait {

/// A bubble around a picture. Where that doesn't come, its name takes its place.
class BubbleImageAnswerButton final : public QuizBubblesButton {
    TYPE(BubbleImageAnswerButton, QuizBubblesButton)
    static void Describe(TypeBuilder<BubbleImageAnswerButton>& type);

public:
    /// The marker shows the picture, too, once the learner knows it.
    void SetMarker(const Ref<BubblesImageSolutionMarker>& value) { marker = value; }
    void ShowCorrectHint() override;
    void Unload() override;

protected:
    void OnQuestionAnswerSet() override;
    void ShowBurst() override;

private:
    Ref<Image> answerImage;
    Ref<RichTextUi> answerLabel;
    Ref<BubblesImageSolutionMarker> marker;
};

}
