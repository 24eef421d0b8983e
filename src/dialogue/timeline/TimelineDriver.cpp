#include "dialogue/timeline/TimelineDriver.h"

#include "dialogue/DialogContext.h"
#include "engine/time/Clock.h"

namespace merivo {

void TimelineDriver::Describe(TypeBuilder<TimelineDriver>& type) { type.Refers(&TimelineDriver::current); }

void TimelineDriver::StartTimeline(const Ref<Timeline>& timeline, const Ref<DialogContext>& dialogContext) {
    if (current) current->Stop();
    current = timeline;
    current->Initialize(dialogContext);
}

void TimelineDriver::Update() {
    if (auto timeline = current) timeline->Update(Clock::DeltaTime());
}

}
