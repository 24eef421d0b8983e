/*
 * Makes the hotspot minigame known to the rest of the program: one call registers its content
 * types, its page controls with their feedback, and its panel classes, and then adds the panel
 * under its resource name.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/hotspot/HotspotFeedback.h"
#include "minigames/kinds/hotspot/HotspotMinigameElement.h"
#include "minigames/kinds/hotspot/HotspotMinigameElementControl.h"
#include "minigames/kinds/hotspot/HotspotPanel.h"
#include "minigames/kinds/hotspot/ProcessStepMinigameElementControl.h"

namespace merivo {

void AddHotspotElements() {
    // The shapes' base, HotspotShape, is abstract, so its two concrete kinds are registered
    // instead.
    Types::Add<HotspotMinigameElement, HotspotRectangle, HotspotCircle>();
    Types::Add<portrait::HotspotMinigameElementControl, portrait::ProcessStepMinigameElementControl,
               portrait::HotspotCorrectAnswerFeedback, portrait::HotspotIncorrectAnswerFeedback,
               portrait::ProcessStepCorrectAnswerFeedback, portrait::ProcessStepIncorrectAnswerFeedback>();
    Types::Add<HotspotPanel, HotspotSelectionView, SelectableHotspotAnswer>();
    PanelsOfAllKinds::Add("hotspot/Panel");
}

}
