
/*
 * Plays single quizzes and searches the wiki in scenes of their own, without signing in. The
 * fixture registers the modules' types and adds the server's configuration. A test of a quiz then
 * sets the launch address and loads the scene, in this order, because the address says which quiz
 * is played and, if need be, on which stage. After that it polls with RunUntil, since the parts
 * appear some frames later.
 */
#include "app/gallery/Gallery.h"
#include "app/gallery/WikiPage.h"
#include "app/scenario/Scenarios.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/shell/components/Looks.h"
#include "binding/BindingTypes.h"
#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/AppLinks.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/resources/Resources.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/TextGraphic.h"
#include "flow/engine/FlowEngine.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/characters/Character.h"
#include "services/Services.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

struct QuizPageTest : ScreenTest {
    // The size goes to the screen before a scene is loaded, so a derived fixture can ask for a
    // phone.
    explicit QuizPageTest(int width = 1280, int height = 800) : ScreenTest(width, height) {
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        AddDrawingTypes();
        AddPhysics2DTypes();
        AddModel();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddBindingTypes();
        AddGui();
        AddUi();
        AddMinigames();
        AddFlowEngine();
        AddScenarios();
        AddGallery();
        Types::Add<SafeAreaScaler>(); // the conversation's, which the app has anyway
    }
    DemoServer server;
};

TEST_F(QuizPageTest, AnAddressChoosesWhatIsPlayed) {
    AppLinks::SetLaunchAddress("acme-demo://open?quiz=mc-queue-two");
    Scenes::Load("Scenes/Quizzes");
    // Looked up anew in each poll, since there is no view until the quiz has been built.
    auto answers = [] { return Scenes::FindActive<MultipleChoiceSelectionView>(); };
    ASSERT_TRUE(RunUntil([&] { return answers() && answers()->Host().IsActiveInHierarchy(); }));
    Run(1);
    Look();
    EXPECT_EQ(answers()->Items().size(), 4u);
}

TEST_F(QuizPageTest, WithoutPagesFreeTextsAreRefused) {
    AppLinks::SetLaunchAddress("acme-demo://open?quiz=tx-use-by&stage=panels");
    Scenes::Load("Scenes/Quizzes");
    auto tellsIt = [](auto& line) { return line.find("NotImplementedException") != std::string::npos; };
    // The log is taken in each poll, so what was written before the exception is used up on the
    // way.
    EXPECT_TRUE(RunUntil([&] { return std::ranges::any_of(TakeLog(), tellsIt); }));
    Step();
    TakeLog(); // also of who had asked for it
}

struct PhoneQuizPageTest : QuizPageTest {
    PhoneQuizPageTest() : QuizPageTest(540, 960) {}
    // The step between press and release gives the app a frame in which the pointer is down, and
    // the last one lets the target react.
    void Click(const Ref<Component>& target) {
        pointer.Press(target);
        Step();
        pointer.Release();
        Step();
    }
};

TEST_F(PhoneQuizPageTest, PeopleTalkWithTheLearnerInAPage) {
    AppLinks::SetLaunchAddress("acme-demo://open?quiz=dl-carrots");
    Scenes::Load("Scenes/Quizzes");
    auto host = [] { return Scenes::FindActive<portrait::VerticalMinigameHandlerPanel>(); };
    // Somebody is heard when they are there and their source sounds at this moment. Before they
    // come TryGet gives nothing, which counts as silence.
    auto isHeard = [](const char* name) {
        auto person = Character::Tracker::TryGet(name);
        return person && person->GetComponent<AudioSource>()->Loudness() > 0;
    };
    ASSERT_TRUE(RunUntil([&] { return isHeard("Ingrid"); }));
    // Looked up only after Ingrid has been heard, because the panel is used without asking whether
    // it exists.
    auto words = Scenes::FindActive<NpcDialoguePanel>()->Host().Find("Words")->GetComponent<TextGraphic>();
    EXPECT_TRUE(RunUntil([&] { return words->GetText().starts_with("Nineteen for carrots?"); }));
    ASSERT_TRUE(RunUntil([&] { return isHeard("Omar"); }));
    Look();
    int answers = 0;
    // Acts and checks in one: a call clicks at most one alternative that can be chosen, then tells
    // whether the quiz may be left. RunUntil repeats it until then, which takes two clicks here.
    // The break is needed because a click may change what can be chosen, and the list of lines is
    // from before it.
    auto answer = [&] {
        for (auto& line : Scenes::FindAllActive<SelectableDialogNodeAlternative>())
            if (line->IsInteractable() && line->IsResponsive() && line->Data()) {
                Run(1.5); // to read it
                Look();
                Click(line);
                answers++;
                Run(2);
                break;
            }
        return host()->IsContinueButtonEnabled();
    };
    ASSERT_TRUE(RunUntil(answer));
    EXPECT_EQ(answers, 2);
    EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
    Run(0.5);
    Look();
    // The address names a single quiz, so Next begins the same one again.
    Click(host()->Host().Find("Foot/Next")->Rect());
    ASSERT_TRUE(RunUntil([&] { return isHeard("Ingrid"); })) << "they come again";
    EXPECT_EQ(Character::Tracker::All().size(), 2u) << "nobody has stayed";
    TakeLog();
}

TEST_F(QuizPageTest, AQuestionLeadsToAnArticle) {
    Scenes::Load("Scenes/Wiki");
    Step();
    auto page = Scenes::FindActive<WikiPage>();
    // A reference to the children themselves, so the same name shows 10 articles at first and 1
    // after the search.
    auto& articles = page->Host().Find("Page/Articles")->Children();
    ASSERT_TRUE(RunUntil([&] { return articles.size() == 10; }));
    Run(1);
    Look();
    page->Find("Is there any milk in it?");
    Run(0.1);
    Look();
    ASSERT_EQ(articles.size(), 1u);
    EXPECT_EQ(articles[0]->FindBelow<RichTextUi>()->GetText(), "Never guess about allergies");
}

}

}
