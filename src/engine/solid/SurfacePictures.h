#pragma once

#include <map>
#include <memory>

#include "engine/drawing/PictureStore.h"

namespace merivo {

/// Pictures on solid things. They repeat beyond their edges, which those of the interface don't, so each has a texture
/// of its own.
class SurfacePictures {
public:
    ~SurfacePictures();
    /// Uploads what has changed.
    StoredPicture Find(const std::shared_ptr<Picture>& picture);
    /// Forgets those that nobody shows any more.
    void Tidy();

private:
    struct Stored {
        std::weak_ptr<Picture> picture;
        unsigned texture = 0;
        int version = 0;
    };
    std::map<const Picture*, Stored> stored;
};

}
