#pragma once

#include "binding/scene/Highlander.h"
#include "dialogue/DialogController.h"

namespace merivo {

class Character;
class DialogSelector;

/// What the rest of the app asks for dialogues.
class DialogManager final : public Highlander<DialogManager> {
    TYPE(DialogManager, Highlander<DialogManager>)
    static void Describe(TypeBuilder<DialogManager>& type);

public:
    /// Chooses among the dialogues that were there when the manager came, or the first ones after it.
    const Ref<DialogSelector>& Selector();
    const Ref<DialogController>& Controller() const { return controller; }
    bool IsInDialog() const { return controller && controller->IsInDialog(); }

    // False when it can't begin. Participants that don't fit the dialogue are left aside for those who are there.
    bool StartDialog(const std::string& name, const std::vector<Ref<Character>>& characters = {});
    bool StartDialog(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants = {});
    bool StartDialogFromNode(const Ref<DialogNode>& node);

    void ResumeDialog(const Ref<DialogContext>& context) { controller->Resume(context); }
    void EndDialog() { controller->EndDialog(); }
    /// Between two lines, whatever is asked for.
    void PauseDialog(bool waitUntilNodeCompletes);
    /// Resolves when the dialogue stands still; rejected as cancelled when there is none.
    Promise<> PauseDialog();
    void ForceTagForNpc(const std::string& tag) { controller->ForceTagForNPC(tag); }
    void ForceUpdate() { controller->Update(); }

    /// In a quiz, for instance. Whoever wants to talk by themselves wait until it is over.
    static bool IsLearnerBusy();
    static void SetLearnerBusy(bool value);

protected:
    void OnAwake() override;
    void OnDestroyed() override;
    void LateUpdate() override { controller->Update(); }

private:
    Ref<DialogSelector> selector;
    int knownLoad = -1;
    Ref<DialogController> controller;
};

}
