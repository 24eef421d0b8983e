/*
 * Decides which kind of context plays the next node, and leads each context from pending through
 * active to complete. `Create` filters the candidates and picks a kind by how many are left and
 * who says them; a single one goes through the registered factories first. Afterwards `Activate`,
 * `Update` and `Complete` guard the state and call the hooks of the derived kinds, which use
 * `Play` to take over a node.
 */
#include "dialogue/nodes/DialogNodeContext.h"

#include "dialogue/DialogController.h"
#include "dialogue/DialogSettings.h"
#include "dialogue/DialogUtility.h"
#include "dialogue/nodes/AudioNodeContexts.h"
#include "dialogue/timeline/TimelineDriver.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

namespace {

/// No more are offered at once, as far as those tagged "random" can give way.
constexpr int MostNodes = 3;
// Asked in the order of registration; the first that makes a context wins.
PerRun<std::vector<Ref<ISingleDialogNodeContextFactory>>> factories;

}

void DialogNodeContext::Describe(TypeBuilder<DialogNodeContext>& type) {
    type.Refers(&DialogNodeContext::context).Refers(&DialogNodeContext::dialogNode);
}

DialogNodeContext::DialogNodeContext(Ref<DialogContext> dialogContext, Ref<DialogNode> node)
    : context(std::move(dialogContext)), dialogNode(std::move(node)) {
    if (!context) throw ArgumentNullException("dialogContext");
}

void DialogNodeContext::RegisterNodeContextFactory(Ref<ISingleDialogNodeContextFactory> factory) {
    factories->push_back(std::move(factory));
}

void DialogNodeContext::UnregisterNodeContextFactory(const Ref<ISingleDialogNodeContextFactory>& factory) {
    // Removes one entry only, so a factory registered twice has to be unregistered twice. An
    // unknown one is ignored.
    if (auto found = std::ranges::find(*factories, factory); found != factories->end()) factories->erase(found);
}

Ref<DialogNodeContext> DialogNodeContext::Create(const Ref<DialogContext>& context,
                                                 const std::vector<Ref<DialogNode>>& candidates) {
    if (!context) throw ArgumentNullException("context");
    if (candidates.empty()) return {};
    auto nodes = DialogUtility::FilterByRequirements(*context, candidates);
    DialogUtility::PruneRandomNodes(nodes, MostNodes);
    // Counts what is left, not what was passed in: of five candidates with one remaining, that one
    // goes the way of a single node, factories included.
    if (nodes.size() == 1) return CreateFromSingleNode(context, nodes.front());
    if (nodes.empty()) {
        Console::Error("No valid nodes after filtering requirements");
        return {};
    }
    // A single node that is not the player's is enough to make this no choice for the learner; one
    // of the whole list is then drawn by chance.
    if (!std::ranges::all_of(nodes, &DialogNode::isPlayer, &Ref<DialogNode>::operator*))
        return New<VocalizationNodeContext>(context, RandomElement(nodes));

    // A reflection is not something to say, so it cannot stand among alternatives. Of three nodes
    // with two reflections, one remains and is still offered as a selection.
    size_t reflections = std::erase_if(nodes, [](auto& node) { return DialogUtility::IsReflectionNode(*node); });
    if (nodes.empty()) {
        Console::Error("No valid nodes after pruning " + std::to_string(reflections) +
                       " reflection-nodes before player node selection");
        return {};
    }
    if (reflections > 0)
        Console::Warning("Pruned " + std::to_string(reflections) + " reflection-nodes before player node selection");
    return New<DialogNodeSelectionContext>(context, nodes);
}

Ref<DialogNodeContext> DialogNodeContext::CreateFromSingleNode(const Ref<DialogContext>& context,
                                                               const Ref<DialogNode>& node) {
    // Goes through a copy, since a factory may register or unregister others while it is asked,
    // which would invalidate the iteration.
    for (auto& factory : std::vector(*factories))
        if (auto made = factory->TryCreate(context, node)) return made;
    // Comes before the other kinds, so a tagged node is a quick decision even if it would also
    // pass as a reflection or a summary.
    if (node->HasTagStartingWith("quick_decision")) {
        if (!node->children.empty()) return New<QuickDialogNodeSelectionContext>(context, node);
        Console::Error("The quick decision " + node->GetName() + " has nothing to decide between.");
        return {};
    }
    if (DialogUtility::IsReflectionNode(*node)) return New<ReflectionNodeContext>(context, node);
    if (DialogUtility::IsSummaryNode(*node)) return New<SummaryNodeContext>(context, node);
    // Even a single line of the player is offered and has to be chosen before it is said.
    if (node->isPlayer) return New<DialogNodeSelectionContext>(context, std::vector{node});
    return New<VocalizationNodeContext>(context, node);
}

float DialogNodeContext::SecondsActive() const { return static_cast<float>(Clock::Time() - activatedAt); }

Ref<IDialogParticipant> DialogNodeContext::Participant() const {
    if (owner)
        for (auto& participant : context->Participants())
            if (participant && participant->Archetype() == owner->name) return participant;
    return {};
}

void DialogNodeContext::Activate() {
    if (state != DialogNodeContextState::Pending)
        return Console::Error(std::string("DialogNodeContext cannot be activated when it's state is ") +
                              (state == DialogNodeContextState::Active ? "Active" : "Complete"));
    // State and time are set before the hook, because `OnActivate` may already complete the
    // context, as a summary does. Set afterwards, the state would turn from complete back to
    // active.
    state = DialogNodeContextState::Active;
    activatedAt = Clock::Time();
    OnActivate();
}

void DialogNodeContext::Update() {
    // Moving the activation along with the clock keeps `SecondsActive` still. Activated at 10 and
    // held from 12 to 15, the context has 13 as its activation and still counts 2 seconds.
    if (isHeld) activatedAt += Clock::DeltaTime();
    else if (state == DialogNodeContextState::Active) UpdateState();
}

void DialogNodeContext::Complete() {
    if (state == DialogNodeContextState::Complete) return Console::Warning("DialogNodeContext: Already complete!");
    // Set before the hook, so that a listener who completes the context again during `OnComplete`
    // gets a warning and no second run.
    state = DialogNodeContextState::Complete;
    OnComplete();
}

Ref<DialogSettings> DialogNodeContext::GetDialogSettings() {
    auto settings = Settings::TryGet<DialogSettings>();
    return settings ? settings : New<DialogSettings>();
}

void DialogNodeContext::Play(const Ref<DialogNode>& node, float minimumSeconds) {
    // Node, owner and minimum are in place before the controller is called, since `ProcessFor`
    // receives this context.
    dialogNode = node;
    owner = node->npc;
    minimumActiveSeconds = minimumSeconds;
    auto& controller = context->Controller();
    // A node without cues starts nothing, so those of an earlier line run on.
    if (node->meta.timeline && controller->GetTimelineDriver())
        controller->GetTimelineDriver()->StartTimeline(node->meta.timeline, context);
    controller->ProcessFor(*this);
}

std::string DialogNodeContext::DialogNodeContextEvent::ToText() const {
    auto& node = GetDialogNode();
    // A context without a node yet is written with 0, as in "12F0".
    return GetType().Name() + ": " + std::to_string(GetDialogContext()->GetDialog()->id) + "F" +
           std::to_string(node ? node->id : 0);
}

void DialogReflectionEvent::MarkRead() const {
    // The dialogue can be over by now, and the node destroyed.
    auto* reflection = dynamic_cast<ReflectionNodeContext*>(VocalizationNodeContext().Get());
    if (!reflection) throw InvalidCastException("The message carries no reflection.");
    // Completes the node before the promise resolves, so whoever waits for it finds the reflection
    // complete.
    reflection->HandleReflectionRead();
    finishedReading.Resolve();
}

}
