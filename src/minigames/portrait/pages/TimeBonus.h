#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo::portrait {

/// What is special about the time that a page gives its learner.
enum class TimeBonusBehaviour {
    None = 0,
    GameDelayedStart = 1, ///< the page itself says when answering can begin
    MultiplyTimeBonus = 2,
    DelayedScoring = 4,
    NoTimeBonus = 8
};

constexpr TimeBonusBehaviour operator|(TimeBonusBehaviour a, TimeBonusBehaviour b) {
    return static_cast<TimeBonusBehaviour>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool Has(TimeBonusBehaviour flags, TimeBonusBehaviour flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

/// Tells what a quick answer earns on top.
class ITimeBonusHandler {
    INTERFACE(ITimeBonusHandler)
    /// Seconds in which nothing is lost.
    virtual float TimeBonusGracePeriod() const = 0;
    /// Seconds after those in which the bonus goes down to nothing.
    virtual float TimeBonusPeriod() const = 0;
    virtual TimeBonusBehaviour GetTimeBonusConfig() const = 0;
    virtual int GetTimeBonus(float timeSpent, int maxTimeBonus) const = 0;
};

}
