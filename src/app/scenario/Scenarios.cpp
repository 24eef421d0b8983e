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
    AddScenarioNodes();
    AddAssignmentNodes();

    Types::Add<AdvanceNavNode>();
    Types::Add<CameraEffects>();
    Types::Add<CameraScenePoint>();
    Types::Add<ChallengePopupHandler>();
    Types::Add<ChallengeViewCompacted>();
    Types::Add<ChallengeViewExpanded>();
    Types::Add<ChallengeViewIcon>();
    Types::Add<ChallengeViewManager>();
    Types::Add<CharacterManager>();
    Types::Add<DialogCamera>();
    Types::Add<DialogueElementPlayer>();
    Types::Add<DialogueFeedbackPanel>();
    Types::Add<DialogueListener>();
    Types::Add<DialogueQuickDecisionTimer>();
    Types::Add<DialogueReflectionPanel>();
    Types::Add<DialogueSelectionView>();
    Types::Add<Disorder>();
    Types::Add<DoorController>();
    Types::Add<FindTaskManager>();
    Types::Add<FloorGaze>();
    Types::Add<HiddenByQuiz>();
    Types::Add<KeysHint>();
    Types::Add<MapViewManager>();
    Types::Add<MinigameGuiButton>();
    Types::Add<MinigameGuiButtonManager>();
    Types::Add<MinigameNode>();
    Types::Add<MinigameSpawnController>();
    Types::Add<ModuleManager>();
    Types::Add<NpcClothingEnabler>();
    Types::Add<NpcDialogFocus>();
    Types::Add<NpcDialoguePanel>();
    Types::Add<NpcSpawnController>();
    Types::Add<Objective>();
    Types::Add<ObjectivesManager>();
    Types::Add<ParticleTester>();
    Types::Add<PerfectDialogueStreakBonusCatcher>();
    Types::Add<RankingPanel>();
    Types::Add<RankingSelectionView>();
    Types::Add<RegisteredSceneObject>();
    Types::Add<ScenarioSceneObjectEnabler>();
    Types::Add<ScenePoint>();
    Types::Add<SceneRegion>();
    Types::Add<SceneSpawnPoint>();
    Types::Add<ScoreBar>();
    Types::Add<ScoreBarBubbleSpawner>();
    Types::Add<ScoreManager>();
    Types::Add<ScoreStarDisplay>();
    Types::Add<ScoreTester>();
    Types::Add<SoundTester>();
    Types::Add<StreakDisplay>();
    Types::Add<TaskNpc>();
    Types::Add<TaskPin>();
    Types::Add<TaskPinSettings>();
    Types::Add<TwoStateObject>();
    Types::Add<VideoController>();
    Types::Add<VirtualCharacterManager>();
}

}
