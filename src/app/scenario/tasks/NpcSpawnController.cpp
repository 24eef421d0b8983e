/*
 * Brings characters into the scene as tasks, and gives them a dialogue and an AI to go with it.
 * FindTasks makes a proxy for each name; Spawn hands the proxy a callback, through which the
 * character itself arrives at Welcome. The list `dialogs` serves as a queue for all characters of
 * these settings: its order says which dialogue comes next, so only a change in what is found may
 * rebuild it. The controller carries values between its own fields and such settings.
 */
#include "app/scenario/tasks/NpcSpawnController.h"

#include "app/scenario/characters/CharacterManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "foundation/extensions/Strings.h"
#include "npc/behaviour/AIAgent.h"

namespace merivo {

std::vector<Ref<ITask>> ModuleNpcTaskSettings::FindTasks(const std::vector<std::string>& names) {
    FindDialogs(); // they may be others by now
    std::vector<Ref<ITask>> tasks;
    // Without names, everybody who has a part in dialogues of the chosen categories is taken.
    for (auto& name : names.empty() ? CharacterManager::NamesInDialogues(dialogCategories) : names)
        tasks.push_back(New<TaskNpcProxy>(name));
    return tasks;
}

void ModuleNpcTaskSettings::Spawn(const Ref<ITask>& task, TaskSpawner& spawner) {
    auto proxy = As<TaskNpcProxy>(task);
    if (!proxy) return;
    // The callback carries its own reference to these settings, so the character is welcomed by
    // those that spawned it, even if the controller has others by then.
    proxy->Spawn(Bind(&spawner, [self = Ref(this), owner = &spawner](TaskNpc& npc) {
        self->Welcome(npc, *owner);
        npc.Host().SetParent(&owner->Host());
    }));
}

void ModuleNpcTaskSettings::FindDialogs() {
    auto found = Dialogs::All();
    std::erase_if(found, [&](auto& dialog) {
        return std::ranges::find(dialogCategories, dialog->category) == dialogCategories.end();
    });
    // The order doesn't count: with [B, A] held and [A, B] found, the held list stays. One
    // dialogue more or less, and the whole list is replaced and shuffled, which also forgets whose
    // turn it was.
    if (std::ranges::is_permutation(found, dialogs)) return; // everybody goes on with their next one
    std::ranges::shuffle(found, Random::Generator());
    dialogs = std::move(found);
}

// A dialogue belongs to the first character in it; the others in its list don't find it by their
// names. Of several, the one nearest the front is taken, and null means that there is none.
Ref<Dialog> ModuleNpcTaskSettings::TryGetDialogueForNpc(const std::string& npcName) {
    if (dialogs.empty()) FindDialogs();
    auto found = std::ranges::find_if(dialogs, [&](auto& dialog) {
        return !dialog->npcs.empty() && EqualsIgnoringCase(dialog->npcs[0].name, npcName);
    });
    return found != dialogs.end() ? *found : nullptr;
}

void ModuleNpcTaskSettings::Welcome(TaskNpc& npc, const TaskSpawner& spawner) {
    auto dialog = TryGetDialogueForNpc(npc.Identifier());
    std::string text = "Spawned NPC " + npc.Identifier();
    if (dialog) {
        // For A, the list [A1, B1, A2] becomes [B1, A2, A1]: next time A gets A2, then A1 again,
        // while the order for B stays the same.
        std::erase(dialogs, dialog);
        dialogs.push_back(dialog); // the next time they have their next one
        auto ai = dialog->TryGetData<std::string>("AI").value_or("");
        // Takes a copy of the name, so the log below shows what the dialogue asked for, which may
        // be empty, and not the default chosen in its place.
        SetNpcAi(npc, ai, spawner);
        npc.SetDialog(dialog);
        text += ", Ai name(" + ai + "), Dialog name(" + dialog->name + ").";
    } else text += " as object " + npc.Name() + ", No dialog set, using default AI.";
    if (Allow(spawner.DebugFilter(), DebugLevel::Info)) Console::Log(Log::Class(spawner.GetType(), text));
}

// A name in the dialogue wins. A blank one, or "default" in any case, is replaced by the default
// for the type of character. Without an agent there is only a warning, and Welcome still sets the
// dialogue.
void ModuleNpcTaskSettings::SetNpcAi(TaskNpc& npc, std::string ai, const TaskSpawner& spawner) const {
    auto& agent = npc.AiAgent();
    if (!agent) {
        std::string text = "Could not set Ai on " + npc.Name() + ", npc does not contain an AI agent component.";
        if (Allow(spawner.DebugFilter(), DebugLevel::Warning)) Console::Warning(Log::Message(&spawner, text));
        return;
    }
    if (IsNullOrWhiteSpace(ai) || EqualsIgnoringCase(ai, "default")) {
        switch (npc.GetCharacterType()) {
            case CharacterType::Customer:
                ai = defaultCustomerAiName;
                break;
            case CharacterType::Colleague:
                ai = defaultColleagueAiName;
                break;
            case CharacterType::Manager:
                ai = defaultManagerAiName;
                break;
            default:
                agent->PerformBrainTransplant({}); // it says that they keep their own
                return agent->SetEnabled(true);
        }
    }
    // The name is tried as a resource id first, and only when that finds nothing is it passed to
    // Get.
    auto kernel = AIKernels::TryGetByResourceId(ai);
    agent->PerformBrainTransplant(kernel ? kernel : AIKernels::Get(ai));
    // After the transplant, so that an agent that was off starts with its new kernel.
    agent->SetEnabled(true);
}

void NpcSpawnController::Describe(TypeBuilder<NpcSpawnController>& type) {
    type.Field("dialogueCategories", &NpcSpawnController::dialogueCategories)
        .Field("defaultCustomerAiName", &NpcSpawnController::defaultCustomerAiName)
        .Field("defaultCollegeAiName", &NpcSpawnController::defaultCollegeAiName)
        .Field("defaultManagerAiName", &NpcSpawnController::defaultManagerAiName)
        .Refers(&NpcSpawnController::npcSettings);
}

void NpcSpawnController::ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) {
    auto given = As<ModuleNpcTaskSettings>(value);
    if (!given) RefuseSettings(value);
    // Kept without a copy, so controllers given the same settings also share their queue of
    // dialogues. The fields below only mirror them: changing a field later doesn't reach the
    // settings.
    npcSettings = given;
    dialogueCategories = given->dialogCategories;
    defaultCustomerAiName = given->defaultCustomerAiName;
    defaultCollegeAiName = given->defaultColleagueAiName;
    defaultManagerAiName = given->defaultManagerAiName;
    BaseClass::ApplyTaskSettings(value);
}

std::vector<std::string> NpcSpawnController::GetNpcNamesFromDialogueCategories(
    const std::vector<std::string>& categories) {
    return CharacterManager::NamesInDialogues(categories);
}

void NpcSpawnController::Created() {
    TaskSpawnControllerBase::Created();
    auto settings = New<ModuleNpcTaskSettings>();
    settings->spawnSettings = spawnSettings;
    // All fields go in before ApplyTaskSettings, which writes them back from the settings; one
    // left out here would lose its value there.
    settings->dialogCategories = dialogueCategories;
    settings->defaultCustomerAiName = defaultCustomerAiName;
    settings->defaultColleagueAiName = defaultCollegeAiName;
    settings->defaultManagerAiName = defaultManagerAiName;
    ApplyTaskSettings(settings);
}

}
