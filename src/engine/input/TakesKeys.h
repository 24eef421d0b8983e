#pragma once

#include "engine/input/Focus.h"
#include "engine/ui/Selectable.h"

namespace merivo {

/// The control beside it is what comes next: as soon as it can be used it has the keys, unless another one has them.
class TakesKeys final : public Component {
    TYPE(TakesKeys, Component)
protected:
    void Update() override {
        if (!Focus::IsShown() || Focus::Selected()) return;
        if (auto control = GetComponent<Selectable>(); control && control->IsWithinReach()) control->Select();
    }
};

}
