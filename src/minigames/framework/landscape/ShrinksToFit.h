#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Draws its content smaller where all of it would be higher than the room that its layout gets.
class ShrinksToFit final : public Component {
    TYPE(ShrinksToFit, Component)
protected:
    void LateUpdate() override;
};

}
