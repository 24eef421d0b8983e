/*
 * Limits ranking rows to the width of their parent: 800 becomes 600 in a parent that is 600 wide.
 */
#include "app/scenario/minigames/RankingPanel.h"

namespace merivo {

void RankingSelectionView::Describe(TypeBuilder<RankingSelectionView>& type) {
    type.Field("answerWidth", &RankingSelectionView::answerWidth);
}

float RankingSelectionView::RowWidth() const {
    auto* around = Host().Parent() ? Host().Parent()->Rect() : nullptr;
    return around ? std::min(answerWidth, around->Size().x) : answerWidth;
}

}
