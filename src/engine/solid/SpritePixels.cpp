#include "engine/solid/SpritePixels.h"

#include "engine/drawing/Picture.h"

namespace merivo {

constexpr int LargestSide = 512, SmallestSide = 4;

bool SpritePixels::CanShow(const Sprite& sprite) {
    const Picture& picture = *sprite.Content();
    auto& [width, height, colors] = picture.bitmap;
    const bool isKept = !colors.empty() || !picture.file.empty(); // else only the graphics card has it
    return isKept && !picture.isTarget && std::min(width, height) >= SmallestSide &&
           std::max(width, height) <= LargestSide &&
           sprite.Rect() == Rect{0, 0, static_cast<float>(width), static_cast<float>(height)};
}

static SpritePixels::Level Whole(Picture& picture) {
    const bool wasRead = !picture.bitmap.colors.empty();
    const Bitmap& bitmap = picture.Read();
    SpritePixels::Level level{bitmap.width, bitmap.height, bitmap.colors};
    level.colors.resize(static_cast<size_t>(bitmap.width) * bitmap.height);
    for (Color32& color : level.colors) {
        auto part = [&](uint8_t value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
        color = {part(color.r), part(color.g), part(color.b), color.a};
    }
    if (!wasRead) picture.bitmap.ForgetColors();
    return level;
}

static SpritePixels::Level Halved(const SpritePixels::Level& from) {
    SpritePixels::Level half{from.width / 2, from.height / 2, {}};
    for (int y = 0; y < half.height; y++)
        for (int x = 0; x < half.width; x++) {
            const Color32* lower = &from.colors[static_cast<size_t>(y) * 2 * from.width + x * 2];
            const Color32* upper = lower + from.width;
            auto mean = [&](uint8_t Color32::* part) {
                return static_cast<uint8_t>((lower[0].*part + lower[1].*part + upper[0].*part + upper[1].*part + 2) /
                                            4);
            };
            half.colors.emplace_back(mean(&Color32::r), mean(&Color32::g), mean(&Color32::b), mean(&Color32::a));
        }
    return half;
}

const SpritePixels::Level& SpritePixels::Find(const Sprite& sprite, float shrinkage) {
    auto& picture = sprite.Content();
    Stored& found = stored[picture.get()];
    found.isUsed = true;
    if (found.levels.empty() || found.version != picture->version) {
        found.picture = picture;
        found.version = picture->version;
        found.levels = {Whole(*picture)};
    }
    const float level = std::clamp(std::log2(std::max(shrinkage, 1.0f)), 0.0f, 16.0f);
    for (auto wanted = static_cast<size_t>(level + 0.5f); found.levels.size() <= wanted;) {
        auto& last = found.levels.back();
        if (std::min(last.width, last.height) < 2 * SmallestSide) break;
        found.levels.push_back(Halved(last));
    }
    return found.levels[std::min(static_cast<size_t>(level + 0.5f), found.levels.size() - 1)];
}

void SpritePixels::Tidy() {
    std::erase_if(stored, [](auto& each) { return !each.second.isUsed; });
    for (auto& [picture, each] : stored) each.isUsed = false;
}

}
