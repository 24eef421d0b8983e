#pragma once

namespace merivo {

/// Names the nodes that authors build scenarios from. Each group stands in the file of its name.
void AddFlowNodes();

void AddControlNodes();
void AddLoopNodes();
void AddOperators();
void AddConversionNodes();
void AddTextNodes();
void AddValueNodes();
void AddListNodes();
void AddPromptNodes();
void AddScreenNodes();
void AddCharacterNodes();
void AddDialogueNodes();

}
