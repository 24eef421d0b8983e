#include "app/gallery/QuizPage.h"

#include "app/gallery/Gallery.h"
#include "app/gallery/WikiPage.h"
#include "binding/BindingTypes.h"
#include "engine/device/AppLinks.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/resources/Resources.h"
#include "engine/ui/RichTextUi.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "minigames/framework/landscape/MultipleChoiceSelectionView.h"
#include "model/Model.h"
#include "services/Services.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

struct QuizPageTest : ScreenTest {
    QuizPageTest() : ScreenTest(1280, 800) {
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        AddDrawingTypes();
        AddPhysics2DTypes();
        AddModel();
        AddWorld();
        AddBindingTypes();
        AddGui();
        AddUi();
        AddMinigames();
        AddGallery();
    }
    DemoServer server;
};

TEST_F(QuizPageTest, AnAddressChoosesWhatIsPlayed) {
    AppLinks::SetLaunchAddress("merivo-demo://open?quiz=mc-queue-two");
    Scenes::Load("Scenes/Quizzes");
    auto answers = [] { return Scenes::FindActive<MultipleChoiceSelectionView>(); };
    ASSERT_TRUE(RunUntil([&] { return answers() && answers()->Host().IsActiveInHierarchy(); }));
    Run(1);
    Look();
    EXPECT_EQ(answers()->Items().size(), 4u);
    TakeLog();
}

TEST_F(QuizPageTest, AQuestionLeadsToAnArticle) {
    Scenes::Load("Scenes/Wiki");
    Step();
    auto page = Scenes::FindActive<WikiPage>();
    auto& articles = page->Host().Find("Page/Articles")->Children();
    ASSERT_TRUE(RunUntil([&] { return articles.size() == 10; }));
    Run(1);
    Look();
    page->Find("Is there any milk in it?");
    Run(0.1);
    Look();
    ASSERT_EQ(articles.size(), 1u);
    EXPECT_EQ(articles[0]->FindBelow<RichTextUi>()->GetText(), "Never guess about allergies");
    TakeLog();
}

}

}
