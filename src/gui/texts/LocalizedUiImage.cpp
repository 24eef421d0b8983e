/*
 * Gives the image beside it the sprite that is listed for the current language.
 */
#include "gui/texts/LocalizedUiImage.h"

#include "engine/ui/Image.h"
#include "services/config/App.h"

namespace merivo {

void LocalizedUiImage::SpriteLanguageMapping::Describe(TypeBuilder<SpriteLanguageMapping>& type) {
    type.Field("language", &SpriteLanguageMapping::language).Field("image", &SpriteLanguageMapping::image);
}

void LocalizedUiImage::Describe(TypeBuilder<LocalizedUiImage>& type) {
    type.Field("localizedImages", &LocalizedUiImage::localizedImages);
}

void LocalizedUiImage::Started() { Localizer::Register(*this); }

void LocalizedUiImage::Localize() {
    // Names must match exactly, and the first entry wins if a language is listed twice.
    auto mapping = std::ranges::find(localizedImages, App::State::Language(), &SpriteLanguageMapping::language);
    if (mapping == localizedImages.end()) return;
    // Looked up at each change, so an object without an image is simply left alone.
    if (auto image = GetComponent<Image>()) image->SetSprite(mapping->image);
}

}
