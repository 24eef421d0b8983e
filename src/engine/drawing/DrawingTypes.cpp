/*
 * Registers the camera's type, and loaders that turn .png and .jpg files into textures or sprites.
 * The sprite's loader calls the texture's, so both give null when `DecodeLater` refuses a file.
 */
#include "engine/drawing/DrawingTypes.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/resources/AssetSource.h"

namespace merivo {

void AddDrawingTypes() {
    Types::Add<Camera>();
    auto loadTexture = [](const std::string& file) {
        auto texture = New<Texture>();
        return texture->DecodeLater(file) ? texture : nullptr;
    };
    AssetSource::AddLoader({&TypeOf<Texture>(), {".png", ".jpg"}, loadTexture});
    AssetSource::AddLoader({&TypeOf<Sprite>(), {".png", ".jpg"}, [loadTexture](const std::string& file) -> Ref<Object> {
                                // Each call makes a new texture, which the sprite is built on.
                                auto texture = loadTexture(file);
                                return texture ? New<Sprite>(texture) : nullptr;
                            }});
}

}
