/*
 * Defines the messages by which a dialogue makes itself known on the event bus. Each holds its
 * context, and most add nothing else, so their type is the news. Two branches add a node:
 * DialogNodeEvent for what happens to a node, from which the tag events derive, and TalkingEvent
 * for voices. DialogController publishes the node processing, tracking and tag events, while
 * NodeSelected is read by the scoring and tracking code.
 */
#pragma once

#include "dialogue/model/DialogNode.h"
#include "engine/promises/Promise.h"
#include "foundation/events/EventMessage.h"

namespace merivo {

class Character;
class DialogContext;

/// What happens in a dialogue, in the order of its life. Views, cameras, animation and behaviour follow it through
/// these alone; `NodeSelected` is the one that they send back.
class DialogEvent : public EventMessage {
    TYPE(DialogEvent, EventMessage)
public:
    // Shares ownership of the context, so a listener can still read it from the message after the
    // controller has let go of it.
    explicit DialogEvent(Ref<DialogContext> dialogContext) : dialogContext(std::move(dialogContext)) {}
    const Ref<DialogContext>& GetDialogContext() const { return dialogContext; }

    class Start;
    class End; ///< its participants are still there
    class Pause;
    class Resume;
    class NodeSelectionRequired;
    class QuickDecisionTimerStarted;
    class QuickDecisionTimerEnded;

    class DialogNodeEvent;
    class NodeSelected;   ///< by the learner
    class NodeProcessing; ///< before its scores, tags and feedback
    class NodeTracked;

    class TalkingEvent;
    class NpcBeganTalking;
    class NpcFinishedTalking;
    class PlayerBeganTalking;
    class PlayerFinishedTalking;

private:
    Ref<DialogContext> dialogContext;
};

class DialogEvent::Start final : public DialogEvent {
    TYPE(Start, DialogEvent)
public:
    using DialogEvent::DialogEvent;
};

class DialogEvent::End final : public DialogEvent {
    TYPE(End, DialogEvent)
public:
    using DialogEvent::DialogEvent;
};

class DialogEvent::Pause final : public DialogEvent {
    TYPE(Pause, DialogEvent)
public:
    using DialogEvent::DialogEvent;
};

class DialogEvent::Resume final : public DialogEvent {
    TYPE(Resume, DialogEvent)
public:
    using DialogEvent::DialogEvent;
};

// Asks for a choice among the given nodes; the answer is a NodeSelected that carries the chosen
// one. The list belongs to the message, so copy it to use it after the message is gone.
class DialogEvent::NodeSelectionRequired final : public DialogEvent {
    TYPE(NodeSelectionRequired, DialogEvent)
public:
    NodeSelectionRequired(Ref<DialogContext> dialogContext, std::vector<Ref<DialogNode>> alternatives)
        : DialogEvent(std::move(dialogContext)), alternatives(std::move(alternatives)) {}
    const std::vector<Ref<DialogNode>>& Alternatives() const { return alternatives; }

private:
    std::vector<Ref<DialogNode>> alternatives;
};

class DialogEvent::QuickDecisionTimerStarted final : public DialogEvent {
    TYPE(QuickDecisionTimerStarted, DialogEvent)
public:
    QuickDecisionTimerStarted(Ref<DialogContext> dialogContext, float timeLimit)
        : DialogEvent(std::move(dialogContext)), timeLimit(timeLimit) {}
    const float timeLimit; ///< in seconds
};

// Tells a timer that ran out from one that ended in some other way.
class DialogEvent::QuickDecisionTimerEnded final : public DialogEvent {
    TYPE(QuickDecisionTimerEnded, DialogEvent)
public:
    QuickDecisionTimerEnded(Ref<DialogContext> dialogContext, bool outOfTime)
        : DialogEvent(std::move(dialogContext)), outOfTime(outOfTime) {}
    bool outOfTime;
};

class DialogEvent::DialogNodeEvent : public DialogEvent {
    TYPE(DialogNodeEvent, DialogEvent)
public:
    // Neither argument is checked. Listeners such as DialogResult and DialogNodeSelectionTracking
    // use the node without a test, so it must not be null.
    DialogNodeEvent(Ref<DialogContext> dialogContext, Ref<DialogNode> dialogNode)
        : DialogEvent(std::move(dialogContext)), dialogNode(std::move(dialogNode)) {}
    const Ref<DialogNode>& GetDialogNode() const { return dialogNode; }

private:
    Ref<DialogNode> dialogNode;
};

// DialogResult also reads the dialogue's id through the context, so whoever sends this must supply
// both context and node.
class DialogEvent::NodeSelected final : public DialogNodeEvent {
    TYPE(NodeSelected, DialogNodeEvent)
public:
    using DialogNodeEvent::DialogNodeEvent;
};

// A listener finds the tags of the player and the NPCs as they were before this node changes them.
class DialogEvent::NodeProcessing final : public DialogNodeEvent {
    TYPE(NodeProcessing, DialogNodeEvent)
public:
    using DialogNodeEvent::DialogNodeEvent;
};

// Sent for a tag that is exactly "tracked_node". Something longer, such as "tracked_node:intro",
// arrives as a CustomTag instead.
class DialogEvent::NodeTracked final : public DialogNodeEvent {
    TYPE(NodeTracked, DialogNodeEvent)
public:
    using DialogNodeEvent::DialogNodeEvent;
};

/// Somebody's voice begins or ends. A line without a voice begins, and never ends.
class DialogEvent::TalkingEvent : public DialogEvent {
    TYPE(TalkingEvent, DialogEvent)
public:
    TalkingEvent(Ref<DialogContext> dialogContext, Ref<DialogNode> dialogNode)
        : DialogEvent(std::move(dialogContext)), dialogNode(std::move(dialogNode)) {}
    const Ref<DialogNode>& GetDialogNode() const { return dialogNode; }
    /// An archetype.
    const std::string& TalkingTo() const { return dialogNode->talkTo; }

private:
    // A node of its own, since this type doesn't derive from DialogNodeEvent: a handler that takes
    // that base can't be given a talking event. TalkingTo reads through it without a check, so it
    // must not be null.
    Ref<DialogNode> dialogNode;
};

// Keeps the speaker as found when the message was made, so a listener that handles it later isn't
// misled if the dialogue has moved on to somebody else.
class DialogEvent::NpcBeganTalking final : public TalkingEvent {
    TYPE(NpcBeganTalking, TalkingEvent)
public:
    // Takes the context by reference because the body still needs it after the base has been
    // built; a moved one would be empty by then. It must not be null. The body stands in the
    // source file, as DialogContext is only declared here.
    NpcBeganTalking(const Ref<DialogContext>& dialogContext, Ref<DialogNode> dialogNode);
    const std::string& Archetype() const { return archetype; }
    const Ref<Character>& CurrentNpc() const { return currentNpc; }

private:
    std::string archetype;
    // Asked for separately from the archetype and possibly null, so test it before use.
    Ref<Character> currentNpc;
};

// Brings only the context and the node. A listener that needs the speaker has to remember it from
// NpcBeganTalking.
class DialogEvent::NpcFinishedTalking final : public TalkingEvent {
    TYPE(NpcFinishedTalking, TalkingEvent)
public:
    using TalkingEvent::TalkingEvent;
};

class DialogEvent::PlayerBeganTalking final : public TalkingEvent {
    TYPE(PlayerBeganTalking, TalkingEvent)
public:
    using TalkingEvent::TalkingEvent;
};

class DialogEvent::PlayerFinishedTalking final : public TalkingEvent {
    TYPE(PlayerFinishedTalking, TalkingEvent)
public:
    using TalkingEvent::TalkingEvent;
};

/// A tag of the line that was just said, for whoever knows what to do with it.
class DialogTagEvent : public DialogEvent::DialogNodeEvent {
    TYPE(DialogTagEvent, DialogEvent::DialogNodeEvent)
public:
    DialogTagEvent(Ref<DialogContext> dialogContext, Ref<DialogNode> dialogNode, std::string tag)
        : DialogNodeEvent(std::move(dialogContext), std::move(dialogNode)), tag(std::move(tag)) {}
    // For "addtag:met_boss" TagAddedToNpc holds "met_boss"; for "interaction_node:door"
    // Interaction holds the full "interaction_node:door".
    const std::string& Tag() const { return tag; }

    // These carry what stands behind the last ":", the others the whole tag.
    class TagAddedToPlayer;
    class TagRemovedFromPlayer;
    class TagAddedToNpc;
    class TagRemovedFromNpc;

    class CustomTag;
    class Interaction;
    class QuickDecision;

private:
    std::string tag;
};

// Sent after the container was changed, and also when the player had the tag already, since
// ChangeTags doesn't look first.
class DialogTagEvent::TagAddedToPlayer final : public DialogTagEvent {
    TYPE(TagAddedToPlayer, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

// Likewise sent when there was no such tag to remove. Without a player neither of the two is sent.
class DialogTagEvent::TagRemovedFromPlayer final : public DialogTagEvent {
    TYPE(TagRemovedFromPlayer, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

// The NPC is the context's current participant when the tag is processed. Without one the tag
// arrives as a CustomTag.
class DialogTagEvent::TagAddedToNpc final : public DialogTagEvent {
    TYPE(TagAddedToNpc, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

class DialogTagEvent::TagRemovedFromNpc final : public DialogTagEvent {
    TYPE(TagRemovedFromNpc, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

// What is left when no other branch of ProcessTagsFor fits, so a misspelt tag ends up here as
// well.
class DialogTagEvent::CustomTag final : public DialogTagEvent {
    TYPE(CustomTag, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

// Its tag also keeps the node's feedback from being sent, and so does that of QuickDecision.
class DialogTagEvent::Interaction final : public DialogTagEvent {
    TYPE(Interaction, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

class DialogTagEvent::QuickDecision final : public DialogTagEvent {
    TYPE(QuickDecision, DialogTagEvent)
public:
    using DialogTagEvent::DialogTagEvent;
};

}
