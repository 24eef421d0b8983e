/*
 * Registers the code element, and then the page control and the box that show it.
 */
#include "minigames/kinds/code/CodeBox.h"
#include "minigames/kinds/code/CodeInputMinigameElement.h"
#include "minigames/kinds/code/CodeInputMinigameElementControl.h"

namespace merivo {

void AddCodeElements() {
    Types::Add<CodeInputMinigameElement>();
    Types::Add<portrait::CodeInputMinigameElementControl, portrait::CodeBox>();
}

}
