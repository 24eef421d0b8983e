#pragma once

#include "engine/ui/Image.h"

namespace merivo::portrait {

/// One of the answers to find: a question mark, and later its picture in a frame that tells who has found it.
class BubblesImageSolutionMarker final : public Component {
    TYPE(BubblesImageSolutionMarker, Component)
    static void Describe(TypeBuilder<BubblesImageSolutionMarker>& type);

public:
    void SetSprite(const Ref<Sprite>& sprite) { answerImage->SetSprite(sprite); }
    void SetCorrect();
    void SetWrong();

protected:
    void Created() override;

private:
    void ShowAnswer(Color border);

    Ref<Image> answerImage, borderImage, questionmarkImage;
    Color defaultBorderColor;
};

/// One of the answers to give. It takes the colour of how that was.
class BubblesTextSolutionMarker final : public Component {
    TYPE(BubblesTextSolutionMarker, Component)
    static void Describe(TypeBuilder<BubblesTextSolutionMarker>& type);

public:
    void Set(bool isCorrect);
    bool IsResolved() const { return isResolved; }

private:
    Ref<Image> answerImage;
    bool isResolved = false;
};

}
