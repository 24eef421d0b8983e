#pragma once

#include "gui/panels/RectTransformData.h"

namespace merivo {

/// Another place for a panel on wide screens, such as those of tablets, and a limit to its width on all of them. It has
/// to stand before the component that moves the panel.
class WidePlace final : public Component {
    TYPE(WidePlace, Component)
    static void Describe(TypeBuilder<WidePlace>& type);

public:
    /// In points.
    static bool IsScreenWide();

protected:
    void Created() override;
    void RectChanged() override { Limit(); }

private:
    void Limit();

    AuthoredRectData place;
    float maximumWidth = 0; ///< 0: none
    std::optional<float> authoredWidth;
};

}
