/*
 * Registers the nodes for flows by calling the function of each group in turn.
 */
#include "flow/nodes/FlowNodes.h"

namespace merivo {

void AddFlowNodes() {
    AddControlNodes();
    AddLoopNodes();
    AddOperators();
    AddConversionNodes();
    AddTextNodes();
    AddValueNodes();
    AddListNodes();
    AddPromptNodes();
    AddScreenNodes();
    AddCharacterNodes();
    AddDialogueNodes();
}

}
