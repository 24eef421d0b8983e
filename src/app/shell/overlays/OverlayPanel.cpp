/*
 * Opens and closes a panel that lies over the scene, and tells the rest of the app about it. Show
 * and Hide start the transition of the `XuiShowable` and call the hooks around it; IsActive turns
 * true in OnShow and false in OnHideComplete, each with an event on the bus. An unseen guard
 * covers the content for the first moment of the opening and from the start of the closing.
 * Subclasses set themselves up in OnAwake, which Created calls last.
 */
#include "app/shell/overlays/OverlayPanel.h"

#include "app/shell/UiEvent.h"
#include "binding/SetNotify.h"
#include "engine/ui/Image.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "ui/components/XuiShowable.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void OverlayPanel::Describe(TypeBuilder<OverlayPanel>& type) {
    type.Implements<INotifyPropertyChanged>()
        .Field("debugLevel", &OverlayPanel::debugLevel)
        .Field("background", &OverlayPanel::background)
        .Field("closeByClickingOutside", &OverlayPanel::closeByClickingOutside)
        .Field("guard", &OverlayPanel::guard) // that of a copy is its own
        .Refers(&OverlayPanel::propertyChanged)
        .Refers(&OverlayPanel::panel)
        .Property("IsActive", &OverlayPanel::IsActive)
        .Method("CloseButton", &OverlayPanel::CloseButton);
}

const Ref<XuiShowable>& OverlayPanel::Panel() {
    if (!panel) panel = GetComponent<XuiShowable>();
    return panel;
}

void OverlayPanel::Created() {
    if (background)
        background->GetOrAddComponent<PointerInteractable>()->OnPointerClick().Subscribe(
            Bind<&OverlayPanel::OnBackgroundClicked>(this));
    OnAwake();
}

Promise<> OverlayPanel::Show() {
    if (Panel()->IsShown()) return Promise<>::Resolved();
    // Overrules a Hide still under way, whose continuation then skips OnHideComplete and leaves
    // IsActive true.
    isLeaving = false;
    OnShow();
    SetGuarded(true);
    constexpr double doubleTap = 0.3;
    // Reads the state when the delay has passed: a panel closed within these 0.3 seconds keeps its
    // guard. The time scale is ignored, so slowed or stopped time can't hold the guard in place.
    auto open = [this] { SetGuarded(!Panel()->IsShown()); };
    Execute::Delayed(doubleTap, Bind(this, open), TimeScale::Ignore)->MakeStatic();
    return Panel()->Show().Then(this, [this] { OnShowComplete(); });
}

Promise<> OverlayPanel::Hide() {
    if (!Panel()->IsShown()) return Promise<>::Resolved();
    OnHide();
    SetGuarded(true);
    isLeaving = true;
    return Panel()->Hide().Then(this, [this] {
        // One that was called back meanwhile is not gone.
        if (std::exchange(isLeaving, false)) OnHideComplete();
    });
}

void OverlayPanel::SetGuarded(bool isGuarded) {
    if (!guard) {
        guard = SceneObject::Create("[Guard]", &Host());
        guard->AddComponent<Image>()->SetColor(Color::White().WithAlpha(0));
        FillParent(*guard->Rect());
    }
    guard->SetActive(isGuarded);
}

void OverlayPanel::SetIsActive(bool value) { SetNotify(this, isActive, value, "IsActive"); }

void OverlayPanel::OnShow() {
    SetIsActive(true);
    EventBus::Publish(New<UiEvent::Overlay::Shown>());
}

void OverlayPanel::OnHideComplete() {
    SetIsActive(false);
    EventBus::Publish(New<UiEvent::Overlay::Hidden>());
}

void OverlayPanel::OnBackgroundClicked() {
    if (closeByClickingOutside) Hide();
}

}
