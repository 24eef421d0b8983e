/*
 * Registers the carousel's element with Types, and in a second call its control, strip and
 * picture.
 */
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElement.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElementControl.h"

namespace merivo {

void AddCarouselElements() {
    Types::Add<ImageCarouselMinigameElement>();
    Types::Add<portrait::ImageCarouselMinigameElementControl, portrait::ImageCarousel, portrait::CarouselImage>();
}

}
