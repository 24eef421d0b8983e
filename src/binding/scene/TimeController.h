#pragma once

#include "engine/input/Key.h"
#include "engine/scene/Component.h"

namespace merivo {

/// A tool for testers that lets the app's time pass faster or slower, by keys and by the wheel. Typing the unlock
/// sequence switches it on and off.
class TimeController final : public Component {
    TYPE(TimeController, Component)
    static void Describe(TypeBuilder<TimeController>& type);

public:
    float TimeScale() const;
    void SetTimeScale(float value);
    void ChangeTimeScaleByPercentage(float deltaPercentage);
    void ResetTimeScale();
    void SetMaxTimeScale() { SetTimeScale(maxTimeScale); }

    // In this frame.
    bool DidMouseScrollUp() const;
    bool DidMouseScrollDown() const;
    bool DidMouseMiddleClick() const;

protected:
    void Created() override { isActive = false; }
    void Update() override;

private:
    void FollowUnlockSequence();
    void ToggleActive();

    float percentageChange = 0.05f, minTimeScale = 0.01f, maxTimeScale = 4, currentTimeScale = 1;
    bool isActive = false, logTimeScaleChanges = false;
    std::string unlockSequence = "vellomar.kipt";
    Key resetTimeScaleKey = Key::Home, decreaseTimeScaleKey = Key::PageUp, increaseTimeScaleKey = Key::PageDown,
        maxTimeScaleKey = Key::End;
    size_t currentUnlockSequenceIndex = 0; ///< how much of it was typed in a row
};

}
