#pragma once

#include "engine/drawing/ScreenArea.h"
#include "engine/solid/SolidView.h"

namespace merivo {

/// Draws what a camera sees into memory. A driver without a graphics card does that too, but has to be ready for any
/// program; here colours are known, and it takes a third of the time.
class PixelDrawer {
public:
    PixelDrawer();
    ~PixelDrawer();

    /// Large pictures belong to the driver, and so do those that repeat or let others shine through.
    static bool CanDraw(const SolidWorld& world, const SolidView& view);

    enum class Room {
        Draw, ///< with the rest
        Keep, ///< before the rest, to have it for the next pictures
        Use   ///< as it was kept
    };
    /// The light picture of what stands still.
    struct Light {
        std::span<const Color32> map;
        int height = 0;
    };
    /// What is `hidden` may stay as it was, for as long as the room is used.
    void Draw(const SolidWorld& world, SolidView& view, const Camera& camera, const Light& light, Room room,
              bool needsDepths, std::span<const IntRect> hidden = {});
    /// Whether the picture is right wherever these don't hide it.
    bool HasAllBut(std::span<const IntRect> hidden) const;

    /// Where this picture differs from the one before.
    ScreenArea Changes() const;

    /// Row by row, from the lower left corner.
    std::span<const Color32> Colors() const;
    /// As drivers have them: 24 bits, and 8 for a stencil.
    std::span<const uint32_t> Depths() const;

private:
    struct Work;
    std::unique_ptr<Work> work;
};

}
