#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/math/Random.h"
#include "engine/types/Value.h"
#include "foundation/extensions/LazySequence.h"

namespace merivo {

/// Hands out elements one after the other. `ISelector<>` is what selectors of all types have in common.
template <class T = void>
class ISelector;

template <>
class ISelector<void> : public Shared {
public:
    virtual int Count() const = 0;
    /// Of the present cycle.
    virtual int Remaining() const = 0;
    virtual bool IsExhausted() const = 0;
    virtual Value GetNextValue() = 0;
    virtual void Reset() = 0;
};

template <class T>
class ISelector : public ISelector<void> {
public:
    virtual const std::vector<T>& GetPool() const = 0;
    virtual T GetNext() = 0;
    Value GetNextValue() final { return GetNext(); }

    /// Until it is exhausted, each element handed out when it is asked for.
    LazySequence<T> AsEnumerable() {
        return LazySequence<T>([this]() -> LazySteps<T> {
            while (!IsExhausted()) co_yield GetNext();
        });
    }
};

/// One that begins again when it has handed out all.
template <class T>
class ICyclicalSelector : public ISelector<T> {
public:
    /// The cycle that is present when somebody goes through it, with what was handed out already.
    virtual LazySequence<T> GetCycle() const = 0;
};

/// One that shuffles each cycle.
template <class T>
class IRandomCyclicalSelector : public ICyclicalSelector<T> {};

/// Hands out the elements of a pool, all of them once before any comes again. What is given twice counts once.
template <class T, class Interface = ICyclicalSelector<T>>
class CyclicalSelector : public Interface {
public:
    /// As they were given.
    const std::vector<T>& GetPool() const override { return pool; }
    int Count() const override { return static_cast<int>(pool.size()); }
    int Remaining() const override { return Count() - elementsReturned; }
    bool IsExhausted() const override { return Remaining() == 0; }
    LazySequence<T> GetCycle() const override {
        return LazySequence<T>([this]() -> LazySteps<T> {
            for (auto& element : std::vector(cycle)) co_yield element;
        });
    }

    /// Begins a new cycle when this one is used up.
    T GetNext() override {
        if (pool.empty()) return T();
        if (IsExhausted()) this->Reset();
        return cycle[elementsReturned++];
    }
    void Reset() override { elementsReturned = 0; }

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
class RandomCyclicalSelector final : public CyclicalSelector<T, IRandomCyclicalSelector<T>> {
public:
    explicit RandomCyclicalSelector(const std::vector<T>& elements)
        : CyclicalSelector<T, IRandomCyclicalSelector<T>>(elements) {
        Reset();
    }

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
