/*
 * Shows the state of multiple choice answers through signals, font weight, scale and opacity. When
 * the list has been filled, fonts and signals are reset before the answers pop in.
 * ShowTheCorrectOnes leaves picked answers as they are and splits the rest: right ones are
 * revealed as missed, wrong ones fade.
 */
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"

#include "foundation/execution/Execute.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void SelectableMultipleChoiceAnswer::Describe(TypeBuilder<SelectableMultipleChoiceAnswer>& type) { AddFields(type); }

void SelectableMultipleChoiceAnswer::Reveal() {
    ShowSignal(Data()->isCorrect);
    SetIndicatorTextColor(Color::White());
    SetFont(true);
}

void SelectableMultipleChoiceAnswer::RevealMissed() {
    ShowMissedSignal();
    // Without an image for the missed signal the indicator keeps its text colour.
    if (missedSignalImage) SetIndicatorTextColor(Color::White());
    // It grows to 1.1 in 0.35 seconds, and shrinking to 1 starts on completion, so the two tweens
    // don't pull at the same scale.
    if (backgroundSignalImage)
        TweenScale(&Host(), 1.1f, 0.35f)->OnComplete(Bind(this, [this] { TweenScale(&Host(), 1, 0.75f); }));
}

void SelectableMultipleChoiceAnswer::Fade() { TweenAlpha(GetCanvasGroup(), 0.6f, 0.2f); }

void SelectableMultipleChoiceAnswer::SetFont(bool isSelected) {
    if (auto label = Host().FindBelow<RichTextUi>(Inactive::Include))
        label->SetStyle(isSelected ? FontStyles::Bold : FontStyles::Normal);
}

void SelectableMultipleChoiceAnswer::OnPointerEnter(PointerData&) { TweenScale(&Host(), 1.1f, 0.2f); }
void SelectableMultipleChoiceAnswer::OnPointerExit(PointerData&) { TweenScale(&Host(), 1, 0.2f); }

void MultipleChoiceSelectionView::Describe(TypeBuilder<MultipleChoiceSelectionView>& type) {
    type.Field("showTheCorrect", &MultipleChoiceSelectionView::showTheCorrect);
}

void MultipleChoiceSelectionView::OnAfterPopulate() {
    ModifyItems([](SelectableMultipleChoiceAnswer& item) {
        item.SetFont(false);
        item.HideSignals();
    });
    LetPopIn(PopIn(PopIn::Punch::Scale));
}

void MultipleChoiceSelectionView::HandleOnItemSelected(const Item& alternative) {
    Base::HandleOnItemSelected(alternative);
    ShowPress(*alternative);
}

void MultipleChoiceSelectionView::ShowTheCorrectOnes() {
    if (!showTheCorrect) return;
    for (auto& item : Items()) {
        if (item->IsSelected()) continue;
        // The missed ones wait a tenth of a second, while the wrong ones fade at once.
        if (item->Data()->isCorrect) Execute::Delayed(0.1, Bind<&SelectableMultipleChoiceAnswer::RevealMissed>(item));
        else item->Fade();
    }
}

}
