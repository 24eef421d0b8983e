/*
 * Invokes the scene's `called` event whenever a timeline message carries exactly the name in
 * `method`; several components with the same name all respond.
 */
#include "dialogue/timeline/TimelineCallback.h"

#include "foundation/events/EventBus.h"

namespace merivo {

void TimelineCallback::Describe(TypeBuilder<TimelineCallback>& type) {
    type.Field("method", &TimelineCallback::method).Field("called", &TimelineCallback::called);
}

void TimelineCallback::Created() { EventBus::Subscribe(Bind<&TimelineCallback::HandleCallback>(this)); }

void TimelineCallback::HandleCallback(const TimelineItemCallbackEvent& message) {
    if (message.method == method) called.Invoke();
}

}
