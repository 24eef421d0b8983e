#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "ui/components/XuiShowable.h"
#include "ui/feedback/StreakBonus.h"

namespace merivo {

class Challenge;

/// Celebrates each combo of perfect dialogues with a large row. Single ones count out of sight, since their badge shows
/// them already.
class StreakDisplay final : public Component {
    TYPE(StreakDisplay, Component)
    static void Describe(TypeBuilder<StreakDisplay>& type);

protected:
    void Created() override;
    void Update() override;

private:
    void HandleSelected(const ModuleEvent::Selected& message);
    void HandleBonus(const StreakBonusEvent::BonusReached& message);
    void CreateRow(const Challenge& challenge, const Ref<Sprite>& icon);

    int selections = 0;
    Ref<XuiShowable> panel, movingStar; ///< the star first, then the row; a question before both
};

}
