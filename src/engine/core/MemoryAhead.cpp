#include "engine/core/MemoryAhead.h"

#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <thread>

namespace merivo {

namespace {

/// Belongs to the other thread while it is open.
struct Part {
    char *from = nullptr, *to = nullptr;
    std::atomic<bool> isOpen = false;

    void Open(char* first, char* end) {
        from = first;
        to = end;
        isOpen = true;
        isOpen.notify_one();
    }
    [[noreturn]] void Fill() {
        constexpr size_t page = 4096;
        for (;;) {
            isOpen.wait(false);
            for (volatile char* at = from; at < to; at += page) *at = 0;
            isOpen = false;
        }
    }
};

/// From now on large things come from the heap, too, and what they leave stays there for the next ones. Allocators that
/// look for errors refuse.
bool Begin(Part& part) {
    constexpr int most = 2 * MemoryAhead::Size;
    if (!mallopt(M_MMAP_THRESHOLD, most) || !mallopt(M_TRIM_THRESHOLD, most)) return false;
    std::thread([&part] { part.Fill(); }).detach();
    return true;
}

}

bool MemoryAhead::Keep() {
    static auto& part = *new Part;
    static const bool canKeep = Begin(part);
    static char* taken = nullptr; // from the heap, while it is filled
    static char* end = nullptr;   // of what was filled
    if (!canKeep) return true;
    if (part.isOpen) return false;
    if (!taken) {
        end = std::min(end, static_cast<char*>(sbrk(0))); // the heap can shrink
        taken = static_cast<char*>(std::malloc(Size));
        if (!taken) return true;
        if (taken + Size > end) {
            char* const first = std::max(taken, end);
            end = taken + Size;
            part.Open(first, end);
            return false;
        }
    }
    std::free(std::exchange(taken, nullptr));
    return true;
}

}
