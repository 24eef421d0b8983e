#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Marks the templates of those who speak. `Mouth` moves their lips.
class LipSync final : public Component {
    TYPE(LipSync, Component)
};

}
