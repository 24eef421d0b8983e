/*
 * Stops movement and task finding while at least one reason is held, and restores both when the
 * last is released. What to restore is noted in freezeState before the first hold takes effect.
 * The two setters overwrite that note as well, so a flow's decision made during a hold outlives
 * it.
 */
#include "app/scenario/lifecycle/PlayerFreeze.h"

#include <set>

#include "app/scenario/tasks/FindTaskManager.h"
#include "engine/core/PerRun.h"
#include "world/player/Player.h"

namespace merivo {

namespace {
struct FreezeState {
    std::set<PlayerFreeze::Reason> reasons;
    bool couldMove = true, couldFindTask = false;
};
PerRun<FreezeState> freezeState;

void Allow(bool move, bool findTask) {
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(move, true);
    FindTaskManager::SetCanFindTask(findTask);
}
}

void PlayerFreeze::Hold(Reason reason) {
    if (freezeState->reasons.empty()) {
        freezeState->couldMove = !Player::Exists() || Player::Instance()->CanMove();
        freezeState->couldFindTask = FindTaskManager::CanFindTask();
    }
    if (freezeState->reasons.insert(reason).second) Allow(false, false);
}

void PlayerFreeze::Release(Reason reason) {
    // With Dialogue and Minigame held, releasing Dialogue restores nothing yet; a reason that
    // isn't held erases nothing and is ignored.
    if (freezeState->reasons.erase(reason) && freezeState->reasons.empty())
        Allow(freezeState->couldMove, freezeState->couldFindTask);
}

void PlayerFreeze::ReleaseAll() {
    if (!std::exchange(freezeState->reasons, {}).empty()) Allow(freezeState->couldMove, freezeState->couldFindTask);
}

void PlayerFreeze::SetMovementAllowed(bool allowed) {
    freezeState->couldMove = allowed;
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(allowed, true);
}

void PlayerFreeze::SetCanFindTask(bool allowed) {
    freezeState->couldFindTask = allowed;
    FindTaskManager::SetCanFindTask(allowed);
}

}
