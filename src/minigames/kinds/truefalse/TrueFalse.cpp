/*
 * Registers the true or false element with its portrait control and the panel with its answers,
 * then adds that panel to those of all kinds.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElementControl.h"
#include "minigames/kinds/truefalse/TrueFalsePanel.h"

namespace merivo {

void AddTrueFalseElements() {
    Types::Add<TrueFalseMinigameElement, portrait::TrueFalseMinigameElementControl>();
    Types::Add<TrueFalsePanel, SelectableTrueFalseAnswer>();
    PanelsOfAllKinds::Add("truefalse/Panel");
}

}
