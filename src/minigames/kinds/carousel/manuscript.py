from elements import PictureChoice


class Carousel(PictureChoice, kind="carousel"):
    record = "ImageCarouselMinigameElement"
