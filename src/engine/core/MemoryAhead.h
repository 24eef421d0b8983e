#pragma once

namespace merivo {

/// Keeps memory ready for what a frame may suddenly need, such as the first picture of a world. The system hands it out
/// page by page, when something is written there for the first time, and that can take far longer than the writing:
/// another thread bears it here.
class MemoryAhead {
public:
    /// Asked once a frame. False while the other thread is at it.
    static bool Keep();

    static constexpr int Size = 16 << 20;
};

}
