/*
 * Decides which dialogue a participant gets and asks DialogManager to start it. An override is
 * asked first, then the participant's default dialogue, and then the fitting ones are ranked by
 * weight, earlier starts and requirement, with chance deciding among equals. Each start lowers a
 * dialogue's rank, so the others get their turn. OverrideByCategory goes another way: it deals out
 * a category's dialogues without repeats and makes its choice the character's default.
 */
#include "dialogue/DialogSelector.h"

#include "dialogue/DialogManager.h"
#include "dialogue/DialogUtility.h"
#include "dialogue/model/Dialogs.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

/// Of a dialogue that needs what isn't so. Those that were often started can lie below it.
constexpr int IgnoredDialogRank = -100;

// The participant only settles which dialogue it is. It isn't passed on, so Start looks for the
// characters itself. An override that returns null leaves the choice to the ranking.
bool DialogSelector::SelectDialogFor(const Ref<IDialogParticipant>& participant) {
    Ref<Dialog> dialog = selectionOverride ? selectionOverride(participant) : nullptr;
    if (!dialog) dialog = GetBestDialogFor(participant);
    if (!dialog) {
        Console::Warning("Failed to select dialog for : " +
                         (participant ? participant->SharedPart().ToText() : std::string()));
        return false;
    }
    Console::Log("Starting dialog: " + dialog->name);
    return DialogManager::Instance()->StartDialog(dialog);
}

Ref<Dialog> DialogSelector::GetBestDialogFor(const Ref<IDialogParticipant>& participant) {
    if (!participant) return {};
    // Taken without a look at its rank, its requirement or its NPCs.
    if (auto preferred = participant->DefaultDialog()) return preferred;
    std::vector<Ref<Dialog>> candidates;
    for (auto& dialog : dialogs)
        if (dialog->npcs.size() == 1 && EqualsIgnoringCase(dialog->npcs.front().name, participant->Archetype()))
            candidates.push_back(dialog);
    if (candidates.empty()) {
        Console::Log("No appropriate dialogs for selection");
        return {};
    }
    auto best = RandomElement(FindBest(candidates, participant));
    Console::Log("Dialog selected for interaction: " + best->name + " #" + std::to_string(best->timesStartedCount));
    return best;
}

// Needs at least one candidate, since the last entry of an empty map can't be read; both callers
// check that first. Ranks are sorted upwards, so the last group is the highest. Each candidate is
// ranked once, because RankDialog draws a new random weight on each call.
std::vector<Ref<Dialog>> DialogSelector::FindBest(const std::vector<Ref<Dialog>>& candidates,
                                                  const Ref<IDialogParticipant>& participant) const {
    std::map<int, std::vector<Ref<Dialog>>> byRank;
    for (auto& candidate : candidates) byRank[RankDialog(candidate, participant)].push_back(candidate);
    return byRank.rbegin()->second;
}

// With weight 5 and two starts the base is 5 - 20 = -15. A requirement that holds makes it -14, or
// 100 - 20 = 80 if it is exclusive; an exclusive one that fails gives -100. After eleven starts a
// weight of 5 gives -105, which is lower still.
int DialogSelector::RankDialog(const Ref<Dialog>& dialog, const Ref<IDialogParticipant>& participant) const {
    // A base weight below 1 counts as 1. The drawn weight is written into the dialogue itself,
    // which others may share.
    dialog->weight = Random::Range(1, std::max(dialog->baseWeight, 1) + 1);
    int penalty = 10 * dialog->timesStartedCount, base = dialog->weight - penalty;
    auto& requirement = dialog->requirement;
    if (!participant || !requirement || requirement->IsEmpty()) return base;
    bool holds = DialogUtility::Evaluate(*requirement, participant, "the dialogue '" + dialog->name + "'");
    if (requirement->exclusive) return holds ? 100 - penalty : IgnoredDialogRank;
    return holds ? base + 1 : base;
}

// Ranks without a participant, so requirements play no part: chance decides only among those with
// the highest rank from weight and earlier starts.
Ref<Dialog> DialogSelector::GetRandomDialog(bool includeGroupDialogs) {
    std::vector<Ref<Dialog>> candidates;
    for (auto& dialog : dialogs)
        if (includeGroupDialogs || dialog->npcs.size() == 1) candidates.push_back(dialog);
    return candidates.empty() ? nullptr : RandomElement(FindBest(candidates, {}));
}

// The character must not be null. What was given is remembered per category and for all characters
// together, so two of the same kind don't get the same dialogue until the list starts over.
Ref<Dialog> DialogSelector::OverrideByCategory(const Ref<IDialogParticipant>& character, const std::string& category) {
    auto entry = std::ranges::find_if(dialogsAndCategories,
                                      [&](auto& known) { return EqualsIgnoringCase(known.category, category); });
    if (entry == dialogsAndCategories.end())
        entry = dialogsAndCategories.insert(dialogsAndCategories.end(), {category, {}});

    std::vector<Ref<Dialog>> candidates;
    for (auto& dialog : dialogs) {
        auto categories = dialog->Categories();
        if (std::ranges::any_of(categories, [&](auto& name) { return EqualsIgnoringCase(name, category); }) &&
            std::ranges::any_of(dialog->npcs,
                                [&](auto& npc) { return EqualsIgnoringCase(npc.name, character->Archetype()); }))
            candidates.push_back(dialog);
    }
    if (candidates.empty()) {
        Console::Error("Could not find any dialogs in category " + category + " for " + character->Archetype());
        return {};
    }
    auto& given = entry->dialogsIds;
    // Refers to the list itself and so sees it empty once it has been cleared below.
    auto wasGiven = [&](auto& dialog) { return std::ranges::find(given, dialog->id) != given.end(); };
    // Characters of other kinds may have had some of the category that this one can't have.
    if (given.size() >= candidates.size() || std::ranges::all_of(candidates, wasGiven)) given.clear();
    // At least one is left, as the list was just cleared if all had been given. Of 1, 2 and 3 with
    // 1 and 2 given, 3 remains; the next call finds three given, clears them and chooses among all
    // three again.
    std::erase_if(candidates, wasGiven);
    auto chosen = RandomElement(candidates);
    given.push_back(chosen->id);
    // GetBestDialogFor asks for the default first, so this is how the choice takes effect later.
    character->AssignDefaultDialog(chosen);
    return chosen;
}

void DialogSelector::AddDialog(const std::string& name, int weight) {
    if (name.empty()) return Console::Error("Dialog name is empty!");
    auto dialog = Dialogs::GetDialog(name);
    if (!dialog) return Console::Error(name + " not found in cache");
    // Set before the check for duplicates, so adding a dialogue again still changes its weight.
    dialog->baseWeight = weight;
    if (GetDialog(dialog->name)) Console::Warning("Dialog " + name + " already present.");
    else dialogs.push_back(dialog);
}

// An empty name throws, while an unknown one is ignored.
void DialogSelector::RemoveDialog(const std::string& dialogName) {
    if (dialogName.empty()) throw ArgumentException("The name is empty.", "dialogName");
    if (auto dialog = GetDialog(dialogName)) std::erase(dialogs, dialog);
}

// The case of the name matters here, unlike with archetypes and categories.
Ref<Dialog> DialogSelector::GetDialog(std::string_view name) const {
    for (auto& dialog : dialogs)
        if (dialog->name == name) return dialog;
    return {};
}

Ref<Dialog> DialogSelector::GetDialog(int id) const {
    for (auto& dialog : dialogs)
        if (dialog->id == id) return dialog;
    return {};
}

// Null when the dialogue isn't among those of this selector, even if it is loaded.
Ref<DialogNode> DialogSelector::GetDialogNode(int dialogId, int nodeId) const {
    auto dialog = GetDialog(dialogId);
    return dialog ? dialog->GetNodeForId(nodeId, Dialog::Linked::Include) : nullptr;
}

// An empty function clears the override, and the ranking decides again.
void DialogSelector::SetDialogSelectionOverride(CharacterBasedDialogSelector value) {
    if (selectionOverride && value) Console::Warning("Modifying DialogSelectionOverride");
    else if (value) Console::Warning("Setting DialogSelectionOverride");
    else if (selectionOverride) Console::Warning("Clearing DialogSelectionOverride");
    selectionOverride = std::move(value);
}

}
