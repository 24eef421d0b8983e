#pragma once

#include "engine/promises/Promise.h"
#include "foundation/execution/Condition.h"

namespace merivo {

/// Promises that wait for a time or a condition, as far as somebody updates it.
class PromiseTimer : public Shared {
    TYPE(PromiseTimer, Shared)
public:
    /// First asked in the next update.
    Promise<> WaitUntil(Condition condition);
    Promise<> WaitFor(double seconds);
    void Update(double seconds);

private:
    struct Wait {
        Promise<> promise;
        Condition condition;
        bool IsOver() const;
    };
    std::vector<Wait> waits;
    double time = 0;
};

}
