#pragma once

namespace merivo {

/// The client's rules on when and how long learners play. Without their components in the scene there are none.
class RunRules {
public:
    /// When not, the learner is told why.
    static bool MayStartRun();
    /// Whether cards react at all.
    static bool HasTimeLeft();
};

}
