#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/styling/Styler.h"

namespace merivo {

/// Lets style sheets give its element reactions: `.answer { press: scale; select: color-text gold }`. What a sheet has
/// switched on stays on.
class PointerReactionApplier final : public Component, public ICssAnimation {
    TYPE(PointerReactionApplier, Component)
public:
    void Setup(const CssDeclaration& declaration) override;
};

}
