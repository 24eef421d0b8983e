/*
 * Tests quizzes, objectives and the feedback panel by publishing the messages that drive them and
 * letting time pass with Run and Step. The fixture plays the part of the quiz panel: it keeps the
 * request that came over the event bus until Answer completes it. Objective events are gathered as
 * text, and TakeTold hands that out and empties it, so each check sees what was told since the
 * last. ObjectiveTest adds a list on the screen, built from JSON.
 */
#include "ScenarioTest.h"

#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/minigames/MinigameButtons.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "foundation/events/Requests.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"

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
        // A quit counts as an answer of 0 percent, broken off. It needs an open request, since
        // Answer asserts that there is one.
        EventBus::Subscribe<MinigameQuitMessage>([this] { Answer(0, true); });
        EventBus::Subscribe<ObjectiveEvent>([this](const ObjectiveEvent& message) {
            told += message.GetType().Name() + " " + message.Identifier() + ", ";
        });
    }
    void Answer(float percent, bool isForceQuit = false) {
        // Taken out before it is completed, so that a next request which comes during Complete
        // isn't lost.
        auto asked = std::exchange(request, {});
        ASSERT_TRUE(asked);
        asked->Complete(New<MinigameElementResult>(nullptr, asked->Input(), percent, isForceQuit));
    }
    static MinigameManager::Elements Questions(int count) {
        MinigameManager::Elements elements;
        while (count-- > 0) elements.push_back(New<TrueFalseMinigameElement>());
        return elements;
    }
    // Ends a dialogue in which nobody took part, which is enough for objectives that count
    // dialogues.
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
    // The waits are bracketed: after 100 percent the next request comes between 0.2 and 0.4, after
    // 50 percent the end comes between 0.9 and 1.2.
    Run(0.2);
    EXPECT_FALSE(request) << "the learner sees that it was right";
    Run(0.2);
    // A second play is refused at once with false and a log entry, while the first goes on with
    // its second question.
    auto second = MinigameManager::Play(Questions(1));
    EXPECT_FALSE(second.Value());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Cannot play minigames when already playing.")));
    Answer(50);
    Run(0.9);
    EXPECT_TRUE(play.IsPending());
    Run(0.3);
    EXPECT_FALSE(play.Value()) << "not all of it was right";
    EXPECT_TRUE(player->CanMove());

    // The same two results in the other order: 50 and then 100 is still no success, as each
    // question has to be right.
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
    // With nothing being played this must not publish a quit, or Answer would fail for want of a
    // request.
    MinigameManager::ForceEnd();
    auto play = MinigameManager::Play(Questions(3));
    // One of three questions is open; ending it ends the whole play, and the other two aren't
    // asked.
    MinigameManager::ForceEnd();
    Step();
    EXPECT_FALSE(play.Value());
    EXPECT_TRUE(player->CanMove());
    EXPECT_FALSE(Minigamer::HasActiveGame());
    // The unknown name gives two log entries, one for the name and one for the list that is left
    // without elements; the unknown container gives the third.
    EXPECT_FALSE(MinigameManager::Play(std::vector<std::string>{"gone"}).Value());
    EXPECT_FALSE(MinigameManager::PlayContainer("gone").Value());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("no minigame 'gone'"), HasSubstr("none were provided"),
                                       HasSubstr("no minigame container 'gone'")));

    play = MinigameManager::Play(Questions(1));
    // As if the panel could not show the question: the play has to end with false and not stay
    // pending.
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
    // Three presses for two questions: a press that brings no request is skipped, and the set of
    // addresses counts the different questions that came.
    for (int i = 0; i < 3; i++) {
        button->ButtonPressed();
        if (!request) continue;
        drawn.insert(request->Input().Get());
        Answer(100);
        Run(0.5);
    }
    EXPECT_EQ(drawn.size(), 2u);
    // Questions that were played can be set up again; a reset of the module then hides the button.
    MinigameGuiButtonManager::Instance()->SetupUniversalMinigames({container});
    EXPECT_TRUE(button->Host().IsActive());
    EventBus::Publish(New<ModuleEvent::Reset>(nullptr));
    EXPECT_FALSE(button->Host().IsActive());
}

struct ObjectiveTest : AssignmentTest {
    // The list below is shown before this body runs, so events told during the set-up are dropped
    // here.
    ObjectiveTest() { TakeTold(); }
    Ref<SceneObject> list = Show(R"({"name": "List", "components": [{"type": "ObjectivesManager",
        "objectiveTemplate": "Line", "content": "Content"}], "children": [{"name": "Content"},
        {"name": "Line", "active": false, "components": ["XuiShowable",
            {"type": "Objective", "textMovable": "Text"}], "children": [
            {"name": "Text", "components": [{"type": "XuiMovable", "movableType": "MultiState"}]}]}]})");
    // The template lies beside Content, so a search below Content finds the line made from it and
    // not the template itself.
    Ref<Objective> Line() { return list->Find("Content")->FindBelow<Objective>(); }
};

TEST_F(ObjectiveTest, AnObjectiveIsCountedUntilItIsReached) {
    ObjectivesManager::AddObjective("talk", "Talk to people", 2, false, true);
    // The identifier is taken, so the first text stays, as the line shows below.
    ObjectivesManager::AddObjective("talk", "Talk more", 2, false, true);
    ObjectivesManager::AddObjective("none", "Do nothing", 0, false, false);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("already exists!"), HasSubstr("with completionCount 0!")));
    EXPECT_EQ(Line()->Text() + " " + Line()->CountText(), "Talk to people 0/2");
    Talk();
    EXPECT_EQ(Line()->CountText(), "1/2");
    MinigameManager::Play(Questions(1));
    Talk(); // also at the moment in which the flow begins a quiz
    Talk();
    // The second Talk reaches 2 of 2, and its Completed is told before its Incremented. The third
    // finds no objective left and tells nothing.
    EXPECT_EQ(TakeTold(), "Incremented talk, Completed talk, Incremented talk, ");
    EXPECT_FALSE(ObjectivesManager::HasObjective("talk"));
    EXPECT_TRUE(Line()) << "the learner sees it ticked off";
    // The objective is gone at once, but its line stays for a while and has disappeared after 5.
    Run(5);
    EXPECT_FALSE(Line());
}

TEST_F(ObjectiveTest, AnObjectiveCountsWhatItListensForAndElseTheTaskOfItsName) {
    Ref<ITask> task = scene.Load<TaskNpc>(
        R"({"name": "Jo", "components": [{"type": "Character", "archetypeName": "jo"}, "TaskNpc"]})");
    // Three objectives, one event each at most: "other" matches no task, "jo" has the flag for
    // quizzes set, and "JO" has no flag and so goes by the name of the task, in any case.
    ObjectivesManager::AddObjective("other", "Meet somebody else", 2, false, false);
    ObjectivesManager::AddObjective("jo", "Solve something for Jo", 2, true, false);
    ObjectivesManager::AddObjective("JO", "Meet Jo", 2, false, false);
    // Counts for "JO" alone, although "jo" bears the same name, and the dialogue that ends next
    // counts for none of them.
    EventBus::Publish(New<TaskEvent::Ended>(task, true));
    Talk();
    EXPECT_EQ(TakeTold(), "Incremented JO, ");
    MinigameManager::Play(Questions(1));
    Answer(100);
    EXPECT_EQ(TakeTold(), "Incremented jo, ");
    LogsOnly({"Character.ResolveHeadTransform("});
}

TEST_F(ObjectiveTest, WhatIsLeftEndsWithTheRun) {
    ObjectivesManager::AddObjective("talk", "Talk to people", 1, false, true);
    // The end of the run clears the list with one event that carries no identifier, and the Talk
    // after it counts nothing.
    EventBus::Publish(New<ModuleEvent::Ended>(New<Scenario>(), 1, false));
    Talk();
    Run(5);
    EXPECT_EQ(TakeTold(), "Cleared , ");
    EXPECT_FALSE(Line());
}

TEST_F(AssignmentTest, FeedbackComesOneTextAfterTheOther) {
    auto panel = Show<DialogueFeedbackPanel>(R"({"name": "Feedback", "components": [
        {"type": "XuiMovable", "movableType": "MultiState", "showOnStart": false}, "DialogueFeedbackPanel"]})");
    auto body = [&] { return panel->GetType().FindProperty("Body")->get(*panel).ToText(); };
    auto shown = [&] { return panel->GetComponent<XuiMovable>()->IsShown(); };
    Run(0.5);
    panel->ShowFeedback("Good");
    // Waits its turn: "Good" is still there at 1, and "Better" has replaced it at 1.9.
    panel->ShowFeedback("Better");
    Run(1);
    EXPECT_EQ(body(), "Good");
    Run(0.9);
    EXPECT_EQ(body(), "Better");
    EXPECT_TRUE(shown());
    Talk();
    Run(0.5);
    EXPECT_TRUE(shown()) << "nobody has read it yet";
    // The end of a dialogue left the panel open, while a pause closes it within 0.5.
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
