#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Shows another picture in each language, in the image beside it.
class LocalizedUiImage final : public Component {
    TYPE(LocalizedUiImage, Component)
    static void Describe(TypeBuilder<LocalizedUiImage>& type);

public:
    /// The present picture stays where there is none for the language.
    void Localize();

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
