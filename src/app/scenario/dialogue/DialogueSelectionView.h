#pragma once

#include "dialogue/views/AlternativeSelection.h"
#include "foundation/events/EventLocation.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// What the icon of a choice is called in the dialogues.
class DialogueActionIcon {
public:
    static void Describe(TypeBuilder<DialogueActionIcon>& type);
    const std::string& Name() const { return name; }
    const Ref<merivo::Sprite>& Sprite() const { return sprite; }

private:
    std::string name;
    Ref<merivo::Sprite> sprite;
};

/// What the learner can say or do in a scenario. The choice shows what it was worth, and stays until the next one.
class DialogueSelectionView final : public AlternativeSelection<XuiShowable> {
    TYPE(DialogueSelectionView, AlternativeSelection<XuiShowable>)
    static void Describe(TypeBuilder<DialogueSelectionView>& type);

public:
    /// Where points have to start to float beside the choice that they are for, over what wasn't chosen. None without
    /// one.
    static std::optional<EventLocation> PlaceForPoints(int points);

protected:
    void OnAwake() override;
    TransitionState PanelState() const override { return State(); }
    void Come(Action<> onShown) override;
    void Leave(Transition transition) override { Show(false, transition); }
    void OnBeforePopulate() override;
    void AssignSelectionIndex(SelectableDialogNodeAlternative& item, const DialogNode& node, int index) override;
    void HandleOnItemSelected(const Item& alternative) override;

private:
    /// What the learner didn't say leaves once it was seen beside what they said: the story goes on behind it.
    void ClearOthers();
    void CloseGaps();

    Ref<IDeferredExecution> clearing;
    Ref<Tween> closing;
    Event<> onOthersLeave;
    std::vector<DialogueActionIcon> actionIcons;
};

}
