#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/core/Shared.h"
#include "engine/math/Random.h"

namespace merivo {

/// Hands out the elements of a pool, all of them once before any comes again. What is given twice counts once.
template <class T>
class CyclicalSelector : public Shared {
public:
    /// As they were given.
    const std::vector<T>& GetPool() const { return pool; }
    int Count() const { return static_cast<int>(pool.size()); }
    /// Of the present cycle.
    int Remaining() const { return Count() - elementsReturned; }
    bool IsExhausted() const { return Remaining() == 0; }
    /// The present cycle, with what was handed out already.
    std::vector<T> GetCycle() const { return cycle; }

    /// Begins a new cycle when this one is used up.
    T GetNext() {
        if (pool.empty()) return T();
        if (IsExhausted()) Reset();
        return cycle[elementsReturned++];
    }
    /// What is left of the present cycle, each element handed out when it is asked for.
    auto AsEnumerable() {
        return std::views::iota(0) | std::views::take_while([this](int) { return !IsExhausted(); }) |
               std::views::transform([this](int) { return GetNext(); });
    }
    virtual void Reset() { elementsReturned = 0; }

protected:
    explicit CyclicalSelector(const std::vector<T>& elements) {
        for (auto& element : elements)
            if (std::ranges::find(pool, element) == pool.end()) pool.push_back(element);
        cycle = pool;
    }

    std::vector<T> pool, cycle;
    int elementsReturned = 0;
};

/// In the order in which they were given.
template <class T>
class SequencialCyclicalSelector final : public CyclicalSelector<T> {
public:
    explicit SequencialCyclicalSelector(const std::vector<T>& elements) : CyclicalSelector<T>(elements) {}
};

/// Shuffled anew for each cycle. None begins with the element that came last.
template <class T>
class RandomCyclicalSelector final : public CyclicalSelector<T> {
public:
    explicit RandomCyclicalSelector(const std::vector<T>& elements) : CyclicalSelector<T>(elements) { Reset(); }

    void Reset() override {
        auto& cycle = this->cycle;
        std::optional<T> last;
        if (this->elementsReturned > 0) last = cycle[this->elementsReturned - 1];
        std::ranges::shuffle(cycle, Random::Generator());
        if (cycle.size() > 1 && last == cycle.front()) {
            int place = Random::Range(1, this->Count() - 1);
            std::rotate(cycle.begin(), cycle.begin() + 1, cycle.begin() + place + 1);
        }
        this->elementsReturned = 0;
    }
};

}
