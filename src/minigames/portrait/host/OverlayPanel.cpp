/*
 * Shows and hides a panel, fades the layer behind it and calls hooks for subclasses on the way.
 * Show and Hide hand the panel a callback and then run OnShow or OnHide themselves, while the
 * hooks for completion wait for the panel. A click on the layer leads to Hide by way of
 * OnClickBackgroundImpl.
 */
#include "minigames/portrait/host/OverlayPanel.h"

#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "gui/panels/FullscreenPanel.h"
#include "ui/components/GraphicTweens.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo::portrait {

void OverlayPanel::Describe(TypeBuilder<OverlayPanel>& type) {
    type.Implements<IInitializable>()
        .Needs<FullscreenPanel>()
        .Field("backgroundLayer", &OverlayPanel::backgroundLayer)
        .Field("closeByClickingOutside", &OverlayPanel::closeByClickingOutside)
        .Refers(&OverlayPanel::panel)
        .Method("Hide", &OverlayPanel::Hide);
}

const Ref<ISupervisedPanel>& OverlayPanel::Panel() {
    if (!panel) panel = GetComponent<ISupervisedPanel>();
    return panel;
}

void OverlayPanel::Initialize() {
    // The bound method is virtual, so a subclass that overrides it gets the click instead.
    if (backgroundLayer)
        backgroundLayer->Host().GetOrAddComponent<PointerInteractable>()->OnPointerClick().Subscribe(
            Bind<&OverlayPanel::OnClickBackgroundImpl>(this));
    OnInitialize();
}

void OverlayPanel::OnClickBackgroundImpl() {
    if (closeByClickingOutside) Hide();
}

void OverlayPanel::FadeBackground(float alpha, float seconds) {
    if (!backgroundLayer) return;
    Tweens::Kill(backgroundLayer); // who closes it at once would see it come back
    TweenAlpha(backgroundLayer, alpha, seconds);
}

void OverlayPanel::Show(Action<> onShow) {
    if (backgroundLayer) backgroundLayer->SetAlpha(0);
    auto shown = [this, onShow = std::move(onShow)] {
        onShow();
        FadeBackground(1, 0.2f);
        OnShowComplete();
    };
    // Should the panel call back at once, OnShowComplete runs before OnShow.
    Panel()->Show(Bind(this, shown));
    OnShow();
}

void OverlayPanel::Hide() {
    Panel()->Hide(Bind<&OverlayPanel::OnHideComplete>(this));
    // Fades out along with the panel, whereas Show fades the layer in only after the panel is
    // there.
    FadeBackground(0, 0.1f);
    OnHide();
}

}
