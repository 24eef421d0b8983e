#pragma once

#include <deque>

#include "engine/drawing/Sprite.h"

namespace merivo {

/// The pictures of sprites and surfaces as `PixelDrawer` takes them: colours times their alpha, and smaller ones for
/// those far away.
class SpritePixels {
public:
    struct Level {
        int width, height;
        std::vector<Color32> colors;
    };
    /// Not those that change all the time or are large.
    static bool CanShow(const Picture& picture);
    /// Nor parts of a picture.
    static bool CanShow(const Sprite& sprite);
    /// `shrinkage` tells how many pixels of the picture come to one of the screen.
    const Level& Find(const Sprite& sprite, float shrinkage);
    /// Each half as large as the one before.
    const std::deque<Level>& Find(const std::shared_ptr<Picture>& picture);
    /// Forgets what was not asked for since the last call.
    void Tidy();

private:
    struct Stored {
        std::shared_ptr<Picture> picture;
        int version = 0;
        bool isUsed = false;
        std::deque<Level> levels; ///< which stay where they are when there are more
    };
    Stored& Know(const std::shared_ptr<Picture>& picture);
    static bool Shrink(Stored& found);

    std::map<const Picture*, Stored> stored;
};

}
