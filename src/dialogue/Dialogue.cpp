/*
 * Connects dialogues to the engine in one call. The resource provider gets the functions of
 * Dialogs as a reader, Scenes gets the start of the selection tracking, and Types gets the classes
 * in three groups: managers and timeline parts, views, and the actions and timeline items that
 * dialogue content names. A new action or timeline item for use in content belongs in the last
 * group.
 */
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
    // Handed over as a function and not called here, since the tracking is meant to start only
    // after the first scene.
    Scenes::AfterFirst(&DialogNodeSelectionTracking::AutoInit);

    Types::Add<DialogManager, DialogueCameraManager, TimelineCallback, TimelineDriver>();

    Types::Add<DialogAlternativeSelectionView, DialogPanel, DialogReflectionPanel, DialogSelectionTimer,
               FeedbackHandlerPanel, NPCDialogPanel, SelectableDialogNodeAlternative>();

    // What dialogues name
    Types::Add<GameActionSetProperty, GameActionSetCharacterPortraitText, TimelineItemCallback, TimelineItemFadeIn,
               TimelineItemFadeOut, TimelineItemPlayNPCAnimation, TimelineItemPlayNPCFacialAnimation,
               TimelineItemPlayPlayerAnimation, TimelineItemPlayPlayerFacialAnimation, TimelineItemSetCameraPreset,
               TimelineItemSetLookAt, TimelineItemSetNPCMood>();
}

}
