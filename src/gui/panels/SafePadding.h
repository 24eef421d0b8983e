#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo {

/// What stands at an edge of the screen, such as a sheet, grows there by the room that notches and bars take: its
/// ground goes to the glass, its content doesn't. For the layout beside it.
class SafePadding final : public Component {
    TYPE(SafePadding, Component)
    static void Describe(TypeBuilder<SafePadding>& type);

protected:
    void Created() override;
    void Update() override { Apply(); }

private:
    void Apply();

    Ref<LayoutGroup> layout;
    Insets authored;
    Rect safeArea;
    bool isMirrored = false;
};

}
