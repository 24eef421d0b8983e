#pragma once

#include "minigames/kinds/swipe/QuickSwipeCard.h"

namespace merivo::portrait {

/// A card with a picture, or with its text while there is none.
class QuickSwipeImageButton final : public QuickSwipeCard {
    TYPE(QuickSwipeImageButton, QuickSwipeCard)
    static void Describe(TypeBuilder<QuickSwipeImageButton>& type);

public:
    Ref<Sprite> Image() const { return image; }
    void SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) override;
    /// At the same speed all the way.
    void SetDestination(Vector2 start, Vector2 destination) override {
        Travel(start, destination, {Ease::Linear}, {Ease::Linear});
    }

protected:
    void OnDestroyed() override;

private:
    SpriteObservable image;
    BoolObservable hasImage;
};

}
