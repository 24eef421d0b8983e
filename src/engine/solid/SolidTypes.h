#pragma once

namespace merivo {

/// Lets documents name the components of this folder, finds models (.glb) among the app's files and in bundles, and has
/// cameras draw them. For each engine anew.
void AddSolidTypes();

}
