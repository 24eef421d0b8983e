/*
 * Holds the selected object and tells objects when they gain or lose the selection. Key presses
 * and kept arrows are noted with the number of their step, so they run out as the frame count
 * moves on and nobody has to clear them.
 */
#include "engine/input/Focus.h"

#include "engine/core/PerRun.h"
#include "engine/input/Handlers.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

struct FocusState {
    Ref<SceneObject> selected;
    Ref<SceneObject> told; ///< the last one that heard of its selection
    bool isTelling = false, isShown = false;
    // In which step.
    int arrowsKeptAt = -2, pressedAt = -2;
    Vector2 pressPlace;
};
PerRun<FocusState> focusState;

}

Ref<SceneObject> Focus::Selected() { return focusState->selected ? focusState->selected : nullptr; }

void Focus::Select(const Ref<SceneObject>& object) {
    auto &selected = focusState->selected, &told = focusState->told;
    bool& isTelling = focusState->isTelling;
    selected = object ? object : nullptr;
    if (std::exchange(isTelling, true)) return; // a handler's wish, for which the call outside of it cares
    // Two that take the selection from each other would never end.
    for (int turn = 0; told != selected && turn < 20; turn++) {
        // One object is told per turn: from A to B, A hears first and told becomes none, then B
        // hears. A handler that selects C only changes the wish, and the loop goes on to C.
        if (told == nullptr) Handlers::Tell(told = selected, &ISelect::OnSelect);
        else Handlers::TellEnd(std::exchange(told, nullptr), &IDeselect::OnDeselect);
    }
    isTelling = false;
}

bool Focus::IsShown() { return focusState->isShown; }

void Focus::SetShown(bool value) { focusState->isShown = value; }

std::optional<Vector2> Focus::PressPlace() {
    return focusState->pressedAt == Clock::FrameCount() ? std::optional(focusState->pressPlace) : std::nullopt;
}

void Focus::PressAt(Vector2 place) {
    focusState->pressPlace = place;
    focusState->pressedAt = Clock::FrameCount();
}

void Focus::KeepArrows() { focusState->arrowsKeptAt = Clock::FrameCount(); }

bool Focus::AreArrowsKept() { return !(IsShown() && Selected()) && AreArrowsWanted(); }

// Kept in step 10, the arrows still count in step 11, so it doesn't matter who runs first within a
// step.
bool Focus::AreArrowsWanted() { return focusState->arrowsKeptAt >= Clock::FrameCount() - 1; }

}
