#pragma once

#include "dialogue/nodes/DialogNodeContext.h"

namespace merivo {

class AudioClip;
class AudioSource;

/// Nodes that are spoken. One without a voice in the learner's language counts as said at once.
class DialogAudioNodeContext : public DialogNodeContext {
    TYPE(DialogAudioNodeContext, DialogNodeContext)
public:
    bool HasStartedPlayingDialogAudio() const { return hasStarted; }
    bool HasFinishedPlayingDialogAudio() const { return hasFinished; }

protected:
    using DialogNodeContext::DialogNodeContext;

    void Speak(float startTime = 0);
    void OnComplete() override { StopSpeaking(); }

private:
    /// Of the player or the participant, who gets one when it is missing; none without either.
    Ref<AudioSource> GetAudioSource() const;
    void PlayClip(const Ref<AudioSource>& source, const Ref<AudioClip>& clip, float startTime);
    void TellBeginning();
    void TellEnd();
    void TellFailure(const std::exception_ptr& problem);
    void StopSpeaking();

    bool isSpeaking = false; ///< from the first moment on, before anybody hears of it
    bool hasStarted = false, hasFinished = false;
};

/// An NPC's line.
class VocalizationNodeContext final : public DialogAudioNodeContext {
    TYPE(VocalizationNodeContext, DialogAudioNodeContext)
public:
    VocalizationNodeContext(Ref<DialogContext> context, Ref<DialogNode> node)
        : DialogAudioNodeContext(std::move(context), std::move(node)) {}

protected:
    void OnActivate() override;
    void UpdateState() override;
};

/// Something to think about, until a view says that it was read.
class ReflectionNodeContext final : public DialogAudioNodeContext {
    TYPE(ReflectionNodeContext, DialogAudioNodeContext)
public:
    ReflectionNodeContext(Ref<DialogContext> context, Ref<DialogNode> node);
    void HandleReflectionRead() { Complete(); }

protected:
    void OnActivate() override;
    void UpdateState() override {}
};

/// The learner chooses what to say, and says it.
class DialogNodeSelectionContext : public DialogAudioNodeContext {
    TYPE(DialogNodeSelectionContext, DialogAudioNodeContext)
public:
    DialogNodeSelectionContext(Ref<DialogContext> context, std::vector<Ref<DialogNode>> nodes);

    /// In an order of chance, which stays.
    const std::vector<Ref<DialogNode>>& SelectableNodes() const { return selectableNodes; }
    virtual void SetSelectedAlternative(const Ref<DialogNode>& node);

protected:
    void OnActivate() override;
    void UpdateState() override;
    void OnComplete() override;
    /// False when there is nothing to choose from: the node is complete then.
    bool Offer();

private:
    void HandleNodeSelected(const DialogEvent::NodeSelected& message);

    std::vector<Ref<DialogNode>> selectableNodes;
};

/// The same against the clock. Views choose when the time is up.
class QuickDialogNodeSelectionContext final : public DialogNodeSelectionContext {
    TYPE(QuickDialogNodeSelectionContext, DialogNodeSelectionContext)
public:
    /// The alternatives are what follows the node.
    QuickDialogNodeSelectionContext(Ref<DialogContext> context, const Ref<DialogNode>& node);
    int TimeLimit() const { return timeLimit; }

protected:
    void OnActivate() override;

private:
    int timeLimit;
};

/// Only announced.
class SummaryNodeContext final : public DialogNodeContext {
    TYPE(SummaryNodeContext, DialogNodeContext)
public:
    SummaryNodeContext(Ref<DialogContext> context, Ref<DialogNode> node);

protected:
    void OnActivate() override;
    void UpdateState() override {}
};

}
