/*
 * Registers the element, page, button and panel types of the multiple choice kinds, and adds the
 * paths of their two panels. All of it happens in one function without any state of its own.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"
#include "minigames/kinds/choice/MultipleChoiceImagesMinigameElementControl.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/choice/MultipleChoicePanel.h"
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"
#include "minigames/kinds/choice/MultipleChoiceTextMinigameElementControl.h"

namespace merivo {

void AddChoiceElements() {
    // Their common base is left out, as its constructor is protected and it exists only as a part
    // of these.
    Types::Add<MultipleChoiceTextMinigameElement, MultipleChoiceImagesMinigameElement>();
    Types::Add<portrait::MultipleChoiceTextMinigameElementControl, portrait::MultipleChoiceOneTextAnswerButton,
               portrait::MultipleChoiceMultipleTextAnswersButton, portrait::MultipleChoiceImagesMinigameElementControl,
               portrait::MultipleChoiceImageAnswerButton>();
    Types::Add<MultipleChoicePanelText, MultipleChoicePanelImages, MultipleChoiceSelectionView,
               SelectableMultipleChoiceAnswer>();
    // The pages need no entry here: the elements name theirs in PageName().
    PanelsOfAllKinds::Add("choice/TextPanel");
    PanelsOfAllKinds::Add("choice/PicturePanel");
}

}
