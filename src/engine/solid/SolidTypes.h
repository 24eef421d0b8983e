#pragma once

namespace merivo {

/// Lets documents name the components of this folder, and finds models (.glb) among the app's files and in bundles.
void AddSolidTypes();

}
