/*
 * Registers the flow nodes and components of the scenario room, so that documents can refer to
 * them by name. It creates no component and subscribes to nothing. The nodes' own functions run
 * first, followed by the component classes in groups that largely follow the folders included
 * above. The compiler doesn't notice a class that is left out of these lists, so a new component
 * has to be added by hand.
 */
#include "app/scenario/Scenarios.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/dialogue/DialogCamera.h"
#include "app/scenario/dialogue/DialogueListener.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/hud/HiddenByQuiz.h"
#include "app/scenario/hud/KeysHint.h"
#include "app/scenario/hud/ScoreDisplay.h"
#include "app/scenario/hud/StreakDisplay.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/minigames/DialogueElementPlayer.h"
#include "app/scenario/minigames/MinigameButtons.h"
#include "app/scenario/minigames/RankingPanel.h"
#include "app/scenario/nodes/ScenarioNodes.h"
#include "app/scenario/scene/MapViewManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "app/scenario/scene/SceneObjects.h"
#include "app/scenario/scene/Testers.h"
#include "app/scenario/scene/VideoController.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "app/scenario/tasks/FloorGaze.h"
#include "app/scenario/tasks/MinigameNode.h"
#include "app/scenario/tasks/NpcSpawnController.h"

namespace merivo {

void AddScenarios() {
    // Nodes have registration functions of their own. AdvanceNavNode and MinigameNode are
    // nevertheless listed among the classes below, so a name that ends in Node doesn't tell where
    // it is registered.
    AddScenarioNodes();
    AddAssignmentNodes();

    // A header can bring more than one class: VirtualCharacterManager is declared beside
    // CharacterManager. The includes are therefore no complete checklist for these lists.
    Types::Add<AdvanceNavNode, CharacterManager, NpcClothingEnabler, NpcDialogFocus, TaskNpc,
               VirtualCharacterManager>();
    Types::Add<DialogCamera, DialogueFeedbackPanel, DialogueListener, DialogueQuickDecisionTimer,
               DialogueReflectionPanel, DialogueSelectionView, NpcDialoguePanel>();
    Types::Add<ChallengePopupHandler, ChallengeViewCompacted, ChallengeViewExpanded, ChallengeViewIcon,
               ChallengeViewManager, HiddenByQuiz, KeysHint, ScoreBar, ScoreBarBubbleSpawner, ScoreStarDisplay,
               ScoreTester, StreakDisplay>();
    Types::Add<ModuleManager, Objective, ObjectivesManager, PerfectDialogueStreakBonusCatcher, ScoreManager>();
    Types::Add<DialogueElementPlayer, MinigameGuiButton, MinigameGuiButtonManager, RankingPanel,
               RankingSelectionView>();
    Types::Add<CameraEffects, CameraScenePoint, DoorController, MapViewManager, ParticleTester, RegisteredSceneObject,
               ScenarioSceneObjectEnabler, ScenePoint, SceneRegion, SceneSpawnPoint, SoundTester, TwoStateObject,
               VideoController>();
    // The classes are template arguments, so a renamed or removed one breaks the build here,
    // unlike one that was forgotten.
    Types::Add<Disorder, FindTaskManager, FloorGaze, MinigameNode, MinigameSpawnController, NpcSpawnController, TaskPin,
               TaskPinSettings>();
}

}
