#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// Shows another picture in each language, in the image beside it.
class LocalizedUiImage final : public Component, public ILocalizable {
    TYPE(LocalizedUiImage, Component)
    static void Describe(TypeBuilder<LocalizedUiImage>& type);

public:
    /// The present picture stays where there is none for the language.
    void Localize() override;

protected:
    void Started() override;

private:
    struct SpriteLanguageMapping {
        std::string language; ///< "english"
        Ref<Sprite> image;
        static void Describe(TypeBuilder<SpriteLanguageMapping>& type);
    };
    std::vector<SpriteLanguageMapping> localizedImages;
};

}
