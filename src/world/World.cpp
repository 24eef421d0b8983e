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

void AddWorld() {
    Types::Add<ClickToWalkPlayerController>();
    Types::Add<KeyWalkPlayerController>();
    Types::Add<FirstPersonPlayerController>();
    Types::Add<KeyEventListener>();
    Types::Add<NavMeshAgentController>();
    Types::Add<Player>();
    Types::Add<PlayerGaze>();

    Types::Add<VirtualCameraContextBehavior>();
    Types::Add<VirtualCameraManager>();

    Types::Add<AudioClipCatalog>();
    Types::Add<AudioManager>();
    Types::Add<ClickSoundBehavior>();
    Types::Add<FootstepAudio>();

    Types::Add<SceneController>();

    Types::Add<DragDropTargetUI>();
    Types::Add<DragEventExposer>();
    Types::Add<DragEventFilterEvent>();
    Types::Add<DraggableUIElement>();
    Types::Add<DropEventExposer>();
    Types::Add<GraphicBlinkHoverEffect>();
    Types::Add<HoverCursor>();
    Types::Add<HoverScaleObject>();
    Types::Add<HoverTextEffect>();
    Types::Add<LockedCursorInput>();
    Types::Add<LockedCursorInputModule>();
    Types::Add<MouseCursor>();
    Types::Add<PointerInteractable>();
}

}
