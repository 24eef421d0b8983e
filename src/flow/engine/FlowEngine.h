#pragma once

namespace merivo {

/// Before the first scene: names the records of flow documents, the nodes that belong to the engine itself, and who
/// reads the flows.
void AddFlowEngine();

}
