#pragma once

#include <optional>

namespace merivo {

/// How a panel comes or goes: in its own time, in another one, or at once.
class Transition {
public:
    constexpr Transition() = default;
    static constexpr Transition Seconds(float seconds) { return Transition(seconds, false); }
    static constexpr Transition Instant() { return Transition({}, true); }
    /// For settings that say so.
    static constexpr Transition InstantIf(bool isInstant) { return Transition({}, isInstant); }

    constexpr bool IsInstant() const { return isInstant; }
    constexpr float SecondsOr(float panelsOwn) const { return seconds.value_or(panelsOwn); }

private:
    constexpr Transition(std::optional<float> seconds, bool isInstant) : seconds(seconds), isInstant(isInstant) {}

    std::optional<float> seconds;
    bool isInstant = false;
};

}
