#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The controls below it stand beside what goes on, such as those over a game: keys reach them only when somebody leads
/// them there.
class KeysOnDemand final : public Component {
    TYPE(KeysOnDemand, Component)
};

}
