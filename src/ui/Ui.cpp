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
    ui::AddInteractionAnimations();
    Types::Add<AspectRatioPreserver>();
    Types::Add<LoadingScreen>();
    Types::Add<LoadingWidgetSpinner>();
    Types::Add<PointerReactionApplier>();
    Types::Add<RegistryDemo>();
    Types::Add<XuiBindingMessageReceiver>();
    Types::Add<XuiButton>();
    Types::Add<XuiButtonCollection>();
    Types::Add<XuiDialogPanel>();
    Types::Add<XuiDialogSelectablePool>();
    Types::Add<XuiMovable>();
    Types::Add<XuiMovableSlideShow>();
    Types::Add<XuiNpcDialogPanel>();
    Types::Add<XuiQuickDecisionTimer>();
    Types::Add<XuiSelectableButton>();
    Types::Add<XuiSelectableDialogNode>();
    Types::Add<XuiSelectedNodePanel>();
    Types::Add<XuiShowable>();
    Types::Add<XuiStickyScroll>();
    Types::Add<XuiStickyScrollItem>();

    Types::Add<BlingMaster>();
    Types::Add<FloatyNotificationHandler>();
    Types::Add<FloatyTextTester>();
    Types::Add<ParticleCollectionAsset>();
    Types::Add<PunchTweenBehaviour>();
    Types::Add<StreakBonusIcon>();
    Types::Add<StreakBonusView>();
    Types::Add<StreakBonusViewManager>();

    ThemeSheet::NameColors(nullptr);
    ResourceProvider::AddReader({"ThemeSheet.HandleThemeReady",
                                 std::string(ThemeSheet::ConsumerId),
                                 {"Theme", AccessMoment::BeforeLogin, true},
                                 &ThemeSheet::HandleThemeReady});
    StyleAppliers::Add();
    Types::Add<CssSources>();
    Types::Add<FrondleElement>();
    Types::Add<FrondleTextClass>();
    Types::Add<Frondler>();
    Types::Add<HierarchyElement>();
    Types::Add<HierarchyRoot>();
    Types::Add<PackagedFileCssSource>();
    Types::Add<StringCssSource>();
    Types::Add<ThemeCssSource>();
}

}
