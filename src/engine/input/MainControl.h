#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The control beside it is plainly the next thing to do on a screen: who comes from the mouse need not select it
/// before Return presses it.
class MainControl final : public Component {
    TYPE(MainControl, Component)
};

}
