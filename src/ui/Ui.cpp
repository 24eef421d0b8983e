#include "ui/Ui.h"

#include "ui/components/InteractionAnimations.h"
#include "ui/components/XuiBindingMessageReceiver.h"
#include "ui/components/XuiButtonCollection.h"
#include "ui/components/XuiDialogPanels.h"
#include "ui/components/XuiDialogSelectablePool.h"
#include "ui/components/XuiMovable.h"
#include "ui/components/XuiQuickDecisionTimer.h"

namespace merivo {

void AddUi() {
    ui::AddInteractionAnimations();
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
}

}
