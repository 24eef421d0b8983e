#include "flow/nodes/FlowNodes.h"

namespace merivo {

void AddFlowNodes() {
    AddControlNodes();
    AddLoopNodes();
    AddOperators();
    AddTextNodes();
    AddValueNodes();
    AddListNodes();
    AddPromptNodes();
    AddScreenNodes();
    AddCharacterNodes();
    AddDialogueNodes();
}

}
