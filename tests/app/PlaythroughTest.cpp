#include "ShellTest.h"

#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/shell/menu/ScenarioView.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "binding/scene/Storyboard.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/events/Requests.h"
#include "minigames/framework/MinigameResult.h"
#include "model/scenarios/ScenarioData.h"
#include "npc/characters/Character.h"
#include "world/scenes/LoadingScreen.h"

namespace merivo {

namespace {

/// The whole app beside the demo server, with a learner who talks with everybody who wants to.
struct PlaythroughTest : ShellTest {
    DemoServer server;
    PlaythroughTest() {
        AddFlowNodes();
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        using Quiz = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
        EventBus::Subscribe<Quiz>([this](Quiz& message) {
            message.HandlingRequest();
            message.Complete(New<MinigameElementResult>(nullptr, message.Input(), 100, false));
            quizzes++;
        });
        EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([this](DialogEvent::NodeSelectionRequired& message) {
            talk = message.GetDialogContext();
            answer = message.Alternatives().front();
        });
        EventBus::Subscribe<DialogEvent::End>(
            [this](const DialogEvent::End& message) { talks.insert(message.GetDialogContext()->GetDialog()->id); });
        EventBus::Subscribe<DialogReflectionEvent>([](const DialogReflectionEvent& message) { message.MarkRead(); });
    }
    void SignIn() {
        Scenes::Load("Language");
        Step();
        auto signedIn = User::Initialize(server.SignIn("kari"));
        ASSERT_TRUE(RunUntil([&] { return signedIn.IsResolved(); }));
        LocalPlayerSettings::SetHasSeenTutorial(true);
        Scenes::Load("Boot");
        ASSERT_TRUE(RunUntil([] { return ScenarioView::CanBeClicked() && !LoadingScreen::IsShown(); }));
    }
    /// What a learner does in a moment.
    void Act() {
        for (auto& root : Scenes::Find("MainScene")->RootObjects())
            if (root->Name() == "Ui")
                if (auto button = root->Find("Overlays/Popups")->FindBelow<Button>()) button->Clicked().Invoke();
        if (auto chosen = std::exchange(answer, nullptr))
            EventBus::Publish(New<DialogEvent::NodeSelected>(talk, chosen));
        if (DialogManager::Instance()->IsInDialog()) return;
        for (auto& character : Character::Tracker::All())
            if (auto dialog = character->DefaultDialog(); dialog && !talks.contains(dialog->id)) {
                DialogManager::Instance()->StartDialog(dialog);
                break;
            }
    }
    static std::string Frame() { return Storyboard::Instance()->CurrentFrame()->Name(); }
    Ref<DialogContext> talk;
    Ref<DialogNode> answer;
    std::set<int> talks;
    int quizzes = 0;
};

TEST_F(PlaythroughTest, TheFirstDayLeadsToItsSummary) {
    SignIn();
    EventBus::Publish(New<ModuleEvent::Selected>(ScenarioData::Data()->scenarios.front()));
    for (int i = 0; i < 30 * 900 && Frame() != "Summary"; i++) {
        Act();
        Step(1 / 30.0);
        if (i % 600 == 300) Look();
    }
    EXPECT_EQ(Frame(), "Summary");
    EXPECT_THAT(talks, testing::IsSupersetOf({11, 12, 13}));
    EXPECT_GT(quizzes, 0);
    EXPECT_GT(ScoreManager::GetCurrentScore(), 100);
    Run(3);
    Look();
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("Exception")));
}

}

}
