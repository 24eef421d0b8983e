#include "minigames/Minigames.h"

#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameTester.h"
#include "minigames/framework/landscape/BubblesPanel.h"
#include "minigames/framework/landscape/ConnectPanel.h"
#include "minigames/framework/landscape/HotspotPanel.h"
#include "minigames/framework/landscape/InfoPanel.h"
#include "minigames/framework/landscape/MultipleChoicePanel.h"
#include "minigames/framework/landscape/PreferedSizeByAspectRatio.h"
#include "minigames/framework/landscape/QuestionVoice.h"
#include "minigames/framework/landscape/RankingPanel.h"
#include "minigames/framework/landscape/SurveyMultipleChoicePanel.h"
#include "minigames/framework/landscape/SwipePanel.h"
#include "minigames/framework/landscape/TrueFalsePanel.h"
#include "minigames/framework/landscape/WholeOnScreen.h"
#include "minigames/framework/wiki/ArticleList.h"
#include "minigames/portrait/Portrait.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddMinigames() {
    ResourceProvider::AddReader({"Minigame", std::string(Minigame::ConsumerId), "CompetenceIndex",
                                 &Minigame::Initialize, "Minigame Resources", &Minigame::GetResources});
    ResourceProvider::AddReader({"Wiki", std::string(Wiki::ConsumerId), "Wiki", &Wiki::Initialize});
    AddMinigameElements();
    AddPortraitPages();

    Types::Add<ArticleList>();
    Types::Add<BubblesMinigamePanel>();
    Types::Add<BubblesMinigameSelectionView>();
    Types::Add<ConnectMinigamePanel>();
    Types::Add<ConnectMinigameSelectionView>();
    Types::Add<HotspotPanel>();
    Types::Add<HotspotSelectionView>();
    Types::Add<InfoPanel>();
    Types::Add<MediaElementBindingConverter>();
    Types::Add<MediaElementView>();
    Types::Add<MinigameTester>();
    Types::Add<minigames::RankingPanel>();
    Types::Add<minigames::RankingSelectionView>();
    Types::Add<minigames::SelectableRankingAnswer>();
    Types::Add<MultipleChoicePanelImages>();
    Types::Add<MultipleChoicePanelText>();
    Types::Add<MultipleChoiceSelectionView>();
    Types::Add<PreferedSizeByAspectRatio>();
    Types::Add<QuestionVoice>();
    Types::Add<SelectableBubblesMinimageAnswer>();
    Types::Add<SelectableConnectMinigameAnswer>();
    Types::Add<SelectableHotspotAnswer>();
    Types::Add<SelectableInfoAnswer>();
    Types::Add<SelectableMultipleChoiceAnswer>();
    Types::Add<SelectableSwipeMinigameAnswer>();
    Types::Add<SelectableTrueFalseAnswer>();
    Types::Add<SurveyMultipleChoicePanel>();
    Types::Add<SurveyMultipleChoiceSelectionView>();
    Types::Add<SurveyPoppingMultipleChoiceSelectionView>();
    Types::Add<SurveySelectableMultipleChoiceAnswer>();
    Types::Add<SwipeMinigamePanel>();
    Types::Add<SwipeMinigameSelectionView>();
    Types::Add<SwipeMinigameTarget>();
    Types::Add<TrueFalsePanel>();
    Types::Add<UserInputPanel>();
    Types::Add<WholeOnScreen>();
}

}
