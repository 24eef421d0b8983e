#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Makes a panel for each kind of element that is played on wide screens.
class PanelsOfAllKinds final : public Component {
    TYPE(PanelsOfAllKinds, Component)
    static void Describe(TypeBuilder<PanelsOfAllKinds>& type);

public:
    /// A kind has this panel, in `Templates/Minigames/`.
    static void Add(std::string panel);

protected:
    void Created() override;

private:
    std::vector<std::string> except; ///< those of which the scene has its own
};

}
