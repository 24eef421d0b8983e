#pragma once

#include "ui/components/PointerReaction.h"
#include "ui/styling/Styler.h"

namespace merivo {

/// Lets style sheets give its element reactions: `.answer { press: scale; select: color-text gold }`. What a sheet has
/// switched on stays on.
class PointerReactionApplier final : public Component, public ICssAnimation {
    TYPE(PointerReactionApplier, Component)
public:
    void Setup(const CssDeclaration& declaration) override;

    /// Has the element's animation of this class, old or new, follow "hover", "press", "select" or "disable".
    template <std::derived_from<PointerReaction> TAnimation>
    Ref<TAnimation> ApplyAnimation(std::string_view propertyName) {
        auto animation = Host().GetOrAddComponent<TAnimation>();
        SwitchOn(*animation, propertyName);
        return animation;
    }

private:
    static void SwitchOn(PointerReaction& animation, std::string_view propertyName);
};

}
