/*
 * Reads and writes the play time in the learner's schedule variables; without a sign-in, reading
 * gives 0 and writing does nothing.
 */
#include "app/shell/settings/ServerPlayerSettings.h"

#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"

namespace merivo {

int ServerPlayerSettings::PlayTimeInSeconds() {
    return User::IsLoggedIn() ? User::Variables()->Schedule()->GetInt(PlayTimeInSecondsToken()) : 0;
}

void ServerPlayerSettings::SetPlayTimeInSeconds(int value) {
    if (User::IsLoggedIn()) User::Variables()->Schedule()->CountTo(PlayTimeInSecondsToken(), value);
}

}
