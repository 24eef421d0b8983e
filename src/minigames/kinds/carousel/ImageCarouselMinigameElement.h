/*
 * Gives multiple choice content a page of its own, so that its answers appear as a carousel.
 */
#pragma once

#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"

namespace merivo {

class ImageCarouselMinigameElement final : public MultipleChoiceMinigameElement {
    TYPE(ImageCarouselMinigameElement, MultipleChoiceMinigameElement)
public:
    std::string PageName() const override { return "carousel/Page"; }
};

}
