/*
 * Names the elements that a media element is read from, and picks a text to show for it.
 */
#include "model/records/MediaElement.h"

namespace merivo {

void MediaElement::Describe(TypeBuilder<MediaElement>& type) {
    type.Field("Text", &MediaElement::text)
        .Field("Image", &MediaElement::image)
        .Field("Video", &MediaElement::video)
        .Field("Audio", &MediaElement::audio);
}

std::string MediaElement::ToText() const {
    // Video and audio come before the image: without a text, a sound "a" and an image "b" give
    // "a". The class name stands in when all are empty.
    for (auto& shown : {text.Value(), video, audio, image})
        if (!shown.empty()) return shown;
    return TypeOf<MediaElement>().Name();
}

}
