#include "engine/solid/SurfacePictures.h"

#include <GLES3/gl3.h>

#include <bit>

#include "engine/drawing/Picture.h"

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
    bool isKnown = known != stored.end() && known->second.picture.lock() == picture;
    if (isKnown && known->second.version == picture->version) return {known->second.texture, 0, {0, 0, 1, 1}};
    auto& bitmap = picture->Read();
    // A camera's or a video's, or one whose pixels only the interface's store still has.
    if (picture->isTarget || (bitmap.colors.empty() && !isKnown)) return PictureStore::FindAlone(*picture);
    Stored& entry = stored[picture.get()];
    if (isKnown && bitmap.colors.empty()) return {entry.texture, 0, {0, 0, 1, 1}};

    if (entry.texture) glDeleteTextures(1, &entry.texture);
    entry = {picture, 0, picture->version};
    std::vector<Color32> colors(bitmap.colors.size());
    std::ranges::transform(bitmap.colors, colors.begin(), [](Color32 color) {
        auto part = [&](int value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
        return Color32(part(color.r), part(color.g), part(color.b), color.a);
    });
    glGenTextures(1, &entry.texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, entry.texture);
    int levels = std::bit_width(static_cast<unsigned>(std::max(bitmap.width, bitmap.height)));
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, bitmap.width, bitmap.height, 1);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, 0, bitmap.width, bitmap.height, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                    colors.data());
    glGenerateMipmap(GL_TEXTURE_2D_ARRAY);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    if (!picture->file.empty()) picture->bitmap.ForgetColors();
    return {entry.texture, 0, {0, 0, 1, 1}};
}

}
