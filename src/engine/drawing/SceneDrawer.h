#pragma once

#include <optional>

#include "engine/drawing/ScreenArea.h"
#include "engine/math/Color.h"

namespace merivo {

class Camera;

/// Draws the solid things that cameras see, below the interface. Whoever does registers with the `Renderer`, which
/// keeps its picture and lays the interface over it: a view is drawn only when it has changed, a button only when the
/// button has.
class SceneDrawer {
public:
    virtual ~SceneDrawer() = default;

    /// Its programs, before the first frame.
    virtual void Compile() {}

    /// Whether this camera would see something else than at the last `Draw` for it. Asked once a frame; that the camera
    /// itself has moved is known already.
    virtual bool HasChanged(const Camera& camera) = 0;
    /// Whether there was nothing to see for anyone, as long as no scene has a world.
    virtual bool IsEmpty() const { return false; }
    /// Before the target is there: shadow maps, and whatever else needs a target of its own. What can be shown as it
    /// was for some frames does a piece of its work, unless `isComplete`.
    virtual void Prepare(const Camera&, bool /*isComplete*/) {}
    /// The same while nobody can see the world, a piece in each frame. True when nothing is left to do.
    virtual bool PrepareSome() { return true; }
    /// The camera's target is bound, with its viewport, cleared to the camera's background, and it has depth and a
    /// stencil. Depth test and depth writes are on, blending and culling are off; whatever else a call changes, the
    /// next one sets itself. Depths are asked for when canvases stand among the things.
    virtual void Draw(const Camera& camera, bool needsDepths) = 0;
    /// Draws only what has changed since the last picture, which is still in the camera's target, and `others`, where
    /// canvases look different. Says where all that was; none when the whole has to be drawn. Nobody sees what is
    /// `hidden` now: that can wait until a call no longer names it.
    virtual std::optional<ScreenArea> DrawChanges(const Camera&, bool /*needsDepths*/, const ScreenArea& /*others*/,
                                                  std::span<const IntRect> /*hidden*/) {
        return {};
    }
    /// The whole picture that `DrawChanges` has brought up to date, if it lies in memory, until the next call of any
    /// other: row by row from the lower left corner.
    virtual std::span<const Color32> Pixels(const Camera&) const { return {}; }
};

}
