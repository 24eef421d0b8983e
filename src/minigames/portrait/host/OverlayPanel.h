#pragma once

#include "binding/ObservableComponent.h"
#include "binding/scene/IInitializable.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

class CanvasGroup;

namespace portrait {

/// Base of what lies over the whole screen, on a layer that darkens what is behind it.
class OverlayPanel : public ObservableComponent, public IInitializable {
    TYPE(OverlayPanel, ObservableComponent)
    static void Describe(TypeBuilder<OverlayPanel>& type);

public:
    void Initialize() override;
    void Hide();
    TransitionState PanelState() { return Panel()->State(); }

protected:
    void Show(Action<> onShow = {});
    const Ref<ISupervisedPanel>& Panel();

    /// The darkened layer was tapped.
    virtual void OnClickBackgroundImpl();
    virtual void OnInitialize() {}
    virtual void OnShow() {}
    virtual void OnShowComplete() {}
    virtual void OnHide() {}
    virtual void OnHideComplete() {}

private:
    void FadeBackground(float alpha, float seconds);

    Ref<CanvasGroup> backgroundLayer;
    bool closeByClickingOutside = true;
    Ref<ISupervisedPanel> panel;
};

}

}
