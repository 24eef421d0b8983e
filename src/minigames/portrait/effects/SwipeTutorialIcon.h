#pragma once

#include "engine/time/Tween.h"
#include "gui/panels/SupervisedPanelBase.h"

namespace merivo::portrait {

/// Shows how to swipe: it goes from side to side as long as its panel is there.
class SwipeTutorialIcon final : public Component {
    TYPE(SwipeTutorialIcon, Component)
    static void Describe(TypeBuilder<SwipeTutorialIcon>& type);

protected:
    void Update() override;

private:
    void SetUp();

    Ref<SupervisedPanelBase> panel;
    Ref<TweenSequence> tween; ///< plays while the panel is shown
    Vector3 startPosition;
};

}
