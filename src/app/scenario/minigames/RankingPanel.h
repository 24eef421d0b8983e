#pragma once

#include "minigames/kinds/ranking/RankingPanel.h"

namespace merivo {

/// Rows of a fixed width, where there is room for it.
class RankingSelectionView final : public minigames::RankingSelectionView {
    TYPE(RankingSelectionView, minigames::RankingSelectionView)
    static void Describe(TypeBuilder<RankingSelectionView>& type);

protected:
    float RowWidth() const override;

private:
    float answerWidth = 800;
};

/// Ranking questions in a scenario.
class RankingPanel final : public minigames::RankingPanel {
    TYPE(RankingPanel, minigames::RankingPanel)
};

}
