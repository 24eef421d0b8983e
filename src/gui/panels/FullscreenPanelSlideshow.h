#pragma once

#include "gui/panels/FullscreenPanel.h"

namespace merivo {

/// Pages through full-screen panels, one at a time: what comes pushes the present one out on the other side.
class FullscreenPanelSlideshow final : public Component {
    TYPE(FullscreenPanelSlideshow, Component)
    static void Describe(TypeBuilder<FullscreenPanelSlideshow>& type);

public:
    enum class SlideAction { Show, Hide };
    enum class Direction { Forwards, Backwards };
    enum class Orientation { Vertical, Horizontal };

    void NextSlide() { NextSlide({}); }
    void NextSlide(Action<> onComplete, Transition transition = {});
    void PreviousSlide() { PreviousSlide({}); }
    void PreviousSlide(Action<> onComplete, Transition transition = {});
    void GoToSlide(int index, Transition transition = {}, Action<> onComplete = {});
    /// Back to the first slide to show.
    void Restart() { Restart(Transition()); }
    void Restart(Transition transition, Action<> onComplete = {});
    void Stop() { Stop(Transition()); }
    void Stop(Transition transition, Action<> onComplete = {});

    /// After the last slide comes the first one.
    void EnableLoopAround() { addEmptyEndSlides = false, loopAround = true; }
    /// Beyond both ends there is an empty screen.
    void EnableEmptyEndSlides() { addEmptyEndSlides = true, loopAround = false; }

    const std::vector<Ref<FullscreenPanel>>& Slides() const { return slides; }
    void SetSlides(std::vector<Ref<FullscreenPanel>> value) { slides = std::move(value); }
    // Setting these moves nothing: it tells what somebody else has brought about.
    int CurrentSlideIndex() const { return currentSlideIndex; }
    void SetCurrentSlideIndex(int value) { currentSlideIndex = value; }
    Ref<FullscreenPanel> GetCurrentSlide() const { return SlideAt(currentSlideIndex); }
    Ref<FullscreenPanel> GetNextSlide() const;
    Ref<FullscreenPanel> GetPreviousSlide() const;
    /// Since a slide was shown, until it is stopped.
    bool IsStarted() const { return isStarted; }
    void SetIsStarted(bool value) { isStarted = value; }
    bool IsBeforeFirstSlide() const { return isBeforeFirstSlide; }
    void SetIsBeforeFirstSlide(bool value) { isBeforeFirstSlide = value; }
    bool IsPastLastSlide() const { return isPastLastSlide; }
    void SetIsPastLastSlide(bool value) { isPastLastSlide = value; }
    bool OnFirstSlide() const { return currentSlideIndex == 0; }
    bool OnLastSlide() const { return currentSlideIndex == Count() - 1; }

protected:
    void Started() override;

private:
    int Count() const { return static_cast<int>(slides.size()); }
    Ref<FullscreenPanel> SlideAt(int index) const;
    int FirstIndex() const { return std::clamp(startIndex, 0, std::max(0, Count() - 1)); }
    bool DontGoPastEnd() const;
    /// Where a slide comes from.
    static OffscreenPosition OriginFromOrientationAndDirection(Orientation orientation, Direction direction);
    /// Where it comes from or goes to.
    OffscreenPosition OriginFromSlideActionAndDirection(SlideAction action, Direction direction) const;
    void Run(SlideAction action, Direction direction, Action<> onComplete = {}, Transition transition = {});
    void Run(const Ref<FullscreenPanel>& slide, SlideAction action, Direction direction, Action<> onComplete,
             Transition transition);
    /// Shows this slide, as the only one.
    void Enter(int index, Direction direction, Action<> onComplete, Transition transition);

    Orientation orientation = Orientation::Horizontal;
    int startIndex = 0;
    bool startAutomatically = false, instantShowOnStart = false;
    std::vector<Ref<FullscreenPanel>> slides;
    bool addEmptyEndSlides = false, loopAround = false;
    bool overrideDuration = false;
    float duration = 0.3f;
    bool noMovement = false;

    int currentSlideIndex = 0;
    bool isStarted = false, isBeforeFirstSlide = false, isPastLastSlide = false;
};

}
