#pragma once

#include "binding/PropertyChanged.h"
#include "engine/promises/Promise.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"

namespace merivo {

class XuiShowable;

/// Base of what lies over the main scene for a while. Its panel is the `XuiShowable` beside it. Each shows itself when
/// it hears its `UiEvent`.
class OverlayPanel : public Component, public INotifyPropertyChanged {
    TYPE(OverlayPanel, Component)
    static void Describe(TypeBuilder<OverlayPanel>& type);

public:
    // At once while it is so already, or under way.
    Promise<> Show();
    Promise<> Hide();
    void CloseButton() { Hide(); }
    void OnBackgroundClicked();

    /// From the start of its coming to the end of its leaving.
    bool IsActive() const { return isActive; }
    void SetIsActive(bool value);
    const Ref<XuiShowable>& Panel();
    PropertyChangedEventHandler& PropertyChanged() override { return propertyChanged; }
    DebugLevel DebugFilter() const { return debugLevel; }

protected:
    virtual void OnAwake() {}
    // Around the two transitions. Overrides of the first and the last call them.
    virtual void OnShow();
    virtual void OnShowComplete() {}
    virtual void OnHide() {}
    virtual void OnHideComplete();

    void Created() final;

private:
    /// Nothing of it reacts: who presses twice to open or close it shouldn't press what has just come there.
    void SetGuarded(bool isGuarded);

    DebugLevel debugLevel = DebugLevel::Info;
    Ref<SceneObject> background; ///< what goes dark behind it
    bool closeByClickingOutside = true;
    PropertyChangedEventHandler propertyChanged;
    Ref<XuiShowable> panel;
    Ref<SceneObject> guard; ///< over all of it
    bool isActive = false, isLeaving = false;
};

}
