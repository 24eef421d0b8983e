#include "minigames/kinds/blanks/BlanksResolutionAnimator.h"

#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

namespace {

constexpr float LetterSeconds = 0.16f;

struct ButtonTracker {
    Ref<BlanksTextButton> word;
    Ref<BlanksPlaceholder> current, target; ///< where it sits, and where it belongs
    bool isHandled = false;

    bool IsCorrectlyPlaced() const { return current && current == target; }
};
using Trackers = std::vector<ButtonTracker>;

/// Each blank has the word that it needs: its own when that is right, else the first one that nobody else needs.
Trackers Track(const std::vector<Ref<BlanksTextButton>>& words, const std::vector<Ref<BlanksPlaceholder>>& blanks) {
    Trackers trackers;
    for (auto& word : words) {
        auto& blank = word->CurrentPlaceholder();
        trackers.push_back({word, blank, blank && blank->IsCurrentWordCorrect() ? blank : nullptr});
    }
    for (auto& blank : blanks) {
        if (blank->IsCurrentWordCorrect()) continue;
        auto needed = std::ranges::find_if(
            trackers, [&](auto& tracker) { return !tracker.target && tracker.word->Word() == blank->CorrectWord(); });
        if (needed != trackers.end()) needed->target = blank;
    }
    // In the order of the blanks, and what is still below them last.
    std::ranges::stable_sort(
        trackers, {}, [&](auto& tracker) { return std::ranges::find(blanks, tracker.current) - blanks.begin(); });
    return trackers;
}

/// Takes the word out of its blank, where only its card is left.
void Lift(ButtonTracker& tracker) {
    auto overlay = tracker.word->Overlay();
    if (!tracker.current || tracker.current->DelegatedButton() != tracker.word) return;
    tracker.current->ResetState();
    overlay->AppearAt(tracker.current->Host().Position());
    overlay->SetScoreColor(ThemeColors::Negative());
}

Routine Animate(ButtonTracker* tracker) {
    auto word = tracker->word;
    auto target = tracker->target;
    if (tracker->IsCorrectlyPlaced()) {
        word->EnableIndicator(true, BlanksTextButton::Indicator::Shown);
        target->HandleScoring();
        co_await BlanksPlaceholder::ShowSolution(target, LetterSeconds);
        co_return;
    }
    auto overlay = word->Overlay();
    if (!target && !tracker->current) {
        overlay->Vanish(LetterSeconds);
        co_return;
    }
    Lift(*tracker);
    if (!tracker->current) {
        overlay->AppearAt(overlay->Host().Position());
        overlay->SetScoreColor(ThemeColors::Positive());
    }
    const SceneObject& goal = target ? target->Host() : word->Host();
    const Vector3 place = goal.Position();
    co_await overlay->FlyTo(place);
    overlay->Vanish(0);
    word->EnableIndicator(!tracker->current,
                          tracker->current ? BlanksTextButton::Indicator::Shown : BlanksTextButton::Indicator::Hidden);
    if (!target) co_return;
    target->HandleScoring();
    co_await BlanksPlaceholder::ShowSolution(target, LetterSeconds);
}

/// A word takes its place, then the one that it has pushed away its own, and so on.
Routine AnimateInOrder(Trackers* all, ButtonTracker* tracker) {
    if (std::exchange(tracker->isHandled, true)) co_return;
    ButtonTracker *occupant = nullptr, *displaced = nullptr;
    for (auto& other : *all) {
        if (other.isHandled) continue;
        if (tracker->target && tracker->target->DelegatedButton() == other.word) occupant = &other;
        if (!displaced && tracker->current && other.target == tracker->current) displaced = &other;
    }
    if (occupant) {
        constexpr float seconds = 0.4f, heights = 1.2f;
        Lift(*occupant);
        occupant->word->Overlay()->MoveDown(heights * GetScreenRect(*tracker->target->Host().Rect()).Size().y, seconds);
    }
    co_await Animate(tracker);
    if (occupant) co_await AnimateInOrder(all, occupant);
    if (displaced) co_await AnimateInOrder(all, displaced);
}

}

Routine BlanksResolutionAnimator::ResolvePlaceholders(std::vector<Ref<BlanksTextButton>> words,
                                                      std::vector<Ref<BlanksPlaceholder>> blanks, float interval,
                                                      Action<> onResolved) {
    Trackers trackers = Track(words, blanks);
    for (auto& tracker : trackers) {
        if (tracker.isHandled) continue;
        co_await AnimateInOrder(&trackers, &tracker);
        co_await Wait::Seconds(interval);
    }
    onResolved();
}

}
