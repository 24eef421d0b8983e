#pragma once

#include <exception>

namespace merivo {

/// What the server said to a request that failed: -1 when it said nothing, 0 when something else has failed.
int StatusOf(const std::exception_ptr& failure);
/// Whether a request failed for a reason that is neither the learner's fault nor one that stays.
bool IsNetworkFailure(const std::exception_ptr& failure);

}
