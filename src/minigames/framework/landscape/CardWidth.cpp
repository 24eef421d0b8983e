#include "minigames/framework/landscape/CardWidth.h"

#include "engine/time/Tween.h"

namespace merivo {

Ref<Tween> FitCardWidth(UiRect& card, float pictureHeight, float aspectRatio, float roomBeside) {
    float width = std::clamp(pictureHeight * aspectRatio, 800.0f, 1500.0f);
    return Tweens::To(card, &UiRect::SizeDelta, &UiRect::SetSizeDelta, {width + roomBeside, card.SizeDelta().y}, 0.2f);
}

}
