#pragma once

namespace merivo {

/// Lets documents name virtual cameras, brains and volumes.
void AddCameraTypes();

}
