/*
 * Changes the clock's time scale by wheel, middle click and keys while the tool is active. Each
 * frame first follows the typing of the unlock sequence, which toggles the tool, and then reads
 * the other inputs. All changes of the scale go through one setter, which also notes and, if
 * wanted, logs the value. Switching the tool off leaves the scale as it was last set.
 */
#include "binding/scene/TimeController.h"

#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "foundation/logging/Log.h"

namespace merivo {

void TimeController::Describe(TypeBuilder<TimeController>& type) {
    type.Field("percentageChange", &TimeController::percentageChange)
        .Field("minTimeScale", &TimeController::minTimeScale)
        .Field("maxTimeScale", &TimeController::maxTimeScale)
        .Field("currentTimeScale", &TimeController::currentTimeScale)
        .Field("isActive", &TimeController::isActive)
        .Field("unlockSequence", &TimeController::unlockSequence)
        .Field("logTimeScaleChanges", &TimeController::logTimeScaleChanges)
        .Field("resetTimeScaleKey", &TimeController::resetTimeScaleKey)
        .Field("decreaseTimeScaleKey", &TimeController::decreaseTimeScaleKey)
        .Field("increaseTimeScaleKey", &TimeController::increaseTimeScaleKey)
        .Field("maxTimeScaleKey", &TimeController::maxTimeScaleKey);
}

float TimeController::TimeScale() const { return Clock::TimeScale(); }

void TimeController::SetTimeScale(float value) {
    Clock::SetTimeScale(value);
    currentTimeScale = value;
    if (logTimeScaleChanges) Console::Log(Log::Property(this, "TimeScale", value), this);
}

void TimeController::ChangeTimeScaleByPercentage(float deltaPercentage) {
    SetTimeScale(std::clamp((1 + deltaPercentage) * Clock::TimeScale(), minTimeScale, maxTimeScale));
}

void TimeController::ResetTimeScale() {
    SetTimeScale(1);
    Console::Log(Log::Method(this, "ResetTimeScale"), this);
}

void TimeController::ToggleActive() {
    isActive = !isActive;
    Console::Log(Log::Method(this, "ToggleActive").Message(isActive ? "IsActive = True" : "IsActive = False"), this);
}

bool TimeController::DidMouseScrollUp() const { return Input::Scroll().y > 0; }
bool TimeController::DidMouseScrollDown() const { return Input::Scroll().y < 0; }
bool TimeController::DidMouseMiddleClick() const { return Input::Down(MouseButton::Middle); }

void TimeController::FollowUnlockSequence() {
    if (unlockSequence.empty()) return;
    // The last right key only brings the index to the length; the toggle follows in the next frame
    // and needs no further key. For a sequence of three, the index runs 1, 2, 3 and then returns
    // to 0. This check also keeps the access below within the string.
    if (currentUnlockSequenceIndex >= unlockSequence.size()) {
        currentUnlockSequenceIndex = 0;
        ToggleActive();
    }
    // Frames without a new press leave the index alone, so there is no time limit between keys.
    if (!Input::AnyDown()) return;
    // A wrong key is not tried as the first of a new row.
    Key expected = KeyFor(static_cast<char>(std::tolower(unlockSequence[currentUnlockSequenceIndex])));
    currentUnlockSequenceIndex = Input::Down(expected) ? currentUnlockSequenceIndex + 1 : 0;
}

void TimeController::Update() {
    // This has to come before the check of `isActive`, or an inactive tool could never be switched
    // on.
    FollowUnlockSequence();
    if (!isActive) return;
    if (DidMouseScrollUp() || Input::Up(increaseTimeScaleKey)) ChangeTimeScaleByPercentage(percentageChange);
    if (DidMouseScrollDown() || Input::Up(decreaseTimeScaleKey)) ChangeTimeScaleByPercentage(-percentageChange);
    if (DidMouseMiddleClick() || Input::Up(resetTimeScaleKey)) ResetTimeScale();
    // Several inputs in one frame apply in this order, so the maximum wins over a reset.
    if (Input::Up(maxTimeScaleKey)) SetMaxTimeScale();
}

}
