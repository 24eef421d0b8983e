#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/drawing/Sprite.h"
#include "foundation/execution/Execute.h"
#include "gui/lists/SelectableItemsViewPanel.h"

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
    Color ActionIconForegroundColor() const { return actionIconForegroundColor; }
    Color ActionIconBackgroundColor() const { return actionIconBackgroundColor; }
    void SetActionIcon(Ref<Sprite> icon, Color foreground, Color background);

protected:
    void OnAwake() override;
    void OnInitialize() override;

private:
    int selectionIndex = -1;
    BoolObservable isActionNode;
    SpriteObservable actionIcon;
    ColorObservable actionIconForegroundColor{Color::Black()}, actionIconBackgroundColor{Color::White()};
};

/// The list of what the learner can say: with a finger, by arrow keys and then Return, or by its number in the list.
/// When the time for a quick decision is up it chooses the worst.
class DialogAlternativeSelectionView
    : public SelectableItemsViewPanel<Ref<DialogNode>, SelectableDialogNodeAlternative> {
    TYPE(DialogAlternativeSelectionView, SelectableItemsViewPanel<Ref<DialogNode>, SelectableDialogNodeAlternative>)
    static void Describe(TypeBuilder<DialogAlternativeSelectionView>& type);

protected:
    void Created() override;
    void Update() override;
    void OnBecameShown() override;
    void HandleOnItemSelected(const Item& alternative) override;
    /// Gives an item what it shows beside the phrase.
    virtual void Prepare(SelectableDialogNodeAlternative& item, const DialogNode& node);

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd();
    /// Nobody waits for an answer any more.
    void Withdraw();
    void HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message);
    void HandleTimerEnded(const DialogEvent::QuickDecisionTimerEnded& message);
    void Offer(const std::vector<Ref<DialogNode>>& alternatives);
    void SelectAfterReading(const Ref<DialogNode>& node);
    void CancelPending();

    Ref<DialogContext> dialogContext;
    Ref<IDeferredExecution> pendingPopulation, automaticChoice;
    bool isAnswered = false;
};

}
