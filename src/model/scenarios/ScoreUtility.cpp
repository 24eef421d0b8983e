/*
 * Turns percentages and scores into stars and back by one table of thresholds.
 */
#include "model/scenarios/ScoreUtility.h"

#include <algorithm>

namespace merivo {

// Lowest percentage for 1 to 5 stars. Must stay in ascending order for the binary search.
static constexpr int percentages[] = {1, 25, 50, 80, 100};

// Counts the thresholds reached: 79 gives 3, 80 gives 4, 0 gives none and 130 gives 5.
int ScoreUtility::StarsFromPercentage(int percentage) {
    return static_cast<int>(std::ranges::upper_bound(percentages, percentage) - percentages);
}

int ScoreUtility::PercentageRequiredForStars(int stars) {
    return stars >= 1 && stars <= 5 ? percentages[stars - 1] : 0;
}

int ScoreUtility::StarsFromScoreAndMaxStarsThresholdScore(int achievedScore, int maxStarsScoreThreshold) {
    if (maxStarsScoreThreshold == 0) return 0;
    float percentage = static_cast<float>(achievedScore) / static_cast<float>(maxStarsScoreThreshold) * 100;
    // The fraction is cut off, not rounded: 399 of 500 is 79.8, which becomes 79 and 3 stars.
    return StarsFromPercentage(static_cast<int>(std::clamp(percentage, 0.0f, 100.0f)));
}

}
