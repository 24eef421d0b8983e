/*
 * Fills a panel with pooled items: Populate resets the pool, takes one item per record, hands it
 * the record and listens to its events, which the panel passes on as its own with the item in its
 * exact type. The pool is made from the prototype at the first use and kept. Derived panels hook
 * in before and after the filling, and can extend what happens on a selection.
 */
#pragma once

#include "binding/scene/ObjectPool.h"
#include "gui/lists/SelectableListAlternative.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// A list that makes one item for each record, from a prototype that stands where the items go. Items are used again
/// when the list is filled anew.
///
///     class AnswerList : public SelectableItemsViewPanel<Ref<Answer>, AnswerItem> { … };
///     list->Populate(answers, [](auto& answer) { return answer->Text(); });
template <class TItemData, class TItemAlternative, class TPanel = ObservablePanel>
class SelectableItemsViewPanel : public TPanel {
    TYPE(SelectableItemsViewPanel, TPanel)
public:
    static void Describe(TypeBuilder<SelectableItemsViewPanel>& type) {
        type.Field("prototype", &SelectableItemsViewPanel::prototype)
            .Field("onAlternativeSelected", &SelectableItemsViewPanel::onAlternativeSelected)
            .Field("onAlternativeDeselected", &SelectableItemsViewPanel::onAlternativeDeselected)
            .Refers(&SelectableItemsViewPanel::itemPool);
    }

    IEngineEvent<Ref<TItemAlternative>>& OnAlternativeSelected() { return onAlternativeSelected; }
    IEngineEvent<Ref<TItemAlternative>>& OnAlternativeDeselected() { return onAlternativeDeselected; }

    using TextGetter = std::function<std::string(const TItemData&)>;
    using Assignment = std::function<void(TItemAlternative&, const TItemData&)>;
    /// Either function can be none.
    void Populate(const std::vector<TItemData>& dataItems, const TextGetter& stringContentGetter = {},
                  const Assignment& customPropertyAssignment = {}) {
        OnBeforePopulate();
        auto& pool = ItemPool();
        // An item that is still selected gets deselected by the reset, so its listeners can hear
        // of that before the new records are in.
        pool.Reset([](const Ref<TItemAlternative>& item) { ResetAlternative(*item); });
        for (size_t i = 0; i < dataItems.size(); i++) {
            Ref<TItemAlternative> item = pool.GetInstance(Initialization::Run)->Reference();
            item->Host().SetParent(pool.OriginalParent().Get());
            item->Host().SetLocalScale(pool.OriginalLocalScale());
            // SetData returns early for a value equal to the one the item holds, so a reused item
            // that gets its old record runs no OnDataSet.
            item->SetData(dataItems[i]);
            item->OnSelected().Subscribe(Bind<&SelectableItemsViewPanel::HandleOnItemSelected>(this));
            item->OnDeselected().Subscribe(Bind<&SelectableItemsViewPanel::HandleOnItemDeselected>(this));
            // Without a getter a reused item keeps its text, as the base reset does not touch it.
            if (stringContentGetter) item->SetTextContent(stringContentGetter(dataItems[i]));
            // Comes last, so it can overrule the text; it gets the record that the item holds, not
            // the element of the list.
            if (customPropertyAssignment) customPropertyAssignment(*item, item->Data());
        }
        OnAfterPopulate();
    }
    // Takes a function of two parameters as the second argument; one with a single parameter goes
    // to the getter above.
    void Populate(const std::vector<TItemData>& dataItems, const Assignment& customPropertyAssignment) {
        Populate(dataItems, TextGetter(), customPropertyAssignment);
    }

    /// For each item in use, in their order.
    void ModifyItems(const std::function<void(TItemAlternative&)>& modifier) {
        // Looks at the field and not through ItemPool(), so that no pool is created just to find
        // it empty.
        if (itemPool.Get())
            for (auto& item : itemPool->ActiveInstances()) modifier(*item);
    }

    /// Made from the prototype when it is asked for.
    ObjectPool<TItemAlternative>& ItemPool() {
        if (!itemPool.Get()) itemPool = New<ObjectPool<TItemAlternative>>(prototype);
        return *itemPool;
    }
    static void ResetAlternative(TItemAlternative& alternative) { alternative.Initialize(); }

protected:
    using Item = Ref<SelectableListAlternative<TItemData>>;
    /// Overrides call this one.
    virtual void HandleOnItemSelected(const Item& alternative) {
        onAlternativeSelected.Invoke(AsAlternative(alternative));
    }
    virtual void OnBeforePopulate() {}
    virtual void OnAfterPopulate() {}
    void HandleOnItemDeselected(const Item& alternative) { onAlternativeDeselected.Invoke(AsAlternative(alternative)); }

private:
    static Ref<TItemAlternative> AsAlternative(const Item& item) {
        auto alternative = As<TItemAlternative>(item);
        // An empty item passes through as empty; one of another type throws.
        if (item.Get() && !alternative.Get()) throw InvalidCastException("The item belongs to another kind of list.");
        return alternative;
    }

    Ref<TItemAlternative> prototype;
    Event<Ref<TItemAlternative>> onAlternativeSelected, onAlternativeDeselected;
    Ref<ObjectPool<TItemAlternative>> itemPool;
};

}
