/*
 * Registers the types of a chain in two calls: first the content with its question and answers,
 * then the four components that show it on a portrait page.
 */
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainAnswerPairControl.h"
#include "minigames/kinds/chain/ChoiceChainMinigameElement.h"
#include "minigames/kinds/chain/ChoiceChainMinigameElementControl.h"
#include "minigames/kinds/chain/ChoiceChainRowLayout.h"

namespace merivo {

void AddChainElements() {
    Types::Add<ChoiceChainMinigameElement>();
    Types::Add<portrait::ChoiceChainMinigameElementControl, portrait::ChoiceChainAnswerPairControl,
               portrait::ChoiceChainRowLayout, portrait::ChoiceChainAnswerControl>();
}

}
