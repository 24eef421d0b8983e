#pragma once

#include <functional>
#include <iterator>
#include <memory>
#include <vector>

namespace merivo {

/// A list that is made when somebody goes through it, and made anew for whoever does so next.
template <class T>
class LazySequence {
public:
    explicit LazySequence(std::function<std::vector<T>()> make) : make(std::move(make)) {}

    /// Holds its list, so that nothing that happens meanwhile can take it away.
    class const_iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using reference = typename std::vector<T>::const_reference;
        using pointer = const T*;

        const_iterator() = default;
        explicit const_iterator(std::vector<T> list) : items(std::make_shared<const std::vector<T>>(std::move(list))) {}

        reference operator*() const { return (*items)[index]; }
        pointer operator->() const { return &**this; }
        const_iterator& operator++() {
            index++;
            return *this;
        }
        const_iterator operator++(int) {
            auto before = *this;
            index++;
            return before;
        }
        bool operator==(const const_iterator& other) const {
            return IsAtEnd() ? other.IsAtEnd() : items == other.items && index == other.index;
        }

    private:
        bool IsAtEnd() const { return !items || index == items->size(); }
        std::shared_ptr<const std::vector<T>> items;
        size_t index = 0;
    };
    using value_type = T;
    using iterator = const_iterator;

    const_iterator begin() const { return const_iterator(make()); }
    const_iterator end() const { return {}; }
    bool empty() const { return make().empty(); }
    operator std::vector<T>() const { return make(); }

private:
    std::function<std::vector<T>()> make;
};

}
