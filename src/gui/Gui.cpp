#include "gui/Gui.h"

#include "gui/Fader.h"
#include "gui/panels/FullscreenPanel.h"
#include "gui/panels/PanelSupervisor.h"
#include "gui/panels/TwoStatePanel.h"

namespace merivo {

void AddGui() {
    Types::Add<Fader>();
    Types::Add<PanelHelper>();
    Types::Add<TwoStatePanel>();
    Types::Add<FullscreenPanel>();
}

}
