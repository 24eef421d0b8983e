/*
 * Decides which nodes of a dialogue can be used, thins them out, publishes their scores and
 * matches characters to the NPCs that a dialogue lists. The functions keep no state of their own
 * and work on their arguments and on global services such as the character tracker and the event
 * bus. FilterByRequirements finds the speaker of a node with TryGetParticipant and puts the
 * requirement to Evaluate. Unreadable requirements are logged and count as not met, while a
 * missing scoring definition ends in an exception.
 */
#include "dialogue/DialogUtility.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogSettings.h"
#include "dialogue/NpcRequirementsHelper.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Strings.h"
#include "model/requirements/Requirement.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/characters/Character.h"
#include "services/config/App.h"
#include "services/content/ResourceExceptions.h"

namespace merivo {

// The helper is handed over as a plain pointer, so the local reference has to live until Evaluate
// returns. Compiling and evaluating share the catch, so a broken requirement fails alone and
// doesn't end the selection.
bool DialogUtility::Evaluate(const models::Requirement& requirement, const Ref<IDialogParticipant>& participant,
                             const std::string& whose) {
    auto helper = New<NpcRequirementsHelper>(participant);
    try {
        return Requirement::Compile(requirement.value, {&Requirement::Functions::Default(), helper.Get()})->Evaluate();
    } catch (const std::exception& e) {
        Console::Error("The requirement '" + requirement.value + "' of " + whose + " can't be read: " + e.what());
        return false;
    }
}

// A candidate without a requirement, or with an empty one, passes without a look at its speaker.
// One with a requirement needs its NPC among the participants, else it is dropped.
std::vector<Ref<DialogNode>> DialogUtility::FilterByRequirements(const DialogContext& context,
                                                                 const std::vector<Ref<DialogNode>>& candidates) {
    std::vector<Ref<DialogNode>> usable;
    for (auto& candidate : candidates) {
        auto& requirement = candidate->requirement;
        if (requirement && !requirement->IsEmpty()) {
            auto participant = candidate->npc ? TryGetParticipant(context, candidate->npc->name) : nullptr;
            if (!participant || !Evaluate(*requirement, participant, candidate->GetName())) continue;
            // Throws away what was collected before it, too: from A without a requirement, B
            // exclusive and met, and C, only B comes back. The first such node in order wins.
            if (requirement->exclusive) return {candidate};
        }
        usable.push_back(candidate);
    }
    if (usable.empty()) {
        std::string told =
            "Found no suitable dialog-nodes. Dialog: " + context.GetDialog()->name + "\nRequirements were:\n";
        for (auto& candidate : candidates)
            told += "Node Id: " + std::to_string(candidate->id) +
                    "Requirement : " + (candidate->requirement ? candidate->requirement->value : "") + "\n";
        Console::Error(told);
    }
    return usable;
}

// Changes the caller's list in place, and the nodes that stay keep their order. Of 5 nodes with 3
// random ones, a desired count of 3 takes 2 of them out; a count of 1 takes all 3 out and leaves
// 2, since untagged nodes are not touched.
void DialogUtility::PruneRandomNodes(std::vector<Ref<DialogNode>>& eligible, int desired) {
    std::vector<Ref<DialogNode>> random;
    std::ranges::copy_if(eligible, std::back_inserter(random), [](auto& node) { return node->HasTag("random"); });
    if (random.empty()) return;
    auto count = [&] { return static_cast<int>(eligible.size()); };
    if (count() <= desired)
        return Console::Warning(std::to_string(random.size()) + " 'random' nodes not pruned because the node count (" +
                                std::to_string(count()) + " is already equal or less to the desired count of " +
                                std::to_string(desired));
    std::ranges::shuffle(random, Random::Generator());
    int pruned = 0;
    for (; count() > desired && !random.empty(); pruned++) {
        std::erase(eligible, random.back());
        random.pop_back();
    }
    if (count() > desired)
        Console::Warning("Pruned all random nodes, but couldn't prune to the desired count of " +
                         std::to_string(desired) + " nodes");
    Console::Warning("Pruned " + std::to_string(pruned) + " nodes with 'random' tag, total nodes now " +
                     std::to_string(count()));
}

/// Over the speaker's head, if there is one to be seen.
static EventLocation LocationOf(const DialogContext& context) {
    auto character = context.CurrentCharacter();
    return character && character->Head() ? EventLocation::World(character->Head()->Position())
                                          : EventLocation::ScreenClick();
}

void DialogUtility::PublishScoresFor(const DialogContext& context, const DialogNode& node) {
    // Checked before the loop, so nothing has been published yet when this throws.
    auto settings = Settings::TryGet<DialogSettings>();
    if (settings && settings->useLegacyScores && !node.scores.empty())
        throw NotSupportedException("The legacy score system has been deprecated.");
    std::optional<MissingResourceException> problem;
    for (auto& resourceId : node.scoreDefinitions) {
        auto definition = resourceId.empty() ? nullptr : ScoringDefinition::TryGetByResourceId(resourceId);
        if (!definition) {
            // Only the first failure is kept, and it is thrown after the loop: of the ids a, b and
            // c with no definition for b, a and c are published and then the exception names b. An
            // empty id counts as not found.
            if (!problem) problem.emplace("ScoringDefinition with resourceId " + resourceId + " not found");
            continue;
        }
        if (Allow(App::GetDebugLevel(), DebugLevel::Verbose)) Console::Log("Publishing: " + definition->ToText());
        EventBus::Publish(definition->CreateEvent(LocationOf(context)));
    }
    if (problem) throw *problem;
}

// Compares sorted copies, so the order of participants doesn't matter, but the case of letters
// does, unlike in TryGetParticipant. The same archetype twice passes if the dialogue lists it
// twice as well.
bool DialogUtility::ValidateParticipantArchetypes(const Dialog& dialog,
                                                  const std::vector<Ref<IDialogParticipant>>& participants) {
    if (participants.size() != dialog.npcs.size()) return false;
    std::vector<std::string> wanted, given;
    for (auto& npc : dialog.npcs) wanted.push_back(npc.name);
    for (auto& participant : participants) given.push_back(participant->Archetype());
    std::ranges::sort(wanted);
    std::ranges::sort(given);
    if (wanted == given) return true;

    if (std::ranges::adjacent_find(given) != given.end()) {
        Console::Error("Characters participating in a dialog must have a distinct archetype from each other.");
        return false;
    }
    // Both lists must be sorted: unique drops only equal neighbours, and binary_search relies on
    // the order.
    auto without = [](std::vector<std::string> names, const std::vector<std::string>& known) {
        names.erase(std::unique(names.begin(), names.end()), names.end());
        std::erase_if(names, [&](auto& name) { return std::ranges::binary_search(known, name); });
        return names;
    };
    auto missing = without(wanted, given);
    for (auto& name : missing)
        Console::Error("Missing a character with archetype " + name + " for dialog '" + dialog.name + "'");
    if (!missing.empty()) return false;
    // Sizes are equal and the given archetypes distinct by now, so a leftover means that the
    // dialogue lists one twice: NPCs A and A with participants A and B warn about B and still
    // pass.
    for (auto& name : without(given, wanted))
        Console::Warning("Supplied a character with archetype " + name + " not needed for dialog '" + dialog.name +
                         "'");
    return true;
}

// With Report, characters that aren't found are left out, so the result can be shorter than the
// NPC list, and ValidateParticipantArchetypes refuses such a list for its size.
std::vector<Ref<Character>> DialogUtility::FindCharactersForDialog(const Dialog& dialog, Missing missing) {
    std::vector<Ref<Character>> found;
    for (auto& npc : dialog.npcs) {
        if (auto character = Character::Tracker::TryGet(npc.name)) found.push_back(character);
        else if (missing == Missing::Create) found.push_back(Character::Create(npc.name, npc.gender));
        else Console::Error("Character with archetype not found: " + npc.name);
    }
    return found;
}

Ref<IDialogParticipant> DialogUtility::TryGetParticipant(const DialogContext& context, std::string_view archetype) {
    for (auto& participant : context.Participants())
        if (participant && EqualsIgnoringCase(participant->Archetype(), archetype)) return participant;
    return {};
}

std::string DialogUtility::ChoiceText(const DialogNode& node) {
    auto phrase = node.GetPhrase();
    return phrase.empty() ? node.GetSubPhrase() : phrase;
}

}
