/*
 * Runs the countdown shown while the player has to decide in a dialog. A start message stores the
 * dialog context and the limit and shows the panel; Update then takes off the frame time and feeds
 * the bound text and share. The ended event carries true when Update finds the time used up, and
 * false when a node is selected during the countdown. Hiding is delayed and depends on the shared
 * counting flag.
 */
#include "ui/components/XuiQuickDecisionTimer.h"

#include "dialogue/DialogContext.h"
#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "world/audio/AudioManager.h"

namespace merivo {

// One value for all instances, which lets the static TimeLeft answer without a panel at hand.
static PerRun<float> timeLeft;

float XuiQuickDecisionTimer::TimeLeft() { return *timeLeft; }

void XuiQuickDecisionTimer::Describe(TypeBuilder<XuiQuickDecisionTimer>& type) {
    type.Refers(&XuiQuickDecisionTimer::dialogContext)
        .Property("BindableBody", &XuiQuickDecisionTimer::bindableBody)
        .Property("BindableFloat", &XuiQuickDecisionTimer::bindableFloat);
}

void XuiQuickDecisionTimer::OnInitialize() {
    BaseClass::OnInitialize();
    using Self = XuiQuickDecisionTimer;
    EventBus::Subscribe(Bind<&Self::HandleStarted>(this));
    EventBus::Subscribe<DialogEvent::NodeSelected>(Bind<&Self::HandleSelected>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Self::HandleEnd>(this));
}

void XuiQuickDecisionTimer::HandleStarted(const DialogEvent::QuickDecisionTimerStarted& message) {
    dialogContext = message.GetDialogContext();
    totalTime = *timeLeft = message.timeLimit;
    isCountingDown = true;
    Show();
    AudioManager::Instance()->PlayClipByName("ClockStart");
}

void XuiQuickDecisionTimer::HandleSelected() {
    // Clearing the flag while testing it makes selections without a running timer, and repeated
    // ones, do nothing.
    if (!std::exchange(isCountingDown, false)) return;
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, false));
    HideSoon();
}

void XuiQuickDecisionTimer::HandleEnd() {
    isCountingDown = false;
    HideSoon();
}

void XuiQuickDecisionTimer::HideSoon() {
    Execute::Delayed(2, Bind(this, [this] {
                         if (!isCountingDown) Hide(); // the next decision may have come
                     }));
}

void XuiQuickDecisionTimer::Update() {
    if (isCountingDown) {
        *timeLeft -= Clock::DeltaTime();
        if (*timeLeft <= 0) EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(dialogContext, true));
    }
    // The test avoids a division by zero before the first timer has started. With 2 of 8 seconds
    // left the share is 0.25.
    SetBindableFloat(totalTime > 0 ? *timeLeft / totalTime : 0);
    SetBindableBody(std::to_string(Truncated(*timeLeft)));
}

}
