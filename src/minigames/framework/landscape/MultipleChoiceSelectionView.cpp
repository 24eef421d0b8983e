#include "minigames/framework/landscape/MultipleChoiceSelectionView.h"

#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void SelectableMultipleChoiceAnswer::Describe(TypeBuilder<SelectableMultipleChoiceAnswer>& type) {
    type.Field("backgroundSignalImage", &SelectableMultipleChoiceAnswer::backgroundSignalImage)
        .Field("correctSignalImage", &SelectableMultipleChoiceAnswer::correctSignalImage)
        .Field("wrongSignalImage", &SelectableMultipleChoiceAnswer::wrongSignalImage)
        .Field("missedSignalImage", &SelectableMultipleChoiceAnswer::missedSignalImage);
}

void SelectableMultipleChoiceAnswer::HideSignals() {
    for (auto& signal : {backgroundSignalImage, correctSignalImage, wrongSignalImage, missedSignalImage})
        if (signal) signal->Host().SetActive(false);
}

void SelectableMultipleChoiceAnswer::Reveal() {
    const bool isCorrect = Data()->isCorrect;
    auto& colors = Settings::Get<ScoreColors>();
    auto signal =
        NullCoalesce(backgroundSignalImage, [&] { return isCorrect ? correctSignalImage : wrongSignalImage; });
    if (backgroundSignalImage) signal->SetColor(isCorrect ? colors.positive : colors.negative);
    if (signal) signal->Host().SetActive(true);
    SetIndicatorTextColor(Color::White());
    SetFont(true);
}

void SelectableMultipleChoiceAnswer::RevealMissed() {
    if (!backgroundSignalImage) {
        if (missedSignalImage) missedSignalImage->Host().SetActive(true);
        return;
    }
    backgroundSignalImage->SetColor(Settings::Get<ScoreColors>().positive.WithAlpha(0));
    backgroundSignalImage->Host().SetActive(true);
    TweenAlpha(backgroundSignalImage, 1, 0.35f)->OnComplete(Bind(this, [this] {
        TweenAlpha(backgroundSignalImage, 0, 0.75f);
        TweenScale(&Host(), 1, 0.75f);
    }));
    TweenScale(&Host(), 1.1f, 0.35f);
}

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

void MultipleChoiceSelectionView::Close() {
    SetResponsive(false);
    for (auto& item : Items())
        if (!item->IsSelected())
            Tweens::To(item->GetCanvasGroup(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.6f, 0.2f);
}

void MultipleChoiceSelectionView::ShowTheCorrectOnes() {
    if (!showTheCorrect) return;
    for (auto& item : Items())
        if (item->Data()->isCorrect && !item->IsSelected())
            Execute::Delayed(0.1, Bind<&SelectableMultipleChoiceAnswer::RevealMissed>(item));
}

}
