/*
 * Runs the cues of a line along a time of their own. `Initialize` winds every item back and hands
 * it the dialogue, and `Update` adds up seconds until an item's start has passed. From then on it
 * is updated until its duration is over or the timeline is stopped.
 */
#include "dialogue/timeline/Timeline.h"

#include "dialogue/DialogContext.h"
#include "foundation/execution/Execute.h"
#include "npc/characters/Character.h"

namespace merivo {

void TimelineItem::Describe(TypeBuilder<TimelineItem>& type) {
    type.Field("Duration", &TimelineItem::duration)
        .Field("Start", &TimelineItem::start)
        .Refers(&TimelineItem::dialogContext);
}

void TimelineItem::Initialize(Ref<DialogContext> context) {
    runningTime = 0;
    isRunning = isFinished = false;
    dialogContext = std::move(context);
}

void TimelineItem::Update(float seconds) {
    if (!dialogContext) ForgetDialog();
    runningTime += seconds;
    // The start has to be passed, not just reached: with a start of 1.5 and steps of 0.5, the item
    // begins at 2. `isFinished` keeps it from beginning again until the next `Initialize`.
    if (!isRunning && !isFinished && runningTime > start) {
        isRunning = true;
        OnStart();
        if (duration > 0)
            Execute::Delayed(duration, [self = Ref(this)] {
                // Also when its timeline was stopped or has begun anew meanwhile; but what waits keeps its turn.
                if (self->isRunning || self->isFinished) self->Stop();
            });
    }
    if (isRunning) OnUpdate();
}

// `OnStop` can run twice for one start: with a duration of 2 and a timeline stopped after 1
// second, it runs then and again when the delay is over.
void TimelineItem::Stop() {
    runningTime = 0;
    isRunning = false;
    isFinished = true;
    OnStop();
}

Ref<Character> TimelineItem::CurrentCharacter() const {
    return dialogContext ? dialogContext->CurrentCharacter() : nullptr;
}

void Timeline::Describe(TypeBuilder<Timeline>& type) { type.Field("TimelineItems", &Timeline::timelineItems); }

void Timeline::Initialize(const Ref<DialogContext>& dialogContext) {
    for (auto& item : timelineItems) item->Initialize(dialogContext);
}

void Timeline::Update(float seconds) {
    for (auto& item : timelineItems) item->Update(seconds);
}

void Timeline::Stop() {
    for (auto& item : timelineItems)
        if (item->Running()) item->Stop();
}

void Timeline::ForgetDialog() {
    for (auto& item : timelineItems) item->ForgetDialog();
}

}
