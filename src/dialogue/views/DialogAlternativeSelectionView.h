#pragma once

#include "dialogue/views/AlternativeSelection.h"

namespace merivo {

/// The list of what the learner can say, on whatever panel stands beside it.
class DialogAlternativeSelectionView final : public AlternativeSelection<ObservablePanel> {
    TYPE(DialogAlternativeSelectionView, AlternativeSelection<ObservablePanel>)
protected:
    void Created() override { Listen(); }
    TransitionState PanelState() const override;
    void Come(Action<> onShown) override;
    void Leave(Transition transition) override { Hide(transition); }
};

}
