#pragma once

#include <algorithm>
#include <ranges>
#include <vector>

#include "engine/core/Exceptions.h"
#include "engine/math/Random.h"

namespace merivo {

/// What the standard library has not for ranges. All results are new lists.

/// A whole number below `end`. Generators of the caller's own are read as they are.
inline int Draw(std::mt19937& generator, int end) { return std::uniform_int_distribution(0, end - 1)(generator); }
template <std::uniform_random_bit_generator Generator>
int Draw(Generator& generator, int end) {
    return static_cast<int>(generator() % static_cast<unsigned>(end));
}

/// Elements drawn without repetition, in random order.
template <std::ranges::range Range, std::uniform_random_bit_generator Generator = std::mt19937>
auto RandomSubset(const Range& sequence, int subsetSize, Generator& generator = Random::Generator()) {
    std::vector<std::ranges::range_value_t<Range>> items(std::ranges::begin(sequence), std::ranges::end(sequence));
    int count = static_cast<int>(items.size());
    if (subsetSize < 0) throw ArgumentOutOfRangeException("subsetSize");
    if (subsetSize > count) throw ArgumentOutOfRangeException("subsetSize", "Subset size must be <= sequence.Count()");
    for (int i = 0; i < subsetSize; i++) std::swap(items[i], items[count - 1 - Draw(generator, count - i)]);
    items.resize(subsetSize);
    return items;
}

template <std::ranges::sized_range Range, std::uniform_random_bit_generator Generator = std::mt19937>
auto Randomized(const Range& sequence, Generator& generator = Random::Generator()) {
    int count = static_cast<int>(std::ranges::size(sequence));
    // One element needs no draw, which would change what comes after it.
    if (count == 1) return std::vector<std::ranges::range_value_t<Range>>(1, *std::ranges::begin(sequence));
    return RandomSubset(sequence, count, generator);
}

template <std::ranges::random_access_range Range, std::uniform_random_bit_generator Generator = std::mt19937>
const auto& RandomElement(const Range& list, Generator& generator = Random::Generator()) {
    int count = static_cast<int>(std::ranges::size(list));
    if (count == 0) throw ArgumentOutOfRangeException("sequence", "The sequence is empty");
    return std::ranges::begin(list)[count == 1 ? 0 : Draw(generator, count)];
}

/// The first element of each key. The callback hears the keys of the others.
template <std::ranges::range Range, class Selector>
auto DistinctBy(const Range& source, Selector keySelector, auto areSameKeys, auto onMultipleKeysDetected) {
    std::vector<std::ranges::range_value_t<Range>> distinct;
    std::vector<std::remove_cvref_t<std::invoke_result_t<Selector&, std::ranges::range_reference_t<const Range>>>> keys;
    for (auto& element : source) {
        auto&& key = std::invoke(keySelector, element);
        if (std::ranges::any_of(keys, [&](auto& known) { return areSameKeys(known, key); })) {
            onMultipleKeysDetected(key);
        } else {
            keys.push_back(key);
            distinct.push_back(element);
        }
    }
    return distinct;
}
template <std::ranges::range Range, class Selector>
auto DistinctBy(const Range& source, Selector keySelector, auto onMultipleKeysDetected) {
    return DistinctBy(source, keySelector, std::equal_to(), onMultipleKeysDetected);
}
template <std::ranges::range Range, class Selector>
auto DistinctBy(const Range& source, Selector keySelector) {
    return DistinctBy(source, keySelector, [](auto&) {});
}

/// The element with the largest key, the first of those that share it.
template <std::ranges::forward_range Range, class Selector, class Less = std::ranges::less>
const auto& MaxBy(const Range& source, Selector selector, Less isLess = {}) {
    if (std::ranges::empty(source)) throw InvalidOperationException("Sequence contains no elements");
    return *std::ranges::max_element(source, isLess, selector);
}

template <std::ranges::range Range>
auto FirstOr(const Range& source, std::ranges::range_value_t<Range> alternate) {
    return std::ranges::empty(source) ? alternate : *std::ranges::begin(source);
}
template <std::ranges::range Range, class Predicate>
auto FirstOr(const Range& source, Predicate predicate, std::ranges::range_value_t<Range> alternate) {
    auto found = std::ranges::find_if(source, predicate);
    return found == std::ranges::end(source) ? alternate : *found;
}

/// The different elements, without this one.
template <std::ranges::range Range>
auto Exclude(const Range& sequence, const std::ranges::range_value_t<Range>& element) {
    auto distinct = DistinctBy(sequence, std::identity());
    std::erase(distinct, element);
    return distinct;
}
/// Those for which the predicate is false, also when they are equal.
template <std::ranges::range Range, std::predicate<std::ranges::range_reference_t<const Range>> Predicate>
auto Exclude(const Range& sequence, Predicate exclusionPredicate) {
    std::vector<std::ranges::range_value_t<Range>> rest;
    std::ranges::remove_copy_if(sequence, std::back_inserter(rest), exclusionPredicate);
    return rest;
}

/// Without those that are none or destroyed. Plain values all stay.
template <class T>
std::vector<T> Pruned(std::vector<T> sequence) {
    if constexpr (!std::is_arithmetic_v<T> && std::constructible_from<bool, const T&>)
        std::erase_if(sequence, [](auto& element) { return !element; });
    return sequence;
}

template <class T>
constexpr bool IsAnyOf(const T& value, const auto&... values) {
    return ((value == values) || ...);
}

}
