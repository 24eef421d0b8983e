#pragma once

namespace merivo {

/// Lets documents name the components of this folder, and finds textures and sprites among the app's files.
void AddDrawingTypes();

}
