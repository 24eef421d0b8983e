#pragma once

namespace merivo {

/// Makes the classes and flow nodes of this room known to documents. Call it once, before the first scene.
void AddScenarios();

}
