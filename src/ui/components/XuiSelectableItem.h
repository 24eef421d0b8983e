#pragma once

#include "binding/SameValue.h"
#include "engine/input/PointerHandlers.h"
#include "ui/components/XuiBase.h"

namespace merivo {

/// What the items of all pools do alike: a click chooses them, and their text is there for bindings.
class XuiSelectableItemBase : public XuiBase, public IPointerClick {
    TYPE(XuiSelectableItemBase, XuiBase)
    static void Describe(TypeBuilder<XuiSelectableItemBase>& type);

public:
    /// For authored listeners.
    struct XuiSelectableItemEvents {
        static void Describe(TypeBuilder<XuiSelectableItemEvents>& type);
        Event<> onSelected, onDeselected;
    };

    // Each write is told to listeners and pointer reactions, whether it changes anything or not.
    bool IsSelected() const { return isSelected; }
    void SetIsSelected(bool value);
    bool IsInteractable() const { return isInteractable; }
    void SetIsInteractable(bool value);

    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }

    void OnPointerClick(PointerData& data) override;
    /// Neither selected nor locked.
    void Reset();
    /// Tells the listeners once more what it is.
    void HandleOnSelectedChanged();

protected:
    void OnInitialize() override;

private:
    /// The event that carries the item.
    virtual void TellSelected(bool isNowSelected) = 0;

    XuiSelectableItemEvents events;
    StringObservable bindableBody;
    bool isInteractable = true, isSelected = false;
};

/// An item that stands for one record.
template <class TData>
class XuiSelectableItem : public XuiSelectableItemBase {
    TYPE(XuiSelectableItem, XuiSelectableItemBase)
public:
    static void Describe(TypeBuilder<XuiSelectableItem>& type) {
        type.Refers(&XuiSelectableItem::data)
            .Refers(&XuiSelectableItem::onSelected)
            .Refers(&XuiSelectableItem::onDeselected);
    }

    const TData& Data() const { return data; }
    void SetData(TData value) {
        if (IsSameValue(data, value)) return;
        data = std::move(value);
        OnDataSet();
    }
    IEngineEvent<Ref<XuiSelectableItem>>& OnSelected() { return onSelected; }
    IEngineEvent<Ref<XuiSelectableItem>>& OnDeselected() { return onDeselected; }

protected:
    virtual void OnDataSet() {}

private:
    void TellSelected(bool isNowSelected) final { (isNowSelected ? onSelected : onDeselected).Invoke(this); }

    TData data{};
    Event<Ref<XuiSelectableItem>> onSelected, onDeselected;
};

}
