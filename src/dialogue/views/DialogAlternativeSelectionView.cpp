/*
 * Lets the answer list work with a supervised panel and its transitions, or without one by the
 * host's active state alone.
 */
#include "dialogue/views/DialogAlternativeSelectionView.h"

namespace merivo {

TransitionState DialogAlternativeSelectionView::PanelState() const {
    if (auto panel = Supervised()) return panel->State();
    return Host().IsActive() ? TransitionState::Shown : TransitionState::Hidden;
}

void DialogAlternativeSelectionView::Come(Action<> onShown) {
    if (auto panel = Supervised()) return panel->Show(std::move(onShown));
    Show();
    // No panel is there to report it, so the list has to be told here.
    onShown();
}

}
