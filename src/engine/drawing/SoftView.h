#pragma once

#include <array>

#include "engine/math/Rect.h"

namespace merivo {

/// A picture of what cameras see, without its edges: what stands behind a menu.
class SoftView {
public:
    /// Its programs, before the first frame.
    static void Compile();

    SoftView() = default;
    SoftView(const SoftView&) = delete;
    ~SoftView() { Release(); }

    /// Where the sharp picture goes first.
    unsigned Begin(int width, int height);
    /// 1 leaves no more than colours.
    void Blur(float strength);
    /// To the same place of another target.
    void CopyTo(unsigned other, const IntRect& part) const;

private:
    void Release();

    /// Each half as large as the one before.
    struct Level {
        int width = 0, height = 0;
        unsigned texture = 0, framebuffer = 0;
    };
    std::array<Level, 5> levels;
};

}
