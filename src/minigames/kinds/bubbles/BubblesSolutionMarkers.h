#pragma once

#include "engine/ui/Image.h"

namespace merivo::portrait {

/// One of the answers to find. It is seen once somebody has found it: a picture, in a frame that tells how.
class BubblesImageSolutionMarker final : public Component {
    TYPE(BubblesImageSolutionMarker, Component)
    static void Describe(TypeBuilder<BubblesImageSolutionMarker>& type);

public:
    void SetSprite(const Ref<Sprite>& sprite) { answerImage->SetSprite(sprite); }
    void ShowAnswer();
    void ShowQuestionmark();
    void SetCorrect();
    void SetWrong();

protected:
    void Created() override;

private:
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

protected:
    void Created() override { answerImage->SetColor(defaultColor); }

private:
    Ref<Image> answerImage;
    Color defaultColor;
    bool isResolved = false;
};

}
