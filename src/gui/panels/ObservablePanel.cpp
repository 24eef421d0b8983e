/*
 * Passes show and hide requests to a supervised panel on the same object when there is one, and
 * otherwise switches the object itself. Requests to a component that is no longer alive are
 * dropped before the virtual step, so overrides don't run for them.
 */
#include "gui/panels/ObservablePanel.h"

namespace merivo {

void ObservablePanel::Describe(TypeBuilder<ObservablePanel>& type) {
    using Request = void (ObservablePanel::*)();
    // The cast picks the overload without parameters from the two of that name.
    type.Method("Show", static_cast<Request>(&ObservablePanel::Show))
        .Method("Hide", static_cast<Request>(&ObservablePanel::Hide));
}

Ref<ISupervisedPanel> ObservablePanel::Supervised() const {
    return IsAlive() ? GetComponent<ISupervisedPanel>() : Ref<ISupervisedPanel>();
}

void ObservablePanel::Show(Transition transition) {
    if (IsAlive()) ShowInternal(transition);
}

void ObservablePanel::Hide(Transition transition) {
    if (IsAlive()) HideInternal(transition);
}

void ObservablePanel::ShowInternal(Transition transition) {
    // The callback travels with the request, so it waits for the panel; without a panel it runs
    // within this call and the transition goes unused.
    if (auto panel = Supervised()) return panel->Show(Bind<&ObservablePanel::OnBecameShown>(this), transition);
    Host().SetActive(true);
    OnBecameShown();
}

void ObservablePanel::HideInternal(Transition transition) {
    if (auto panel = Supervised()) return panel->Hide(Bind<&ObservablePanel::OnBecameHidden>(this), transition);
    Host().SetActive(false);
    OnBecameHidden();
}

}
