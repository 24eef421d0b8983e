#include "app/scenario/minigames/RankingPanel.h"

namespace merivo {

void RankingSelectionView::Describe(TypeBuilder<RankingSelectionView>& type) {
    type.Field("answerWidth", &RankingSelectionView::answerWidth);
}

void RankingPanel::OnAwake() {
    if (InstructionsText()) InstructionsText()->SetText(Texts::Get("drag_and_drop_to_rank"));
}

}
