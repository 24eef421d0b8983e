/*
 * Tests the widgets of a dialogue: the list of answers, the timer for quick decisions and the
 * panels for lines. Most tests load a dialogue, start it as "A", run the clock to a chosen moment
 * and check what the widgets show and which events were told. One publishes the events itself, to
 * have two talks at once. The times given to Run matter, since each check belongs to a phase of
 * the talk.
 */
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/DialogueTest.h"
#include "engine/resources/Resources.h"
#include "engine/ui/CanvasGroup.h"
#include "model/scoring/ScoringDefinition.h"
#include "ui/Ui.h"
#include "ui/components/XuiDialogPanels.h"
#include "ui/components/XuiDialogSelectablePool.h"
#include "ui/components/XuiQuickDecisionTimer.h"

namespace merivo {

namespace {

struct DialogWidgetsTest : DialogueTest {
    DialogWidgetsTest() {
        AddUi();
        Instantiate(Resources::Load<SceneObject>("Templates/World/Sounds"));
        clerk = Person("Clerk");
        // Only "good" and "bad" are defined, so that a test can also name a score that isn't.
        ScoringDefinition::Initialize(R"([{"name": "good", "category": "c", "value": 5, "resource_id": "good"},
                                          {"name": "bad", "category": "c", "value": -10, "resource_id": "bad"}])");
    }
    // The fields follow the prototype's name and so start with a comma unless they are empty. The
    // prototype is the child called Item.
    Ref<XuiDialogSelectablePool> List(const std::string& fields = "") {
        return scene.Load<XuiDialogSelectablePool>(
            R"({"name": "List", "components": [{"type": "XuiDialogSelectablePool", "prototype": "Item")" + fields +
            R"(}], "children": [{"name": "Item", "components": ["XuiSelectableDialogNode"]}]})");
    }
    static std::string Scored(const char* id) {
        return "<ScoreDefinitions><string>" + std::string(id) + "</string></ScoreDefinitions>";
    }
    // The phrase must match the whole text. An empty Ref comes back when no active item has it, so
    // callers that use the result directly count on the phrase being there.
    static Ref<XuiSelectableDialogNode> Item(const Ref<XuiDialogSelectablePool>& list, const std::string& phrase) {
        for (auto& item : list->ActiveItems())
            if (item->BindableBody() == phrase) return item;
        return {};
    }
    Ref<Character> clerk;
};

TEST_F(DialogWidgetsTest, TheLearnerChoosesFromTheListThatHasRoomForThePhrases) {
    auto list = List(R"(, "logic": "LetterCountBelow", "letterThreshold": 10, "scaleEffectOnAlternatives": true)");
    auto longer = List(R"(, "logic": "LetterCountAbove", "letterThreshold": 10)");
    // The first answers have four letters together and the next ones nine, so both belong to the
    // list below ten. The ø takes two bytes in UTF-8: a count of bytes would come to ten and miss
    // that list.
    Load(Text(1, "A", You(1, "Hi", Then(You(3, "Short") + You(4, "Løk!"))) + You(2, "Go")));
    Start("A");
    Run(0.5);
    ASSERT_EQ(list->ActiveItems().size(), 2u);
    EXPECT_TRUE(list->IsShown());
    EXPECT_FALSE(longer->IsShown());
    EXPECT_TRUE(longer->ActiveItems().empty());
    EXPECT_EQ(list->ActiveItems()[1]->Host().LocalScale().x, 1);

    auto item = Item(list, "Hi"), other = Item(list, "Go");
    PointerData click;
    TakeTold();
    item->OnPointerClick(click);
    // No step lies between the clicks, so the first one alone has to lock the other item; just one
    // NodeSelected may be told.
    other->OnPointerClick(click);
    EXPECT_FALSE(other->IsInteractable());
    EXPECT_EQ(TakeTold(), "NodeProcessing:1 PlayerBeganTalking NodeSelected:1 ");
    Run(5);
    EXPECT_TRUE(Item(list, "Short")) << "nine letters";
    // The pool gives the clicked item out again for the next answers, so it must have lost its
    // selection, and the other one its lock.
    EXPECT_THAT(list->ActiveItems(), testing::Contains(item)) << "used again";
    EXPECT_FALSE(item->IsSelected());
    EXPECT_TRUE(other->IsInteractable());
    DialogManager::Instance()->EndDialog();
}

TEST_F(DialogWidgetsTest, TheWorstAnswerIsTakenWhenTheTimeIsUp) {
    // The second list never gets its 1000 letters, so it is there without being the one that shows
    // the answers.
    auto list = List(), hidden = List(R"(, "logic": "LetterCountAbove", "letterThreshold": 1000)");
    auto timer = scene.Load<XuiQuickDecisionTimer>(R"({"name": "Timer", "components": ["XuiQuickDecisionTimer"]})");
    timer->Initialize();
    Step();
    EXPECT_EQ(timer->BindableFloat(), 0);
    Load(Text(1, "A",
              You(1, "",
                  Tag("quick_decision:2") + Then(You(2, "a", Scored("good")) + You(3, "b", Scored("bad")) +
                                                 You(4, "c", Scored("unknown"))))));
    Start("A");
    Step();
    // One step into the two seconds 1.98 are left, and the text shows the whole seconds of that.
    EXPECT_EQ(timer->BindableBody(), "1");
    Run(1.5);
    // The float is the share that is left: after one step and 1.5 seconds, 0.48 of 2 seconds
    // remain, which is 0.24.
    EXPECT_NEAR(timer->BindableFloat(), 0.24, 0.01);
    TakeTold();
    Run(0.7);
    // By now about 2.2 seconds have passed. The answer b has the lowest value, -10 against 5 for
    // a, and c has no definition.
    EXPECT_TRUE(Item(list, "b")->IsSelected());
    std::string choices = TakeTold();
    // The first mention of node 3 must also be the last selection of any node, so none may follow
    // it.
    EXPECT_EQ(choices.find("NodeSelected:3"), choices.rfind("NodeSelected"));
    EXPECT_EQ(TakeLog().size(), 1u) << "about the unknown definition";
    EXPECT_TRUE(timer->IsShown());
    Run(2);
    // The timer stays for a moment after the time is up and is gone two seconds later.
    EXPECT_FALSE(timer->IsShown());
}

TEST_F(DialogWidgetsTest, AChoiceBelongsToTheTalkThatAskedForIt) {
    auto list = List();
    auto talk = [] { return New<DialogContext>(nullptr, New<Dialog>(), std::vector<Ref<IDialogParticipant>>()); };
    auto paused = talk(), other = talk();
    Ref<DialogContext> answered;
    EventBus::Subscribe([&](const DialogEvent::NodeSelected& message) { answered = message.GetDialogContext(); });
    // The other talk starts last and ends first, so a list that just remembered the latest talk
    // would answer for the wrong one.
    for (auto& each : {paused, other}) EventBus::Publish(New<DialogEvent::Start>(each));
    EventBus::Publish(New<DialogEvent::End>(other));
    EventBus::Publish(New<DialogEvent::NodeSelectionRequired>(paused, std::vector{New<DialogNode>()}));
    Run(0.5);
    // There is a single node to choose from, so the random choice is certain.
    list->SelectRandom();
    EXPECT_EQ(answered, paused);
    EXPECT_EQ(TakeLog().size(), 1u) << "about the other talk";
}

TEST_F(DialogWidgetsTest, ASpeakersNameStandsBeforeTheLine) {
    auto panel = scene.Load<XuiNpcDialogPanel>(R"({"name": "Line", "components": [
        {"type": "XuiNpcDialogPanel", "addNpcDisplayName": true, "selectionRequiredHandling": "ShowThisPanel"}]})");
    auto chosen = scene.Load<XuiSelectedNodePanel>(R"({"name": "Chosen", "components": ["XuiSelectedNodePanel"]})");
    auto frame = scene.Load<XuiDialogPanel>(R"({"name": "Frame", "components": [
        {"type": "XuiDialogPanel", "showOnStart": false}]})");
    Load(Text(1, "A", Npc(1, "Hello", Then(You(2, "Hi [I say hi]") + You(3, "Bye")))));
    Start("A");
    // The frame doesn't show itself at its start, so it is the talk that brings it up, and the end
    // of the talk that hides it below.
    EXPECT_TRUE(frame->IsShown());
    Run(0.5);
    EXPECT_EQ(panel->BindableBody(), "<b>:</b> Hello");
    // The panel has its text already but stays hidden until an answer is required, which its
    // selectionRequiredHandling turns into showing it.
    EXPECT_FALSE(panel->IsShown());
    Run(3);
    EXPECT_TRUE(panel->IsShown());
    EXPECT_FALSE(chosen->IsShown());
    Choose(2);
    EXPECT_TRUE(chosen->IsShown());
    EXPECT_EQ(chosen->BindableBody(), "I say hi");
    Run(5);
    EXPECT_EQ(chosen->BindableBody(), "");
    EXPECT_EQ(panel->BindableBody(), "");
    EXPECT_FALSE(frame->IsShown());
}

}

}
