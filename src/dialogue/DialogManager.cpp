/*
 * Stands between the rest of the app and the controller: it finds dialogues by name, sets aside
 * participants that don't fit and passes the request on. OnAwake makes the controller and the
 * selector, so the calls that start, pause or end a dialogue need it to have run. The selector is
 * replaced only when Selector() notices that dialogues were loaded again.
 */
#include "dialogue/DialogManager.h"

#include "dialogue/DialogSelector.h"
#include "dialogue/DialogUtility.h"
#include "dialogue/model/Dialogs.h"
#include "dialogue/timeline/TimelineDriver.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "npc/characters/Character.h"
#include "services/config/DeveloperSettings.h"

namespace merivo {

static PerRun<bool> isLearnerBusy;

bool DialogManager::IsLearnerBusy() { return *isLearnerBusy; }
void DialogManager::SetLearnerBusy(bool value) { *isLearnerBusy = value; }

void DialogManager::Describe(TypeBuilder<DialogManager>& type) {
    type.Refers(&DialogManager::selector).Refers(&DialogManager::controller);
}

void DialogManager::OnAwake() {
    controller = New<DialogController>(Host().AddComponent<TimelineDriver>());
    selector = New<DialogSelector>(Dialogs::All());
    knownLoad = Dialogs::LoadCount();
}

void DialogManager::OnDestroyed() {
    BaseClass::OnDestroyed();
    // IsInDialog also covers a manager that is destroyed before it has a controller.
    if (IsInDialog()) EndDialog();
}

const Ref<DialogSelector>& DialogManager::Selector() {
    // Stores the new count and compares the old one. With 1 known and 2 loads it stores 2 and goes
    // on; the next call finds 2 equal to 2 and returns at once. A load is thus looked at once,
    // even if the old selector is then kept.
    if (std::exchange(knownLoad, Dialogs::LoadCount()) == Dialogs::LoadCount()) return selector;
    // Authors see at once what they have changed.
    if (!selector->GetDialogs().empty() && !Settings::Get<DeveloperSettings>().bringNewContent) return selector;
    auto former = std::exchange(selector, New<DialogSelector>(Dialogs::All()));
    // The new selector is built from the loaded dialogues, so an override has to be carried over
    // by hand or it would be lost.
    if (former->DialogSelectionOverride()) selector->SetDialogSelectionOverride(former->DialogSelectionOverride());
    return selector;
}

bool DialogManager::StartDialog(const std::string& name, const std::vector<Ref<Character>>& characters) {
    if (name.empty()) {
        Console::Error("Tried to start dialog with no name");
        return false;
    }
    auto dialog = Dialogs::GetDialog(name);
    if (!dialog) {
        Console::Error("Dialog '" + name + "' not found");
        return false;
    }
    return StartDialog(dialog, {characters.begin(), characters.end()});
}

bool DialogManager::StartDialog(const Ref<Dialog>& dialog, std::vector<Ref<IDialogParticipant>> participants) {
    bool isComplete = std::ranges::all_of(participants, [](auto& each) { return static_cast<bool>(each); });
    // A single null empties the whole list, and Start then looks for characters itself.
    if (!isComplete) participants.clear();
    if (dialog && !participants.empty() && !DialogUtility::ValidateParticipantArchetypes(*dialog, participants)) {
        Console::Warning("Supplied dialog-participants invalid");
        participants.clear();
    }
    return controller->Start(dialog, std::move(participants));
}

// The node must not be null. One without a dialogue is refused by Start.
bool DialogManager::StartDialogFromNode(const Ref<DialogNode>& node) {
    return controller->Start(node->dialog, {}, node);
}

void DialogManager::PauseDialog(bool waitUntilNodeCompletes) {
    // Warns here and passes true, so that the controller doesn't warn a second time.
    if (!waitUntilNodeCompletes) DialogController::WarnOfSchedule();
    controller->PauseDialog(true);
}

Promise<> DialogManager::PauseDialog() {
    auto& context = controller->GetDialogContext();
    return context ? context->Pause() : Promise<>::Rejected(CancelledException("No dialog active"));
}

}
