#pragma once

#include "app/scenario/tasks/TaskSpawnControllerBase.h"

namespace merivo {

class Dialog;
class TaskNpc;

/// Brings in those whom the dialogues of some categories name, each with a dialogue and a behaviour. With an identifier
/// it is only the one of that name.
class ModuleNpcTaskSettings final : public ModuleTaskSettings {
    TYPE(ModuleNpcTaskSettings, ModuleTaskSettings)
public:
    std::vector<Ref<ITask>> FindTasks(const std::vector<std::string>& names) override;
    std::vector<std::string> Identifiers() const override {
        return spawnSettings.taskIdentifier.empty() ? std::vector<std::string>() : ModuleTaskSettings::Identifiers();
    }
    void Spawn(const Ref<ITask>& task, TaskSpawner& spawner) override;
    /// Who was talked with comes again only after having left.
    std::vector<TaskState> RefillTaskStates() const override { return {TaskState::Inactive}; }

    /// What this person has to say the next time that they come; none when there is nothing.
    Ref<Dialog> TryGetDialogueForNpc(const std::string& npcName);
    void SetNpcAi(TaskNpc& npc, std::string ai, const TaskSpawner& spawner) const;

    std::vector<std::string> dialogCategories;
    /// The behaviour of those whose dialogue names none.
    std::string defaultCustomerAiName = "NoTalkCustomer", defaultColleagueAiName = "NoTalkCustomer",
                defaultManagerAiName = "NoTalkCustomer";

private:
    void FindDialogs();
    void Welcome(TaskNpc& npc, const TaskSpawner& spawner);

    std::vector<Ref<Dialog>> dialogs;
};

class NpcSpawnController final : public TaskSpawnControllerBase {
    TYPE(NpcSpawnController, TaskSpawnControllerBase)
    static void Describe(TypeBuilder<NpcSpawnController>& type);

public:
    /// Only those for NPCs.
    void ApplyTaskSettings(const Ref<ModuleTaskSettings>& value) override;
    static std::vector<std::string> GetNpcNamesFromDialogueCategories(const std::vector<std::string>& categories);
    Ref<Dialog> TryGetDialogueForNpc(const std::string& npcName) { return npcSettings->TryGetDialogueForNpc(npcName); }
    /// Without a name, the default one of its type.
    void SetNpcAi(TaskNpc& npc, const std::string& ai) const { npcSettings->SetNpcAi(npc, ai, *this); }

protected:
    void Created() override;

private:
    Ref<ModuleNpcTaskSettings> npcSettings = New<ModuleNpcTaskSettings>();
    std::vector<std::string> dialogueCategories;
    std::string defaultCustomerAiName = "NoTalkCustomer", defaultCollegeAiName = "NoTalkCustomer",
                defaultManagerAiName = "NoTalkCustomer";
};

}
