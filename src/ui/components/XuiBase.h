#pragma once

#include "binding/Observable.h"
#include "binding/scene/IInitializable.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// Base of the UI library: a view model on an element of the screen, which others can find by name in `Registry::UI`.
/// `Initialize` runs when its scene was loaded or a pool hands it out; whoever makes one by code calls it.
class XuiBase : public ObservableComponent, public IInitializable {
    TYPE(XuiBase, ObservableComponent)
    static void Describe(TypeBuilder<XuiBase>& type);

public:
    void Initialize() override;
    UiRect& RectTransform() const;

protected:
    virtual void OnAwake() {}
    virtual void OnInitialize() {}
    // Overrides call this one.
    void OnDestroyed() override;

    void Created() final { OnAwake(); }

private:
    bool trackInRegister = false;
};

}
