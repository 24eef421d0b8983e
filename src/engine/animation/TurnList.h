#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Components that each have a turn in every frame. They may come and go during one.
template <class T>
class TurnList {
public:
    void Add(T* item) { items.push_back(item); }
    void Remove(T* item) {
        auto found = std::ranges::find(items, item, &Ref<T>::Get);
        if (found == items.end()) return;
        if (static_cast<size_t>(found - items.begin()) < next) next--;
        items.erase(found);
    }
    template <class Turn>
    void Each(Turn turn) {
        for (next = 0; next < items.size();) {
            Ref<T> item = items[next++];
            turn(*item);
        }
    }

private:
    std::vector<Ref<T>> items;
    size_t next = 0;
};

}
