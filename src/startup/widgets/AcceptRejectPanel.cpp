#include "startup/widgets/AcceptRejectPanel.h"

namespace merivo {

void AcceptRejectPanel::Describe(TypeBuilder<AcceptRejectPanel>& type) {
    type.Property("Title", &AcceptRejectPanel::title)
        .Property("Question", &AcceptRejectPanel::question)
        .Property("AcceptButtonText", &AcceptRejectPanel::acceptButtonText)
        .Property("RejectButtonText", &AcceptRejectPanel::rejectButtonText)
        .Property("AcceptCommand", &AcceptRejectPanel::AcceptCommand)
        .Property("RejectCommand", &AcceptRejectPanel::RejectCommand)
        .Refers(&AcceptRejectPanel::acceptCommand)
        .Refers(&AcceptRejectPanel::rejectCommand)
        .Refers(&AcceptRejectPanel::promptResultPromise);
}

Promise<bool> AcceptRejectPanel::GetChoice() {
    if (promptResultPromise) promptResultPromise.Reject(CancelledException("Another question took its place."));
    promptResultPromise = Promise<bool>("AcceptRejectPanel");
    Show();
    return promptResultPromise;
}

const Ref<ButtonCommand>& AcceptRejectPanel::AcceptCommand() {
    if (!acceptCommand) acceptCommand = New<ButtonCommand>(Bind<&AcceptRejectPanel::Accept>(this));
    return acceptCommand;
}

const Ref<ButtonCommand>& AcceptRejectPanel::RejectCommand() {
    if (!rejectCommand) rejectCommand = New<ButtonCommand>(Bind<&AcceptRejectPanel::Reject>(this));
    return rejectCommand;
}

void AcceptRejectPanel::SetChoice(bool isAccepted) {
    auto asked = promptResultPromise;
    if (!asked || !asked.IsPending()) return;
    if (auto panel = Supervised()) {
        panel->HideP().Then(this, [=] { asked.Resolve(isAccepted); });
    } else {
        Hide();
        asked.Resolve(isAccepted);
    }
}

}
