#pragma once

#include "services/backend/Playthrough.h"

namespace merivo {

/// What learners have earned in runs that the backend has confirmed. The progress that it told the device before lacks
/// them, and without a network there is no newer one. Only the best run of each scenario is kept.
class ReportedRuns {
public:
    using Results = std::vector<Playthrough::ScoreInfo>;

    static Results Of(int learner);
    static void Add(int learner, const Playthrough::ScoreInfo& run);
    /// The device has progress that holds these.
    static void Forget(int learner, const Results& known);
};

}
