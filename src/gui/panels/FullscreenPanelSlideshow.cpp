/*
 * Keeps an index and three flags, and turns each step into a hide of the present slide and a show
 * of the next. The hide goes out while the index still names the old slide; Enter then moves the
 * index, clears both end flags and runs the show with the caller's callback. Run gives a slide its
 * side and sends the request by name through PanelSupervisor. On an empty screen beyond an end the
 * index stays on the end slide, and isBeforeFirstSlide or isPastLastSlide tells the difference.
 */
#include "gui/panels/FullscreenPanelSlideshow.h"

#include "foundation/extensions/Enums.h"
#include "gui/panels/PanelSupervisor.h"

namespace merivo {

void FullscreenPanelSlideshow::Describe(TypeBuilder<FullscreenPanelSlideshow>& type) {
    using Slideshow = FullscreenPanelSlideshow;
    using Step = void (Slideshow::*)();
    type.Field("orientation", &Slideshow::orientation)
        .Field("startIndex", &Slideshow::startIndex)
        .Field("startAutomatically", &Slideshow::startAutomatically)
        .Field("instantShowOnStart", &Slideshow::instantShowOnStart)
        .Field("slides", &Slideshow::slides)
        .Field("addEmptyEndSlides", &Slideshow::addEmptyEndSlides)
        .Field("loopAround", &Slideshow::loopAround)
        .Field("overrideDuration", &Slideshow::overrideDuration)
        .Field("duration", &Slideshow::duration)
        .Field("noMovement", &Slideshow::noMovement)
        .Method("EnableLoopAround", &Slideshow::EnableLoopAround)
        .Method("EnableEmptyEndSlides", &Slideshow::EnableEmptyEndSlides)
        .Method("NextSlide", static_cast<Step>(&Slideshow::NextSlide))
        .Method("PreviousSlide", static_cast<Step>(&Slideshow::PreviousSlide))
        .Method("Restart", static_cast<Step>(&Slideshow::Restart))
        .Method("Stop", static_cast<Step>(&Slideshow::Stop));
}

// Null beyond either end, and where the list holds an empty entry; Run takes null as done at once.
Ref<FullscreenPanel> FullscreenPanelSlideshow::SlideAt(int index) const {
    return index >= 0 && index < Count() ? slides[index] : nullptr;
}

Ref<FullscreenPanel> FullscreenPanelSlideshow::GetNextSlide() const {
    return SlideAt(OnLastSlide() && loopAround ? 0 : currentSlideIndex + 1);
}

Ref<FullscreenPanel> FullscreenPanelSlideshow::GetPreviousSlide() const {
    return SlideAt(OnFirstSlide() && loopAround ? Count() - 1 : currentSlideIndex - 1);
}

// Also true when the present slide is missing or not shown: a step to the empty screen needs
// something to push out.
bool FullscreenPanelSlideshow::DontGoPastEnd() const {
    auto slide = GetCurrentSlide();
    return !addEmptyEndSlides || !slide || !slide->IsShownOrInShowTransision();
}

OffscreenPosition FullscreenPanelSlideshow::OriginFromOrientationAndDirection(Orientation orientation,
                                                                              Direction direction) {
    // Both values are checked first, because the two tests below would take an unknown one for
    // Vertical or Backwards.
    if (orientation != Orientation::Horizontal && orientation != Orientation::Vertical)
        ThrowUnknown("orientation", orientation);
    if (direction != Direction::Forwards && direction != Direction::Backwards) ThrowUnknown("direction", direction);
    const bool isHorizontal = orientation == Orientation::Horizontal, isForwards = direction == Direction::Forwards;
    if (isHorizontal) return isForwards ? OffscreenPosition::Right : OffscreenPosition::Left;
    return isForwards ? OffscreenPosition::Top : OffscreenPosition::Bottom;
}

// Both sides are given to the panel as its origin, since a panel without a target leaves to where
// it came from. Horizontal and forwards, the new slide comes from the Right and the old one goes
// to the Left; backwards it is the other way round.
OffscreenPosition FullscreenPanelSlideshow::OriginFromSlideActionAndDirection(SlideAction action,
                                                                              Direction direction) const {
    if (noMovement) return OffscreenPosition::None;
    const OffscreenPosition entrance = OriginFromOrientationAndDirection(orientation, direction);
    return action == SlideAction::Show ? entrance : Opposite(entrance);
}

void FullscreenPanelSlideshow::Run(SlideAction action, Direction direction, Action<> onComplete,
                                   Transition transition) {
    Run(GetCurrentSlide(), action, direction, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::Run(const Ref<FullscreenPanel>& slide, SlideAction action, Direction direction,
                                   Action<> onComplete, Transition transition) {
    if (!slide) return onComplete();
    // Before the request, because the panel reads its origin when the movement begins.
    slide->SetOffScreenOrigin(OriginFromSlideActionAndDirection(action, direction));
    // By name, so that a slide for phones can take its place.
    const std::string name = slide->Name();
    if (action == SlideAction::Show) PanelSupervisor::ShowPanel(name, std::move(onComplete), transition);
    else PanelSupervisor::HidePanel(name, std::move(onComplete), transition);
}

// Hides nothing itself: a caller that leaves a shown slide does so first, while currentSlideIndex
// still names it.
void FullscreenPanelSlideshow::Enter(int index, Direction direction, Action<> onComplete, Transition transition) {
    currentSlideIndex = index;
    isStarted = true;
    isBeforeFirstSlide = isPastLastSlide = false;
    Run(SlideAction::Show, direction, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::Started() {
    if (slides.empty()) return;
    // The index is set even without an automatic start. FirstIndex clamps it: a startIndex of 7
    // with three slides gives 2.
    const int first = currentSlideIndex = FirstIndex();
    for (int i = 0; i < Count(); i++) {
        auto slide = SlideAt(i);
        if (!slide) continue;
        if (overrideDuration) slide->SetTransitionDuration(duration);
        const bool shouldShow = startAutomatically && i == first;
        if (!slide->Host().IsActive()) slide->Hide(); // nobody knows it by its name before its first request
        if (slide->IsShownOrInShowTransision() == shouldShow) continue;
        // A target would take precedence over the origin that Run is about to set.
        slide->SetOffScreenTarget(OffscreenPosition::None);
        // Hiding backwards parks a slide on the side from which a forward step brings it in: with
        // Horizontal the entrance would be Left, so it waits on the Right.
        if (shouldShow)
            Run(slide, SlideAction::Show, Direction::Forwards, {}, Transition::InstantIf(instantShowOnStart));
        else Run(slide, SlideAction::Hide, Direction::Backwards, {}, Transition::Instant());
    }
    isStarted = startAutomatically;
}

void FullscreenPanelSlideshow::NextSlide(Action<> onComplete, Transition transition) {
    if (slides.empty()) return onComplete();
    if (!isStarted) return Enter(FirstIndex(), Direction::Forwards, std::move(onComplete), transition);
    // On the empty screen before the first slide the index has not moved, so that same slide comes
    // in and there is nothing to hide.
    if (isBeforeFirstSlide) return Enter(currentSlideIndex, Direction::Forwards, std::move(onComplete), transition);
    if (!OnLastSlide() || loopAround) {
        // With three slides and looping, index 2 leads to 0, otherwise 1 leads to 2. Both halves
        // run forwards, so that the old slide makes way in the direction of the new one.
        const int next = OnLastSlide() ? 0 : currentSlideIndex + 1;
        if (!isPastLastSlide) Run(SlideAction::Hide, Direction::Forwards, {}, transition);
        return Enter(next, Direction::Forwards, std::move(onComplete), transition);
    }
    if (isPastLastSlide || DontGoPastEnd()) return onComplete();
    // The index stays on the last slide, so PreviousSlide can bring it back; a second step
    // forwards only calls back.
    isPastLastSlide = true;
    Run(SlideAction::Hide, Direction::Forwards, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::PreviousSlide(Action<> onComplete, Transition transition) {
    // Before the start there is nothing to go back to, unless the slides loop: then index 0 of
    // three leads to 2.
    if (slides.empty() || (!isStarted && !loopAround)) return onComplete();
    const int previous = OnFirstSlide() ? Count() - 1 : currentSlideIndex - 1;
    if (!isStarted) return Enter(previous, Direction::Backwards, std::move(onComplete), transition);
    if (isPastLastSlide) return Enter(currentSlideIndex, Direction::Backwards, std::move(onComplete), transition);
    if (!OnFirstSlide() || loopAround) {
        if (!isBeforeFirstSlide) Run(SlideAction::Hide, Direction::Backwards, {}, transition);
        return Enter(previous, Direction::Backwards, std::move(onComplete), transition);
    }
    if (isBeforeFirstSlide || DontGoPastEnd()) return onComplete();
    isBeforeFirstSlide = true;
    Run(SlideAction::Hide, Direction::Backwards, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::GoToSlide(int index, Transition transition, Action<> onComplete) {
    if (index == currentSlideIndex) return onComplete();
    if (index < 0 || index >= Count())
        throw ArgumentOutOfRangeException("index", "There is no slide " + std::to_string(index) + ".");
    // Forwards also holds when no slide is on the screen, whatever the index. From a shown slide 3
    // to 1 both the hide and the show run backwards.
    auto direction = Direction::Forwards;
    if (isStarted && !isBeforeFirstSlide && !isPastLastSlide) {
        if (index < currentSlideIndex) direction = Direction::Backwards;
        Run(SlideAction::Hide, direction, {}, transition);
    }
    Enter(index, direction, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::Restart(Transition transition, Action<> onComplete) {
    if (slides.empty()) return onComplete();
    // The present slide goes at once, even if it is the one to come again, and keeps its side
    // until Enter sets a new one.
    if (auto slide = GetCurrentSlide()) PanelSupervisor::HidePanel(slide->Name(), {}, Transition::Instant());
    Enter(FirstIndex(), Direction::Forwards, std::move(onComplete), transition);
}

void FullscreenPanelSlideshow::Stop(Transition transition, Action<> onComplete) {
    if (!isStarted) return onComplete();
    isStarted = isBeforeFirstSlide = isPastLastSlide = false;
    // Run works on the current slide, so the index may go back to the first one only after it.
    Run(SlideAction::Hide, Direction::Forwards, std::move(onComplete), transition);
    currentSlideIndex = FirstIndex();
}

}
