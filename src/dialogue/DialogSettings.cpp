/*
 * Ties four keys of the stored settings to members of DialogSettings; a member that no key sets
 * keeps its default from the class.
 */
#include "dialogue/DialogSettings.h"

namespace merivo {

void DialogSettings::Describe(TypeBuilder<DialogSettings>& type) {
    type.Field("AutoProgessPlayerDialog", &DialogSettings::autoProgessPlayerDialog)
        .Field("MinimumNpcDialogBoxDisplayWaitTime", &DialogSettings::minimumNpcDialogBoxDisplayWaitTime)
        .Field("UseLegacyScores", &DialogSettings::useLegacyScores)
        .Field("AllowTapToProgress", &DialogSettings::allowTapToProgress);
}

}
