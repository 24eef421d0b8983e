/*
 * Registers the readers of the quiz index and the wiki, the pages and kinds of quizzes, and the
 * types of the framework. The reading functions are handed over and not called, so no content is
 * loaded here.
 */
#include "minigames/Minigames.h"

#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameTester.h"
#include "minigames/framework/ShrinkToFit.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/framework/landscape/PanelsOfAllKinds.h"
#include "minigames/framework/landscape/PreferedSizeByAspectRatio.h"
#include "minigames/framework/landscape/WholeOnScreen.h"
#include "minigames/framework/wiki/ArticleList.h"
#include "minigames/kinds/Kinds.h"
#include "minigames/portrait/Portrait.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddMinigames() {
    // The two functions belong together: GetResources lists what stands in the index that
    // Initialize has stored, and nothing before that.
    ResourceProvider::AddReader({"Minigame.Initialize", std::string(Minigame::ConsumerId), "CompetenceIndex",
                                 &Minigame::Initialize, "Minigame Resources", &Minigame::GetResources, true});
    ResourceProvider::AddReader({"Wiki.Initialize", std::string(Wiki::ConsumerId), "Wiki", &Wiki::Initialize});
    AddPortraitPages();
    AddKinds();

    Types::Add<ArticleList, MinigameTester>();
    Types::Add<MediaElementBindingConverter, MediaElementView, PanelsOfAllKinds, PreferedSizeByAspectRatio, ShrinkToFit,
               WholeOnScreen>();
}

}
