/*
 * Registers the element for free texts together with its portrait control and its panel.
 */
#include "minigames/kinds/text/UserInputMinigameElement.h"
#include "minigames/kinds/text/UserInputMinigameElementControl.h"
#include "minigames/kinds/text/UserInputPanel.h"

namespace merivo {

void AddTextElements() {
    Types::Add<UserInputMinigameElement, portrait::UserInputMinigameElementControl, UserInputPanel>();
}

}
