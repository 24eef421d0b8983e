#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// The controls below it lie anywhere, and their order in the scene only tells which one covers the others. Tab goes
/// from one to the next as one reads.
class ReadingOrder final : public Component {
    TYPE(ReadingOrder, Component)
};

}
