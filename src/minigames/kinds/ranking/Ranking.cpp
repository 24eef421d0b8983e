/*
 * Registers the ranking element with its portrait page, and the landscape panel with its list and
 * rows, and adds the one panel that exists for it.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/ranking/RankingMinigameElementControl.h"
#include "minigames/kinds/ranking/RankingPanel.h"
#include "minigames/kinds/ranking/RankingSelectionView.h"

namespace merivo {

void AddRankingElements() {
    Types::Add<RankingMinigameElement, portrait::RankingMinigameElementControl>();
    Types::Add<minigames::RankingPanel, minigames::RankingSelectionView, minigames::SelectableRankingAnswer>();
    PanelsOfAllKinds::Add("ranking/Panel");
}

}
