#pragma once

namespace merivo {

/// Lets documents name the player, the cameras and whatever else a 3D scene is made of.
void AddWorld();

}
