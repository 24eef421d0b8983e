#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The control beside it is what comes next: it has the keys as soon as it can be used and they have nothing better to
/// do. Where there are several, it is the one after the last that they had.
class TakesKeys final : public Component {
    TYPE(TakesKeys, Component)
};

}
