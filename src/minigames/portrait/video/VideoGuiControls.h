#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class Button;
class Slider;
class SupervisedPanelBase;
class Text;

namespace portrait {

class VideoController;

/// What one handles a video with. While that plays, it leaves after a moment.
class VideoGuiControls final : public Component {
    TYPE(VideoGuiControls, Component)
    static void Describe(TypeBuilder<VideoGuiControls>& type);

public:
    /// The handle has to rest so long, in real seconds, before the video goes there.
    static constexpr double SeekDelay = 0.2;

    void Initialize(const Ref<VideoController>& controller);
    void UnInitialize(const Ref<VideoController>& controller);

    // What the template's controls call.
    void Play();
    void Pause();
    void OnSliderChanged();
    void ToggleVisibility() { ShowControls(!isVisible); }

    void ShowControls(bool value);
    void ResetVisibilityTime() { showControlsDurationLeft = showControlsDuration; }
    void SetIsPlaying(bool value);
    /// Writes the time, and moves the handle there unless somebody has put it elsewhere.
    void UpdateTimer(bool updateSlider);
    /// Goes where the handle was put.
    void CheckSeek();
    /// Where the handle is, from 0 to 1. Setting it doesn't move the video.
    float SliderTime() const;
    void SetSliderTime(float normalized);

protected:
    void Update() override;

private:
    void OnVideoPrepared();

    float showControlsDuration = 2;
    bool isVisible = false;
    Ref<SupervisedPanelBase> controlPanel;
    Ref<Button> playButton, pauseButton;
    Ref<Slider> seekSlider;
    Ref<Text> text;

    Ref<VideoController> videoController;
    float showControlsDurationLeft = 0;
    std::optional<double> lastSeekRequest; ///< in real time
    std::optional<float> seekTarget;       ///< from 0 to 1
    bool updatingSliderViaCode = false;
};

}

}
