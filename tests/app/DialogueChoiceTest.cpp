/*
 * Puts the answer list of a talk on the screen without a running scenario: Offer publishes the
 * question as an event, the view shows the rows, and what the learner picks comes back as
 * NodeSelected, whose node ids gather in the field chosen. The tests then check which answer
 * counts, when input is taken, how the rows move and fade, and what the timer does. Rows come in
 * with an animation, so a Run stands between Offer and a click. The rows are used again for the
 * next question, so state must not leak from one to the other.
 */
#include "ScenarioTest.h"

#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "dialogue/DialogContext.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/extensions/Rects.h"
#include "model/scoring/ScoringDefinition.h"
#include "ui/feedback/FloatyNotification.h"

namespace merivo {

namespace {

/// The answers at the bottom of the screen, and what was chosen.
struct DialogueChoiceTest : ScenarioTest {
    DialogueChoiceTest() {
        Instantiate(Resources::Load<SceneObject>("Templates/UI/Bling"), &canvas->Host());
        auto conversation = Instantiate(Resources::Load<SceneObject>("Templates/UI/Conversation"));
        // The view is hidden until there is something to choose, so the search has to include
        // inactive objects.
        view = conversation->FindBelow<DialogueSelectionView>(Inactive::Include);
        // "good" is worth 10 and "bad" -5; an answer whose id isn't in this list, or that has
        // none, has no worth to look up.
        ScoringDefinition::Initialize(R"([{"resource_id": "good", "name": "Good", "category": "Service",
            "group": "Dialog", "value": 10}, {"resource_id": "bad", "name": "Bad", "category": "Service",
            "group": "Dialog", "value": -5}])");
        EventBus::Subscribe<DialogEvent::NodeSelected>(
            [this](const DialogEvent::NodeSelected& message) { chosen.push_back(message.GetDialogNode()->id); });
        Run(0.5);
    }
    static Ref<DialogNode> Answer(int id, std::vector<std::string> scores = {}) {
        auto node = New<DialogNode>();
        node->id = id;
        node->scoreDefinitions = std::move(scores);
        node->languageSpecifications = {{"english", "Twenty-eight letters are here", ""}};
        return node;
    }
    // Passes no dialogue context, so these questions belong to no talk in particular; the test
    // about two talks publishes its own events with one.
    static void Offer(std::vector<Ref<DialogNode>> answers) {
        EventBus::Publish(New<DialogEvent::NodeSelectionRequired>(nullptr, std::move(answers)));
    }
    // Follows the order in which the answers were offered. Gather the rows anew after each Offer,
    // since their number changes with it.
    std::vector<Ref<SelectableDialogNodeAlternative>> Items() {
        std::vector<Ref<SelectableDialogNodeAlternative>> items;
        view->ModifyItems([&](auto& item) { items.push_back(&item); });
        return items;
    }
    Ref<DialogueSelectionView> view;
    std::vector<int> chosen;
};

TEST_F(DialogueChoiceTest, TheWorstAnswerIsTakenWhenTheTimeIsUp) {
    // Worth 10, -5, -5 and unknown. The lowest is -5, and of the two that share it the first wins,
    // so 2 is taken. The unknown one leaves a line in the log and doesn't count as the worst.
    Offer({Answer(1, {"good"}), Answer(2, {"bad"}), Answer(3, {"bad"}), Answer(4, {"unknown"})});
    Run(0.5);
    // With false the timer was stopped before its time, so nothing may be answered; true means
    // that the time has run out.
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(nullptr, false));
    EXPECT_TRUE(chosen.empty());
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerEnded>(nullptr, true));
    EXPECT_EQ(chosen, std::vector{2});
    EXPECT_FALSE(Items()[0]->IsInteractable());
    EXPECT_THAT(TakeLog(), testing::Each(testing::HasSubstr("Missing ScoringDefinition")));
}

TEST_F(DialogueChoiceTest, AnAnswerThatWasTakenEarlyDoesNotAnswerTheNextQuestion) {
    std::string folder = Files::DataFolder() + "/package";
    // Written and registered before the first question, so that the view finds the setting that
    // lets a lone answer be taken by itself.
    Files::Write(folder + "/Config/DialogSettings.json", R"({"AutoProgessPlayerDialog": true})");
    Resources::AddFolder(folder);
    // The same node is offered three times, so a countdown left over from the first question would
    // find its node again and give itself away.
    auto again = Answer(1);
    Offer({again});
    Run(1);
    Items()[0]->ClickHandler();
    EXPECT_EQ(chosen, std::vector{1});
    Offer({again, Answer(2)});
    Run(5);
    EXPECT_EQ(chosen, std::vector{1}) << "two answers wait for the learner";
    Offer({again});
    Run(2);
    // A lone answer is taken somewhere between 2 and 4 after it was offered, counted from this
    // offer: nothing after the first Run(2), the second 1 after the next.
    EXPECT_EQ(chosen.size(), 1u);
    Run(2);
    EXPECT_EQ(chosen, (std::vector{1, 1}));
}

TEST_F(DialogueChoiceTest, AChoiceStaysInTheColourOfItsScoreUntilTheNext) {
    Offer({Answer(1, {"good"}), Answer(2)});
    Run(0.5);
    // Found once and kept: the row is used again for the next question, so the same object shows
    // whether its mark was cleared.
    auto picked = Items()[0]->Host().Find("Picked");
    EXPECT_FALSE(picked->IsActiveInHierarchy());
    Items()[0]->ClickHandler();
    // Long enough that a colour which faded with time would be gone.
    Run(20);
    Look();
    EXPECT_TRUE(picked->IsActiveInHierarchy());
    EXPECT_EQ(picked->GetComponent<Graphic>()->GetColor(),
              ScoreExtensions::GetColor(*ScoringDefinition::TryGet("Good")));
    EXPECT_LT(Items()[1]->GetCanvasGroup()->Alpha(), 1);
    Offer({Answer(3), Answer(4)});
    EXPECT_FALSE(view->IsShown()) << "the new ones come once those have left";
    Run(1);
    EXPECT_TRUE(view->IsShown());
    EXPECT_FALSE(picked->IsActiveInHierarchy());
    EXPECT_EQ(Items()[1]->GetCanvasGroup()->Alpha(), 1);
    EventBus::Publish(New<DialogEvent::End>(nullptr));
    EXPECT_FALSE(view->IsShown());
}

TEST_F(DialogueChoiceTest, PointsLeaveTheChoiceToBeRead) {
    for (size_t chosenItem : {0u, 1u, 2u})
        for (int points : {10, -10}) {
            Offer({Answer(1), Answer(2), Answer(3)});
            Run(0.5);
            Items()[chosenItem]->ClickHandler();
            // Hides the field of the same name inside the loop; this one is the area of the chosen
            // row on the screen.
            const Rect chosen = GetScreenRect(*Items()[chosenItem]->Host().Rect());
            // The middle of the text, where it begins and where it has floated to.
            const float start = DialogueSelectionView::PlaceForPoints(points)->Position().y + 45 * Screen::Density();
            const float end = start + (points > 0 ? 66 : -66) * Screen::Density();
            for (float y : {start, end})
                EXPECT_TRUE(y < chosen.Min().y || y > chosen.Max().y) << chosenItem << " " << points << " " << y;
            // Both ends may lie outside the row and the path still cross it, if one is below and
            // the other above. So they have to be on the same side.
            EXPECT_EQ(start < chosen.Min().y, end < chosen.Min().y) << "it crosses the words";
        }
}

TEST_F(DialogueChoiceTest, WhatWasntSaidLeaves) {
    auto lines = view->Host().Parent()->Parent()->Find("Line")->Rect();
    auto topOfChoice = [&](size_t item) { return GetScreenRect(*Items()[item]->Host().Rect()).Max().y; };
    for (size_t chosenItem : {0u, 1u, 2u}) {
        Offer({Answer(1), Answer(2), Answer(3)});
        Run(1);
        // Measured before the click, as the places to compare with: the lines above, the chosen
        // row and the lowest row, into whose place the chosen one slides. For the last row own and
        // lowest are the same, so it stays where it is.
        const float whole = GetScreenRect(*lines).y, own = topOfChoice(chosenItem), lowest = topOfChoice(2);
        Items()[chosenItem]->ClickHandler();
        Run(1.1);
        EXPECT_EQ(GetScreenRect(*lines).y, whole) << "the choice is seen beside the others";
        float before = own;
        for (int i = 0; i < 60; i++) {
            Step();
            const float now = topOfChoice(chosenItem);
            // Half a pixel of rounding is allowed upwards, and less than 20 down in one frame, so
            // a jump fails even if the row ends in the right place.
            EXPECT_LE(now, before + 0.5f);
            EXPECT_GT(now, before - 20) << "it slides";
            before = now;
        }
        EXPECT_NEAR(before, lowest, 0.5f);
        EXPECT_LT(GetScreenRect(*lines).y, whole - 50);
    }
    // Rows that left in the rounds before must be back for a new question.
    Offer({Answer(1), Answer(2)});
    Run(1);
    for (auto& item : Items()) EXPECT_TRUE(item->Host().IsActiveInHierarchy());
}

TEST_F(DialogueChoiceTest, NobodyAnswersByAccident) {
    auto tap = [&] {
        pointer.Press(Items()[1]);
        Step();
        pointer.Release();
        Step();
    };
    Offer({Answer(1), Answer(2)});
    Run(0.1);
    // At 0.1 after the offer the rows are too new to take a tap or a key. The input is dropped and
    // not kept for later, which the empty list after 1.2 more proves.
    tap(); // the second one of two quick taps, of which the first has skipped a line
    keys.Tap(Key::Digit1);
    Run(1.2);
    EXPECT_TRUE(chosen.empty());
    tap();
    EXPECT_EQ(chosen, std::vector{2}) << "they are all there";

    Offer({Answer(3), Answer(4)});
    Run(1);
    // The finger goes down on a row that can be chosen, and the talk ends before it is lifted. The
    // release must not count as an answer, so the size stays at 1 from the first half.
    pointer.Press(Items()[1]);
    Step();
    EventBus::Publish(New<DialogEvent::End>(nullptr));
    Step();
    pointer.Release();
    Step();
    EXPECT_EQ(chosen.size(), 1u) << "the talk has ended under the finger";
}

TEST_F(DialogueChoiceTest, ATalkMayBeginWhileTheLastAnswersLeave) {
    Offer({Answer(1), Answer(2)});
    Run(0.5);
    // Hide starts the way out, and 0.05 later the rows are still leaving when the new talk starts.
    // Its single answer must replace the two old ones.
    view->Hide();
    Run(0.05);
    EventBus::Publish(New<DialogEvent::Start>(nullptr)); // an error in the log would fail the test
    Offer({Answer(3)});
    Run(1);
    EXPECT_EQ(Items().size(), 1u);
    EXPECT_TRUE(view->IsShown());
}

TEST_F(DialogueChoiceTest, AChoiceBelongsToTheTalkThatAskedForIt) {
    auto talk = [] { return New<DialogContext>(nullptr, New<Dialog>(), std::vector<Ref<IDialogParticipant>>()); };
    auto paused = talk(), other = talk();
    Ref<DialogContext> answered;
    EventBus::Subscribe([&](const DialogEvent::NodeSelected& message) { answered = message.GetDialogContext(); });
    // Both talks start and the second ends before the first asks, so the view has to keep the
    // context that came with the question and not the one that started last.
    for (auto& each : {paused, other}) EventBus::Publish(New<DialogEvent::Start>(each));
    EventBus::Publish(New<DialogEvent::End>(other));
    EventBus::Publish(New<DialogEvent::NodeSelectionRequired>(paused, std::vector{Answer(1), Answer(2)}));
    Run(0.5);
    EventBus::Publish(New<DialogEvent::End>(other));
    EXPECT_TRUE(view->IsShown()) << "another talk has ended";
    Items()[0]->ClickHandler();
    EXPECT_EQ(answered, paused);
    LogsOnly({"Dialog context mismatch?..."});
}

TEST_F(DialogueChoiceTest, KeysAnswerToo) {
    auto press = [&](std::vector<Key> some) {
        Offer({Answer(1), Answer(2), Answer(3)});
        Run(0.5);
        for (Key key : some) {
            keys.Tap(key);
            Run(0.05);
        }
        Run(0.5);
        // Hands back what was chosen and empties the field, so each line below is judged alone.
        return std::exchange(chosen, {});
    };
    EXPECT_EQ(press({Key::Digit2}), std::vector{2});
    // There are three rows, so 7 hits none and is ignored, and 3 still answers.
    EXPECT_EQ(press({Key::Digit7, Key::Digit3}), std::vector{3});
    // Nothing is marked at first: one Down marks the first row, the next the second. Up begins at
    // the other end, so a single one marks the third.
    EXPECT_EQ(press({Key::Down, Key::Down, Key::Return}), std::vector{2});
    EXPECT_EQ(press({Key::Up, Key::Return}), std::vector{3});
    auto hint = view->Host().Parent()->Find("KeysHint")->GetComponent<CanvasGroup>();
    EXPECT_EQ(hint->Alpha(), 0);
    // No row is marked, so Return has nothing to confirm; pressing it in vain brings up the hint,
    // which was hidden until now.
    EXPECT_EQ(press({Key::Return, Key::Return, Key::Return}), std::vector<int>())
        << "Enter hurries lines, and must not answer";
    EXPECT_EQ(hint->Alpha(), 1) << "but says which keys do";
}

TEST_F(DialogueChoiceTest, TheClockWaitsBehindAQuestion) {
    // The timer isn't active yet, so it has to be looked up among inactive objects and initialized
    // by hand.
    Scenes::FindAllActive<DialogueQuickDecisionTimer>(Inactive::Include).front()->Initialize();
    Offer({Answer(1, {"bad"}), Answer(2, {"good"})});
    EventBus::Publish(New<DialogEvent::QuickDecisionTimerStarted>(nullptr, 3.0f));
    Run(1);
    canvas->SetSortingOrder(50);
    auto question = ShowImage("Leave?", {}, {}, {400, 300});
    // One of the three seconds has passed when the image covers the answers. Ten more must not use
    // up the rest; once it is gone, Run(3) covers the remaining two and the worst answer, 1 with
    // -5, is taken.
    Run(10);
    EXPECT_TRUE(chosen.empty());
    question->Host().SetActive(false);
    Run(3);
    EXPECT_EQ(chosen, std::vector{1});
    Run(2);
    Look();
    EXPECT_FALSE(Scenes::FindAllActive<DialogueQuickDecisionTimer>()
                     .front()
                     ->GetComponent<UiRect>()
                     ->Host()
                     .FindAbove<XuiShowable>()
                     ->IsShown())
        << "it leaves with the answers that weren't given";
}

TEST_F(DialogueChoiceTest, ThingsToDoHaveTheirIcon) {
    // Pairs of the text in the dialogue and the colour expected. No text and pure black both give
    // the grey 79, and eight digits begin with the alpha: 80 is 128.
    const std::pair<const char*, Color32> colors[] = {
        {"", {79, 79, 79}}, {"#000000", {79, 79, 79}}, {"#80FF0000", {255, 0, 0, 128}}, {"#00FF00", {0, 255, 0}}};
    std::vector<Ref<DialogNode>> answers;
    for (auto& [text, color] : colors) {
        answers.push_back(Answer(static_cast<int>(answers.size())));
        answers.back()->tags = {{"action_node"}};
        answers.back()->icon = "HAND";
        answers.back()->iconColor = text;
    }
    Offer(answers);
    Run(0.5);
    Look();
    for (size_t i = 0; i < answers.size(); i++) {
        EXPECT_TRUE(Items()[i]->ActionIcon());
        EXPECT_EQ(Color32(Items()[i]->ActionIconForegroundColor()), colors[i].second) << colors[i].first;
    }
    Offer({Answer(1, {"good"}), Answer(2)});
    Run(0.5);
    // The first row showed an icon a moment ago, and the plain answer that now uses it must not
    // inherit it.
    EXPECT_FALSE(Items()[0]->ActionIcon()) << "items are used again";
    Items()[0]->ClickHandler();
    EXPECT_NE(Items()[0]->IndicatorColor(), Items()[1]->IndicatorColor());
}

}

}
