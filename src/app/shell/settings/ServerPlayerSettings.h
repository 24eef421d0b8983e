#pragma once

namespace merivo {

/// What the backend keeps of the learner for the current schedule.
class ServerPlayerSettings {
public:
    static constexpr const char* PlayTimeInSecondsToken = "PlayTimeInSeconds";
    /// Of all runs together.
    static int PlayTimeInSeconds();
    static void SetPlayTimeInSeconds(int value);
};

}
