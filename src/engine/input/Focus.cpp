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
    int arrowsKeptAt = -2; ///< the step
};
PerRun<FocusState> focusState;

}

Ref<SceneObject> Focus::Selected() { return focusState->selected ? focusState->selected : nullptr; }

void Focus::Select(const Ref<SceneObject>& object) {
    auto& [selected, told, isTelling, isShown, arrowsKeptAt] = *focusState;
    selected = object ? object : nullptr;
    if (std::exchange(isTelling, true)) return; // a handler's wish, for which the call outside of it cares
    // Two that take the selection from each other would never end.
    for (int turn = 0; told != selected && turn < 20; turn++) {
        if (told == nullptr) Handlers::Tell(told = selected, &ISelect::OnSelect);
        else Handlers::TellEnd(std::exchange(told, nullptr), &IDeselect::OnDeselect);
    }
    isTelling = false;
}

bool Focus::IsShown() { return focusState->isShown; }

void Focus::SetShown(bool value) { focusState->isShown = value; }

void Focus::KeepArrows() { focusState->arrowsKeptAt = Clock::FrameCount(); }

bool Focus::AreArrowsKept() {
    return !(IsShown() && Selected()) && focusState->arrowsKeptAt >= Clock::FrameCount() - 1;
}

}
