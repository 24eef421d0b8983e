#include "world/drag/DragEvents.h"

namespace merivo {

void DragEventExposer::Describe(TypeBuilder<DragEventExposer>& type) {
    type.Field("dragEvents", &DragEventExposer::dragEvents);
}

void DragEventExposer::OnBeginDrag(PointerData& data) {
    HandleOnBeginDrag(data);
    dragEvents.onBeginDrag.Invoke(&data);
}

void DragEventExposer::OnDrag(PointerData& data) {
    HandleOnDrag(data);
    dragEvents.onDrag.Invoke(&data);
}

void DragEventExposer::OnEndDrag(PointerData& data) {
    HandleOnEndDrag(data);
    dragEvents.onEndDrag.Invoke(&data);
}

void DropEventExposer::Describe(TypeBuilder<DropEventExposer>& type) {
    type.Field("dropEvents", &DropEventExposer::dropEvents);
}

void DropEventExposer::OnDrop(PointerData& data) {
    if (!data.isDragging) return;
    dropEvents.onDrop.Invoke(&data);
    HandleOnDropInternal(data);
}

void DropEventExposer::OnPointerEnter(PointerData& data) {
    if (!data.isDragging) return;
    dropEvents.onDragEnter.Invoke(&data);
    HandleOnDragEnterInternal(data);
}

void DropEventExposer::OnPointerExit(PointerData& data) {
    if (!data.isDragging) return;
    dropEvents.onDragExit.Invoke(&data);
    HandleOnDragExitInternal(data);
}

void DragEventFilterEvent::DragEventFilter::Describe(TypeBuilder<DragEventFilter>& type) {
    type.Field("isEventUsed", &DragEventFilter::isEventUsed);
}

void DragEventFilterEvent::Describe(TypeBuilder<DragEventFilterEvent>& type) {
    type.Field("eventFilter", &DragEventFilterEvent::eventFilter)
        .Field("onFiltered", &DragEventFilterEvent::onFiltered)
        .Field("onPassed", &DragEventFilterEvent::onPassed)
        .Method("FilterEvent", &DragEventFilterEvent::FilterEvent);
}

void DragEventFilterEvent::FilterEvent(Ref<PointerData> data) {
    (eventFilter.isEventUsed && data && data->isUsed ? onFiltered : onPassed).Invoke();
}

}
