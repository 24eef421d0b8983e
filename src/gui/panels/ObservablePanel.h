#pragma once

#include "binding/Observable.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

/// Base of the view models that are shown and hidden as a whole. A supervised panel on the same object does that in its
/// own way; without one the object is switched on and off.
class ObservablePanel : public ObservableComponent {
    TYPE(ObservablePanel, ObservableComponent)
    static void Describe(TypeBuilder<ObservablePanel>& type);

public:
    void Show() { Show(Transition()); }
    void Show(Transition transition);
    void Hide() { Hide(Transition()); }
    void Hide(Transition transition);

    /// The one on the same object, or none.
    Ref<ISupervisedPanel> Supervised() const;

protected:
    ObservablePanel() = default;

    // Overrides call these two for what the panel itself does.
    virtual void ShowInternal(Transition transition);
    virtual void HideInternal(Transition transition);
    // Not for transitions that were interrupted.
    virtual void OnBecameShown() {}
    virtual void OnBecameHidden() {}
};

}
