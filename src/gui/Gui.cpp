/*
 * Registers the types of the user interface by passing them to Types::Add, in one call for each
 * group of the headers above. AddGui takes nothing, returns nothing and holds no state. The lists
 * are kept by hand: an include only brings a type into view, and its name must also stand in one
 * of the calls to be registered here.
 */
#include "gui/Gui.h"

#include "gui/ApplicationQuitButton.h"
#include "gui/CanvasToWorldAnchor.h"
#include "gui/Fader.h"
#include "gui/SpriteCatalog.h"
#include "gui/TabNavigationGroup.h"
#include "gui/graphics/BackgroundImage.h"
#include "gui/graphics/Border.h"
#include "gui/graphics/BoxShadow.h"
#include "gui/graphics/CircleGraphic.h"
#include "gui/graphics/CircleShadow.h"
#include "gui/graphics/GradientGraphic.h"
#include "gui/graphics/MaterialShadowCoordinator.h"
#include "gui/graphics/RadialGradient.h"
#include "gui/graphics/RoundedBorder.h"
#include "gui/graphics/RoundedImage.h"
#include "gui/graphics/Slideshow.h"
#include "gui/graphics/TiledImage.h"
#include "gui/graphics/TooltipStem.h"
#include "gui/graphics/UIGradient.h"
#include "gui/motion/GlidingHeight.h"
#include "gui/panels/AnswerLayout.h"
#include "gui/panels/FullscreenPanel.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "gui/panels/GivesWay.h"
#include "gui/panels/MultiStatePanel.h"
#include "gui/panels/OtherPlace.h"
#include "gui/panels/PanelResizer.h"
#include "gui/panels/PanelSupervisor.h"
#include "gui/panels/SafePadding.h"
#include "gui/panels/ScreenFiller.h"
#include "gui/panels/TurnsWithLanguage.h"
#include "gui/panels/TwoStatePanel.h"
#include "gui/panels/WaitingSign.h"
#include "gui/scrolling/ContentHeight.h"
#include "gui/scrolling/ScrollByKeys.h"
#include "gui/scrolling/ScrollRectEdgeElementFader.h"
#include "gui/scrolling/ScrollRectEventHelper.h"
#include "gui/scrolling/ScrollRectSnapper.h"
#include "gui/texts/LocalizedUIText.h"
#include "gui/texts/LocalizedUiImage.h"
#include "gui/texts/RichTextPulses.h"
#include "gui/texts/RichTextRevealEffect.h"

namespace merivo {

void AddGui() {
    Types::Add<ApplicationQuitButton, CanvasToWorldAnchor, Fader, SpriteCatalog, TabNavigationGroup>();
    // RadialGradientBeams has no include of its own name, so it comes in through another header.
    Types::Add<BackgroundImage, Border, BoxShadow, CircleGraphic, CircleShadow, GradientGraphic,
               MaterialShadowCoordinator, RadialGradient, RadialGradientBeams, RoundedBorder, RoundedImage, Slideshow,
               TiledImage, TooltipStem, UIGradient>();
    Types::Add<GlidingHeight>();
    // PanelHelper is listed though no header above is named after it, while PanelSupervisor.h is
    // included without a type of that name in the call.
    Types::Add<AnswerLayout, FullscreenPanel, FullscreenPanelSlideshow, GivesWay, MultiStatePanel, OtherPlace,
               PanelHelper, PanelResizer, SafePadding, ScreenFiller, TurnsWithLanguage, TwoStatePanel, WaitingSign>();
    Types::Add<ContentHeight, ScrollByKeys, ScrollRectEdgeElementFader, ScrollRectEventHelper, ScrollRectSnapper>();
    // The bulge and colour effects have no includes of their own names either; RichTextPulses.h is
    // the one text header without a namesake here.
    Types::Add<BulgeRichTextEffect, ColorRichTextEffect, LocalizedUiImage, LocalizedUIText, RichTextRevealEffect>();
}

}
