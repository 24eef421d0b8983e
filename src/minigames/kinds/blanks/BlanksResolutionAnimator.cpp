#include "minigames/kinds/blanks/BlanksResolutionAnimator.h"

#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

namespace {

constexpr float AnimationDuration = 0.8f;
constexpr float LetterSeconds = 0.16f;

struct ButtonTracker {
    Ref<BlanksTextButton> button;
    Ref<BlanksPlaceholder> currentPlaceholder, targetPlaceholder; ///< where it sits, and where it belongs
    bool isHandled = false, isBumpedDown = false;

    bool IsCorrectlyPlaced() const { return currentPlaceholder && currentPlaceholder == targetPlaceholder; }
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
        auto needed = std::ranges::find_if(trackers, [&](auto& tracker) {
            return !tracker.targetPlaceholder && tracker.button->Word() == blank->CorrectWord();
        });
        if (needed != trackers.end()) needed->targetPlaceholder = blank;
    }
    // In the order of the blanks, and what is still below them last.
    std::ranges::stable_sort(trackers, {}, [&](auto& tracker) {
        return std::ranges::find(blanks, tracker.currentPlaceholder) - blanks.begin();
    });
    return trackers;
}

/// The card of a word takes its place in the blank, where one sees no more of it.
void LiftOut(ButtonTracker& element) {
    if (!element.currentPlaceholder || element.isBumpedDown) return;
    element.currentPlaceholder->FadeOutText();
    element.button->Overlay()->AppearAt(element.currentPlaceholder->Host().Position());
}

Color ColorOf(const ButtonTracker& element) {
    if (!element.targetPlaceholder || element.currentPlaceholder) return ThemeColors::Negative();
    constexpr float pale = 0.26f;
    return ColorUtility::FromRgbaToOpaqueRgb(ThemeColors::Positive().WithAlpha(pale), Color::White());
}

Routine ColorOverlayAndBezierToEnd(ButtonTracker* element) {
    constexpr float toSeeTheColor = 0.4f;
    constexpr int placed = 50, returned = 60;
    auto overlay = element->button->Overlay();
    LiftOut(*element);
    if (!element->currentPlaceholder) overlay->AppearAt(overlay->Host().Position());
    overlay->AnimateTextColor(ColorOf(*element), LetterSeconds);
    overlay->AnimateFontSize(element->targetPlaceholder ? placed : returned, AnimationDuration);
    co_await Wait::Seconds(toSeeTheColor);
    const SceneObject& end = element->targetPlaceholder ? element->targetPlaceholder->Host() : element->button->Host();
    const Vector3 place = end.Position();
    co_await overlay->FlyTo(place);
    overlay->Vanish(); // the word is written where it has arrived
}

Routine Animate(ButtonTracker* element) {
    using Indicator = BlanksTextButton::Indicator;
    auto button = element->button;
    auto target = element->targetPlaceholder;
    if (element->IsCorrectlyPlaced()) {
        Console::Log("This word is correctly placed: " + button->Word());
        button->EnableIndicator(true, Indicator::Shown);
        target->HandleScoring();
        co_await BlanksPlaceholder::AdjustBarSize(target, LetterSeconds);
        co_await Wait::Seconds(AnimationDuration - LetterSeconds);
        co_return;
    }
    if (target) {
        Console::Log("This word is incorrectly placed (or incorrectly not placed): " + button->Word());
        co_await ColorOverlayAndBezierToEnd(element);
        if (element->currentPlaceholder) button->EnableIndicator(false, Indicator::Shown);
        else button->EnableIndicator(true, Indicator::Hidden);
        target->HandleScoring();
        co_await BlanksPlaceholder::AdjustBarSize(target, LetterSeconds);
        co_return;
    }
    Console::Log("This word does not belong in a placeholder: " + button->Word());
    if (element->currentPlaceholder) {
        co_await ColorOverlayAndBezierToEnd(element);
        button->EnableIndicator(false, Indicator::Shown);
    } else { // it was rightly left where it is
        button->Overlay()->Vanish();
        button->ShowWord();
    }
}

/// Out of the way of the one that comes.
void BumpDown(ButtonTracker& target) {
    constexpr double untilTheOtherIsOnItsWay = 0.16;
    constexpr float heights = 1.2f;
    auto move = [overlay = target.button->Overlay(), blank = target.currentPlaceholder] {
        const float height = GetScreenRect(*blank->Host().Rect()).Size().y;
        blank->FadeOutText();
        overlay->AppearAt(blank->Host().Position());
        overlay->MoveDown(heights * height, AnimationDuration);
    };
    target.isBumpedDown = true;
    Execute::Delayed(untilTheOtherIsOnItsWay, Bind(target.button->Overlay().Get(), move));
}

/// A word takes its place, then the one that it has pushed away its own, and so on.
Routine AnimateInOrder(Trackers* all, ButtonTracker* current) {
    if (std::exchange(current->isHandled, true)) co_return;
    ButtonTracker *occupant = nullptr, *displaced = nullptr;
    for (auto& other : *all) {
        if (other.isHandled) continue;
        if (current->targetPlaceholder && other.currentPlaceholder == current->targetPlaceholder) occupant = &other;
        if (!displaced && current->currentPlaceholder && other.targetPlaceholder == current->currentPlaceholder)
            displaced = &other;
    }
    if (occupant) BumpDown(*occupant);
    co_await Animate(current);
    if (occupant) co_await AnimateInOrder(all, occupant);
    if (displaced) co_await AnimateInOrder(all, displaced);
}

Routine Resolve(Trackers trackers, float interval) {
    constexpr float toNotice = 0.16f;
    co_await Wait::Seconds(toNotice);
    for (auto& tracker : trackers) {
        co_await AnimateInOrder(&trackers, &tracker);
        co_await Wait::Seconds(interval);
    }
    co_await Wait::Seconds(interval);
}

}

Promise<bool> BlanksResolutionAnimator::ResolvePlaceholdersPromise(
    const std::vector<Ref<BlanksTextButton>>& buttons, const std::vector<Ref<BlanksPlaceholder>>& indexedPlaceholders,
    float placeholderResolveInterval, const Ref<Component>& owner) {
    for (auto& blank : indexedPlaceholders) blank->Judge();
    const bool isPerfect = std::ranges::all_of(indexedPlaceholders, &BlanksPlaceholder::IsCurrentWordCorrect);
    return Execute::RoutineAsPromise(Resolve(Track(buttons, indexedPlaceholders), placeholderResolveInterval), owner)
        .Then([isPerfect] { return isPerfect; });
}

}
