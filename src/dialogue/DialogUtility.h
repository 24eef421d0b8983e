#pragma once

#include "dialogue/IDialogParticipant.h"
#include "dialogue/model/DialogNode.h"

namespace merivo {

class Character;

/// The steps that every node goes through on its way to be played.
class DialogUtility {
public:
    /// Those that may be used now. One that is exclusive and holds leaves no other.
    static std::vector<Ref<DialogNode>> FilterByRequirements(const DialogContext& context,
                                                             const std::vector<Ref<DialogNode>>& candidates);
    /// Whether it holds for the participant; one that can't be read doesn't, and is logged.
    static bool Evaluate(const models::Requirement& requirement, const Ref<IDialogParticipant>& participant,
                         const std::string& whose);
    /// Takes nodes tagged "random" out until no more than `desired` are left.
    static void PruneRandomNodes(std::vector<Ref<DialogNode>>& eligible, int desired);

    /// Throws when the content lacks one. The others count all the same.
    static void PublishScoresFor(const DialogContext& context, const DialogNode& node);

    static bool ValidateParticipantArchetypes(const Dialog& dialog,
                                              const std::vector<Ref<IDialogParticipant>>& participants);
    enum class Missing { Report, Create };
    static std::vector<Ref<Character>> FindCharactersForDialog(const Dialog& dialog, Missing missing = Missing::Report);
    /// Whatever the case of its archetype.
    static Ref<IDialogParticipant> TryGetParticipant(const DialogContext& context, std::string_view archetype);

    /// What the learner reads on an answer: its words, or what is done in place of them, as "Nod" for "[Nod]".
    static std::string ChoiceText(const DialogNode& node);

    static bool IsReflectionNode(const DialogNode& node) { return node.HasTag("reflection_node"); }
    static bool IsSummaryNode(const DialogNode& node) { return node.HasTag("summary_node"); }
    static bool IsActionNode(const DialogNode& node) { return node.HasTag("action_node"); }
};

}
