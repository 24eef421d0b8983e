#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/core/Exceptions.h"
#include "engine/core/Ref.h"
#include "engine/math/Random.h"
#include "foundation/extensions/LazySequence.h"

namespace merivo {

/// What the standard library has not for ranges. Results with several elements are made when somebody goes through
/// them: lists that they were asked of must live until then, temporary ones are kept.

namespace sequences {

template <class Range>
using Item = std::ranges::range_value_t<const std::remove_cvref_t<Range>>;
template <class Range>
using Steps = LazySteps<Item<Range>>;

/// Calls `make`, which yields the elements, with the range whenever somebody goes through the result.
template <class Range, class Make>
LazySequence<Item<Range>> Later(Range&& sequence, Make make) {
    using List = std::remove_cvref_t<Range>;
    using Kept = std::conditional_t<std::is_lvalue_reference_v<Range>, std::reference_wrapper<const List>, List>;
    return LazySequence<Item<Range>>([kept = Kept(std::forward<Range>(sequence)), make = std::move(make)] {
        const List& items = kept;
        return make(items);
    });
}

template <class Range>
std::vector<Item<Range>> Copy(const Range& sequence) {
    return std::vector<Item<Range>>(std::ranges::begin(sequence), std::ranges::end(sequence));
}

}

/// A whole number below `end`. Generators of the caller's own are read as they are.
inline int Draw(std::mt19937& generator, int end) { return std::uniform_int_distribution(0, end - 1)(generator); }
template <std::uniform_random_bit_generator Generator>
int Draw(Generator& generator, int end) {
    return static_cast<int>(generator() % static_cast<unsigned>(end));
}

/// Elements drawn without repetition, in random order.
template <std::ranges::range Range, std::uniform_random_bit_generator Generator = std::mt19937>
auto RandomSubset(Range&& sequence, int subsetSize, Generator& generator = Random::Generator()) {
    if (subsetSize < 0) throw ArgumentOutOfRangeException("subsetSize");
    return sequences::Later(
        std::forward<Range>(sequence), [subsetSize, &generator](auto& source) -> sequences::Steps<Range> {
            auto items = sequences::Copy(source);
            int count = static_cast<int>(items.size());
            if (subsetSize > count)
                throw ArgumentOutOfRangeException("subsetSize", "Subset size must be <= sequence.Count()");
            // All draws come first, however far somebody goes: what others draw next doesn't depend on that.
            for (int i = 0; i < subsetSize; i++) std::swap(items[i], items[count - 1 - Draw(generator, count - i)]);
            for (int i = 0; i < subsetSize; i++) co_yield items[i];
        });
}

template <std::ranges::range Range, std::uniform_random_bit_generator Generator = std::mt19937>
auto Randomized(Range&& sequence, Generator& generator = Random::Generator()) {
    if constexpr (!std::ranges::sized_range<Range>) {
        return Randomized(sequences::Copy(sequence), generator);
    } else {
        // How many is settled now; which ones is seen when somebody goes through them.
        const int count = static_cast<int>(std::ranges::size(sequence));
        return sequences::Later(std::forward<Range>(sequence),
                                [count, &generator](auto& source) -> sequences::Steps<Range> {
                                    // One element needs no draw, which would change what comes after it.
                                    if (count <= 1)
                                        for (const auto& element : source) co_yield element;
                                    else
                                        for (auto& element : RandomSubset(source, count, generator)) co_yield element;
                                });
    }
}

template <std::ranges::random_access_range Range, std::uniform_random_bit_generator Generator = std::mt19937>
const auto& RandomElement(const Range& list, Generator& generator = Random::Generator()) {
    int count = static_cast<int>(std::ranges::size(list));
    if (count == 0) throw ArgumentOutOfRangeException("sequence", "The sequence is empty");
    return std::ranges::begin(list)[count == 1 ? 0 : Draw(generator, count)];
}
template <std::ranges::range Range, std::uniform_random_bit_generator Generator = std::mt19937>
    requires(!std::ranges::random_access_range<Range>)
sequences::Item<Range> RandomElement(const Range& sequence, Generator& generator = Random::Generator()) {
    for (auto& element : Randomized(sequence, generator)) return element;
    throw InvalidOperationException("Sequence contains no elements");
}

/// The first element of each key. The callback, if there is one, hears the keys of the others.
template <std::ranges::range Range, class Selector, class SameKeys, class Callback>
auto DistinctBy(Range&& source, Selector keySelector, SameKeys areSameKeys, Callback onMultipleKeysDetected) {
    return sequences::Later(std::forward<Range>(source), [=](auto& items) -> sequences::Steps<Range> {
        std::vector<std::remove_cvref_t<std::invoke_result_t<const Selector&, const sequences::Item<Range>&>>> keys;
        for (auto& element : items) {
            auto&& key = std::invoke(keySelector, element);
            if (std::ranges::any_of(keys, [&](auto& known) { return areSameKeys(known, key); })) {
                if constexpr (!std::is_null_pointer_v<Callback>)
                    onMultipleKeysDetected(std::invoke(keySelector, element));
            } else {
                keys.push_back(key);
                co_yield element;
            }
        }
    });
}
template <std::ranges::range Range, class Selector, class Callback>
auto DistinctBy(Range&& source, Selector keySelector, Callback onMultipleKeysDetected) {
    return DistinctBy(std::forward<Range>(source), keySelector, std::equal_to(), onMultipleKeysDetected);
}
template <std::ranges::range Range, class Selector>
auto DistinctBy(Range&& source, Selector keySelector) {
    return DistinctBy(std::forward<Range>(source), keySelector, nullptr);
}

/// The element with the largest key, the first of those that share it.
template <std::ranges::range Range, class Selector, class Less = std::ranges::less>
sequences::Item<Range> MaxBy(const Range& source, Selector selector, Less isLess = {}) {
    auto next = std::ranges::begin(source);
    if (next == std::ranges::end(source)) throw InvalidOperationException("Sequence contains no elements");
    sequences::Item<Range> best = *next;
    auto largest = std::invoke(selector, best);
    for (++next; next != std::ranges::end(source); ++next) {
        auto key = std::invoke(selector, *next);
        if (!isLess(largest, key)) continue;
        best = *next;
        largest = std::move(key);
    }
    return best;
}

template <std::ranges::range Range>
auto FirstOr(const Range& source, std::ranges::range_value_t<Range> alternate) {
    for (const auto& element : source) return std::ranges::range_value_t<Range>(element);
    return alternate;
}
template <std::ranges::range Range, class Predicate>
auto FirstOr(const Range& source, Predicate predicate, std::ranges::range_value_t<Range> alternate) {
    for (const auto& element : source)
        if (predicate(element)) return std::ranges::range_value_t<Range>(element);
    return alternate;
}

/// The different elements, without this one.
template <std::ranges::range Range>
auto Exclude(Range&& sequence, const sequences::Item<Range>& element) {
    return sequences::Later(std::forward<Range>(sequence), [element](auto& items) -> sequences::Steps<Range> {
        for (auto& each : DistinctBy(items, std::identity()))
            if (!(each == element)) co_yield each;
    });
}
/// Those for which the predicate is false, also when they are equal.
template <std::ranges::range Range, std::predicate<const sequences::Item<Range>&> Predicate>
auto Exclude(Range&& sequence, Predicate exclusionPredicate) {
    return sequences::Later(std::forward<Range>(sequence),
                            [exclusionPredicate](auto& items) -> sequences::Steps<Range> {
                                for (auto& element : items)
                                    if (!exclusionPredicate(element)) co_yield element;
                            });
}

/// Without those that are none. Destroyed objects and plain values stay.
template <std::ranges::range Range>
auto Pruned(Range&& sequence) {
    return sequences::Later(std::forward<Range>(sequence), [](auto& items) -> sequences::Steps<Range> {
        using T = sequences::Item<Range>;
        for (auto& element : items) {
            if constexpr (std::constructible_from<bool, const T&> && requires { element == nullptr; })
                if (element == nullptr) continue;
            co_yield element;
        }
    });
}
/// Those that are there and not destroyed.
template <class T>
std::vector<Ref<T>> Living(std::vector<Ref<T>> objects) {
    std::erase_if(objects, [](auto& object) { return !object; });
    return objects;
}

template <class T>
constexpr bool IsAnyOf(const T& value, const auto&... values) {
    return ((value == values) || ...);
}

}
