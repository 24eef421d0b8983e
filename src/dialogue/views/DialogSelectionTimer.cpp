/*
 * Runs the countdown for a quick decision and draws it each frame. A start event sets the time and
 * shows the panel; a selection or the end of the dialogue stops the count, and the panel goes a
 * little later. Running out is announced as an event, and the choice that follows is left to
 * subscribers.
 */
#include "dialogue/views/DialogSelectionTimer.h"

#include "dialogue/DialogContext.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "gui/panels/TwoStatePanel.h"

namespace merivo {

// Shared by all timers, so the static TimeLeft can answer without knowing one of them.
static PerRun<float> timeLeft;

void DialogSelectionTimer::Describe(TypeBuilder<DialogSelectionTimer>& type) {
    type.Implements<IInitializable>()
        .Field("timerCircle", &DialogSelectionTimer::timerCircle)
        .Field("timeLeftText", &DialogSelectionTimer::timeLeftText)
        .Refers(&DialogSelectionTimer::dialogContext);
}

float DialogSelectionTimer::TimeLeft() { return *timeLeft; }

void DialogSelectionTimer::Initialize() {
    EventBus::Subscribe(Bind<&DialogSelectionTimer::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::NodeSelected>(Bind<&DialogSelectionTimer::HandleSelection>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&DialogSelectionTimer::HandleEnd>(this));
}

void DialogSelectionTimer::HandleStart(const DialogEvent::QuickDecisionTimerStarted& message) {
    // Makes any hiding that is still pending for the former decision void.
    decision++;
    dialogContext = message.GetDialogContext();
    totalTime = *timeLeft = message.timeLimit;
    isCounting = true;
    if (auto panel = GetComponent<TwoStatePanel>()) panel->Show();
    if (auto sound = GetComponent<AudioSource>()) sound->Play();
}

// Subscribers learn by the false that time wasn't what ended it.
void DialogSelectionTimer::HandleSelection() {
    isCounting = false;
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, false));
    HideSoon();
}

void DialogSelectionTimer::HandleEnd() {
    isCounting = false;
    HideSoon();
}

void DialogSelectionTimer::HideSoon() {
    // Keeps the stopped ring in view for two seconds. If decision 3 ends and 4 starts within that
    // time, the numbers differ and the panel stays.
    Execute::Delayed(2, Bind(this, [this, former = decision] {
                         if (decision != former) return; // the panel shows the next one by now
                         if (auto panel = GetComponent<TwoStatePanel>()) panel->Hide();
                     }));
}

void DialogSelectionTimer::Update() {
    if (isCounting) {
        *timeLeft -= Clock::DeltaTime();
        if (*timeLeft <= 0) EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, true));
    }
    // The last step can overshoot to below zero, which neither ring nor text should show.
    float left = std::max(*timeLeft, 0.0f);
    // With 2.5 of 10 seconds left the ring is a quarter full; before a first start the total is 0
    // and must not be divided by.
    if (timerCircle) timerCircle->SetFillAmount(totalTime > 0 ? left / totalTime : 0);
    if (timeLeftText) timeLeftText->SetText(std::to_string(Truncated(left)));
}

}
