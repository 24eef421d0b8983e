#include "app/gallery/QuizPage.h"

#include "app/gallery/Gallery.h"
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
    QuizPageTest() : ScreenTest(1280, 800) {}
    ~QuizPageTest() override { EndEngine(); }
    DemoServer server;
};

TEST_F(QuizPageTest, AnAddressChoosesWhatIsPlayed) {
    Resources::AddFolder(server.ConfigFolder());
    AppLinks::SetLaunchAddress("merivo-demo://open?quiz=mc-queue-two");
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
    Scenes::Load("Scenes/Quizzes");
    auto answers = [] { return Scenes::FindActive<MultipleChoiceSelectionView>(); };
    ASSERT_TRUE(RunUntil([&] { return answers() && answers()->Host().IsActiveInHierarchy(); }));
    Run(1);
    Look();
    EXPECT_EQ(answers()->Items().size(), 4u);
    TakeLog();
}

}

}
