/*
 * Keeps a texture for each picture and uploads it again when the picture's version differs from
 * the stored one. Entries hold pictures weakly, so Tidy can delete the textures of those that are
 * gone. All of it, the destructor included, needs the graphics context to be current.
 */
#include "engine/solid/SurfacePictures.h"

#include <GLES3/gl3.h>

#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureLevels.h"

namespace merivo {

SurfacePictures::~SurfacePictures() {
    for (auto& [picture, entry] : stored) glDeleteTextures(1, &entry.texture);
}

void SurfacePictures::Tidy() {
    std::erase_if(stored, [](auto& entry) {
        if (!entry.second.picture.expired()) return false;
        glDeleteTextures(1, &entry.second.texture);
        return true;
    });
}

StoredPicture SurfacePictures::Find(const std::shared_ptr<Picture>& picture) {
    auto known = stored.find(picture.get());
    // A new picture can get the address of one that is gone, so the address alone proves nothing.
    bool isKnown = known != stored.end() && known->second.picture.lock() == picture;
    if (isKnown && known->second.version == picture->version) return {known->second.texture, 0, {0, 0, 1, 1}};
    auto& bitmap = picture->Read();
    // A camera's or a video's, or one whose pixels only the interface's store still has.
    if (picture->isTarget || (bitmap.colors.empty() && !isKnown)) return PictureStore::FindAlone(*picture);
    Stored& entry = stored[picture.get()];
    // The version is new but the pixels are gone, so the old texture has to do.
    if (isKnown && bitmap.colors.empty()) return {entry.texture, 0, {0, 0, 1, 1}};

    if (entry.texture) glDeleteTextures(1, &entry.texture);
    entry = {picture, 0, picture->version};
    std::vector<Color32> colors(bitmap.colors.size());
    std::ranges::transform(bitmap.colors, colors.begin(), Multiplied);
    glGenTextures(1, &entry.texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, entry.texture);
    const int levels = AllLevels(bitmap.width, bitmap.height);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, bitmap.width, bitmap.height, 1);
    SendLevels(std::move(colors), {0, 0, bitmap.width, bitmap.height}, 0, levels);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Only after the upload, and only with a file; a picture without one keeps its pixels.
    if (!picture->file.empty()) picture->bitmap.ForgetColors();
    return {entry.texture, 0, {0, 0, 1, 1}};
}

}
