/*
 * Passes pointer callbacks on to listeners while the object is interactable and the player is near
 * enough. Enter and exit are kept as state: pointersInside is what the engine reported,
 * isPointerLogicallyInside is what the listeners were told, and a change of range, flag or group
 * brings the second back in line through TryToEnter and TryToExit. Down, up and click keep no
 * state and are dropped when the conditions fail. Update polls the range while a pointer is
 * inside, so a hover can begin or end without the pointer moving.
 */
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
    // The list holds addresses, so the members themselves are emptied and not copies of them.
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

void PointerInteractable::RangedEnterExitModule::Describe(TypeBuilder<RangedEnterExitModule>& type) {
    type.Field("onPointerEnter", &RangedEnterExitModule::onPointerEnter)
        .Field("onPointerExit", &RangedEnterExitModule::onPointerExit);
}

void PointerInteractable::PointerClickModule::Describe(TypeBuilder<PointerClickModule>& type) {
    type.Field("onPointerDown", &PointerClickModule::onPointerDown)
        .Field("onPointerUp", &PointerClickModule::onPointerUp)
        .Field("onPointerClick", &PointerClickModule::onPointerClick);
}

void PointerInteractable::Describe(TypeBuilder<PointerInteractable>& type) {
    using Self = PointerInteractable;
    // The field reaches the bare flag, while the property below reads flag and group together and
    // writes through SetIsInteractable, which ends or begins a hover.
    type.Field("groupName", &Self::groupName)
        .Field("isInteractable", &Self::isInteractable)
        .Field("interactionRange", &Self::interactionRange)
        .Field("debugLevel", &Self::debugLevel)
        .Field("hover", &Self::hover)
        .Field("click", &Self::click)
        .Property("IsInteractable", &Self::IsInteractable, &Self::SetIsInteractable);
}

void PointerInteractable::SetIsInteractable(bool value) {
    // The new value is stored before the comparison, so OnInteractableChanged already sees it;
    // setting the same value again tells nobody.
    if (std::exchange(isInteractable, value) != value) OnInteractableChanged();
}

void PointerInteractable::SetInteractionRange(float value) {
    // A smaller difference isn't stored at all: 2.0005 after 2 leaves 2.
    if (std::abs(value - interactionRange) <= 0.001f) return;
    interactionRange = value;
    OnInteractionRangeChanged();
}

bool PointerInteractable::IsPlayerInRange() const {
    // Asked first, so that an object without a limit works without a player too. With a limit, a
    // missing player counts as out of range.
    if (interactionRange < 0.001f) return true;
    return Player::Exists() && Distance(Player::Instance()->Host().Position(), Host().Position()) <= interactionRange;
}

void PointerInteractable::Write(const std::string& text) const {
    if (Allow(debugLevel, DebugLevel::Verbose)) Console::Log(text, &SharedPart());
}

void PointerInteractable::OnPointerEnter(PointerData& data) {
    // A repeated id only brings the warning; TryToEnter still runs, and returns at once if the
    // listeners know already.
    if (!hover.pointersInside.insert(data.id).second) Console::Warning("Trying to enter multiple times...", this);
    hover.TryToEnter(&data);
}

// Does nothing until both conditions hold, but the pointer stays in pointersInside, so a later
// change of range, flag or group can still let it enter.
void PointerInteractable::RangedEnterExitModule::TryToEnter(const Ref<PointerData>& data) {
    if (isPointerLogicallyInside || !context->IsInteractable()) return;
    isInRange = context->IsPlayerInRange();
    if (!isInRange) return;
    context->Write(context->Name() + ".IPointerEnterHandler.OnPointerEnter");
    // Set before the listeners run: one that switches the object off from within then gets its
    // exit.
    isPointerLogicallyInside = true;
    onPointerEnter.Invoke(data);
}

void PointerInteractable::OnPointerExit(PointerData& data) {
    if (!hover.pointersInside.erase(data.id)) Console::Warning("Trying to exit multiple times...", this);
    // With pointers 0 and 1 inside, the exit of 0 tells nothing; that of 1 empties the set and
    // does.
    if (!hover.IsPointerActuallyInside()) hover.TryToExit(&data);
}

void PointerInteractable::RangedEnterExitModule::TryToExit(const Ref<PointerData>& data) {
    // Neither range nor flag is asked here, because their loss is just what an exit may have to
    // report.
    if (!isPointerLogicallyInside) return;
    context->Write(context->Name() + ".IPointerExitHandler.OnPointerExit");
    isPointerLogicallyInside = false;
    onPointerExit.Invoke(data);
}

void PointerInteractable::OnPointerDown(PointerData& data) {
    click.Pass(click.onPointerDown, data, "IPointerDownHandler.OnPointerDown");
}

void PointerInteractable::OnPointerUp(PointerData& data) {
    click.Pass(click.onPointerUp, data, "IPointerUpHandler.OnPointerUp");
}

void PointerInteractable::OnPointerClick(PointerData& data) {
    // Also where nothing takes the drag: the view of a scene turns with it, and brings along what was pressed.
    if (!data.isDragging && !EventSystem::HasWandered(data))
        click.Pass(click.onPointerClick, data, "IPointerClickHandler.OnPointerClick");
}

void PointerInteractable::PointerClickModule::Pass(PointerEvent& event, PointerData& data, const char* name) const {
    // Asked anew for each event, so listeners may get a down without its up when the player walks
    // off in between.
    if (!context->IsInteractable() || !context->IsPlayerInRange()) return;
    context->Write(name);
    event.Invoke(&data);
}

void PointerInteractable::Update() {
    if (hover.IsPointerActuallyInside()) OnInteractionRangeChanged();
}

void PointerInteractable::OnInteractionRangeChanged() {
    bool isNowInRange = IsPlayerInRange();
    if (!hover.IsPointerActuallyInside() || isNowInRange == hover.isInRange) return;
    // TryToExit leaves isInRange alone; without this line Update would find the same change again
    // in the next frame.
    hover.isInRange = isNowInRange;
    // No pointer caused this, so the listeners get an empty reference instead of data.
    if (isNowInRange) hover.TryToEnter({});
    else hover.TryToExit({});
}

void PointerInteractable::OnInteractableChanged() {
    // TryToExit checks by itself whether there is something to end, but TryToEnter doesn't look at
    // pointersInside, so the other branch has to.
    if (!IsInteractable()) hover.TryToExit({});
    else if (hover.IsPointerActuallyInside()) hover.TryToEnter({});
}

void PointerInteractable::Enabled() {
    if (EventSystem::Current()) return;
    Ref<EventSystem> known;
    for (auto& root : Scenes::Active()->RootObjects())
        if ((known = root->FindBelow<EventSystem>(Inactive::Include))) break;
    if (known && known->IsActiveAndEnabled()) return; // it comes later in the same scene
    if (known) return Console::Warning("EventSystem is inactive, clicks will not be detected", this);
    Console::Warning("No event system detected, clicks will not be detected", this);
    // An input module without an event system gets the warning alone; both are created just when
    // neither is found.
    if (Scenes::FindActive<InputModule>()) return;
    Console::Warning("No inputmodule found, spawning", this);
    auto object = SceneObject::Create("EventSystem");
    object->AddComponent<EventSystem>();
    object->AddComponent<InputModule>();
}

void PointerInteractable::Disabled() {
    // Must come before the set is cleared, since the condition reads it. Afterwards the ids are
    // forgotten, and a new start begins with no pointer inside.
    if (hover.IsPointerActuallyInside()) hover.TryToExit({});
    hover.pointersInside.clear();
    hover.isPointerLogicallyInside = false;
}

}
