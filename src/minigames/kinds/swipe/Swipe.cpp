/*
 * Registers the types of the swipe game: the content element, the portrait page with its two kinds
 * of card, and the panel with its view, targets and answers. None of this happens until
 * AddSwipeElements is called.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/swipe/QuickSwipeButton.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "minigames/kinds/swipe/QuickSwipeImageButton.h"
#include "minigames/kinds/swipe/SwipeMinigameElement.h"
#include "minigames/kinds/swipe/SwipePanel.h"
#include "minigames/kinds/swipe/SwipeSelectionView.h"
#include "minigames/kinds/swipe/SwipeTarget.h"

namespace merivo {

void AddSwipeElements() {
    Types::Add<SwipeMinigameElement>();
    Types::Add<portrait::QuickSwipeElementControl, portrait::QuickSwipeButton, portrait::QuickSwipeImageButton>();
    Types::Add<SwipeMinigamePanel, SwipeMinigameSelectionView, SwipeMinigameTarget, SelectableSwipeMinigameAnswer>();
    PanelsOfAllKinds::Add("swipe/Panel");
}

}
