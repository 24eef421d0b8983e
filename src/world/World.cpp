#include "world/World.h"

#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"

namespace merivo {

void AddWorld() {
    Types::Add<NavMeshAgentController>();
    Types::Add<Player>();
    Types::Add<VirtualCameraContextBehavior>();
    Types::Add<VirtualCameraManager>();
}

}
