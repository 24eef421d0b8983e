/*
 * Registers what characters need: two readers of content with ResourceProvider, and the classes of
 * behaviour, appearance, characters and navigation with Types. AddNpc is the one entry point and
 * calls AddBehaviour on its way. Functions such as Character::Initialize are only handed over by
 * address here and not called.
 */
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
    // A class that documents of behaviour refer to belongs in one of the calls of this function.
    Types::Add<AIStateExit, AIStateExitCondition, AIStateExitEvent, AIState, AIEventState>();
    Types::Add<AIEventAnd, AIEventOr, AIEventCallback, AIEventHasTag, AIEventIsMouseOver, AIEventPlayerCanInteract,
               AIEventPlayerInConversation, AIEventPlayerHasTag, AIEventProperty, AIEventCustomEvent, AIEventTouchTap,
               AIEventMouseDown, AIEventMouseEnter, AIEventMouseLeave, AIEventMouseUp>();
    // Conditions and events are separate classes even where their names are alike:
    // AIConditionPlayerCanInteract and AIEventPlayerCanInteract each need their own entry.
    Types::Add<AIConditionAnd, AIConditionOr, AIConditionPlayerCanInteract, AIConditionPlayerInConversation,
               AIConditionDistance, AIConditionTag, AIConditionProperty, AIConditionRandom>();
    // The tasks take up this call and the two after it.
    Types::Add<AITaskFireEvent, AITaskFireGlobalEvent, AITaskStartEventTimer, AITaskStopEventTimer, AITaskCallback,
               AITaskSendMessage, AITaskYield, AITaskWaitForYield, AITaskStopOtherStates, AITaskWait, AITaskIdle,
               AITaskSetAnimatorBool, AITaskSetAnimatorFloat, AITaskShowCombatText, AITaskTODO>();
    Types::Add<AITaskAddTag, AITaskRemoveTag, AITaskSetProperty, AITaskManipulateProperty, AITaskModifyMindset,
               AITaskModifyScore, AITaskShowInfo, AITaskStartDialog, AITaskEnableDialog, AITaskDisableDialog,
               AITaskChangeMousePointer, AITaskPushMousePointer, AITaskPopMousePointer, AITaskSetCharacterIcon,
               AITaskSetActive, AITaskStartLookAt, AITaskStopLookAt>();
    Types::Add<AITaskSetNavigationTarget, AITaskMoveToTarget, AITaskEnterQueueAtNode, AITaskExitQueueFromNode>();
}

void AddNpc() {
    // This reader has a second part, "Actor Bundles" with GetResources, next to the one that goes
    // to Initialize.
    ResourceProvider::AddReader({"Character.Initialize", std::string(Character::ConsumerId), "Characters",
                                 &Character::Initialize, "Actor Bundles", &Character::GetResources, true});
    // Kernels name the moment of their access explicitly, and the two empty braces stand where the
    // reader above gives its second document and function.
    ResourceProvider::AddReader({"AIKernels.InitializeAIKernels",
                                 std::string(AIKernels::ConsumerId),
                                 {"Kernels", AccessMoment::AfterLoginDeferred},
                                 &AIKernels::InitializeAIKernels,
                                 {},
                                 {},
                                 true});
    // Part of the same call as the readers, so whoever calls AddNpc gets the documents and the
    // classes they are made of together, and can't register one without the other.
    AddBehaviour();

    Types::Add<CharacterAnimations, CharacterHandsControllerIK, CharacterMeshSetup, Expressions, HeadController,
               HeldThing, LipSync>();
    Types::Add<AIAgent>();
    Types::Add<Character, CharacterFactory, CharacterFactorySpawnPoint, CharacterIcons, Mindsets, MindsetView,
               SpawnPoint>();
    Types::Add<NavigationNode, NPCNavigator, QueueNavigationNode>();
}

}
