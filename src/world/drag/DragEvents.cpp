/*
 * Shows its filter and events to the type system and sorts pointer data into two events.
 */
#include "world/drag/DragEvents.h"

namespace merivo {

void DragEventFilterEvent::DragEventFilter::Describe(TypeBuilder<DragEventFilter>& type) {
    type.Field("isEventUsed", &DragEventFilter::isEventUsed);
}

void DragEventFilterEvent::Describe(TypeBuilder<DragEventFilterEvent>& type) {
    type.Field("eventFilter", &DragEventFilterEvent::eventFilter)
        .Field("onFiltered", &DragEventFilterEvent::onFiltered)
        .Field("onPassed", &DragEventFilterEvent::onPassed)
        .Method("FilterEvent", &DragEventFilterEvent::FilterEvent);
}

// Without the flag, with null data or with data nobody used, onPassed fires; otherwise onFiltered
// does.
void DragEventFilterEvent::FilterEvent(Ref<PointerData> data) {
    (eventFilter.isEventUsed && data && data->isUsed ? onFiltered : onPassed).Invoke();
}

}
