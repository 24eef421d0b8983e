/*
 * Keeps copies of pictures with multiplied colours, and ever smaller halves of them, from one call
 * to the next. Both ways to ask for levels go through Know, which starts anew when the picture's
 * version has changed, and then through Shrink, which adds halves as far as they are wanted. Tidy
 * ends a round: it drops what nobody asked for and clears the marks.
 */
#include "engine/solid/SpritePixels.h"

#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureLevels.h"

namespace merivo {

constexpr int LargestSide = 512, SmallestSide = 4;

bool SpritePixels::CanShow(const Picture& picture) {
    auto& [width, height, colors] = picture.bitmap;
    const bool isKept = !colors.empty() || !picture.file.empty(); // else only the graphics card has it
    return isKept && !picture.isTarget && std::min(width, height) >= SmallestSide &&
           std::max(width, height) <= LargestSide;
}

bool SpritePixels::CanShow(const Sprite& sprite) {
    auto& bitmap = sprite.Content()->bitmap;
    return CanShow(*sprite.Content()) &&
           sprite.Rect() == Rect{0, 0, static_cast<float>(bitmap.width), static_cast<float>(bitmap.height)};
}

static SpritePixels::Level Whole(Picture& picture) {
    // Must be asked before Read: colours that were not in memory until then are let go again
    // below.
    const bool wasRead = !picture.bitmap.colors.empty();
    const Bitmap& bitmap = picture.Read();
    SpritePixels::Level level{bitmap.width, bitmap.height, bitmap.colors};
    level.colors.resize(static_cast<size_t>(bitmap.width) * bitmap.height);
    std::ranges::transform(level.colors, level.colors.begin(), Multiplied);
    if (!wasRead) picture.bitmap.ForgetColors();
    return level;
}

static SpritePixels::Level Halved(SpritePixels::Level level) {
    Halve(level.colors, level.width, level.height);
    level.colors.resize(static_cast<size_t>(level.width) * level.height);
    level.colors.shrink_to_fit();
    return level;
}

SpritePixels::Stored& SpritePixels::Know(const std::shared_ptr<Picture>& picture) {
    // The key is a bare address. The entry holds the picture itself as well, so no other picture
    // can get that address meanwhile.
    Stored& found = stored[picture.get()];
    found.isUsed = true;
    if (found.levels.empty() || found.version != picture->version) {
        found.picture = picture;
        found.version = picture->version;
        found.levels = {Whole(*picture)};
    }
    return found;
}

/// Adds a level, unless the last one is as small as they get.
bool SpritePixels::Shrink(Stored& found) {
    auto& last = found.levels.back();
    // A picture of 64 by 8 still becomes 32 by 4; there it ends, as 4 is less than 8.
    if (std::min(last.width, last.height) < 2 * SmallestSide) return false;
    found.levels.push_back(Halved(last));
    return true;
}

const SpritePixels::Level& SpritePixels::Find(const Sprite& sprite, float shrinkage) {
    Stored& found = Know(sprite.Content());
    // Rounds to the nearest halving: a shrinkage of 3 has the logarithm 1.58 and gives level 2, a
    // quarter of each side.
    const auto wanted = static_cast<size_t>(std::clamp(std::log2(std::max(shrinkage, 1.0f)), 0.0f, 16.0f) + 0.5f);
    while (found.levels.size() <= wanted && Shrink(found)) {
    }
    return found.levels[std::min(wanted, found.levels.size() - 1)];
}

const std::deque<SpritePixels::Level>& SpritePixels::Find(const std::shared_ptr<Picture>& picture) {
    Stored& found = Know(picture);
    while (Shrink(found)) {
    }
    return found.levels;
}

void SpritePixels::Tidy() {
    std::erase_if(stored, [](auto& each) { return !each.second.isUsed; });
    for (auto& [picture, each] : stored) each.isUsed = false;
}

}
