/*
 * Declares the component that holds an NPC's line, the speaker's name and the state of the skip
 * button for views bound to them. Text and button are observables that are set together with their
 * property name, while the name is a plain string.
 */
#pragma once

#include "binding/Observable.h"
#include "dialogue/nodes/DialogNodeContext.h"

namespace merivo {

/// Shows what an NPC says, on the supervised panel beside it.
class NPCDialogPanel final : public ObservableComponent {
    TYPE(NPCDialogPanel, ObservableComponent)
    static void Describe(TypeBuilder<NPCDialogPanel>& type);

public:
    const std::string& SpeakerName() const { return speakerName; }
    void SetSpeakerName(std::string value) { speakerName = std::move(value); }
    std::string Text() const { return text; }
    void SetText(std::string value) { text.Set(this, std::move(value), "Text"); }
    bool ShowSkipButton() const { return showSkipButton; }
    void SetShowSkipButton(bool value) { showSkipButton.Set(this, value, "ShowSkipButton"); }

    void SkipNode();

protected:
    void Created() override;

private:
    void HandleText(const DialogTextEvent& message);
    void HandleSelectionRequired() { SetShowSkipButton(false); }
    void HandleEnd();
    void ContinueToPlayerChoices(const DialogNode& node);

    std::string speakerName;
    StringObservable text;
    BoolObservable showSkipButton;
    bool autoContinueToPlayerChoices = false; ///< what the learner can say comes without a wait
    // The node whose text came last. HandleText replaces it, and completing it is how both
    // SkipNode and the automatic way move on.
    Ref<DialogNodeContext> nodeContext;
};

}
