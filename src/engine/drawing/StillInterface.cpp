/*
 * Keeps the drawn interface in main memory and lays it over pictures with the processor. The
 * screen is split into cells, each marked as kept or not. Fit comes first, then Keep for what Has
 * denies, and then Over, which doesn't look at the marks itself; Forget takes them back where
 * something changed.
 */
#include "engine/drawing/StillInterface.h"

#include <GLES3/gl3.h>

#include <cstring>

#include "engine/math/Wide.h"
#include "engine/ui/UiPainter.h"

namespace merivo {

void StillInterface::Fit(int newWidth, int newHeight) {
    if (newWidth == width && newHeight == height) return;
    Release();
    width = newWidth;
    height = newHeight;
    // Rounded up, so that a rest at the edge has a cell as well: 100 pixels need 7.
    across = (width + CellSize - 1) / CellSize;
    isKept.assign(static_cast<size_t>(across) * ((height + CellSize - 1) / CellSize), false);
}

void StillInterface::Release() {
    if (framebuffer) glDeleteFramebuffers(1, &framebuffer);
    if (buffer) glDeleteRenderbuffers(1, &buffer);
    framebuffer = buffer = 0;
    colors = {};
}

// All cells that the part touches: pixels 10 to 19 lie in cells 0 and 1. Cutting at the screen
// first keeps the indices within isKept.
IntRect StillInterface::CellsOf(const IntRect& part) const {
    const IntRect seen = Overlap(part, {0, 0, width, height});
    if (seen.width == 0 || seen.height == 0) return {};
    const int left = seen.x / CellSize, low = seen.y / CellSize;
    return {left, low, (seen.x + seen.width - 1) / CellSize + 1 - left,
            (seen.y + seen.height - 1) / CellSize + 1 - low};
}

void StillInterface::Forget(const IntRect& part) {
    auto [x, y, columns, rows] = CellsOf(part);
    for (int row = y; row < y + rows; row++) std::fill_n(isKept.begin() + row * across + x, columns, false);
}

// True as well for a part outside of the screen, where there is nothing to keep.
bool StillInterface::Has(const IntRect& part) const {
    auto [x, y, columns, rows] = CellsOf(part);
    for (int row = y; row < y + rows; row++)
        for (int column = x; column < x + columns; column++)
            if (!isKept[row * across + column]) return false;
    return true;
}

void StillInterface::Keep(const IntRect& part) {
    if (!framebuffer) {
        colors.resize(static_cast<size_t>(width) * height);
        glGenFramebuffers(1, &framebuffer);
        glGenRenderbuffers(1, &buffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffer);
    }
    auto [x, y, columns, rows] = CellsOf(part);
    for (int row = y; row < y + rows; row++) std::fill_n(isKept.begin() + row * across + x, columns, true);
    // Whole cells were marked, so whole cells must be drawn, but for what hangs over the edge of
    // the screen.
    const IntRect drawn =
        Overlap({x * CellSize, y * CellSize, columns * CellSize, rows * CellSize}, {0, 0, width, height});
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    // glClear heeds the scissor, not the viewport, and would empty the other cells, too.
    glEnable(GL_SCISSOR_TEST);
    glScissor(drawn.x, drawn.y, drawn.width, drawn.height);
    // Where no canvas draws, alpha stays 0 and Mix lets the picture through.
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    UiPainter::Draw(drawn);
    // Rows in `colors` are as wide as the screen, not as the part. The setting goes back to 0 for
    // later reads that expect rows without gaps.
    glPixelStorei(GL_PACK_ROW_LENGTH, width);
    glReadPixels(drawn.x, drawn.y, drawn.width, drawn.height, GL_RGBA, GL_UNSIGNED_BYTE,
                 &colors[static_cast<size_t>(drawn.y) * width + drawn.x]);
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
}

/// The colours of `over` are times their alpha.
WIDE static void Mix(const Color32* over, const Color32* under, Color32* result, int count) {
    for (int i = 0; i < count; i++) {
        uint32_t above, below;
        std::memcpy(&above, &over[i], sizeof above);
        std::memcpy(&below, &under[i], sizeof below);
        // Two parts of the colour at once, rounded as drivers do.
        constexpr uint32_t parts = 0xff00ff, half = 0x800080;
        // Alpha is the highest byte: opaque leaves nothing of what is below, clear leaves all of
        // it.
        const uint32_t share = 255 - (above >> 24);
        uint32_t even = (below & parts) * share + half, odd = (below >> 8 & parts) * share + half;
        // Divides by 255 without a division: 200 × 127 + 128 is 25528, plus its upper byte 99
        // makes 25627, and that shifted by 8 is 100. Each part stays below 65536, so none spills
        // into its neighbour.
        even = (even + (even >> 8 & parts)) >> 8 & parts;
        odd = (odd + (odd >> 8 & parts)) & ~parts;
        // No byte overflows, because a colour above is at most its alpha and the rest at most 255
        // less that.
        const uint32_t mixed = above + (even | odd);
        std::memcpy(static_cast<void*>(&result[i]), &mixed, sizeof mixed);
    }
}

// The part has to lie within the screen, as nothing is cut here. The result has rows as wide as
// the part.
std::span<const Color32> StillInterface::Over(std::span<const Color32> picture, const IntRect& part) {
    mixed.resize(static_cast<size_t>(part.width) * part.height);
    for (int row = 0; row < part.height; row++) {
        const size_t start = static_cast<size_t>(part.y + row) * width + part.x;
        Mix(&colors[start], &picture[start], &mixed[static_cast<size_t>(row) * part.width], part.width);
    }
    return mixed;
}

}
