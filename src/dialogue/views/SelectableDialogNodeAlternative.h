#pragma once

#include "dialogue/model/DialogNode.h"
#include "engine/drawing/Sprite.h"
#include "gui/lists/SelectableListAlternative.h"

namespace merivo {

/// One of the things that the learner can say.
class SelectableDialogNodeAlternative : public SelectableListAlternative<Ref<DialogNode>> {
    TYPE(SelectableDialogNodeAlternative, SelectableListAlternative<Ref<DialogNode>>)
    static void Describe(TypeBuilder<SelectableDialogNodeAlternative>& type);

public:
    /// Its place among those that were offered.
    int SelectionIndex() const { return selectionIndex; }
    void SetSelectionIndex(int value) { selectionIndex = value; }

    /// Whether it is something to do rather than to say. Such a choice can have an icon.
    bool IsActionNode() const { return isActionNode; }
    void SetIsActionNode(bool value) { isActionNode.Set(this, value, "IsActionNode"); }
    Ref<Sprite> ActionIcon() const { return actionIcon; }
    void SetActionIcon(Ref<Sprite> value) { actionIcon.Set(this, std::move(value), "ActionIcon"); }
    Color ActionIconForegroundColor() const { return actionIconForegroundColor; }
    void SetActionIconForegroundColor(Color value) {
        actionIconForegroundColor.Set(this, value, "ActionIconForegroundColor");
    }
    Color ActionIconBackgroundColor() const { return actionIconBackgroundColor; }
    void SetActionIconBackgroundColor(Color value) {
        actionIconBackgroundColor.Set(this, value, "ActionIconBackgroundColor");
    }

protected:
    void OnAwake() override;
    void OnInitialize() override;

private:
    int selectionIndex = -1;
    BoolObservable isActionNode;
    SpriteObservable actionIcon;
    ColorObservable actionIconForegroundColor{Color::Black()}, actionIconBackgroundColor{Color::White()};
};

}
