#include "app/scenario/lifecycle/PlayerFreeze.h"

#include <set>

#include "app/scenario/tasks/FindTaskManager.h"
#include "engine/core/PerRun.h"
#include "world/player/Player.h"

namespace merivo {

namespace {
struct State {
    std::set<PlayerFreeze::Reason> reasons;
    bool couldMove = true, couldFindTask = false;
};
PerRun<State> state;

void Allow(bool move, bool findTask) {
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(move, true);
    FindTaskManager::SetCanFindTask(findTask);
}
}

void PlayerFreeze::Hold(Reason reason) {
    if (state->reasons.empty()) {
        state->couldMove = !Player::Exists() || Player::Instance()->CanMove();
        state->couldFindTask = FindTaskManager::CanFindTask();
    }
    if (state->reasons.insert(reason).second) Allow(false, false);
}

void PlayerFreeze::Release(Reason reason) {
    if (state->reasons.erase(reason) && state->reasons.empty()) Allow(state->couldMove, state->couldFindTask);
}

void PlayerFreeze::ReleaseAll() {
    if (!std::exchange(state->reasons, {}).empty()) Allow(state->couldMove, state->couldFindTask);
}

void PlayerFreeze::SetMovementAllowed(bool allowed) {
    state->couldMove = allowed;
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(allowed, true);
}

void PlayerFreeze::SetCanFindTask(bool allowed) {
    state->couldFindTask = allowed;
    FindTaskManager::SetCanFindTask(allowed);
}

}
