/*
 * Enters the survey types in the type registry: first the minigame elements, then the portrait
 * components, then the multiple choice panel with its views and answer. Last it adds a panel path
 * to PanelsOfAllKinds.
 */
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/kinds/survey/IconSingleTwirl.h"
#include "minigames/kinds/survey/SurveyMinigameElementControl.h"
#include "minigames/kinds/survey/SurveyMinigameOverlay.h"
#include "minigames/kinds/survey/SurveyMinigames.h"
#include "minigames/kinds/survey/SurveyMultipleChoicePanel.h"
#include "minigames/kinds/survey/SurveyPanels.h"

namespace merivo {

// A further kind of survey needs more than an entry here: GetSurveyMinigamePackage in the overlay
// throws for an element type it has no branch for.
void AddSurveyElements() {
    Types::Add<SurveyMultipleChoiceMinigame, SurveyRankingMinigame, SurveySliderMinigame, SurveyFreeTextMinigame>();
    Types::Add<portrait::SurveyMinigameElementControl, portrait::SurveyMinigameOverlay,
               portrait::SurveyMinigameRadioButton, portrait::IconSingleTwirl,
               portrait::SurveyMultipleChoiceMinigamePanel, portrait::SurveyRankingMinigamePanel,
               portrait::SurveySliderMinigamePanel, portrait::SurveyFreeTextMinigamePanel,
               portrait::SurveyIntroMinigamePanel, portrait::SurveyOutroMinigamePanel>();
    Types::Add<SurveyMultipleChoicePanel, SurveyMultipleChoiceSelectionView, SurveyPoppingMultipleChoiceSelectionView,
               SurveySelectableMultipleChoiceAnswer>();
    PanelsOfAllKinds::Add("survey/Panel");
}

}
