/*
 * Asks for the play time first and the blockout second, so that a refusal shows one popup; testers
 * skip the blockout but not the time limit.
 */
#include "app/shell/client/RunRules.h"

#include "app/shell/client/Blockout.h"
#include "app/shell/client/PlayTime.h"
#include "services/backend/DataStore.h"

namespace merivo {

bool RunRules::HasTimeLeft() { return PlayTimeTracker::HasTimeLeft(); }

bool RunRules::MayStartRun() {
    if (!HasTimeLeft()) {
        DisclaimerPopper::Pop();
        return false;
    }
    if (DataStore::IsForTesters() || !Blockout::IsBlocked()) return true;
    Blockout::ShowPopup().MarkHandled();
    return false;
}

}
