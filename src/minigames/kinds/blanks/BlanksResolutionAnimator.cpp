#include "minigames/kinds/blanks/BlanksResolutionAnimator.h"

#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "model/scoring/ScoreColors.h"

namespace merivo::portrait {

namespace {

constexpr float AnimationDuration = 0.8f;
constexpr float LetterSeconds = 0.16f;

struct ButtonTracker {
    Ref<BlanksTextButton> button;
    Ref<BlanksPlaceholder> currentPlaceholder, targetPlaceholder; ///< where it sits, and where it belongs
    bool isHandled = false, isBumpedDown = false;

    bool IsCorrectlyPlaced() const { return currentPlaceholder && currentPlaceholder == targetPlaceholder; }
    void SetHandled() { SetOnce(isHandled, "Already handled"); }
    void SetBumpedDown() { SetOnce(isBumpedDown, "Already moved down"); }

private:
    void SetOnce(bool& flag, const char* complaint) const {
        if (std::exchange(flag, true)) Console::Error(complaint, button);
    }
};
using Trackers = std::vector<ButtonTracker>;

/// Each blank has the word that it needs: its own when that is right, else the first one that nobody else needs.
Trackers Track(const std::vector<Ref<BlanksTextButton>>& words, const std::vector<Ref<BlanksPlaceholder>>& blanks) {
    Trackers trackers;
    auto placeOf = [&](const Ref<BlanksTextButton>& word) {
        auto blank = std::ranges::find(blanks, word, &BlanksPlaceholder::DelegatedButton);
        return blank == blanks.end() ? nullptr : *blank;
    };
    auto isFree = [&](const Ref<BlanksTextButton>& word) {
        return std::ranges::find(trackers, word, &ButtonTracker::button) == trackers.end();
    };
    for (auto& blank : blanks) {
        if (blank->IsCurrentWordCorrect()) {
            trackers.push_back({blank->DelegatedButton(), blank, blank});
            continue;
        }
        for (auto& word : words) {
            const Ref<BlanksPlaceholder> place = placeOf(word);
            if (word->Word() != blank->CorrectWord() || !isFree(word) || (place && place->IsCurrentWordCorrect()))
                continue;
            trackers.push_back({word, place, blank});
            break;
        }
    }
    for (auto& word : words)
        if (isFree(word)) trackers.push_back({word, placeOf(word), {}});
    // In the order of the blanks, and what is still below them last.
    std::ranges::stable_sort(trackers, {}, [&](auto& tracker) {
        return std::ranges::find(blanks, tracker.currentPlaceholder) - blanks.begin();
    });
    if (trackers.size() != words.size()) Console::Error("Unable to properly map all the buttons to trackers!");
    return trackers;
}

Color ColorOf(const ButtonTracker& element) {
    if (element.IsCorrectlyPlaced()) return ThemeColors::Positive();
    if (!element.targetPlaceholder || element.currentPlaceholder) return ThemeColors::Negative();
    constexpr float pale = 0.26f;
    return ColorUtility::FromRgbaToOpaqueRgb(ThemeColors::Positive().WithAlpha(pale), Color::White());
}

/// The word is shown by its card alone, in the colour of the result.
void ColorOverlay(const ButtonTracker& element) {
    constexpr int placed = 50, returned = 60;
    auto& overlay = element.button->Overlay();
    overlay->SetTextEnabled(true);
    if (element.currentPlaceholder) {
        element.currentPlaceholder->FadeOutText();
        if (!element.isBumpedDown) overlay->Host().SetPosition(element.currentPlaceholder->Box().Position());
    }
    overlay->AnimateTextColor(ColorOf(element), LetterSeconds);
    overlay->AnimateFontSize(element.targetPlaceholder ? placed : returned, AnimationDuration);
}

Routine ColorOverlayAndBezierToEnd(ButtonTracker* element) {
    constexpr float toSeeTheColor = 0.4f, toWhite = 0.4f;
    auto overlay = element->button->Overlay();
    Ref<SceneObject> end = element->targetPlaceholder ? &element->targetPlaceholder->Box() : &element->button->Host();
    ColorOverlay(*element);
    co_await Wait::Seconds(toSeeTheColor);
    co_await overlay->FlyTo(end->Position());
    overlay->SetResolutionAnimationTrackTarget(end);
    if (!element->targetPlaceholder) co_return;
    // White letters, on the ground that the blank gets now.
    overlay->AnimateTextColor(Settings::Get<ScoreColors>().negative, toWhite);
    overlay->HideCard(toWhite / 2);
    co_await Wait::Seconds(toWhite / 2);
}

Routine Animate(ButtonTracker* element) {
    auto button = element->button;
    auto overlay = button->Overlay();
    auto target = element->targetPlaceholder;
    if (element->IsCorrectlyPlaced()) {
        Console::Log("This word is correctly placed: " + button->Word());
        button->EnableIndicator(true, 1, 1);
        target->HandleScoring();
        ColorOverlay(*element);
        overlay->SetResolutionAnimationTrackTarget(&target->Box());
        overlay->HideCard(0);
        co_await target->AdjustBarSize(LetterSeconds);
        co_await Wait::Seconds(AnimationDuration - LetterSeconds);
        co_return;
    }
    if (target) {
        Console::Log("This word is incorrectly placed (or incorrectly not placed): " + button->Word());
        co_await ColorOverlayAndBezierToEnd(element);
        if (element->currentPlaceholder) button->EnableIndicator(false, 1, 1);
        else button->EnableIndicator(true, 0);
        target->HandleScoring();
        co_await target->AdjustBarSize(LetterSeconds);
        co_return;
    }
    Console::Log("This word does not belong in a placeholder: " + button->Word());
    if (element->currentPlaceholder) {
        co_await ColorOverlayAndBezierToEnd(element);
        button->EnableIndicator(false, 1, 0);
        overlay->Mark(false); // its card lies over the other mark
    } else {                  // it was rightly left where it is
        overlay->SetTextEnabled(false);
        button->ShowWord();
    }
}

/// Out of the way of the one that comes.
void BumpDown(ButtonTracker& target, const Ref<BlanksPlaceholder>& placeholderOfTarget) {
    constexpr double untilTheOtherIsOnItsWay = 0.16;
    constexpr float heights = 1.2f;
    if (!placeholderOfTarget || placeholderOfTarget->DelegatedButton() != target.button)
        Console::Error("The provided placeholder has the wrong button! Or it was null", target.button);
    target.SetBumpedDown();
    auto move = [overlay = target.button->Overlay(), blank = placeholderOfTarget] {
        if (!blank) return;
        blank->FadeOutText();
        overlay->SetTextEnabled(true);
        overlay->MoveDown(heights * GetScreenRect(*blank->Host().Rect()).Size().y, AnimationDuration);
    };
    Execute::Delayed(untilTheOtherIsOnItsWay, Bind(target.button->Overlay().Get(), move));
}

/// A word takes its place, then the one that it has pushed away its own, and so on.
Routine AnimateInOrder(Trackers* all, ButtonTracker* current) {
    if (current->isHandled) co_return;
    current->SetHandled();
    ButtonTracker *occupant = nullptr, *displaced = nullptr;
    for (auto& other : *all) {
        if (other.isHandled) continue;
        if (current->targetPlaceholder && other.currentPlaceholder == current->targetPlaceholder) occupant = &other;
        if (!displaced && current->currentPlaceholder && other.targetPlaceholder == current->currentPlaceholder)
            displaced = &other;
    }
    if (occupant) BumpDown(*occupant, current->targetPlaceholder);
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
    for (auto& word : buttons)
        word->Overlay()->SetCurrentOverlayState(BlanksTextButtonOverlay::OverlayState::ResolutionAnimation);
    const bool isPerfect = std::ranges::all_of(indexedPlaceholders, &BlanksPlaceholder::IsCurrentWordCorrect);
    return Execute::RoutineAsPromise(Resolve(Track(buttons, indexedPlaceholders), placeholderResolveInterval), owner)
        .Then([isPerfect] { return isPerfect; });
}

}
