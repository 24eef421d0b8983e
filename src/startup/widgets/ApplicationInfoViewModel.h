#pragma once

#include "binding/Command.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// A panel about the app, with commands that open and close it.
class ApplicationInfoViewModel final : public ObservablePanel {
    TYPE(ApplicationInfoViewModel, ObservablePanel)
    static void Describe(TypeBuilder<ApplicationInfoViewModel>& type);

public:
    const Ref<ButtonCommand>& OpenPanelCommand();
    const Ref<ButtonCommand>& ClosePanelCommand();

private:
    void Open() { Show(); }
    void Close() { Hide(); }
    Ref<ButtonCommand> openPanelCommand, closePanelCommand;
};

}
