#pragma once

#include <numeric>
#include <optional>
#include <ranges>

#include "engine/log/Console.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

class RandomEx {
public:
    /// Numbers without end, drawn as they are asked for. Whole ones stay below `max`.
    template <class Number>
    static auto Generator(Number min, Number max) {
        return std::views::iota(0) | std::views::transform([=](int) { return Random::Range(min, max); });
    }
    template <class Number>
    static auto Generate(Number min, Number max, int count) {
        return Generator(min, max) | std::views::take(std::max(count, 0));
    }

    /// Each as likely as the others.
    template <class T>
    static const T& SelectFrom(const std::vector<T>& candidates) {
        return RandomElement(candidates);
    }

    /// Chooses elements by chance, the heavier ones more often.
    template <class T>
    class WeightedRandomSelector {
    public:
        WeightedRandomSelector& With(T element, float weight) {
            entries.push_back({weight, std::move(element)});
            return *this;
        }
        WeightedRandomSelector& With(const std::vector<T>& elements, float weight) {
            return With(elements, [weight](const T&) { return weight; });
        }
        template <class Weigh>
            requires std::is_invocable_r_v<float, Weigh&, const T&>
        WeightedRandomSelector& With(const std::vector<T>& elements, Weigh weigh) {
            for (auto& element : elements) With(element, weigh(element));
            return *this;
        }
        /// Of every entry with this element; they move to the end.
        void ModifyWeight(const T& element, float weight) {
            auto modified =
                std::ranges::stable_partition(entries, [&](const Entry& entry) { return !(entry.element == element); });
            for (auto& entry : modified) entry.weight = weight;
        }

        int Count() const { return static_cast<int>(entries.size()); }
        float TotalWeight() const {
            return std::accumulate(entries.begin(), entries.end(), 0.0f,
                                   [](float sum, const Entry& entry) { return sum + entry.weight; });
        }

        /// None when there is nothing to choose from, and rarely when chance hits the very end.
        std::optional<T> Select() const {
            float rest = Random::Range(0.0f, TotalWeight());
            if (entries.size() == 1) return entries.front().element;
            for (auto& [weight, element] : entries) {
                if (IsWeightless(weight)) continue;
                if (rest < weight) return element;
                rest -= weight;
            }
            return std::nullopt;
        }
        std::optional<T> SelectWithout(const std::vector<T>& excluded) const {
            return Filtered([&](const T& element) { return std::ranges::find(excluded, element) == excluded.end(); })
                .Select();
        }
        WeightedRandomSelector RestrictSelectionTo(const std::vector<T>& elements) const {
            auto restricted =
                Filtered([&](const T& element) { return std::ranges::find(elements, element) != elements.end(); });
            if (restricted.entries.empty()) Console::Warning("None...");
            return restricted;
        }
        /// Choices without end, but for empty references; nothing when none can be made.
        auto Stream() const {
            bool canChoose = std::ranges::any_of(entries, [this](const Entry& entry) {
                return !IsEmpty(entry.element) && (Count() == 1 || !IsWeightless(entry.weight));
            });
            return std::views::iota(0, canChoose ? std::numeric_limits<int>::max() : 0) |
                   std::views::transform([this](int) {
                       for (;;)
                           if (auto element = Select(); element && !IsEmpty(*element)) return *element;
                   });
        }

    private:
        struct Entry {
            float weight;
            T element;
        };
        static bool IsWeightless(float weight) { return std::abs(weight) < 0.000001f; }
        static bool IsEmpty(const T& element) {
            if constexpr (std::is_class_v<T> && std::constructible_from<bool, const T&>) return !element;
            else return false;
        }

        template <class Predicate>
        WeightedRandomSelector Filtered(Predicate predicate) const {
            WeightedRandomSelector filtered;
            std::ranges::copy_if(entries, std::back_inserter(filtered.entries), predicate, &Entry::element);
            return filtered;
        }

        std::vector<Entry> entries;
    };
};

}
