#pragma once

namespace merivo {

/// How many of the five stars a result is worth.
class ScoreUtility {
public:
    static int StarsFromPercentage(int percentage);
    /// 0 when there is no such number of stars.
    static int PercentageRequiredForStars(int stars);
    static int StarsFromScoreAndMaxStarsThresholdScore(int achievedScore, int maxStarsScoreThreshold);
};

}
