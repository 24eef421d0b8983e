/*
 * Registers the component types of the 3D world with the type registry, so that documents can
 * refer to them by name. One call covers one area: player, cameras, audio, scenes, cursor,
 * dragging and pointer.
 */
#include "world/World.h"

#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/audio/ClickSoundBehavior.h"
#include "world/audio/FootstepAudio.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/cursor/MouseCursor.h"
#include "world/drag/DraggableUIElement.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"
#include "world/player/PlayerControllers.h"
#include "world/player/PlayerGaze.h"
#include "world/pointer/HoverEffects.h"
#include "world/pointer/PointerInteractable.h"
#include "world/scenes/SceneController.h"

namespace merivo {

// Has to run before a document that names one of these types is read. A new component of this
// layer that documents should name belongs in the list of its area.
void AddWorld() {
    Types::Add<ClickToWalkPlayerController, KeyWalkPlayerController, FirstPersonPlayerController, KeyEventListener,
               NavMeshAgentController, Player, PlayerGaze>();
    Types::Add<VirtualCameraContextBehavior, VirtualCameraManager>();
    Types::Add<AudioClipCatalog, AudioManager, ClickSoundBehavior, FootstepAudio>();
    Types::Add<SceneController>();
    Types::Add<LockedCursorInput, LockedCursorInputModule, MouseCursor>();
    Types::Add<DragDropTargetUI, DragEventExposer, DragEventFilterEvent, DraggableUIElement, DropEventExposer>();
    Types::Add<GraphicBlinkHoverEffect, HoverCursor, HoverScaleObject, HoverTextEffect, PointerInteractable>();
}

}
