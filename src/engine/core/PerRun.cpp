/*
 * Keeps a list of clean-up calls, which `End` runs from the newest to the oldest.
 */
#include "engine/core/PerRun.h"

#include <vector>

namespace merivo::runs {

static std::vector<std::function<void()>>& Endings() {
    static auto& endings = *new std::vector<std::function<void()>>;
    return endings;
}

void AtEnd(std::function<void()> forget) { Endings().push_back(std::move(forget)); }

void End() {
    // Forgetting one thing can wake another once more.
    while (!Endings().empty()) {
        // Taken off before it runs, since the call may add others.
        auto last = std::move(Endings().back());
        Endings().pop_back();
        last();
    }
}

}
