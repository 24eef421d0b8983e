/*
 * Makes the building blocks of the upright pages known to the rest of the program in one call. It
 * registers two readers for resources, one handler for a style property and the component types of
 * these pages. Nothing is created or loaded here directly: the readers hand over callbacks for
 * later.
 */
#include "minigames/portrait/Portrait.h"

#include "minigames/portrait/actors/CharacterIndex.h"
#include "minigames/portrait/actors/LoadingWindow.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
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
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/pages/PageLayout.h"
#include "minigames/portrait/pages/ReadingRow.h"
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
#include "minigames/portrait/words/DynamicTextLine.h"
#include "services/content/ResourceProvider.h"
#include "ui/styling/Styler.h"

namespace merivo {

// The using directive stays inside the function, so the short names of the portrait namespace
// don't spread over the rest of merivo.
void AddPortraitPages() {
    using namespace portrait;
    // Read before login, so HandleCSSReady can't count on a player being known.
    ResourceProvider::AddReader({"FrondleStyle.HandleCSSReady",
                                 std::string(FrondleStyle::ConsumerId),
                                 {"MinigameStyle", AccessMoment::BeforeLogin, true},
                                 &FrondleStyle::HandleCSSReady});
    // Tied to login, unlike the style. It also hands over a label and a second callback,
    // GetResources. GetBigAssetsFor in BigAssets.cpp takes the names of its bundles from this
    // index.
    ResourceProvider::AddReader({"CharacterIndex.Initialize",
                                 std::string(CharacterIndex::ConsumerId),
                                 {"CharacterIndex", AccessMoment::OnLoggedIn, true},
                                 &CharacterIndex::Initialize,
                                 "Dialogue Actors",
                                 &CharacterIndex::GetResources});
    // The handler is a template argument and so is fixed at compile time; there is no object to
    // keep alive for it.
    Styler::Add<&DependantStyleAppliers::ApplyBorderRadius>("border-radius");
    Types::Add<VerticalMinigameHandlerPanel>();

    // Some types in these lists, such as RankTextAlternativeButton, BelowColumn and DropIcon, have
    // no header of their own name above. They come in with one of the others, so an include that
    // looks superfluous may still be needed.
    Types::Add<AnswerLook, RankList, RankTextAlternativeButton, RemainingAnswersIndicator>();
    Types::Add<MediaPanel, PageLayout, BelowColumn, ReadingRow, LoadingWindow>();
    Types::Add<DynamicTextKey, DynamicTextSpace, DynamicTextWord, DynamicTextLine>();
    // The qualifier settles which Switch is meant, whatever else bears that name in merivo.
    // VideoController below is written out in the same way.
    Types::Add<FrondleBackgroundColorApplier, FrondleStyle, portrait::Switch>();
    Types::Add<FullscreenVideoDisplay, RotatedVideoImageScaler, portrait::VideoController>();
    Types::Add<VideoGuiControls, VideoManager>();

    Types::Add<BezierItem, BezierSpawner, BezierStroke, Blinker, DotsWidget, DropIcon, DropSpawnerController>();
    Types::Add<RandomForceApplier, SwipeTutorialIcon, UISkewer, UiShake, UiWobble>();
    Types::Add<AnimationDoneEventHandler, BoolEventSplitter, CenterRectOnStart, DestroyOnPlatform>();
    Types::Add<DynamicBoxCollider>();
}

}
