/*
 * Supplies the node that plays a dialogue and nodes that stand in for minigames and processes.
 * PlayDialogueNode finds its dialogue, waits until the learner is free, starts it and holds the
 * flow until the event bus reports its end. The nodes derived from AnnouncingNode log their
 * request and let the flow go on after a fixed delay.
 */
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "npc/characters/Character.h"

namespace merivo {

namespace {

class PlayDialogueNode : public ExecutionFluxNode {
    TYPE(PlayDialogueNode, ExecutionFluxNode)
public:
    explicit PlayDialogueNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Dialogue", &PlayDialogueNode::dialogueId);
        RegisterInputHandler("Character", &PlayDialogueNode::character);
    }

private:
    void BeginExecute() override {
        // Looked up before any waiting, so a wrong id throws at once and not only when the learner
        // is free.
        auto dialog = FindDialog();
        Console::Warning("PlayDialogue " + dialog->ToText() + " with " + (character ? character->ToText() : ""),
                         character);
        // The learner may be in a quiz or talk with somebody else, and whoever hears that a dialogue ends is still in
        // it. The flow holds until then.
        auto& running = DialogManager::Instance()->Controller()->GetDialogContext();
        // Only a message: the node waits all the same and plays the dialogue once nobody is
        // talking.
        if (IsSomebodyTalking() && !running->IsClosed()) Console::Error("Failed to start dialog " + dialog->name);
        // The dialogue is captured as a Ref, since Play runs after this method has returned. If
        // the learner is free already, there is nothing to wait for.
        Execute::OnCondition([] { return !DialogManager::IsLearnerBusy() && !IsSomebodyTalking(); },
                             Bind(this, [this, dialog] { Play(dialog); }));
    }
    // A dialogue that makes way for others doesn't count as talking, so it doesn't hold this one
    // back.
    static bool IsSomebodyTalking() {
        auto& running = DialogManager::Instance()->Controller()->GetDialogContext();
        return running && !running->MakesWay();
    }
    void Play(const Ref<Dialog>& dialog) {
        std::vector<Ref<IDialogParticipant>> participants;
        // The character is optional; without one the dialogue is started with an empty list.
        if (character) participants.push_back(character);
        // Before it begins: a short one is over within the call.
        EventBus::Subscribe(Bind<&PlayDialogueNode::HandleEnd>(this));
        // Once it has started, HandleEnd takes over: it drops the subscription and ends the node.
        if (DialogManager::Instance()->StartDialog(dialog, participants)) return;
        // Otherwise a later dialogue with the same id, started by somebody else, would reach
        // HandleEnd and end this node.
        EventBus::Unsubscribe(Bind<&PlayDialogueNode::HandleEnd>(this));
        Console::Error("Failed to start dialog " + dialog->name);
        if (Context()) EndExecute(); // it has nothing to say, and would hold the flow for ever
    }
    // Goes through all dialogues even after a match, because the id must be unique and a second
    // match throws. The result is never empty, so callers need not test it.
    Ref<Dialog> FindDialog() const {
        Ref<Dialog> found;
        for (auto& dialog : Dialogs::All()) {
            if (dialog->resourceId != dialogueId) continue;
            if (found) throw InvalidOperationException("Several dialogs have the resource id '" + dialogueId + "'");
            found = dialog;
        }
        if (!found)
            throw InvalidOperationException("Dialog '" + dialogueId + "' was not found among " +
                                            std::to_string(Dialogs::All().size()) + " dialogs");
        return found;
    }
    void HandleEnd(const DialogEvent::End& message) {
        // The bus reports the end of other dialogues too. Those are passed over and the
        // subscription stays.
        if (message.GetDialogContext()->GetDialog()->resourceId != dialogueId) return;
        // Removed before the node ends, so that playing the same dialogue again later doesn't end
        // it twice.
        EventBus::Unsubscribe(Bind<&PlayDialogueNode::HandleEnd>(this));
        EndExecuteGuarded();
    }
    std::string dialogueId;
    Ref<Character> character;
};

// What follows only says what it was asked for, for flows that run outside of a scenario: those of the app play it.

class AnnouncingNode : public ExecutionFluxNode {
    TYPE(AnnouncingNode, ExecutionFluxNode)
public:
    using ExecutionFluxNode::ExecutionFluxNode;

protected:
    // The delay is all that holds the flow here, since nothing is played that could report its
    // end.
    void Announce(const std::string& what, double seconds) {
        Console::Warning(ToText() + " ~ [" + what + "]");
        Execute::Delayed(seconds, Bind<&AnnouncingNode::EndExecute>(this));
    }
};

class PlayMinigameNode : public AnnouncingNode {
    TYPE(PlayMinigameNode, AnnouncingNode)
public:
    explicit PlayMinigameNode(NodePorts& ports) : AnnouncingNode(ports) {
        RegisterInputHandler("Minigame", &PlayMinigameNode::minigame);
    }

private:
    // Holds the flow for one second.
    void BeginExecute() override { Announce("MinigameId: " + minigame, 1); }
    std::string minigame;
};

class PlayMinigameContainerNode : public AnnouncingNode {
    TYPE(PlayMinigameContainerNode, AnnouncingNode)
public:
    explicit PlayMinigameContainerNode(NodePorts& ports) : AnnouncingNode(ports) {
        RegisterInputHandler("Container", &PlayMinigameContainerNode::container);
        RegisterInputHandler("Randomize", &PlayMinigameContainerNode::randomize);
    }

private:
    void BeginExecute() override {
        // The bool goes through Value to become text that can be joined to the message.
        Announce("MinigameContainerId: " + container + ", Randomized: " + Value(randomize).ToText(), 1);
    }
    std::string container;
    bool randomize = false;
};

class PlayProcessNode : public AnnouncingNode {
    TYPE(PlayProcessNode, AnnouncingNode)
public:
    explicit PlayProcessNode(NodePorts& ports) : AnnouncingNode(ports) {
        RegisterInputHandler("Process", &PlayProcessNode::process);
    }

private:
    // Holds the flow for half a second, half as long as the minigame nodes.
    void BeginExecute() override { Announce("Process: " + process, 0.5); }
    std::string process;
};

class GetRandomMinigameFromContainerNode : public IoFluxNode {
    TYPE(GetRandomMinigameFromContainerNode, IoFluxNode)
public:
    explicit GetRandomMinigameFromContainerNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Container", &GetRandomMinigameFromContainerNode::container);
        RegisterOutputHandler("Minigame", &GetRandomMinigameFromContainerNode::Minigame);
    }

private:
    std::string Minigame() const {
        Console::Warning(ToText() + " ~ [MinigameContainer: " + container + "]");
        return "Not-Implemented";
    }
    std::string container;
};

}

// The last key is shorter than its class name, so a search for the class name won't find the flows
// that use it.
void AddDialogueNodes() {
    NodeFactory::Add<PlayDialogueNode>("PlayDialogue");
    NodeFactory::Add<PlayMinigameNode>("PlayMinigame");
    NodeFactory::Add<PlayMinigameContainerNode>("PlayMinigameContainer");
    NodeFactory::Add<PlayProcessNode>("PlayProcess");
    NodeFactory::Add<GetRandomMinigameFromContainerNode>("GetRandomMinigame");
}

}
