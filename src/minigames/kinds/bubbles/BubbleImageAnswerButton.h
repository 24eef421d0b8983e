#pragma once

#include "engine/ui/RichTextUi.h"
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"

namespace merivo::portrait {

class BubblesImageMinigameElementControl;

/// A bubble around a picture. Where that doesn't come, its name takes its place.
class BubbleImageAnswerButton final : public QuizBubblesButton {
    TYPE(BubbleImageAnswerButton, QuizBubblesButton)
    static void Describe(TypeBuilder<BubbleImageAnswerButton>& type);

public:
    void Init(const Ref<Sprite>& sprite);
    /// It shows the picture, too, once somebody has popped it here.
    void CreateMarker(const Ref<SceneObject>& parent);
    // What becomes of the picture when it is popped.
    void SetCorrect();
    void SetWrong();
    /// Its page, if that is one for pictures.
    Ref<BubblesImageMinigameElementControl> Control() const;
    void Unload() override;
    void PointerUp() override;
    void PointerDown() override;

protected:
    void OnQuestionAnswerSet() override;
    void OnDestroyed() override { Unload(); }

private:
    Ref<SceneObject> answer;
    Ref<Image> answerImage;
    Ref<RichTextUi> answerLabel;
    Ref<BubblesImageSolutionMarker> bubblesSolutionMarkerTemplate, bubblesImageSolutionMarker;
};

}
