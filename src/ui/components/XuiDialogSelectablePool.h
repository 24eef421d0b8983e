#pragma once

#include "dialogue/DialogEvents.h"
#include "ui/components/XuiSelectablePool.h"

namespace merivo {

/// One of the things that the learner can say.
class XuiSelectableDialogNode final : public XuiSelectableItem<Ref<DialogNode>> {
    TYPE(XuiSelectableDialogNode, XuiSelectableItem<Ref<DialogNode>>)
};

/// The list of what the learner can say. Two lists with opposite settings share the long and the short ones. When the
/// time for a quick decision is up it chooses what scores worst.
class XuiDialogSelectablePool final : public XuiSelectablePool<Ref<DialogNode>, XuiSelectableDialogNode> {
    TYPE(XuiDialogSelectablePool, XuiSelectablePool<Ref<DialogNode>, XuiSelectableDialogNode>)
    static void Describe(TypeBuilder<XuiDialogSelectablePool>& type);

public:
    /// What it shows, by the number of characters in all phrases together.
    enum class Logic { ReceiveAll, LetterCountAbove, LetterCountBelow };

    void SetAlternatives(const std::vector<Ref<DialogNode>>& alternatives);
    void SelectRandom();
    /// Locks the others, and tells the dialogue.
    void HandleAlternativeSelected(const Ref<XuiSelectableDialogNode>& item);
    /// For contents whose size is only known when they were drawn once.
    void Relayout();

protected:
    void OnAwake() override;
    void OnAfterPopulate() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandlePause() { Hide(); }
    void HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message);
    void HandleTimerEnded(const DialogEvent::QuickDecisionTimerEnded& message);
    bool Receives(const std::vector<Ref<DialogNode>>& alternatives) const;
    void Offer(const std::vector<Ref<DialogNode>>& alternatives);
    void SelectAfterReading(const Ref<DialogNode>& node);

    Logic logic = Logic::ReceiveAll;
    int letterThreshold = 0;
    bool scaleEffectOnAlternatives = false;
    Ref<DialogContext> currentContext;
    bool isOpen = false; ///< the learner has to choose one of its items
};

}
