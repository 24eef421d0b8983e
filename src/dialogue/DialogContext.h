#pragma once

#include "dialogue/IDialogParticipant.h"
#include "dialogue/model/Dialog.h"
#include "engine/promises/Promise.h"

namespace merivo {

class Character;
class DialogController;
class DialogNodeContext;

/// One dialogue that runs, node by node, with those who take part in it. It is destroyed when it is over.
class DialogContext final : public Object {
    TYPE(DialogContext, Object)
    static void Describe(TypeBuilder<DialogContext>& type);

public:
    /// The participants take part in it from then on.
    DialogContext(Ref<DialogController> controller, Ref<Dialog> dialog,
                  std::vector<Ref<IDialogParticipant>> participants);

    const Ref<DialogController>& Controller() const { return controller; }
    const Ref<Dialog>& GetDialog() const { return dialog; }
    /// Somebody joins in who has no body in the scene.
    void AddParticipant(const Ref<IDialogParticipant>& participant);
    const std::vector<Ref<IDialogParticipant>>& Participants() const { return participants; }
    /// None before the first node and after the end.
    const Ref<DialogNodeContext>& CurrentNodeContext() const { return currentNodeContext; }
    /// Who speaks the current node.
    Ref<IDialogParticipant> CurrentParticipant() const;
    /// On their object.
    Ref<Character> CurrentCharacter() const;

    /// Begins with the dialogue's roots, or with this node. False when nothing can be said: the dialogue is over then.
    bool Activate(const Ref<DialogNode>& firstNode = {});
    bool ActivateFromNode(const Ref<DialogNode>& node) { return Activate(node); }
    /// Once a frame: a node that is complete makes way for the next.
    void Update();
    /// Between this node and the next. The promise resolves when it holds.
    Promise<> Pause();
    void Resume();
    bool IsPaused() const { return isPaused; }
    /// From its next pause on, it goes on by itself in a moment: nobody else can talk meanwhile.
    void Hold() { isHeld = true; }
    /// Whether another dialogue may begin.
    bool MakesWay() const { return isPaused && !isHeld; }
    bool IsPauseScheduled() const { return pendingPausePromise && pendingPausePromise.IsPending(); }
    void Close();
    /// Also while others still hear of its end.
    bool IsClosed() const { return isClosed; }

private:
    bool Continue(const std::vector<Ref<DialogNode>>& candidates);
    void ReleaseParticipants();

    Ref<DialogNodeContext> currentNodeContext;
    Promise<> pendingPausePromise = nullptr;
    Ref<DialogController> controller;
    Ref<Dialog> dialog; // kept: who hears of the end asks what has ended
    std::vector<Ref<IDialogParticipant>> participants;
    bool hasBegun = false, isPaused = false, isHeld = false, isClosed = false;
};

}
