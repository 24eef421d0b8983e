/*
 * Answers questions about a run from the ScoreManager if its header exists at build time, and
 * otherwise gives 0 for score and stars.
 */
#include "app/shell/menu/RunResult.h"

#if __has_include("app/scenario/lifecycle/ScoreManager.h")
#include "app/scenario/lifecycle/ScoreManager.h"
#define HAS_SCORES
#endif

namespace merivo {

#ifdef HAS_SCORES
int RunResult::Score() { return ScoreManager::GetCurrentScore(); }
int RunResult::Stars() { return ScoreManager::GetCurrentStars(); }
#else
int RunResult::Score() { return 0; }
int RunResult::Stars() { return 0; }
#endif
std::optional<int> RunResult::ChallengeCount(const std::string&) { return {}; }

}
