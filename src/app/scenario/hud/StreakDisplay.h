#pragma once

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "ui/components/XuiShowable.h"
#include "ui/feedback/StreakBonus.h"

namespace merivo {

class Challenge;

/// Shows the row of perfect dialogues whenever one has lit an icon in it, or another one has put them out.
class StreakDisplay final : public Component {
    TYPE(StreakDisplay, Component)
    static void Describe(TypeBuilder<StreakDisplay>& type);

protected:
    void Created() override;
    void Update() override;

private:
    void HandleSelected(const ModuleEvent::Selected& message);
    void CreateRow(const Challenge& challenge, const Ref<Sprite>& icon);

    int selections = 0;
    Ref<StreakBonusView> row;
    Ref<RichTextUi> description, name;  ///< of the row
    Ref<RichTextUi> count;              ///< how many of how many are lit in it
    Ref<XuiShowable> panel, movingStar; ///< the star first, then the row; a question or film before both
};

}
