/*
 * Fills a list with one selectable item per record, drawing the items from an object pool made
 * from a prototype. Each filling resets the pool first, then places, names and fills the items one
 * by one, between two hooks for subclasses. Selections travel from the item's own event through a
 * handler here to the pool's event, so outside code subscribes once rather than to each item.
 */
#pragma once

#include "binding/scene/ObjectPool.h"
#include "ui/components/XuiSelectableItem.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// A list that comes and goes, with one item for each record. The items are copies of a prototype that stands where
/// they go, and are used again when the list is filled anew.
template <class TData, std::derived_from<XuiSelectableItem<TData>> TItem>
class XuiSelectablePool : public XuiShowable {
    TYPE(XuiSelectablePool, XuiShowable)
public:
    static void Describe(TypeBuilder<XuiSelectablePool>& type) {
        type.Field("prototype", &XuiSelectablePool::prototype)
            .Field("onAlternativeSelected", &XuiSelectablePool::onAlternativeSelected)
            .Field("onAlternativeDeselected", &XuiSelectablePool::onAlternativeDeselected)
            .Refers(&XuiSelectablePool::itemPool);
    }

    IEngineEvent<Ref<TItem>>& OnAlternativeSelected() { return onAlternativeSelected; }
    IEngineEvent<Ref<TItem>>& OnAlternativeDeselected() { return onAlternativeDeselected; }

    using TextGetter = std::function<std::string(const TData&)>;
    using Assignment = std::function<void(TItem&, const TData&)>;

    /// Either function can be none.
    void Populate(const std::vector<TData>& dataItems, const TextGetter& stringContentGetter = {},
                  const Assignment& customPropertyAssignment = {}) {
        OnBeforePopulate();
        auto& pool = ItemPool();
        // The callback puts items back to unselected and interactable, so that a reused one
        // doesn't bring the state of its former record along.
        pool.Reset([this](const Ref<TItem>& item) { ResetAlternative(*item); });
        for (size_t i = 0; i < dataItems.size(); i++) {
            Ref<TItem> item = pool.GetInstance()->Reference();
            SceneObject& object = item->Host();
            object.SetParent(pool.OriginalParent().Get());
            object.SetName(object.Name() + "(" + std::to_string(i) + ")");
            object.SetLocalScale(pool.OriginalLocalScale());
            // The data comes before the text and the assignment, so both can replace what
            // OnDataSet has put into the item.
            item->SetData(dataItems[i]);
            item->OnSelected().Subscribe(Bind<&XuiSelectablePool::TellSelected>(this));
            item->OnDeselected().Subscribe(Bind<&XuiSelectablePool::TellDeselected>(this));
            if (stringContentGetter) item->SetBindableBody(stringContentGetter(dataItems[i]));
            // Runs last and gets the record as the item holds it, so it has the final say over the
            // item's looks.
            if (customPropertyAssignment) customPropertyAssignment(*item, item->Data());
        }
        OnAfterPopulate();
    }
    void Populate(const std::vector<TData>& dataItems, const Assignment& customPropertyAssignment) {
        Populate(dataItems, TextGetter(), customPropertyAssignment);
    }
    // Made on first use from the prototype and then kept. Started checks that there is a prototype
    // before coming here.
    ObjectPool<TItem>& ItemPool() {
        if (!itemPool.Get()) itemPool = New<ObjectPool<TItem>>(prototype);
        return *itemPool;
    }
    /// For each item in use, in their order.
    void ModifyItems(const std::function<void(TItem&)>& modifier) {
        for (auto& item : ActiveItems()) modifier(*item);
    }
    // Asks without creating the pool, so before the first filling the result can simply be empty.
    std::vector<Ref<TItem>> ActiveItems() {
        return itemPool.Get() ? itemPool->ActiveInstances() : std::vector<Ref<TItem>>();
    }
    void ResetAlternative(TItem& item) { item.Reset(); }
    /// Overrides call this one.
    virtual void HandleOnItemSelected(const Ref<TItem>& item) { onAlternativeSelected.Invoke(item); }
    void HandleOnItemDeselected(const Ref<TItem>& item) { onAlternativeDeselected.Invoke(item); }

protected:
    /// The prototype is never seen, also while nothing has filled the list.
    void Started() override {
        if (prototype) ItemPool();
    }
    virtual void OnBeforePopulate() {}
    virtual void OnAfterPopulate() {}

private:
    // The item's event carries the base type, while handlers here want TItem. Passing through the
    // virtual handler lets an override see the selection before, or instead of, the listeners.
    void TellSelected(const Ref<XuiSelectableItem<TData>>& item) { HandleOnItemSelected(As<TItem>(item)); }
    void TellDeselected(const Ref<XuiSelectableItem<TData>>& item) { HandleOnItemDeselected(As<TItem>(item)); }

    Ref<TItem> prototype;
    Event<Ref<TItem>> onAlternativeSelected, onAlternativeDeselected;
    Ref<ObjectPool<TItem>> itemPool;
};

}
