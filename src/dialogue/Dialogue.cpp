#include "dialogue/Dialogue.h"

#include "dialogue/DialogManager.h"
#include "dialogue/DialogNodeSelectionTracking.h"
#include "dialogue/DialogueCameraManager.h"
#include "dialogue/model/Dialogs.h"
#include "dialogue/timeline/TimelineCallback.h"
#include "dialogue/timeline/TimelineDriver.h"
#include "dialogue/timeline/TimelineItems.h"
#include "dialogue/views/DialogAlternativeSelectionView.h"
#include "dialogue/views/DialogPanel.h"
#include "dialogue/views/DialogReflectionPanel.h"
#include "dialogue/views/DialogSelectionTimer.h"
#include "dialogue/views/FeedbackHandlerPanel.h"
#include "dialogue/views/NPCDialogPanel.h"
#include "engine/scene/Scene.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddDialogue() {
    ResourceProvider::AddReader({"Dialogs.Initialize", std::string(Dialogs::ConsumerId), "Dialogs",
                                 &Dialogs::Initialize, "Dialog Resources", &Dialogs::GetResources, true});
    Scenes::AfterFirst(&DialogNodeSelectionTracking::AutoInit);

    Types::Add<DialogManager>();
    Types::Add<DialogueCameraManager>();
    Types::Add<TimelineCallback>();
    Types::Add<TimelineDriver>();

    Types::Add<DialogAlternativeSelectionView>();
    Types::Add<DialogPanel>();
    Types::Add<DialogReflectionPanel>();
    Types::Add<DialogSelectionTimer>();
    Types::Add<FeedbackHandlerPanel>();
    Types::Add<NPCDialogPanel>();
    Types::Add<SelectableDialogNodeAlternative>();

    // What dialogues name
    Types::Add<GameActionSetProperty>();
    Types::Add<GameActionSetCharacterPortraitText>();
    Types::Add<TimelineItemCallback>();
    Types::Add<TimelineItemFadeIn>();
    Types::Add<TimelineItemFadeOut>();
    Types::Add<TimelineItemPlayNPCAnimation>();
    Types::Add<TimelineItemPlayNPCFacialAnimation>();
    Types::Add<TimelineItemPlayPlayerAnimation>();
    Types::Add<TimelineItemPlayPlayerFacialAnimation>();
    Types::Add<TimelineItemSetCameraPreset>();
    Types::Add<TimelineItemSetLookAt>();
    Types::Add<TimelineItemSetNPCMood>();
}

}
