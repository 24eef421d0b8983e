#include "gui/Gui.h"

#include "gui/Fader.h"
#include "gui/panels/FullscreenPanel.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "gui/panels/MultiStatePanel.h"
#include "gui/panels/PanelResizer.h"
#include "gui/panels/PanelSupervisor.h"
#include "gui/panels/TwoStatePanel.h"

namespace merivo {

void AddGui() {
    Types::Add<Fader>();
    Types::Add<PanelHelper>();
    Types::Add<TwoStatePanel>();
    Types::Add<FullscreenPanel>();
    Types::Add<FullscreenPanelSlideshow>();
    Types::Add<MultiStatePanel>();
    Types::Add<PanelResizer>();
}

}
