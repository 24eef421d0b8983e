#include "app/scenario/minigames/RankingPanel.h"

namespace merivo {

void RankingSelectionView::Describe(TypeBuilder<RankingSelectionView>& type) {
    type.Field("answerWidth", &RankingSelectionView::answerWidth);
}

}
