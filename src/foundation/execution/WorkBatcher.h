#pragma once

#include "engine/promises/Promise.h"

namespace merivo {

/// Spreads heavy work, such as the parsing of downloaded documents, over the frames: as much as fits into 24 ms
/// of each.
class WorkBatcher {
public:
    static constexpr double MaxAllowedFrameWorkingMilliseconds = 24;

    /// Calls the function when its turn comes, at once when nothing else is queued; the promise is that of its result.
    template <class Function>
    static auto Enqueue(Function work) {
        Promise<> turn;
        auto result = turn.Then(std::move(work));
        Add([turn] { turn.Resolve(); });
        return result;
    }

private:
    static void Add(std::function<void()> job);
};

}
