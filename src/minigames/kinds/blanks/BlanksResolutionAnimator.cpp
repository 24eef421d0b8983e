/*
 * Plays the solution: it works out where each word is and where it belongs, then moves the words
 * one after the other and fills the bars of the blanks. The plan is made once, before anything
 * moves. The blanks keep the words that the learner gave them, so scoring still sees those.
 * Handling a word also handles the one that stands in its way and one that belongs where it came
 * from, so chains run recursively, and a flag on each tracker ends them.
 */
#include "minigames/kinds/blanks/BlanksResolutionAnimator.h"

#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/effects/BezierItem.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "model/scoring/ScoreColors.h"

namespace merivo::portrait {

// Who belongs where

static Ref<BlanksPlaceholder> BlankAt(const std::vector<Ref<BlanksPlaceholder>>& blanks, int position) {
    // A negative position means below the statement and gives none; one beyond the blanks throws.
    return position < 0 ? nullptr : blanks.at(position);
}

ButtonTracker::ButtonTracker(Ref<BlanksTextButton> button, int currentPosition, int targetPosition,
                             const std::vector<Ref<BlanksPlaceholder>>& blanks)
    : button(std::move(button)),
      currentPosition(currentPosition),
      targetPosition(targetPosition),
      currentPlaceholder(BlankAt(blanks, currentPosition)),
      targetPlaceholder(BlankAt(blanks, targetPosition)) {}

std::string ButtonTracker::ToText() const { return button->Word(); }

void ButtonTracker::SetOnce(bool& flag, const char* complaint) const {
    if (std::exchange(flag, true)) Console::Error(complaint, button);
}

/// Each blank has the word that it needs: its own when that is right, else the first one that nobody else needs.
static BlanksResolutionAnimator::Trackers Track(const std::vector<Ref<BlanksTextButton>>& words,
                                                const std::vector<Ref<BlanksPlaceholder>>& blanks) {
    BlanksResolutionAnimator::Trackers trackers;
    auto placeOf = [&](const Ref<BlanksTextButton>& word) {
        auto blank = std::ranges::find(blanks, word, &BlanksPlaceholder::DelegatedButton);
        return blank == blanks.end() ? -1 : static_cast<int>(blank - blanks.begin());
    };
    auto isFree = [&](const Ref<BlanksTextButton>& word) {
        return std::ranges::find(trackers, word, &ButtonTracker::button) == trackers.end();
    };
    for (int i = 0; i < static_cast<int>(blanks.size()); i++) {
        if (blanks[i]->IsCurrentWordCorrect()) {
            trackers.push_back(New<ButtonTracker>(blanks[i]->DelegatedButton(), i, i, blanks));
            continue;
        }
        for (auto& word : words) {
            const int place = placeOf(word);
            // Passes over words that are planned already or are right where they stand. Without
            // the last check an empty blank for "sun" would take the "sun" out of a later blank
            // that needs it too.
            if (word->Word() != blanks[i]->CorrectWord() || !isFree(word) ||
                (place >= 0 && blanks[place]->IsCurrentWordCorrect()))
                continue;
            trackers.push_back(New<ButtonTracker>(word, place, i, blanks));
            break;
        }
    }
    for (auto& word : words)
        if (isFree(word)) trackers.push_back(New<ButtonTracker>(word, placeOf(word), -1, blanks));
    // In the order of the blanks, and what is still below them last.
    std::ranges::stable_sort(trackers, {}, [&](auto& tracker) {
        // Words below the statement sort as 3 when there are three blanks, behind positions 0 to
        // 2. The stable sort leaves them in the order of the blanks that they go to, with the
        // unneeded ones last.
        return tracker->IsInPlaceholder() ? tracker->currentPosition : static_cast<int>(blanks.size());
    });
    if (trackers.size() != words.size()) Console::Error("Unable to properly map all the buttons to trackers!");
    return trackers;
}

// A word on its way

constexpr float LetterSeconds = 0.16f;

const Curve& BlanksResolutionAnimator::SpeedCurve() {
    static const Curve speed = Curve::Linear(0, 1, AnimationDuration, 0.6f);
    return speed;
}
const Curve& BlanksResolutionAnimator::ScaleCurve() {
    static const Curve scale{{{0, 1}, {AnimationDuration / 3, 1.5f}, {AnimationDuration, 1}}};
    return scale;
}
const Curve& BlanksResolutionAnimator::RotationCurve() {
    // The inner times are fixed, so the duration has to stay above 0.6 for the keys to keep their
    // order.
    static const Curve rotation{{{0, 0}, {0.2f, -15}, {0.4f, 0}, {0.6f, 15}, {AnimationDuration, 0}}};
    return rotation;
}

static Color ColorOf(const ButtonTracker& element) {
    if (element.CorrectlyPlaced()) return ThemeColors::Positive();
    // After the first check, a word in a blank is in the wrong one. What passes this line belongs
    // in a blank but was left below, and gets the pale colour.
    if (!element.BelongsInPlaceholder() || element.IsInPlaceholder()) return ThemeColors::Negative();
    constexpr float pale = 0.26f;
    return ColorUtility::FromRgbaToOpaqueRgb(ThemeColors::Positive().WithAlpha(pale), Color::White());
}

/// It stays there from now on.
static void Rest(BlanksTextButtonOverlay& overlay, const Ref<SceneObject>& place) {
    overlay.Host().SetRotation({});
    // The lambda holds the place and asks for its position at each call, so the card can follow
    // when a blank changes its width and moves the others.
    overlay.SetResolutionAnimationTrackTarget([place] { return place->Position(); });
}

static Routine BezierToEnd(Ref<BlanksTextButtonOverlay> overlay, Ref<ButtonTracker> element) {
    constexpr float toSeeTheColor = 0.4f, toWhite = 0.4f, near = 5, turn = 45;
    const Ref<SceneObject> end =
        element->BelongsInPlaceholder() ? &element->targetPlaceholder->Box() : &element->button->Host();
    const Vector3 from = overlay->Host().Position(), to = end->Position(), way = to - from;
    // A word closer than 5 to its end gets both bends at its start, so it does not swing out. Else
    // the first bend is the way turned by 45 degrees: for (100, 0) about (71, 71) from the start.
    const bool isThere = way.Length() < near;
    co_await Wait::Seconds(toSeeTheColor);
    if (element->CorrectlyPlaced()) {
        Rest(*overlay, end);
        co_return;
    }
    auto flight = overlay->Host().AddComponent<BezierItem>();
    flight->SetDestroyObjectOnEnd(false);
    co_await flight->ConfigureAndRun(overlay->Host().Position(), end->Position(),
                                     isThere ? from : from + Quaternion::Euler({0, 0, turn}) * way, isThere ? from : to,
                                     BlanksResolutionAnimator::SpeedCurve(), BlanksResolutionAnimator::ScaleCurve(),
                                     BlanksResolutionAnimator::RotationCurve());
    Rest(*overlay, end);
    if (!element->BelongsInPlaceholder()) co_return;
    // White letters, on the ground that the blank gets now.
    overlay->HideCard(toWhite / 2);
    co_await overlay->AnimateTextColor(Settings::Get<ScoreColors>().negative, toWhite);
}

Promise<> BlanksResolutionAnimator::ColorOverlayAndBezierToEnd(const Ref<BlanksTextButtonOverlay>& overlay,
                                                               const Ref<ButtonTracker>& element) {
    constexpr int placed = 50, returned = 60;
    // A bumped word already hangs below its blank, and setting its position again would make it
    // jump back.
    if (element->IsInPlaceholder() && !element->BumpedDown())
        overlay->Host().SetPosition(element->currentPlaceholder->Box().Position());
    const auto color = overlay->AnimateTextColor(ColorOf(*element), LetterSeconds);
    const auto size = overlay->AnimateFontSize(element->BelongsInPlaceholder() ? placed : returned, AnimationDuration);
    if (element->CorrectlyPlaced()) overlay->HideCard(0);
    return And(color, size, Execute::RoutineAsPromise(BezierToEnd(overlay, element), overlay));
}

static Routine Solve(Ref<ButtonTracker> element) {
    auto button = element->button;
    auto overlay = button->Overlay();
    auto target = element->targetPlaceholder;
    // The word is shown by its card alone.
    overlay->SetTextEnabled(true);
    // Has to come before the bar starts, since a blank refuses to fade its text while it is
    // animating.
    if (element->IsInPlaceholder()) element->currentPlaceholder->FadeOutText();
    if (element->CorrectlyPlaced()) {
        Console::Log("This word is correctly placed: " + element->ToText());
        button->EnableIndicator(true, 1, 1);
        target->HandleScoring();
        // Nothing has to fly in here, so the bar fills while the card takes its colour; the next
        // case waits for the word to land first.
        co_await And(BlanksResolutionAnimator::ColorOverlayAndBezierToEnd(overlay, element),
                     Execute::RoutineAsPromise(target->AdjustBarSize(LetterSeconds), target));
        co_return;
    }
    if (element->BelongsInPlaceholder()) {
        Console::Log("This word is incorrectly placed (or incorrectly not placed): " + element->ToText());
        co_await BlanksResolutionAnimator::ColorOverlayAndBezierToEnd(overlay, element);
        if (element->IsInPlaceholder()) button->EnableIndicator(false, 1, 1);
        else button->EnableIndicator(true, 0);
        // The blank still holds what the learner put there, not the word that has just landed, so
        // this scores the learner's answer.
        target->HandleScoring();
        co_await target->AdjustBarSize(LetterSeconds);
        co_return;
    }
    Console::Log("This word does not belong in a placeholder: " + element->ToText());
    if (element->IsInPlaceholder()) {
        co_await BlanksResolutionAnimator::ColorOverlayAndBezierToEnd(overlay, element);
        button->EnableIndicator(false, 1, 0);
        overlay->Mark(false); // its card lies over the other mark
    } else {                  // it was rightly left where it is
        overlay->SetTextEnabled(false);
        button->ShowWord();
    }
}

Promise<> BlanksResolutionAnimator::Animate(const Ref<ButtonTracker>& element) {
    return Execute::RoutineAsPromise(Solve(element), element->button);
}

Promise<> BlanksResolutionAnimator::BumpDown(const Ref<ButtonTracker>& target,
                                             const Ref<BlanksPlaceholder>& placeholderOfTarget) {
    constexpr float heights = 1.2f;
    const bool isThere = placeholderOfTarget && placeholderOfTarget->DelegatedButton() == target->button;
    if (!isThere) Console::Error("The provided placeholder has the wrong button! Or it was null", target->button);
    // A wrong blank is only reported and the word still moves; having none ends it early, with the
    // flag set all the same.
    target->SetBumpedDown();
    if (!placeholderOfTarget) return Promise<>::Resolved();
    placeholderOfTarget->FadeOutText();
    auto overlay = target->button->Overlay();
    overlay->SetTextEnabled(true);
    // A blank 80 high gives a way of 96, so the card comes clear of it.
    const float way = heights * GetScreenRect(*placeholderOfTarget->Host().Rect()).Size().y;
    return AsPromise(Tweens::To(overlay->Host(), &SceneObject::Position, &SceneObject::SetPosition,
                                overlay->Host().Position() - Vector3{0, way, 0}, AnimationDuration));
}

// One after the other

static Routine Handle(Ref<ButtonTracker> current, BlanksResolutionAnimator::Trackers all) {
    constexpr double untilItIsOnItsWay = 0.16;
    Ref<ButtonTracker> occupant, displaced;
    for (auto& other : all) {
        // The current word is marked before this routine starts, so one that is right where it
        // stands does not become its own occupant.
        if (other->Handled()) continue;
        // Both searches first ask for a real blank, since -1 would also match words that lie below
        // or have no target.
        if (current->BelongsInPlaceholder() && other->currentPosition == current->targetPosition) occupant = other;
        if (!displaced && current->IsInPlaceholder() && other->targetPosition == current->currentPosition)
            displaced = other;
    }
    // Starts at once and is awaited further down, so that the occupant is pushed out while this
    // word is on its way.
    const auto arrival = BlanksResolutionAnimator::Animate(current);
    if (occupant) {
        co_await Wait::Seconds(untilItIsOnItsWay);
        co_await BlanksResolutionAnimator::BumpDown(occupant, current->targetPlaceholder);
    }
    co_await arrival;
    // When two words have swapped blanks, the other one is both occupant and displaced: with B in
    // 0 and A in 1, B finds A in its target and A is also what 0 needs. The first call handles A
    // and the second returns at once.
    if (occupant) co_await BlanksResolutionAnimator::AnimateInOrder(occupant, all);
    if (displaced) co_await BlanksResolutionAnimator::AnimateInOrder(displaced, all);
}

Promise<> BlanksResolutionAnimator::AnimateInOrder(const Ref<ButtonTracker>& current, const Trackers& all) {
    if (current->Handled()) return Promise<>::Resolved();
    // Marked before the routine runs, so a ring of words that push each other out comes to an end.
    current->SetHandled();
    return Execute::RoutineAsPromise(Handle(current, all), current->button);
}

static Routine Resolve(BlanksResolutionAnimator::Trackers trackers, float interval) {
    constexpr double toNotice = 0.16;
    co_await Wait::Seconds(toNotice);
    for (auto& tracker : trackers) {
        // Words that an earlier chain has handled return at once and cost only the interval.
        co_await BlanksResolutionAnimator::AnimateInOrder(tracker, trackers);
        co_await Wait::Seconds(interval);
    }
    co_await Wait::Seconds(interval);
}

Promise<bool> BlanksResolutionAnimator::ResolvePlaceholdersPromise(
    const std::vector<Ref<BlanksTextButton>>& buttons, const std::vector<Ref<BlanksPlaceholder>>& indexedPlaceholders,
    float placeholderResolveInterval) {
    for (auto& word : buttons)
        word->Overlay()->SetCurrentOverlayState(BlanksTextButtonOverlay::OverlayState::ResolutionAnimation);
    // Taken before anything moves; a statement without blanks counts as perfect.
    const bool isPerfect = std::ranges::all_of(indexedPlaceholders, &BlanksPlaceholder::IsCurrentWordCorrect);
    auto steps = Resolve(Track(buttons, indexedPlaceholders), placeholderResolveInterval);
    // Without words there is no front() to tie the routine to, so it runs on its own.
    auto end = buttons.empty() ? Execute::RoutineAsPromise(std::move(steps))
                               : Execute::RoutineAsPromise(std::move(steps), buttons.front());
    return end.Then([isPerfect] { return isPerfect; });
}

}
