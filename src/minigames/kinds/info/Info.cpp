/*
 * Registers the info card with its portrait page and its landscape panel, and adds two panels for
 * it, a normal and a big one.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/info/InfoMinigameElement.h"
#include "minigames/kinds/info/InfoMinigameElementControl.h"
#include "minigames/kinds/info/InfoPanel.h"

namespace merivo {

void AddInfoElements() {
    Types::Add<InfoMinigameElement, portrait::InfoMinigameElementControl>();
    Types::Add<InfoPanel, SelectableInfoAnswer>();
    PanelsOfAllKinds::Add("info/Panel");
    PanelsOfAllKinds::Add("info/BigPanel");
}

}
