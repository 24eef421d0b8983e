#pragma once

#include "engine/ui/UiRect.h"

namespace merivo {

/// Where an element goes on screens that are higher than wide. On others it is where its own rectangle says.
class UprightRect final : public Component {
    TYPE(UprightRect, Component)
    static void Describe(TypeBuilder<UprightRect>& type);

protected:
    void Created() override { Choose(); }
    void Update() override { Choose(); }

private:
    void Choose();

    // What isn't in use now.
    Vector2 anchorMin, anchorMax{1, 1}, pivot{0.5f, 0.5f}, sizeDelta;
    Vector3 position;
    bool isUpright = false;
};

}
