/*
 * Makes the camera components known to the type registry in one call.
 */
#include "engine/cameras/CameraTypes.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/Volume.h"

namespace merivo {

void AddCameraTypes() { Types::Add<CameraBrain, VirtualCamera, Volume>(); }

}
