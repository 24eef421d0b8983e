#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/input/PointerHandlers.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiBase.h"

namespace merivo {

/// An element to click, with a text and a picture for bindings to show. Keys reach it when a control stands beside it.
class XuiButton : public XuiBase, public IPointerClick, public ISubmit, public ILocalizable {
    TYPE(XuiButton, XuiBase)
    static void Describe(TypeBuilder<XuiButton>& type);

public:
    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }
    Ref<Sprite> BindableSprite() const { return bindableSprite; }
    void SetBindableSprite(Ref<Sprite> value) { bindableSprite.Set(this, std::move(value)); }
    bool IsInteractable() const { return isInteractable; }
    void SetIsInteractable(bool value) { isInteractable.Set(this, value); }

    Event<>& OnClicked() { return onClicked; }
    void OnPointerClick(PointerData& data) override;
    void OnSubmit() override;
    /// Shows the text of its token, when it uses one.
    void Localize() override;

protected:
    // Overrides call these.
    void OnInitialize() override;
    void OnDestroyed() override;

private:
    std::string bodyToken;
    bool useBodyToken = false;
    StringObservable bindableBody;
    SpriteObservable bindableSprite;
    BoolObservable isInteractable{true};
    Event<> onClicked;
};

/// A button that can be the chosen one.
class XuiSelectableButton : public XuiButton {
    TYPE(XuiSelectableButton, XuiButton)
    static void Describe(TypeBuilder<XuiSelectableButton>& type);

public:
    bool IsSelected() const { return isSelected; }
    // Listeners hear of it before `IsSelected` has changed.
    void Select() { SetSelected(true); }
    void Deselect() { SetSelected(false); }
    void Flip() { SetSelected(!IsSelected()); }
    void SetSelected(bool select);
    Event<>& OnSelected() { return onSelected; }
    Event<>& OnDeselected() { return onDeselected; }

private:
    BoolObservable isSelected;
    Event<> onSelected, onDeselected;
};

}
