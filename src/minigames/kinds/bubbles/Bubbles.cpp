/*
 * Registers the types of the bubbles minigame: its content element, the portrait pages with their
 * bubbles and markers, and the types of the landscape panel, which is then added by its path.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/bubbles/BubbleImageAnswerButton.h"
#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"
#include "minigames/kinds/bubbles/BubblesDynamicTextController.h"
#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"
#include "minigames/kinds/bubbles/BubblesPanel.h"
#include "minigames/kinds/bubbles/BubblesSelectionView.h"
#include "minigames/kinds/bubbles/BubblesSolutionMarkers.h"

namespace merivo {

void AddBubblesElements() {
    Types::Add<BubblesMinigameElement>();
    // BubblesMinigameElementControl is abstract, as CountRequired and OnPopped are pure, so the
    // two pages made from it are listed instead.
    Types::Add<portrait::BubblesTextMinigameElementControl, portrait::BubbleTextAnswerButton,
               portrait::BubblesTextSolutionMarker, portrait::BubblesImageMinigameElementControl,
               portrait::BubbleImageAnswerButton, portrait::BubblesImageSolutionMarker,
               portrait::BubblesDynamicTextController>();
    Types::Add<BubblesMinigamePanel, BubblesMinigameSelectionView, SelectableBubblesMinimageAnswer>();
    PanelsOfAllKinds::Add("bubbles/Panel");
}

}
