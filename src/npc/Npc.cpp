#include "npc/Npc.h"

#include "npc/appearance/CharacterAnimations.h"
#include "npc/appearance/CharacterMeshSetup.h"
#include "npc/appearance/Expressions.h"
#include "npc/appearance/HeadController.h"
#include "npc/appearance/HeldThing.h"
#include "npc/appearance/LipSync.h"
#include "npc/behaviour/AIConditions.h"
#include "npc/behaviour/AIKernel.h"
#include "npc/behaviour/tasks/CharacterTasks.h"
#include "npc/behaviour/tasks/FlowTasks.h"
#include "npc/behaviour/tasks/MovementTasks.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterFactory.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/characters/Mindset.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/NavigationNode.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

/// What documents of behaviour are made of.
static void AddBehaviour() {
    Types::Add<AIStateExit>();
    Types::Add<AIStateExitCondition>();
    Types::Add<AIStateExitEvent>();
    Types::Add<AIState>();
    Types::Add<AIEventState>();
    Types::Add<AIEventAnd>();
    Types::Add<AIEventOr>();
    Types::Add<AIEventCallback>();
    Types::Add<AIEventHasTag>();
    Types::Add<AIEventIsMouseOver>();
    Types::Add<AIEventPlayerCanInteract>();
    Types::Add<AIEventPlayerInConversation>();
    Types::Add<AIEventPlayerHasTag>();
    Types::Add<AIEventProperty>();
    Types::Add<AIEventCustomEvent>();
    Types::Add<AIEventTouchTap>();
    Types::Add<AIEventMouseDown>();
    Types::Add<AIEventMouseEnter>();
    Types::Add<AIEventMouseLeave>();
    Types::Add<AIEventMouseUp>();
    Types::Add<AIConditionAnd>();
    Types::Add<AIConditionOr>();
    Types::Add<AIConditionPlayerCanInteract>();
    Types::Add<AIConditionPlayerInConversation>();
    Types::Add<AIConditionDistance>();
    Types::Add<AIConditionTag>();
    Types::Add<AIConditionProperty>();
    Types::Add<AIConditionRandom>();
    Types::Add<AITaskFireEvent>();
    Types::Add<AITaskFireGlobalEvent>();
    Types::Add<AITaskStartEventTimer>();
    Types::Add<AITaskStopEventTimer>();
    Types::Add<AITaskCallback>();
    Types::Add<AITaskSendMessage>();
    Types::Add<AITaskYield>();
    Types::Add<AITaskWaitForYield>();
    Types::Add<AITaskStopOtherStates>();
    Types::Add<AITaskWait>();
    Types::Add<AITaskIdle>();
    Types::Add<AITaskSetAnimatorBool>();
    Types::Add<AITaskSetAnimatorFloat>();
    Types::Add<AITaskShowCombatText>();
    Types::Add<AITaskTODO>();
    Types::Add<AITaskAddTag>();
    Types::Add<AITaskRemoveTag>();
    Types::Add<AITaskSetProperty>();
    Types::Add<AITaskManipulateProperty>();
    Types::Add<AITaskModifyMindset>();
    Types::Add<AITaskModifyScore>();
    Types::Add<AITaskShowInfo>();
    Types::Add<AITaskStartDialog>();
    Types::Add<AITaskEnableDialog>();
    Types::Add<AITaskDisableDialog>();
    Types::Add<AITaskChangeMousePointer>();
    Types::Add<AITaskPushMousePointer>();
    Types::Add<AITaskPopMousePointer>();
    Types::Add<AITaskSetCharacterIcon>();
    Types::Add<AITaskSetActive>();
    Types::Add<AITaskStartLookAt>();
    Types::Add<AITaskStopLookAt>();
    Types::Add<AITaskSetNavigationTarget>();
    Types::Add<AITaskMoveToTarget>();
    Types::Add<AITaskEnterQueueAtNode>();
    Types::Add<AITaskExitQueueFromNode>();
}

void AddNpc() {
    ResourceProvider::AddReader({"Character.Initialize", std::string(Character::ConsumerId), "Characters",
                                 &Character::Initialize, "Actor Bundles", &Character::GetResources, true});
    ResourceProvider::AddReader({"AIKernels.InitializeAIKernels",
                                 std::string(AIKernels::ConsumerId),
                                 {"Kernels", AccessMoment::AfterLoginDeferred},
                                 &AIKernels::InitializeAIKernels,
                                 {},
                                 {},
                                 true});
    AddBehaviour();

    Types::Add<AIAgent>();
    Types::Add<Character>();
    Types::Add<CharacterAnimations>();
    Types::Add<CharacterFactory>();
    Types::Add<CharacterFactorySpawnPoint>();
    Types::Add<CharacterHandsControllerIK>();
    Types::Add<CharacterIcons>();
    Types::Add<CharacterMeshSetup>();
    Types::Add<Expressions>();
    Types::Add<HeadController>();
    Types::Add<HeldThing>();
    Types::Add<LipSync>();
    Types::Add<Mindsets>();
    Types::Add<MindsetView>();
    Types::Add<NavigationNode>();
    Types::Add<NPCNavigator>();
    Types::Add<QueueNavigationNode>();
    Types::Add<SpawnPoint>();
}

}
