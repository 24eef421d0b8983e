#include "ScenarioTest.h"

#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/minigames/MinigameButtons.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/MinigameNode.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "foundation/events/Requests.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "npc/characters/Character.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Quizzes are answered by the test, as a panel would.
struct AssignmentTest : ScenarioTest {
    using Request = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
    AssignmentTest() {
        EventBus::Subscribe<Request>([this](Request& message) {
            message.HandlingRequest();
            request = &message;
        });
        EventBus::Subscribe<MinigameQuitMessage>([this] { Answer(0, true); });
        EventBus::Subscribe<ObjectiveEvent>([this](const ObjectiveEvent& message) {
            told += message.GetType().Name() + " " + message.Identifier() + ", ";
        });
    }
    void Answer(float percent, bool isForceQuit = false) {
        auto asked = std::exchange(request, {});
        ASSERT_TRUE(asked);
        asked->Complete(New<MinigameElementResult>(nullptr, asked->Input(), percent, isForceQuit));
    }
    static MinigameManager::Elements Questions(int count) {
        MinigameManager::Elements elements;
        while (count-- > 0) elements.push_back(New<TrueFalseMinigameElement>());
        return elements;
    }
    static void Talk() {
        EventBus::Publish(
            New<DialogEvent::End>(New<DialogContext>(nullptr, New<Dialog>(), std::vector<Ref<IDialogParticipant>>())));
    }
    std::string TakeTold() { return std::exchange(told, {}); }

    Ref<Request> request;
    std::string told;
};

TEST_F(AssignmentTest, ThePlayerWaitsWhileQuizzesArePlayed) {
    auto play = MinigameManager::Play(Questions(2));
    EXPECT_FALSE(player->CanMove());
    Answer(100);
    Run(0.2);
    EXPECT_FALSE(request) << "the learner sees that it was right";
    Run(0.2);
    auto second = MinigameManager::Play(Questions(1));
    EXPECT_FALSE(second.Value());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Cannot play minigames when already playing.")));
    Answer(50);
    Run(0.9);
    EXPECT_TRUE(play.IsPending());
    Run(0.3);
    EXPECT_FALSE(play.Value()) << "not all of it was right";
    EXPECT_TRUE(player->CanMove());

    play = MinigameManager::Play(Questions(2));
    Answer(50);
    Run(1.2);
    Answer(100);
    Run(0.5);
    EXPECT_FALSE(play.Value()) << "a good end makes up for nothing";
    play = MinigameManager::Play(Questions(1));
    Answer(100);
    Run(0.5);
    EXPECT_TRUE(play.Value());
}

TEST_F(AssignmentTest, QuizzesThatAreBrokenOffOrMissingGiveThePlayerBack) {
    MinigameManager::ForceEnd();
    auto play = MinigameManager::Play(Questions(3));
    MinigameManager::ForceEnd();
    Step();
    EXPECT_FALSE(play.Value());
    EXPECT_TRUE(player->CanMove());
    EXPECT_FALSE(Minigamer::HasActiveGame());
    EXPECT_FALSE(MinigameManager::Play(std::vector<std::string>{"gone"}).Value());
    EXPECT_FALSE(MinigameManager::PlayContainer("gone").Value());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("no minigame 'gone'"), HasSubstr("none were provided"),
                                       HasSubstr("no minigame container 'gone'")));

    play = MinigameManager::Play(Questions(1));
    std::exchange(request, {})->Fail(std::make_exception_ptr(InvalidMinigameElementException("It has no answers.")));
    Step();
    EXPECT_FALSE(play.Value()) << "nobody has solved it";
    LogsOnly({"Something is wrong with the TrueFalseMinigameElement"});
}

TEST_F(AssignmentTest, EachQuizIsDrawnOnce) {
    auto button = scene.Load<MinigameGuiButton>(R"({"name": "Button", "components": ["MinigameGuiButton"]})");
    EXPECT_FALSE(button->Host().IsActive());
    auto container = New<MinigameContainer>();
    container->elements = Questions(2);
    MinigameGuiButtonManager::Instance()->SetupUniversalMinigames({container});
    Step();
    EXPECT_TRUE(button->Host().IsActive());
    std::set<MinigameElementBase*> drawn;
    for (int i = 0; i < 3; i++) {
        button->ButtonPressed();
        if (!request) continue;
        drawn.insert(request->Input().Get());
        Answer(100);
        Run(0.5);
    }
    EXPECT_EQ(drawn.size(), 2u);
    MinigameGuiButtonManager::Instance()->SetupUniversalMinigames({container});
    EXPECT_TRUE(button->Host().IsActive());
    EventBus::Publish(New<ModuleEvent::Reset>(nullptr));
    EXPECT_FALSE(button->Host().IsActive());
}

struct ObjectiveTest : AssignmentTest {
    ObjectiveTest() { TakeTold(); }
    Ref<SceneObject> list = Show(R"({"name": "List", "components": [{"type": "ObjectivesManager",
        "objectiveTemplate": "Line", "content": "Content"}], "children": [{"name": "Content"},
        {"name": "Line", "active": false, "components": ["XuiShowable",
            {"type": "Objective", "textMovable": "Text"}], "children": [
            {"name": "Text", "components": [{"type": "XuiMovable", "movableType": "MultiState"}]}]}]})");
    Ref<Objective> Line() { return list->Find("Content")->FindBelow<Objective>(); }
};

TEST_F(ObjectiveTest, AnObjectiveIsCountedUntilItIsReached) {
    ObjectivesManager::AddObjective("talk", "Talk to people", 2, false, true);
    ObjectivesManager::AddObjective("talk", "Talk more", 2, false, true);
    ObjectivesManager::AddObjective("none", "Do nothing", 0, false, false);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("already exists!"), HasSubstr("with completionCount 0!")));
    EXPECT_EQ(Line()->Text() + " " + Line()->CountText(), "Talk to people 0/2");
    Talk();
    EXPECT_EQ(Line()->CountText(), "1/2");
    MinigameManager::Play(Questions(1));
    Talk();
    EXPECT_EQ(Line()->CountText(), "1/2") << "who talks in a quiz is nobody to meet here";
    Answer(100);
    Run(0.5);
    Talk();
    Talk();
    EXPECT_EQ(TakeTold(), "Incremented talk, Completed talk, Incremented talk, ");
    EXPECT_FALSE(ObjectivesManager::HasObjective("talk"));
    EXPECT_TRUE(Line()) << "the learner sees it ticked off";
    Run(5);
    EXPECT_FALSE(Line());
}

TEST_F(ObjectiveTest, AnObjectiveWithTheNameOfATaskIsToDoThat) {
    Ref<ITask> spill = scene.Load<Disorder>(R"({"name": "Spill", "components": ["TwoStateObject",
        {"type": "Disorder", "identifier": "spill"}]})");
    ObjectivesManager::AddObjective("Spill", "Wipe them up", 2, false, false);
    ObjectivesManager::AddObjective("other", "Do something else", 2, false, false);
    EventBus::Publish(New<TaskEvent::Ended>(spill, true));
    EXPECT_EQ(TakeTold(), "Incremented Spill, ");
    EXPECT_EQ(Line()->CountText(), "1/2");
}

TEST_F(ObjectiveTest, WhatIsLeftEndsWithTheRun) {
    ObjectivesManager::AddObjective("talk", "Talk to people", 1, false, true);
    EventBus::Publish(New<ModuleEvent::Ended>(New<Scenario>(), 1, false));
    Talk();
    Run(5);
    EXPECT_EQ(TakeTold(), "Cleared , ");
    EXPECT_FALSE(Line());
}

TEST_F(ObjectiveTest, ARunEndsWhenNobodyIsLeftForItsGoals) {
    scene.Load(R"({"name": "Board", "components": [{"type": "Storyboard", "startFrame": "Scenario"}], "children": [
        {"name": "Scenario", "components": ["TestFrame"]}, {"name": "Summary", "components": ["TestFrame"]}]})");
    scene.Load(R"({"name": "Manager", "components": ["ModuleManager"]})");
    auto scenario = New<Scenario>();
    scenario->steps.push_back(New<ScenarioFlow>());
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    Ref<Popup> popup;
    EventBus::Subscribe<Popup>([&](Popup& message) { popup = &message; });
    auto guest = [&](const std::string& name) {
        auto npc = scene.Load<TaskNpc>(R"({"name": "Guest", "components": [{"type": "Character", "archetypeName": ")" +
                                       name + R"("}, "TaskNpc"]})");
        npc->GetCharacter()->SetCanTalk(true);
        npc->SetCurrentState(TaskState::Ready);
        return npc;
    };
    // More spills keep nobody from the end.
    scene.Load(R"({"name": "Spill", "components": ["TwoStateObject", {"type": "Disorder", "identifier": "spill"}]})");
    auto spills = New<ModuleTaskSettings>();
    spills->spawnSettings.taskIdentifier = "spill";
    auto spawner = Object("Spawner")->AddComponent<TaskSpawner>();
    spawner->ApplyTaskSettings(spills);
    spawner->StartActivity();
    auto ann = guest("ann"), jo = guest("jo");
    ObjectivesManager::AddObjective("talk", "Talk to people", 3, false, true);
    Run(1);
    LoadingScreen::Hide();
    TakeEntered();
    DestroyNow(&ann->Host());
    Run(30);
    EXPECT_FALSE(popup) << "Jo still waits";
    DestroyNow(&jo->Host());
    Run(10);
    auto eve = guest("eve");
    Run(30);
    EXPECT_FALSE(popup) << "somebody else has come";
    DestroyNow(&eve->Host());
    Run(15);
    EventBus::Publish(New<TaskEvent::Ended>(scene.Load<MinigameNode>(R"({"components": ["MinigameNode"]})"), true));
    Run(15);
    EXPECT_FALSE(popup) << "the learner still finds something to do";
    Run(10);
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->title, "Talk to people");
    EXPECT_EQ(TakeEntered(), "");
    popup->Resolve(PopupAnswer::Accept);
    Run(0.1);
    EXPECT_EQ(TakeEntered(), "Summary ");
    LogsOnly({"Character.ResolveHeadTransform(", "Texts.TryGet("});
}

TEST_F(AssignmentTest, FeedbackComesOneTextAfterTheOther) {
    auto panel = Show<DialogueFeedbackPanel>(R"({"name": "Feedback", "components": [
        {"type": "XuiMovable", "movableType": "MultiState", "showOnStart": false}, "DialogueFeedbackPanel"]})");
    auto body = [&] { return panel->GetType().FindProperty("Body")->get(*panel).ToText(); };
    auto shown = [&] { return panel->GetComponent<XuiMovable>()->IsShown(); };
    Run(0.5);
    panel->ShowFeedback("Good");
    panel->ShowFeedback("Better");
    Run(1);
    EXPECT_EQ(body(), "Good");
    Run(0.9);
    EXPECT_EQ(body(), "Better");
    EXPECT_TRUE(shown());
    Talk();
    Run(0.5);
    EXPECT_TRUE(shown()) << "nobody has read it yet";
    EventBus::Publish(New<DialogEvent::Pause>(nullptr));
    Run(0.5);
    EXPECT_FALSE(shown());
    panel->ShowFeedback("Best");
    Run(1);
    EXPECT_EQ(body(), "Best");
    EXPECT_TRUE(shown()) << "what was to hide the text before is forgotten";
}

}

}
