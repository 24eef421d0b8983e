/*
 * Turns a coroutine into a range whose elements are computed while it is walked. A LazySequence
 * holds the function that makes the coroutine, and begin() calls it for fresh LazySteps and runs
 * them to the first element. Copies of an iterator share one Run, so advancing one advances them
 * all.
 */
#pragma once

#include <coroutine>
#include <functional>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

namespace merivo {

/// A list that is made step by step while somebody goes through it, and anew for whoever does so next.
///
///     LazySequence<int>([numbers]() -> LazySteps<int> {
///         for (int number : numbers)
///             if (number % 2 == 1) co_yield number;
///     });
template <class T>
class LazySteps {
public:
    struct promise_type {
        LazySteps get_return_object() { return LazySteps(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() const { return {}; }
        // Suspending at the end keeps the frame alive, so done() can still be asked and the
        // destructor of LazySteps frees it.
        std::suspend_always final_suspend() const noexcept { return {}; }
        std::suspend_always yield_value(const T& element) {
            current = &element;
            return {};
        }
        void return_void() const {}
        void unhandled_exception() const { throw; }
        const T* current = nullptr; // lives until the next step
    };

    // The source is left with a null handle, so the frame is destroyed once.
    LazySteps(LazySteps&& other) noexcept : routine(std::exchange(other.routine, nullptr)) {}
    ~LazySteps() {
        if (routine) routine.destroy();
    }
    void Next() { routine.resume(); }
    bool IsAtEnd() const { return routine.done(); }
    const T& Current() const { return *routine.promise().current; }

private:
    explicit LazySteps(std::coroutine_handle<promise_type> routine) : routine(routine) {}
    std::coroutine_handle<promise_type> routine;
};

template <class T>
class LazySequence {
public:
    explicit LazySequence(std::function<LazySteps<T>()> make)
        : make(std::make_shared<const std::function<LazySteps<T>()>>(std::move(make))) {}

    class const_iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using reference = const T&;
        using pointer = const T*;

        const_iterator() = default;
        explicit const_iterator(const LazySequence& sequence) : run(new Run{sequence.make, (*sequence.make)()}) {
            run->steps.Next();
        }

        reference operator*() const { return run->Steps().Current(); }
        pointer operator->() const { return &**this; }
        const_iterator& operator++() {
            // Makes a step that is still pending before marking the next one; otherwise two
            // increments in a row would count as one.
            run->Steps();
            run->isNextDue = true;
            return *this;
        }
        void operator++(int) { ++*this; }
        // Iterators at their end are equal whatever run they came from; others must share a run.
        // The comparison may compute the pending element.
        bool operator==(const const_iterator& other) const { return IsAtEnd() ? other.IsAtEnd() : run == other.run; }

    private:
        struct Run {
            // Declared before the steps and therefore destroyed after them.
            std::shared_ptr<const std::function<LazySteps<T>()>> make; // the steps use what it has captured
            LazySteps<T> steps;
            bool isNextDue = false;

            /// At the present element, which is made when somebody looks for it: who takes two makes no third.
            LazySteps<T>& Steps() {
                if (std::exchange(isNextDue, false)) steps.Next();
                return steps;
            }
        };
        bool IsAtEnd() const { return !run || run->Steps().IsAtEnd(); }
        std::shared_ptr<Run> run;
    };
    using value_type = T;
    using iterator = const_iterator;

    const_iterator begin() const { return const_iterator(*this); }
    const_iterator end() const { return {}; }
    // Starts a run of its own and makes its first element, so whatever the function does up to
    // there happens again in the next walk.
    bool empty() const { return begin() == end(); }
    operator std::vector<T>() const { return std::vector<T>(begin(), end()); }

private:
    std::shared_ptr<const std::function<LazySteps<T>()>> make;
};

}
