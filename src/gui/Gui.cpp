#include "gui/Gui.h"

#include "gui/ApplicationQuitButton.h"
#include "gui/CanvasToWorldAnchor.h"
#include "gui/Fader.h"
#include "gui/SpriteCatalog.h"
#include "gui/TabNavigationGroup.h"
#include "gui/panels/FullscreenPanel.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "gui/panels/MultiStatePanel.h"
#include "gui/panels/PanelResizer.h"
#include "gui/panels/PanelSupervisor.h"
#include "gui/panels/TwoStatePanel.h"
#include "gui/scrolling/ScrollRectEdgeElementFader.h"
#include "gui/scrolling/ScrollRectEventHelper.h"
#include "gui/scrolling/ScrollRectSnapper.h"
#include "gui/texts/LocalizedUIText.h"
#include "gui/texts/LocalizedUiImage.h"
#include "gui/texts/RichTextPulses.h"
#include "gui/texts/RichTextRevealEffect.h"

namespace merivo {

void AddGui() {
    Types::Add<ApplicationQuitButton>();
    Types::Add<BulgeRichTextEffect>();
    Types::Add<CanvasToWorldAnchor>();
    Types::Add<ColorRichTextEffect>();
    Types::Add<Fader>();
    Types::Add<FullscreenPanel>();
    Types::Add<FullscreenPanelSlideshow>();
    Types::Add<LocalizedUIText>();
    Types::Add<LocalizedUiImage>();
    Types::Add<MultiStatePanel>();
    Types::Add<PanelHelper>();
    Types::Add<PanelResizer>();
    Types::Add<RichTextRevealEffect>();
    Types::Add<ScrollRectEdgeElementFader>();
    Types::Add<ScrollRectEventHelper>();
    Types::Add<ScrollRectSnapper>();
    Types::Add<SpriteCatalog>();
    Types::Add<TabNavigationGroup>();
    Types::Add<TwoStatePanel>();
}

}
