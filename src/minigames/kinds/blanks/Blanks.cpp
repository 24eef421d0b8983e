/*
 * Registers the element of this kind and the components of its page with Types. AddKinds declares
 * the function by itself, so its name and signature have to match the macro there.
 */
#include "minigames/kinds/blanks/BlanksMinigameElement.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"

namespace merivo {

void AddBlanksElements() {
    Types::Add<BlanksMinigameElement>();
    Types::Add<portrait::BlanksMinigameElementControl, portrait::BlanksPlaceholder, portrait::BlanksTextButton,
               portrait::BlanksTextButtonOverlay>();
}

}
