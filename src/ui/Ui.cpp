/*
 * Registers the component types of the UI library and hooks the theme into resource loading. It
 * runs straight through once called: interaction animations, other components, feedback, then
 * theme and styling. Nothing is created on a screen here; the types only become known, so that
 * documents can name them.
 */
#include "ui/Ui.h"

#include "services/content/ResourceProvider.h"
#include "ui/components/AspectRatioPreserver.h"
#include "ui/components/InteractionAnimations.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/PointerReactionApplier.h"
#include "ui/components/Registry.h"
#include "ui/components/XuiBindingMessageReceiver.h"
#include "ui/components/XuiButtonCollection.h"
#include "ui/components/XuiDialogPanels.h"
#include "ui/components/XuiDialogSelectablePool.h"
#include "ui/components/XuiMovable.h"
#include "ui/components/XuiQuickDecisionTimer.h"
#include "ui/components/XuiStickyScroll.h"
#include "ui/feedback/BlingMaster.h"
#include "ui/feedback/FloatyNotificationHandler.h"
#include "ui/feedback/FloatyTextTester.h"
#include "ui/feedback/PunchTween.h"
#include "ui/feedback/StreakBonus.h"
#include "ui/styling/CssSource.h"
#include "ui/styling/FrondleElement.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/Styler.h"
#include "ui/styling/ThemeSheet.h"

namespace merivo {

void AddUi() {
    // These live in a namespace of their own and keep their list beside their code, so a new
    // animation is added there and not below.
    ui::AddInteractionAnimations();
    // A component that is in none of these lists can't be named by a document, so a new class has
    // to be entered as well as written.
    Types::Add<AspectRatioPreserver, LoadingScreen, LoadingWidgetSpinner, PointerReactionApplier, RegistryDemo,
               XuiBindingMessageReceiver, XuiButton, XuiButtonCollection, XuiDialogPanel, XuiDialogSelectablePool,
               XuiMovable, XuiMovableSlideShow, XuiNpcDialogPanel, XuiQuickDecisionTimer, XuiSelectableButton,
               XuiSelectableDialogNode, XuiSelectedNodePanel, XuiShowable, XuiStickyScroll, XuiStickyScrollItem>();

    Types::Add<BlingMaster, FloatyNotificationHandler, FloatyTextTester, ParticleCollectionAsset, PunchTweenBehaviour,
               StreakBonusIcon, StreakBonusView, StreakBonusViewManager>();

    ThemeSheet::NameColors(nullptr);
    // HandleThemeReady is only handed over here, to be called for the "Theme" resource, which is
    // asked for before login. The first text names the reader and the second its consumer.
    ResourceProvider::AddReader({"ThemeSheet.HandleThemeReady",
                                 std::string(ThemeSheet::ConsumerId),
                                 {"Theme", AccessMoment::BeforeLogin, true},
                                 &ThemeSheet::HandleThemeReady});
    StyleAppliers::Add();
    Types::Add<CssSources, FrondleElement, FrondleTextClass, Frondler, HierarchyElement, HierarchyRoot,
               PackagedFileCssSource, StringCssSource, ThemeCssSource>();
}

}
