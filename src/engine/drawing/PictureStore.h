#pragma once

#include "engine/math/Rect.h"

namespace merivo {

class GlyphPage;
struct Picture;

/// Where a picture is on the graphics card.
struct StoredPicture {
    /// The array of textures that has it; 0 for the one that small pictures and glyphs share, so that they draw
    /// together.
    unsigned texture = 0;
    float layer = 0;
    Rect place; ///< of the whole picture within the layer, from 0 to 1
    bool isOpaque = false;
};

/// Brings pictures to the graphics card, with their colours multiplied by alpha and with smaller copies for when they
/// are shown small.
class PictureStore {
public:
    // Uploads what has changed since the last call.
    /// `share` is how much of its own size a picture is shown at. A large one takes no more memory than that needs;
    /// when it turns out to be shown larger elsewhere, it counts as changed, and is whole from the next call on.
    static const StoredPicture& Find(Picture& picture, float share = 1);
    static const StoredPicture& Find(GlyphPage& page);

    /// The texture that 0 stands for. It changes when it grows, but places within it stay as they are: they count for
    /// its largest size, and go times `scale`.
    struct SharedTexture {
        unsigned texture;
        float scale;
    };
    static SharedTexture Shared();
    /// For whoever draws a picture by itself: in the texture where it is now.
    static StoredPicture FindAlone(Picture& picture);
    /// What a camera draws into; the caller adds the rest.
    static unsigned TargetTexture(Picture& picture);
};

}
