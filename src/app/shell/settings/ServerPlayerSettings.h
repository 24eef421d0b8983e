#pragma once

#include <string>

namespace merivo {

/// What the backend keeps of the learner for the current schedule.
class ServerPlayerSettings {
public:
    /// Of all runs together.
    static int PlayTimeInSeconds();
    static void SetPlayTimeInSeconds(int value);
    /// The key under which it lies.
    static std::string PlayTimeInSecondsToken() { return "PlayTimeInSeconds"; }
};

}
