#pragma once

namespace merivo {

/// What flows can do in a scenario.
void AddScenarioNodes();

}
