/*
 * Draws random numbers and picks random elements, one at a time or as lazy sequences. The weighted
 * selector keeps weights and elements in a list; Select draws a number up to the total and walks
 * the list, taking off weights until the number falls within one. With and ModifyWeight change the
 * selector itself, while SelectWithout and RestrictSelectionTo work on a filtered copy.
 */
#pragma once

#include <functional>
#include <numeric>
#include <ranges>

#include "engine/core/Ref.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

class RandomEx {
public:
    /// Numbers without end, drawn as they are asked for. Whole ones stay below `max`.
    template <class Number>
    static LazySequence<Number> Generator(Number min, Number max) {
        // Captures the bounds by value, because the numbers are drawn after this call has
        // returned.
        return LazySequence<Number>([=]() -> LazySteps<Number> {
            while (true) co_yield Random::Range(min, max);
        });
    }
    template <class Number>
    static auto Generate(Number min, Number max, int count) {
        // The generator has no end, so the count is what stops it. take() requires one that is not
        // negative; a negative count therefore gives an empty range.
        return Generator(min, max) | std::views::take(std::max(count, 0));
    }

    /// Each as likely as the others.
    template <class T>
    static const T& SelectFrom(const std::vector<T>& candidates) {
        return RandomElement(candidates);
    }

    /// Chooses elements by chance, the heavier ones more often.
    template <class T>
    class IWeightedSelector : public Shared {
    public:
        virtual Ref<IWeightedSelector> With(T element, float weight) = 0;
        virtual Ref<IWeightedSelector> With(const std::vector<T>& elements, float weight) = 0;
        virtual Ref<IWeightedSelector> With(const std::vector<T>& elements,
                                            const std::function<float(const T&)>& weightSelector) = 0;
        /// An empty one when there is nothing to choose from, and rarely when chance hits the very end.
        virtual T Select() const = 0;
        /// Choices without end, but for empty references; nothing when none can be made.
        LazySequence<T> Stream() {
            // Holds a Ref instead of a bare `this`, since the sequence can outlive the caller's
            // own reference.
            return LazySequence<T>([self = Ref(this)]() -> LazySteps<T> {
                // Asked again before each draw, so changed weights count at once. Without it the
                // loop would spin forever when every draw comes out empty.
                while (self->CanSelect())
                    if (T selected = self->Select(); !IsEmpty(selected)) co_yield selected;
            });
        }
        virtual float TotalWeight() const = 0;
        virtual int Count() const = 0;
        virtual T SelectWithout(const std::vector<T>& excluded) const = 0;
        virtual Ref<IWeightedSelector> RestrictSelectionTo(const std::vector<T>& elements) const = 0;
        /// Of every entry with this element; they move to the end.
        virtual void ModifyWeight(const T& element, float newWeighting) = 0;

    protected:
        virtual bool CanSelect() const = 0;
        static bool IsEmpty(const T& element) {
            // Only class types that can be tested as bool can be empty. A plain 0 is a proper
            // element.
            if constexpr (std::is_class_v<T> && std::constructible_from<bool, const T&>) return !element;
            else return false;
        }
    };

    template <class T>
    static Ref<IWeightedSelector<T>> WeightedRandomSelector() {
        return New<WeightedSelector<T>>();
    }

private:
    template <class T>
    class WeightedSelector final : public IWeightedSelector<T> {
        using Selector = Ref<IWeightedSelector<T>>;

    public:
        Selector With(T element, float weight) override {
            // Duplicates are not merged: an element added with weights 1 and 2 has two entries and
            // the chance of weight 3.
            entries.push_back({weight, std::move(element)});
            return this;
        }
        Selector With(const std::vector<T>& elements, float weight) override {
            for (auto& element : elements) With(element, weight);
            return this;
        }
        Selector With(const std::vector<T>& elements, const std::function<float(const T&)>& weightSelector) override {
            for (auto& element : elements) With(element, weightSelector(element));
            return this;
        }
        void ModifyWeight(const T& element, float newWeighting) override {
            auto modified =
                std::ranges::stable_partition(entries, [&](const Entry& entry) { return !(entry.element == element); });
            for (auto& entry : modified) entry.weight = newWeighting;
        }

        int Count() const override { return static_cast<int>(entries.size()); }
        float TotalWeight() const override {
            return std::accumulate(entries.begin(), entries.end(), 0.0f,
                                   [](float sum, const Entry& entry) { return sum + entry.weight; });
        }

        T Select() const override {
            float rest = Random::Range(0.0f, TotalWeight());
            // A single entry is returned whatever its weight, even zero; CanSelect makes the same
            // exception.
            if (entries.size() == 1) return entries.front().element;
            for (auto& [weight, element] : entries) {
                if (IsWeightless(weight)) continue;
                // With weights 1 and 3, a draw of 2.5 is not below 1, leaves 1.5 and falls to the
                // second entry, which thus has three chances in four.
                if (rest < weight) return element;
                rest -= weight;
            }
            // Several entries that are all weightless end here too. For a number, T() is 0 and
            // cannot be told from a chosen 0.
            return T();
        }
        T SelectWithout(const std::vector<T>& excluded) const override {
            // The copy has a total of its own, so the remaining entries keep their proportions:
            // weights 1, 3 and 4 without the last give 1/4 and 3/4.
            return Filtered([&](const T& element) { return std::ranges::find(excluded, element) == excluded.end(); })
                ->Select();
        }
        Selector RestrictSelectionTo(const std::vector<T>& elements) const override {
            auto restricted =
                Filtered([&](const T& element) { return std::ranges::find(elements, element) != elements.end(); });
            // The empty selector is still returned, and its Select gives T().
            if (restricted->entries.empty()) Console::Warning("None...");
            return restricted;
        }

    private:
        struct Entry {
            float weight;
            T element;
        };
        static bool IsWeightless(float weight) { return std::abs(weight) < 0.000001f; }
        bool CanSelect() const override {
            return std::ranges::any_of(entries, [this](const Entry& entry) {
                // Mirrors Select: there has to be an entry that is not empty and that a draw can
                // reach.
                return !this->IsEmpty(entry.element) && (Count() == 1 || !IsWeightless(entry.weight));
            });
        }

        template <class Predicate>
        Ref<WeightedSelector> Filtered(Predicate predicate) const {
            auto filtered = New<WeightedSelector>();
            // The projection shows the predicate just the element, while the whole entry is copied
            // with its weight and in its order.
            std::ranges::copy_if(entries, std::back_inserter(filtered->entries), predicate, &Entry::element);
            return filtered;
        }

        std::vector<Entry> entries;
    };
};

}
