#include "world/pointer/PointerInteractable.h"

#include "engine/input/InputModule.h"
#include "engine/scene/Scene.h"
#include "world/player/Player.h"

namespace merivo {

void PointerDragEvents::Describe(TypeBuilder<PointerDragEvents>& type) {
    type.Field("onBeginDrag", &PointerDragEvents::onBeginDrag)
        .Field("onDrag", &PointerDragEvents::onDrag)
        .Field("onEndDrag", &PointerDragEvents::onEndDrag);
}

void PointerDragEvents::RemoveAllListeners() {
    for (auto* event : {&onBeginDrag, &onDrag, &onEndDrag}) event->RemoveAllListeners();
    RemoveAllListenersInternal();
}

void PointerDragEventsCancel::Describe(TypeBuilder<PointerDragEventsCancel>& type) {
    type.Extends<PointerDragEvents>().Field("onCancelDrag", &PointerDragEventsCancel::onCancelDrag);
}

void DropEvents::Describe(TypeBuilder<DropEvents>& type) {
    type.Field("onDragEnter", &DropEvents::onDragEnter)
        .Field("onDragExit", &DropEvents::onDragExit)
        .Field("onDrop", &DropEvents::onDrop);
}

void DropEventsValidated::Describe(TypeBuilder<DropEventsValidated>& type) {
    type.Extends<DropEvents>()
        .Field("onDropSuccess", &DropEventsValidated::onDropSuccess)
        .Field("onDropFail", &DropEventsValidated::onDropFail);
}

void PointerInteractable::Describe(TypeBuilder<PointerInteractable>& type) {
    using Self = PointerInteractable;
    type.Field("groupName", &Self::groupName)
        .Field("isInteractable", &Self::isInteractable)
        .Field("interactionRange", &Self::interactionRange)
        .Field("debugLevel", &Self::debugLevel)
        .Field("onPointerEnter", &Self::onPointerEnter)
        .Field("onPointerExit", &Self::onPointerExit)
        .Field("onPointerDown", &Self::onPointerDown)
        .Field("onPointerUp", &Self::onPointerUp)
        .Field("onPointerClick", &Self::onPointerClick)
        .Property("IsInteractable", &Self::IsInteractable, &Self::SetIsInteractable);
}

void PointerInteractable::SetIsInteractable(bool value) {
    if (std::exchange(isInteractable, value) != value) OnInteractableChanged();
}

void PointerInteractable::SetInteractionRange(float value) {
    if (std::abs(value - interactionRange) <= 0.001f) return;
    interactionRange = value;
    OnInteractionRangeChanged();
}

bool PointerInteractable::IsPlayerInRange() const {
    if (interactionRange < 0.001f) return true;
    return Player::Exists() && Distance(Player::Instance()->Host().Position(), Host().Position()) <= interactionRange;
}

void PointerInteractable::Write(const std::string& text) const {
    if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log(text, &SharedPart());
}

void PointerInteractable::OnPointerEnter(PointerData& data) {
    if (!pointersInside.insert(data.id).second) Console::Warning("Trying to enter multiple times...", this);
    TryToEnter(&data);
}

void PointerInteractable::TryToEnter(const Ref<PointerData>& data) {
    if (isPointerLogicallyInside || !IsInteractable()) return;
    isInRange = IsPlayerInRange();
    if (!isInRange) return;
    Write(Name() + ".IPointerEnterHandler.OnPointerEnter");
    isPointerLogicallyInside = true;
    onPointerEnter.Invoke(data);
}

void PointerInteractable::OnPointerExit(PointerData& data) {
    if (!pointersInside.erase(data.id)) Console::Warning("Trying to exit multiple times...", this);
    if (pointersInside.empty()) TryToExit(&data);
}

void PointerInteractable::TryToExit(const Ref<PointerData>& data) {
    if (!isPointerLogicallyInside) return;
    Write(Name() + ".IPointerExitHandler.OnPointerExit");
    isPointerLogicallyInside = false;
    onPointerExit.Invoke(data);
}

void PointerInteractable::OnPointerClick(PointerData& data) {
    if (!data.isDragging) Pass(onPointerClick, data, "IPointerClickHandler.OnPointerClick");
}

void PointerInteractable::Pass(PointerEvent& event, PointerData& data, const char* name) {
    if (!IsInteractable() || !IsPlayerInRange()) return;
    Write(name);
    event.Invoke(&data);
}

void PointerInteractable::Update() {
    if (!pointersInside.empty()) OnInteractionRangeChanged();
}

void PointerInteractable::OnInteractionRangeChanged() {
    bool isNowInRange = IsPlayerInRange();
    if (pointersInside.empty() || isNowInRange == isInRange) return;
    isInRange = isNowInRange;
    if (isInRange) TryToEnter({});
    else TryToExit({});
}

void PointerInteractable::OnInteractableChanged() {
    if (!IsInteractable()) TryToExit({});
    else if (!pointersInside.empty()) TryToEnter({});
}

void PointerInteractable::Enabled() {
    if (EventSystem::Current()) return;
    Ref<EventSystem> known;
    for (auto& root : Scenes::Active()->RootObjects())
        if ((known = root->FindBelow<EventSystem>(Inactive::Include))) break;
    if (known) return Console::Warning("EventSystem is inactive, clicks will not be detected", this);
    Console::Warning("No event system detected, clicks will not be detected", this);
    if (Scenes::FindActive<InputModule>()) return;
    Console::Warning("No inputmodule found, spawning", this);
    auto object = SceneObject::Create("EventSystem");
    object->AddComponent<EventSystem>();
    object->AddComponent<InputModule>();
}

void PointerInteractable::Disabled() {
    if (!pointersInside.empty()) TryToExit({});
    pointersInside.clear();
    isPointerLogicallyInside = false;
}

}
