#pragma once

#include <exception>

#include "engine/events/Action.h"

namespace merivo {

/// Tells the learner that a step of the onboarding got stuck. What is to be tried again begins once that was read.
void TryAgainAfterwards(const std::exception_ptr& failure, const Action<>& retry = {});

}
