#pragma once

#include <exception>

namespace merivo {

/// Whether a request failed for a reason that is neither the learner's fault nor one that stays.
bool IsNetworkFailure(const std::exception_ptr& failure);

}
