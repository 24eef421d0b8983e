/*
 * Adds a picture to the card, loaded once the answer is set; until it arrives, or if loading
 * fails, hasImage stays unset.
 */
#include "minigames/kinds/swipe/QuickSwipeImageButton.h"

#include "engine/drawing/Sprite.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void QuickSwipeImageButton::Describe(TypeBuilder<QuickSwipeImageButton>& type) {
    type.Property("Image", &QuickSwipeImageButton::image).Property("HasImage", &QuickSwipeImageButton::hasImage);
}

void QuickSwipeImageButton::SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) {
    QuickSwipeCard::SetQuestionAnswer(questionAnswer);
    auto& alternative = questionAnswer->Alternative();
    if (!alternative.HasImage()) return;
    auto show = [this](const Ref<Sprite>& sprite) {
        // The picture is set before the flag, so whoever reacts to hasImage finds it in place.
        image.Set(this, sprite);
        hasImage.Set(this, true);
    };
    VersionedSprite::Get(alternative.image).Then(this, show, [](const std::exception_ptr&) {}); // its text is there
}

void QuickSwipeImageButton::OnDestroyed() {
    // The sprite ends with its card, so nothing else may hold on to it.
    Destroy(image.Value());
    QuickSwipeCard::OnDestroyed();
}

}
