/*
 * Keeps one timeline current and advances it each frame by the scaled clock's step. The end of a
 * dialogue only gives the camera view back.
 */
#include "dialogue/timeline/TimelineDriver.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogEvents.h"
#include "dialogue/timeline/TimelineItems.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "world/cameras/VirtualCameraContext.h"

namespace merivo {

void TimelineDriver::Describe(TypeBuilder<TimelineDriver>& type) { type.Refers(&TimelineDriver::current); }

void TimelineDriver::StartTimeline(const Ref<Timeline>& timeline, const Ref<DialogContext>& dialogContext) {
    if (current) {
        // Stops before it initializes, because the same timeline may start again, and `Initialize`
        // has to clear the finished marks that `Stop` sets.
        current->Stop();
        current->ForgetDialog();
    }
    current = timeline;
    current->Initialize(dialogContext);
}

void TimelineDriver::Created() {
    EventBus::Subscribe<DialogEvent::End>(Bind(this, [] { GiveViewBack(); }));
}

void TimelineDriver::Destroyed() {
    if (current) current->ForgetDialog();
}

void TimelineDriver::GiveViewBack() {
    if (auto context = VirtualCameraContext::TryGet(TimelineItemSetCameraPreset::ContextName)) context->Destroy(true);
}

void TimelineDriver::Update() {
    // The local reference keeps the timeline alive if a cue starts another one meanwhile.
    if (auto timeline = current) timeline->Update(Clock::DeltaTime());
}

}
