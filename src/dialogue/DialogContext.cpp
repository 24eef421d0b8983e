/*
 * Runs one dialogue from its start event to its end event. Each update moves the current node on,
 * and a complete one makes way for a child, for a scheduled pause or for the end. Closing frees
 * the participants, tells the controller and destroys the context, so functions that may lead
 * there hold a reference to it first.
 */
#include "dialogue/DialogContext.h"

#include "dialogue/DialogController.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "npc/characters/Character.h"

namespace merivo {

void DialogContext::Describe(TypeBuilder<DialogContext>& type) {
    type.Refers(&DialogContext::currentNodeContext)
        .Refers(&DialogContext::pendingPausePromise)
        .Refers(&DialogContext::controller)
        .Refers(&DialogContext::participants);
}

DialogContext::DialogContext(Ref<DialogController> controller, Ref<Dialog> dialog,
                             std::vector<Ref<IDialogParticipant>> participants)
    : controller(std::move(controller)), dialog(std::move(dialog)), participants(std::move(participants)) {
    for (auto& participant : this->participants)
        if (participant) participant->SetDialogContext(this);
}

void DialogContext::AddParticipant(const Ref<IDialogParticipant>& participant) {
    participants.push_back(participant);
    participant->SetDialogContext(this);
}

Ref<IDialogParticipant> DialogContext::CurrentParticipant() const {
    return currentNodeContext ? currentNodeContext->Participant() : nullptr;
}

// Null when there is no current node, no speaker, no scene object or no character on it.
Ref<Character> DialogContext::CurrentCharacter() const {
    auto participant = CurrentParticipant();
    auto object = participant ? participant->GetSceneObject() : nullptr;
    return object ? object->GetComponent<Character>() : nullptr;
}

bool DialogContext::Activate(const Ref<DialogNode>& firstNode) {
    Ref<DialogContext> kept = this;
    // `Close` does nothing before this is set, and a listener to the start event may already want
    // to close.
    hasBegun = true;
    try {
        EventBus::Publish(New<DialogEvent::Start>(this));
        if (isClosed) return false; // somebody has ended it already
        if (Continue(firstNode ? std::vector{firstNode} : dialog->roots)) return true;
    } catch (...) {
        Console::Exception(std::current_exception(), this);
        Close();
        throw;
    }
    Close();
    return false;
}

// The next node is made before the former is destroyed, so when no candidate fits, the former
// stays current. It is current before it is activated, so whoever asks during the activation gets
// the new one.
bool DialogContext::Continue(const std::vector<Ref<DialogNode>>& candidates) {
    auto next = DialogNodeContext::Create(this, candidates);
    if (!next) return false;
    if (auto former = std::exchange(currentNodeContext, next)) DestroyNow(former);
    next->Activate();
    return true;
}

void DialogContext::Update() {
    if (isPaused || !currentNodeContext) return;
    Ref<DialogContext> kept = this;
    // The update may close the dialogue, which drops the member; this reference keeps the node for
    // the checks below.
    auto node = currentNodeContext;
    node->Update();
    // What it did may have ended the dialogue.
    if (isClosed || node->State() != DialogNodeContextState::Complete) return;
    if (IsPauseScheduled()) {
        // The state is set and the promise taken out before it resolves, so that its listeners
        // find the dialogue paused and nothing scheduled. The complete node stays current; after
        // `Resume` the next update goes on from it to its children.
        isPaused = true;
        std::exchange(pendingPausePromise, nullptr).Resolve();
        EventBus::Publish(New<DialogEvent::Pause>(this));
        return;
    }
    auto& played = node->GetDialogNode();
    // Stays false when the node is gone, when no child fits or when going on throws. Each of these
    // ends the dialogue, unless it is closed already.
    bool goesOn = false;
    // When that fails, it must not stand still for good, nor fail again in every frame.
    Console::Guard(this, [&] { goesOn = played && Continue(played->children); });
    if (!goesOn && !isClosed) controller->EndDialog();
}

Promise<> DialogContext::Pause() {
    if (isPaused) return Promise<>::Resolved();
    if (isClosed) return Promise<>::Rejected(CancelledException("The dialog has ended.")).MarkHandled();
    // Calls made while a pause is pending share one promise.
    if (!IsPauseScheduled()) pendingPausePromise = Promise<>();
    return pendingPausePromise;
}

void DialogContext::Resume() {
    isHeld = false;
    if (!isPaused && !IsPauseScheduled())
        return Console::Warning("Cannot resume the DialogContext because it is not paused.");
    // The pause has not begun yet here, so those who wait for it get a rejection, and the dialogue
    // goes on at the next complete node.
    if (IsPauseScheduled())
        std::exchange(pendingPausePromise, nullptr)
            .Reject(CancelledException("Resume() was called before Pause could be completed."));
    isPaused = false;
    EventBus::Publish(New<DialogEvent::Resume>(this));
}

void DialogContext::Close() {
    // The flag is set at once, so a second call from a listener returns here. A dialogue that
    // never began is not marked as closed.
    if (!hasBegun || std::exchange(isClosed, true)) return;
    Ref<DialogContext> kept = this;
    // The participants must be free again, whoever fails to hear of it.
    Console::Guard(this, [this] {
        if (currentNodeContext && currentNodeContext->State() != DialogNodeContextState::Complete)
            currentNodeContext->Complete();
    });
    if (IsPauseScheduled()) {
        pendingPausePromise.MarkHandled(); // nobody has to wait for it
        std::exchange(pendingPausePromise, nullptr).Reject(CancelledException("The dialog has ended."));
    }
    // The end is published while the node and the participants are still in place, so listeners
    // can ask for them. Only then are they let go, and the context destroys itself last.
    Console::Guard(this, [this] { EventBus::Publish(New<DialogEvent::End>(this)); });
    if (auto last = std::exchange(currentNodeContext, nullptr)) DestroyNow(last);
    ReleaseParticipants();
    controller->Forget(*this);
    DestroyNow(this);
}

void DialogContext::ReleaseParticipants() {
    for (auto& participant : participants) {
        if (!participant) continue;
        participant->Tags().Add(NpcTags::HadTalk);
        participant->Tags().Remove(NpcTags::Talking);
        // It may talk in another dialogue by now.
        if (participant->GetDialogContext() == this) participant->SetDialogContext({});
    }
}

}
