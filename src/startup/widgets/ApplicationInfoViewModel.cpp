/*
 * Gives bindings two commands by name, each handed out by ButtonCommand::Once from the field it is
 * kept in. Pressing them leads to Open and Close, which show and hide this very panel.
 */
#include "startup/widgets/ApplicationInfoViewModel.h"

namespace merivo {

void ApplicationInfoViewModel::Describe(TypeBuilder<ApplicationInfoViewModel>& type) {
    type.Property("OpenPanelCommand", &ApplicationInfoViewModel::OpenPanelCommand)
        .Property("ClosePanelCommand", &ApplicationInfoViewModel::ClosePanelCommand)
        .Refers(&ApplicationInfoViewModel::openPanelCommand)
        .Refers(&ApplicationInfoViewModel::closePanelCommand);
}

// The field is passed along so that repeated reads share one command.
const Ref<ButtonCommand>& ApplicationInfoViewModel::OpenPanelCommand() {
    return ButtonCommand::Once(openPanelCommand, Bind<&ApplicationInfoViewModel::Open>(this));
}

const Ref<ButtonCommand>& ApplicationInfoViewModel::ClosePanelCommand() {
    return ButtonCommand::Once(closePanelCommand, Bind<&ApplicationInfoViewModel::Close>(this));
}

}
