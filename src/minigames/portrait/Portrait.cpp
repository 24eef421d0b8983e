#include "minigames/portrait/Portrait.h"

#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/answers/CodeBox.h"
#include "minigames/portrait/answers/ImageCarousel.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "minigames/portrait/blanks/BlanksMinigameElementControl.h"
#include "minigames/portrait/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/bubbles/BubbleImageAnswerButton.h"
#include "minigames/portrait/bubbles/BubbleTextAnswerButton.h"
#include "minigames/portrait/bubbles/BubblesMinigameElementControl.h"
#include "minigames/portrait/chain/ChoiceChainAnswerControl.h"
#include "minigames/portrait/chain/ChoiceChainAnswerPairControl.h"
#include "minigames/portrait/chain/ChoiceChainMinigameElementControl.h"
#include "minigames/portrait/chain/ChoiceChainRowLayout.h"
#include "minigames/portrait/connect/ConnectAnswerBezierLine.h"
#include "minigames/portrait/connect/ConnectMinigameElementControl.h"
#include "minigames/portrait/connect/ConnectTextButton.h"
#include "minigames/portrait/dialogue/CharacterIndex.h"
#include "minigames/portrait/dialogue/CharacterMeshes.h"
#include "minigames/portrait/dialogue/CompetenceDialogPlayer.h"
#include "minigames/portrait/dialogue/DialogTagHandler.h"
#include "minigames/portrait/dialogue/DialogueMinigameElementControl.h"
#include "minigames/portrait/dialogue/DynamicDialogBackground.h"
#include "minigames/portrait/dialogue/LoadingWindow.h"
#include "minigames/portrait/effects/BezierItem.h"
#include "minigames/portrait/effects/BezierSpawner.h"
#include "minigames/portrait/effects/BezierStroke.h"
#include "minigames/portrait/effects/Blinker.h"
#include "minigames/portrait/effects/DotsWidget.h"
#include "minigames/portrait/effects/DropSpawnerController.h"
#include "minigames/portrait/effects/RandomForceApplier.h"
#include "minigames/portrait/effects/SwipeTutorialIcon.h"
#include "minigames/portrait/effects/UISkewer.h"
#include "minigames/portrait/effects/UiShake.h"
#include "minigames/portrait/effects/UiWobble.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/hotspots/HotspotFeedback.h"
#include "minigames/portrait/hotspots/HotspotMinigameElementControl.h"
#include "minigames/portrait/hotspots/ProcessStepMinigameElementControl.h"
#include "minigames/portrait/pages/CodeInputMinigameElementControl.h"
#include "minigames/portrait/pages/ImageCarouselMinigameElementControl.h"
#include "minigames/portrait/pages/InfoMinigameElementControl.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/pages/MultipleChoiceAnswerButton.h"
#include "minigames/portrait/pages/MultipleChoiceImagesMinigameElementControl.h"
#include "minigames/portrait/pages/MultipleChoiceTextMinigameElementControl.h"
#include "minigames/portrait/pages/RankingMinigameElementControl.h"
#include "minigames/portrait/pages/ReadingRow.h"
#include "minigames/portrait/pages/ShrinkToFit.h"
#include "minigames/portrait/pages/TrueFalseMinigameElementControl.h"
#include "minigames/portrait/pages/UserInputMinigameElementControl.h"
#include "minigames/portrait/survey/IconSingleTwirl.h"
#include "minigames/portrait/survey/SurveyMinigameElementControl.h"
#include "minigames/portrait/survey/SurveyMinigameOverlay.h"
#include "minigames/portrait/survey/SurveyPanels.h"
#include "minigames/portrait/swipe/QuickSwipeButton.h"
#include "minigames/portrait/swipe/QuickSwipeElementControl.h"
#include "minigames/portrait/templates/AnimationDoneEventHandler.h"
#include "minigames/portrait/templates/BoolEventSplitter.h"
#include "minigames/portrait/templates/CenterRectOnStart.h"
#include "minigames/portrait/templates/DestroyOnPlatform.h"
#include "minigames/portrait/templates/DynamicBoxCollider.h"
#include "minigames/portrait/theme/FrondleStyle.h"
#include "minigames/portrait/theme/Switch.h"
#include "minigames/portrait/video/FullscreenVideoDisplay.h"
#include "minigames/portrait/video/VideoController.h"
#include "minigames/portrait/video/VideoGuiControls.h"
#include "minigames/portrait/video/VideoManager.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddPortraitPages() {
    using namespace portrait;
    ResourceProvider::AddReader(
        {"FrondleStyle", std::string(FrondleStyle::ConsumerId), "MinigameStyle", &FrondleStyle::HandleCSSReady});
    ResourceProvider::AddReader({"CharacterIndex", std::string(CharacterIndex::ConsumerId), "CharacterIndex",
                                 &CharacterIndex::Initialize, "Dialogue Actors", &CharacterIndex::GetResources});
    AddDependantStyleAppliers();
    Types::Add<VerticalMinigameHandlerPanel>();

    Types::Add<AnswerLook>();
    Types::Add<CarouselImage>();
    Types::Add<CodeBox>();
    Types::Add<BezierItem>();
    Types::Add<BezierSpawner, BezierStroke, UiShake>();
    Types::Add<FrondleBackgroundColorApplier>();
    Types::Add<FrondleStyle>();
    Types::Add<ImageCarousel>();
    Types::Add<LoadingWindow>();
    Types::Add<MediaPanel>();
    Types::Add<RankList, RankTextAlternativeButton, ReadingRow, ShrinkToFit>();
    Types::Add<RemainingAnswersIndicator>();
    Types::Add<portrait::Switch>();

    Types::Add<FullscreenVideoDisplay>();
    Types::Add<RotatedVideoImageScaler>();
    Types::Add<portrait::VideoController>();
    Types::Add<VideoGuiControls>();
    Types::Add<VideoManager>();

    Types::Add<CodeInputMinigameElementControl>();
    Types::Add<ConnectMinigameElementControl, ConnectTextButton, ConnectAnswerBezierLine>();
    Types::Add<ImageCarouselMinigameElementControl>();
    Types::Add<BlanksMinigameElementControl, BlanksPlaceholder, BlanksTextButton, BlanksTextButtonOverlay>();
    Types::Add<DynamicTextKey, DynamicTextSpace, DynamicTextWord, DynamicTextLine, BubblesDynamicTextController>();
    Types::Add<ChoiceChainMinigameElementControl, ChoiceChainAnswerPairControl, ChoiceChainRowLayout>();
    Types::Add<ChoiceChainAnswerControl, QuickSwipeElementControl, QuickSwipeButton>();
    Types::Add<HotspotMinigameElementControl, ProcessStepMinigameElementControl>();
    Types::Add<HotspotCorrectAnswerFeedback, HotspotIncorrectAnswerFeedback>();
    Types::Add<BubblesTextMinigameElementControl, BubbleTextAnswerButton, BubblesTextSolutionMarker>();
    Types::Add<BubblesImageMinigameElementControl, BubbleImageAnswerButton, BubblesImageSolutionMarker>();
    Types::Add<Blinker, DotsWidget, SwipeTutorialIcon, UISkewer, UiWobble>();
    Types::Add<AnimationDoneEventHandler>();
    Types::Add<BoolEventSplitter, CenterRectOnStart, DestroyOnPlatform, DynamicBoxCollider>();
    Types::Add<DropIcon, DropSpawnerController, RandomForceApplier>();
    Types::Add<CharacterMeshes>();
    Types::Add<CompetenceDialogPlayer>();
    Types::Add<DialogTagHandler>();
    Types::Add<DialogueMinigameElementControl>();
    Types::Add<DynamicDialogBackground>();

    Types::Add<InfoMinigameElementControl>();
    Types::Add<MultipleChoiceImageAnswerButton>();
    Types::Add<MultipleChoiceImagesMinigameElementControl>();
    Types::Add<MultipleChoiceTextAnswerButton>();
    Types::Add<MultipleChoiceTextMinigameElementControl>();
    Types::Add<RankingMinigameElementControl>();
    Types::Add<SurveyMinigameElementControl, SurveyMinigameOverlay, SurveyMinigameRadioButton, IconSingleTwirl>();
    Types::Add<SurveyMultipleChoiceMinigamePanel, SurveyRankingMinigamePanel, SurveySliderMinigamePanel>();
    Types::Add<SurveyFreeTextMinigamePanel, SurveyIntroMinigamePanel, SurveyOutroMinigamePanel>();
    Types::Add<TrueFalseMinigameElementControl>();
    Types::Add<UserInputMinigameElementControl>();
}

}
