#include "startup/widgets/ApplicationInfoViewModel.h"

namespace merivo {

void ApplicationInfoViewModel::Describe(TypeBuilder<ApplicationInfoViewModel>& type) {
    type.Property("OpenPanelCommand", &ApplicationInfoViewModel::OpenPanelCommand)
        .Property("ClosePanelCommand", &ApplicationInfoViewModel::ClosePanelCommand)
        .Refers(&ApplicationInfoViewModel::openPanelCommand)
        .Refers(&ApplicationInfoViewModel::closePanelCommand);
}

const Ref<ButtonCommand>& ApplicationInfoViewModel::OpenPanelCommand() {
    if (!openPanelCommand) openPanelCommand = New<ButtonCommand>(Bind<&ApplicationInfoViewModel::Open>(this));
    return openPanelCommand;
}

const Ref<ButtonCommand>& ApplicationInfoViewModel::ClosePanelCommand() {
    if (!closePanelCommand) closePanelCommand = New<ButtonCommand>(Bind<&ApplicationInfoViewModel::Close>(this));
    return closePanelCommand;
}

}
