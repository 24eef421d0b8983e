#pragma once

#include "dialogue/DialogContext.h"
#include "dialogue/DialogEvents.h"

namespace merivo {

class DialogSettings;
class ISingleDialogNodeContextFactory;

enum class DialogNodeContextState { Pending, Active, Complete };

/// A node of a running dialogue while it is played; what that means differs with the kind of node. Each is activated
/// once, updated until it is complete, and then destroyed with all that it waits for.
class DialogNodeContext : public Object {
    TYPE(DialogNodeContext, Object)
    static void Describe(TypeBuilder<DialogNodeContext>& type);

public:
    /// For what may come next; none when nothing can.
    static Ref<DialogNodeContext> Create(const Ref<DialogContext>& context,
                                         const std::vector<Ref<DialogNode>>& candidates);
    // They may claim a node that comes alone, before the engine's own kinds do.
    static void RegisterNodeContextFactory(Ref<ISingleDialogNodeContextFactory> factory);
    static void UnregisterNodeContextFactory(const Ref<ISingleDialogNodeContextFactory>& factory);

    const Ref<DialogContext>& GetDialogContext() const { return context; }
    DialogNodeContextState State() const { return state; }
    /// None while the learner still has to choose.
    const Ref<DialogNode>& GetDialogNode() const { return dialogNode; }
    /// Scaled time.
    double ActivatedAt() const { return activatedAt; }
    float MinimumActiveSeconds() const { return minimumActiveSeconds; }
    float SecondsActive() const;
    const std::optional<DialogNPC>& Owner() const { return owner; }
    /// Who plays the owner.
    Ref<IDialogParticipant> Participant() const;

    void Activate();
    void Update();
    /// It goes on as it is, its time stands still, and the next one waits.
    void SetHeld(bool value) { isHeld = value; }
    void Complete();

    class DialogNodeContextEvent;

protected:
    explicit DialogNodeContext(Ref<DialogContext> dialogContext, Ref<DialogNode> node = {});

    virtual void OnActivate() = 0;
    /// Once a frame while it is active; completes it when it is time.
    virtual void UpdateState() = 0;
    virtual void OnComplete() {}

    static Ref<DialogSettings> GetDialogSettings();
    /// What every kind does with its node: its owner takes over, its cues start, and it is processed.
    void Play(const Ref<DialogNode>& node, float minimumSeconds = 0);
    /// Whoever hears of a node may end the dialogue, and then nobody is to hear more of it.
    bool IsDialogOver() const { return !context; }
    void SetOwner(std::optional<DialogNPC> value) { owner = std::move(value); }

private:
    static Ref<DialogNodeContext> CreateFromSingleNode(const Ref<DialogContext>& context, const Ref<DialogNode>& node);

    Ref<DialogContext> context;
    DialogNodeContextState state = DialogNodeContextState::Pending;
    Ref<DialogNode> dialogNode;
    double activatedAt = 0;
    float minimumActiveSeconds = 0;
    bool isHeld = false;
    std::optional<DialogNPC> owner;
};

/// Plays nodes in ways of its own: a minigame, for example.
class ISingleDialogNodeContextFactory {
    INTERFACE(ISingleDialogNodeContextFactory)
    /// None leaves the node to others.
    virtual Ref<DialogNodeContext> TryCreate(const Ref<DialogContext>& context, const Ref<DialogNode>& node) = 0;
};

/// A message about the node that plays.
class DialogNodeContext::DialogNodeContextEvent : public DialogEvent {
    TYPE(DialogNodeContextEvent, DialogEvent)
public:
    explicit DialogNodeContextEvent(const Ref<DialogNodeContext>& nodeContext)
        : DialogEvent(nodeContext->GetDialogContext()), nodeContext(nodeContext) {}

    /// Of whatever kind.
    const Ref<DialogNodeContext>& VocalizationNodeContext() const { return nodeContext; }
    const Ref<DialogNode>& GetDialogNode() const { return nodeContext->GetDialogNode(); }
    std::string Text() const { return GetDialogNode()->GetPhrase(); }
    std::string NodeName() const { return GetDialogNode()->GetName(); }
    /// "DialogTextEvent: 12F3"
    std::string ToText() const override;

private:
    Ref<DialogNodeContext> nodeContext;
};

/// An NPC says something.
class DialogTextEvent final : public DialogNodeContext::DialogNodeContextEvent {
    TYPE(DialogTextEvent, DialogNodeContext::DialogNodeContextEvent)
public:
    using DialogNodeContextEvent::DialogNodeContextEvent;
};

/// The learner is to think about something. The dialogue waits until `MarkRead` is called.
class DialogReflectionEvent final : public DialogNodeContext::DialogNodeContextEvent {
    TYPE(DialogReflectionEvent, DialogNodeContext::DialogNodeContextEvent)
public:
    using DialogNodeContextEvent::DialogNodeContextEvent;

    void MarkRead() const;
    const Promise<>& FinishedReading() const { return finishedReading; }
    void SetFinishedReading(Promise<> value) { finishedReading = std::move(value); }

private:
    Promise<> finishedReading;
};

class DialogSummaryEvent final : public DialogNodeContext::DialogNodeContextEvent {
    TYPE(DialogSummaryEvent, DialogNodeContext::DialogNodeContextEvent)
public:
    using DialogNodeContextEvent::DialogNodeContextEvent;
};

}
