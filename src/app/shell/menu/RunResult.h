#pragma once

#include <optional>
#include <string>

namespace merivo {

/// What the summary asks about the run that has just ended.
class RunResult {
public:
    static int Score();
    static int Stars();
    /// How often the learner has met a challenge; none when the run had none of that name.
    static std::optional<int> ChallengeCount(const std::string& identifier);
};

}
