/*
 * Holds the dialogue in play and takes it through its life: Start checks the request and makes a
 * context, Update drives it, PauseDialog and Resume hold and release it, EndDialog closes it. For
 * a node, ProcessFor announces it, hands out its scores, acts on its tags and last sends its
 * feedback. The shared state is the dialogContext member, set in Start and Resume and emptied in
 * Forget. Events published on the way can lead back into these methods and change that member, so
 * several of them work on a local copy.
 */
#include "dialogue/DialogController.h"

#include "dialogue/DialogUtility.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "dialogue/timeline/TimelineDriver.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "model/notifications/FeedbackEventMessage.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

void DialogController::Describe(TypeBuilder<DialogController>& type) {
    type.Refers(&DialogController::dialogContext).Refers(&DialogController::timelineDriver);
}

// The checks come before any change, so a refused start leaves the running dialogue, the start
// count and the participants' state as they were.
bool DialogController::Start(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants,
                             const Ref<DialogNode>& startAtNode) {
    if (!dialog) {
        Console::Log("Error: couldn't start dialog (branch is null)!");
        return false;
    }
    // One that makes way is simply replaced in the member below. The controller keeps no other
    // reference to it, so whoever wants to resume it must hold the context and pass it to Resume.
    if (dialogContext && !dialogContext->MakesWay()) {
        Console::Log("You are already in a dialog, please pause that before starting a new");
        return false;
    }
    // Compared by identity, not by name or id: the node must belong to this very Dialog object. A
    // node without a dialogue is refused too, and the message then shows an empty name.
    if (startAtNode && startAtNode->dialog != dialog.Get()) {
        Console::Error("You are trying to start from a node in dialog " +
                       (startAtNode->dialog ? startAtNode->dialog->name : std::string()) +
                       ", while current dialog is " + dialog->name);
        return false;
    }
    if (dialog->roots.empty()) {
        Console::Error("Cannot start dialog '" + dialog->name + "' has no root nodes!");
        return false;
    }
    // DialogSelector takes 10 off a dialogue's rank for each start counted here. The count rises
    // before activation, so it doesn't depend on what Activate returns.
    dialog->timesStartedCount++;
    if (participants.empty())
        for (auto& character : DialogUtility::FindCharactersForDialog(*dialog)) participants.push_back(character);
    auto context = New<DialogContext>(this, dialog, std::move(participants));
    // Set before activation, because PauseDialog and ProcessTagsFor read the member and must find
    // this context if the first node leads to them.
    dialogContext = context;
    return context->Activate(startAtNode);
}

bool DialogController::JumpTo(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants) {
    if (!dialog) {
        Console::Log("Error: couldn't start dialog (branch is null)!");
        return false;
    }
    if (!dialogContext) {
        Console::Warning(
            "Can't jump because there is no Dialog to jump from, starting the dialog you wanted to jump to");
        Start(dialog, std::move(participants));
        return true;
    }
    auto current = dialogContext; // held until it is closed: whoever hears of its end begins no other
    // Goes through a copy of the list, so that closing a context can't disturb the loop if the
    // list changes with it. A participant may be null or in no dialogue, and both are passed over.
    for (auto& participant : std::vector(current->Participants()))
        if (auto context = participant ? participant->GetDialogContext() : nullptr) context->Close();
    current->Close();
    return Start(dialog);
}

// The parameter refers to the caller's own Ref, which can become empty while EndDialog runs; hence
// the second check for null. A paused dialogue that is in the member is replaced without being
// closed.
void DialogController::Resume(const Ref<DialogContext>& context) {
    if (!context) return Console::Warning("Cannot resume a dialog that has ended.");
    // Those who take part in the one that runs would wait for its next line for good.
    if (dialogContext && dialogContext != context && !dialogContext->IsPaused()) EndDialog();
    if (!context) return; // whoever heard of that has ended it too
    dialogContext = context;
    context->Resume();
}

void DialogController::WarnOfSchedule() {
    Console::Warning("Dialogs cannot be paused immediately, a pause will be scheduled instead.");
}

// Both values lead to the same scheduled pause; false only adds the warning.
void DialogController::PauseDialog(bool waitUntilNodeCompletes) {
    if (!dialogContext) return;
    if (!waitUntilNodeCompletes) WarnOfSchedule();
    dialogContext->Pause();
}

void DialogController::EndDialog() {
    if (!dialogContext) return Console::Warning(Log::Message(this, "Failed to end dialog because there was none"));
    // The member can be emptied by Forget while the context closes, so this copy keeps the context
    // alive until Close has returned.
    auto context = dialogContext;
    Console::Log("Ending dialog '" + context->GetDialog()->name + "'");
    context->Close();
}

// Compares addresses: if A is paused, B has started and A is then closed, the member holds B and
// stays.
void DialogController::Forget(const DialogContext& context) {
    if (dialogContext == &context) dialogContext = {};
}

void DialogController::Update() {
    // The copy keeps the context alive through its own update, even if the dialogue ends or is
    // replaced in the middle of it.
    if (auto context = dialogContext) context->Update();
}

void DialogController::ProcessFor(DialogNodeContext& nodeContext) {
    Ref<DialogContext> context = nodeContext.GetDialogContext();
    Ref<DialogNode> node = nodeContext.GetDialogNode();
    Console::Log("ProcessFor(DialogNodeContext) ~ " + node->GetName());
    // Comes first, so that listeners know of the node before any event that its scores or tags
    // cause.
    EventBus::Publish(New<DialogEvent::NodeProcessing>(context, node));
    // One missing score must not keep the line from being said.
    Console::Guard(context, [&] { DialogUtility::PublishScoresFor(*context, *node); });
    // Tags such as "interaction_node" hold the feedback back. Feedback of nothing but white space
    // counts as none.
    if (!ProcessTagsFor(node)) return;
    auto* words = node->GetLanguageSpecification();
    if (!words || IsNullOrWhiteSpace(words->feedback)) return;
    auto feedback = New<FeedbackEventMessage>();
    feedback->body = Trim(words->feedback);
    EventBus::Publish(feedback);
}

namespace {

/// Those of the player or an NPC are changed, and then it is told.
template <class Message>
void ChangeTags(TagContainer& tags, bool add, const Ref<DialogContext>& context, const Ref<DialogNode>& node,
                const std::string& tag) {
    // The change comes before the event, so a listener that looks at the container finds it
    // already up to date.
    if (add) tags.Add(tag);
    else tags.Remove(tag);
    EventBus::Publish(New<Message>(context, node, tag));
}

}

// Each tag takes the first branch that fits, and the loop goes on after it, so one node can pause,
// change tags and hold back feedback together. "reflection_node", "tracked_node" and "pause" must
// match exactly; the others need only occur somewhere in the tag.
bool DialogController::ProcessTagsFor(const Ref<DialogNode>& node) {
    bool mayFollow = true;
    // Taken once, so that all events of this node name the same context, even if a listener ends
    // or replaces the dialogue between two tags.
    auto context = dialogContext;
    for (auto& [tag] : node->tags) {
        Console::Log(Log::Message(this, "Process Tag: " + tag));
        auto has = [&](std::string_view text) { return tag.find(text) != std::string::npos; };
        auto participant = context ? context->CurrentParticipant() : nullptr;
        std::string subTag = GetSubTag(tag);
        if (tag.empty()) continue;
        if (tag == "reflection_node") mayFollow = false;
        else if (tag == "tracked_node") EventBus::Publish(New<DialogEvent::NodeTracked>(context, node));
        else if (tag == "pause") PauseDialog(true);
        else if (has("addplayertag") || has("removeplayertag")) {
            // Without a player the tag ends here with a warning; it isn't passed on as a custom
            // tag. For NPC tags it is otherwise: "addtag:met_boss" without a current participant
            // falls through to CustomTag with its whole text.
            if (!Player::Exists()) Console::Warning("Nobody has the tag '" + tag + "': there is no player.");
            else if (has("addplayertag"))
                ChangeTags<DialogTagEvent::TagAddedToPlayer>(Player::Instance()->Tags(), true, context, node, subTag);
            else
                ChangeTags<DialogTagEvent::TagRemovedFromPlayer>(Player::Instance()->Tags(), false, context, node,
                                                                 subTag);
        } else if (has("addtag") && participant)
            ChangeTags<DialogTagEvent::TagAddedToNpc>(participant->Tags(), true, context, node, subTag);
        else if (has("removetag") && participant)
            ChangeTags<DialogTagEvent::TagRemovedFromNpc>(participant->Tags(), false, context, node, subTag);
        else if (has("interaction_node")) {
            // Carries the whole tag, not the part behind the colon, so listeners can read what
            // else stands in it.
            EventBus::Publish(New<DialogTagEvent::Interaction>(context, node, tag));
            mayFollow = false;
        } else if (has("quick_decision")) {
            EventBus::Publish(New<DialogTagEvent::QuickDecision>(context, node, tag));
            mayFollow = false;
        } else EventBus::Publish(New<DialogTagEvent::CustomTag>(context, node, tag));
    }
    return mayFollow;
}

// Does nothing outside a dialogue or when the context has no current character.
void DialogController::ForceTagForNPC(const std::string& tag) {
    if (auto character = dialogContext ? dialogContext->CurrentCharacter() : nullptr) character->ProcessTag(tag);
}

// Without a colon rfind gives npos, and npos + 1 wraps to 0, so "pause" comes back whole. In
// "addplayertag:met_boss" the colon is at 12 and the text from 13 is returned; "addtag:a:b" gives
// "b", and "addtag:" an empty string.
std::string DialogController::GetSubTag(std::string_view tag) { return std::string(tag.substr(tag.rfind(':') + 1)); }

}
