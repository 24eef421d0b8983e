#pragma once

namespace merivo {

/// Lets documents name the components of this folder.
void AddPhysicsTypes();

}
