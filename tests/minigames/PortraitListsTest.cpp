/*
 * Plays ranking and connecting pages with scripted fingers and keys, and checks the order of the
 * rows, the scores and what stays in sight. A typical test plays a series, drags rows or joins
 * halves, lets time run and then continues to read the percents. Rows are read anew from the page
 * for each question about the order, because a drag changes the list behind them. The last two
 * tests need no page: they create a curve and a spawner of flying copies directly.
 */
#include "engine/input/Focus.h"
#include "engine/records/XmlConverter.h"
#include "engine/ui/Text.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/kinds/connect/ConnectTextButton.h"
#include "minigames/kinds/ranking/RankingMinigameElementControl.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/effects/BezierSpawner.h"
#include "minigames/portrait/effects/BezierStroke.h"

namespace merivo::portrait {

namespace {

// Ranks count from 0 at the top. A row keeps its CorrectIndex wherever it is dragged, while its
// Index follows the place where it stands.
struct RankingPageTest : PortraitTest {
    using Row = RankList::Row;
    const std::vector<Row>& Rows() { return Page()->Host().FindBelow<RankList>()->Buttons(); }
    // The middle of whichever row holds that rank now. A place read before a drag can belong to
    // another row afterwards, and a rank beyond the last row throws.
    Vector2 Place(int rank) { return Middle(Row(Rows().at(rank))); }
    /// By the places where the answers belong, from the top.
    void Order(const std::vector<int>& order) {
        // Works from the top down, so a row is only ever pulled up from below and the ranks above
        // it are settled. From 2, 0, 1, 3 towards 0, 1, 2, 3 it drags 0 to the top, which gives 0,
        // 2, 1, 3, then 1 to the second place, and the rest is already right.
        for (int rank = 0; rank < static_cast<int>(order.size()); rank++) {
            // Copies the reference, as the list is rearranged during the drag. The result of the
            // search is used unchecked, so the order may only name answers that the page has.
            auto row = *std::ranges::find(Rows(), order[rank], [](auto& each) { return each->CorrectIndex(); });
            if (row->Index() != rank) QuizTest::Drag(row, Place(rank));
            // Rows need time to reach their new places before the next round measures them.
            Run(0.5);
        }
    }
    std::vector<int> Order() {
        std::vector<int> order;
        for (auto& row : Rows()) order.push_back(row->CorrectIndex());
        return order;
    }
};

TEST_F(RankingPageTest, EachAnswerCountsInItsOwnPlace) {
    struct Case {
        std::vector<int> order;
        float percent;
    };
    // With 1, 0, 2, 3 only the answers 2 and 3 stand at their own rank, two of four, so 50. With
    // 1, 2, 3, 0 three answers still follow each other correctly, but none has its own rank, so 0.
    for (auto& [order, percent] : {Case{{0, 1, 2, 3}, 100}, Case{{1, 0, 2, 3}, 50}, Case{{1, 2, 3, 0}, 0}}) {
        PlaySeries({"rk-broken"});
        Look();
        Order(order);
        // Checked before scoring, so that a drag that went wrong isn't mistaken for a wrong score.
        EXPECT_EQ(Order(), order);
        Continue();
        Run(2.5);
        Look();
        EXPECT_EQ(scores.size(), 4u);
        // Zero lies between the second and the third place, so the answers 0 and 1 must end above
        // it. In the last case answer 0 starts at the bottom and has to travel up.
        for (auto& row : Rows())
            EXPECT_EQ(row->Host().Rect()->AnchoredPosition().y > 0, row->CorrectIndex() < 2)
                << "each is where it belongs";
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent});
    }
}

TEST_F(RankingPageTest, OneGoesOnWhenAllIsShown) {
    PlaySeries({"rk-broken"});
    Order({1, 0, 2, 3});
    Click("Foot/Next");
    // Half a second before each of the four, and before the two that are wrong go where they belong.
    Run(2.8);
    // Four times half a second and another half make 2.5 seconds. At 2.8 all scores are in but the
    // button is still off, and by 3.0 it is on: the last score alone doesn't release it.
    EXPECT_EQ(scores.size(), 4u);
    EXPECT_FALSE(host->IsContinueButtonEnabled());
    Run(0.2);
    EXPECT_TRUE(host->IsContinueButtonEnabled());
}

TEST_F(RankingPageTest, ARowStaysInTheListAndUnderItsFinger) {
    PlaySeries({"rk-broken"});
    Order({0, 1, 2, 3});
    const Vector2 top = Place(0);
    // Let go 400 above the first place, the row still takes rank 0 and settles exactly there, not
    // where the finger was.
    QuizTest::Drag(Rows()[2], top + Vector2{0, 400});
    Run(0.5);
    EXPECT_EQ(Order(), (std::vector{2, 0, 1, 3}));
    EXPECT_NEAR(Place(0).y, top.y, 1);
    // Near the lower edge of the screen the row goes to the last rank, which turns 2, 0, 1, 3 into
    // 0, 1, 3, 2.
    QuizTest::Drag(Rows()[0], {top.x, 5});
    Run(0.5);
    EXPECT_EQ(Order(), (std::vector{0, 1, 3, 2}));

    auto row = Rows()[1];
    const Vector2 place = Place(1);
    pointer.MoveTo(place);
    Step();
    pointer.Press();
    Step();
    pointer.MoveTo(place + Vector2{0, 3});
    Step();
    EXPECT_NEAR(Middle(row).y, pointer.Position().y, 3) << "at once";
    Look();
    // Beyond the end it waits, and comes back with the finger.
    pointer.MoveTo(top + Vector2{0, 400});
    Step();
    const float end = Middle(row).y;
    // The finger is still 380 above the first place, yet the row follows these 20 down. It doesn't
    // wait until the finger has made up the way it went too far.
    pointer.MoveTo(top + Vector2{0, 380});
    Step();
    EXPECT_NEAR(Middle(row).y, end - 20, 1);
    // Finger and row are apart by now, so the finger moves by just the distance that the row lacks
    // to its old place. That brings the row back to rank 1.
    pointer.MoveTo(pointer.Position() + place - Middle(row));
    Step();
    // The answers are checked while a finger still holds one.
    host->OnContinueClicked();
    pointer.MoveTo(top);
    Run(1);
    // The move to the top came after the check had begun and must change nothing. Answers 0 and 1
    // are in place, which gives the 50 below.
    EXPECT_EQ(Order(), (std::vector{0, 1, 3, 2}));
    // The row has to lie straight again although the finger is not up yet.
    EXPECT_EQ(row->Host().LocalEulerAngles().z, 0);
    pointer.Release();
    Run(2);
    Continue();
    EXPECT_EQ(Percents(), std::vector{50.0f});
}

TEST_F(RankingPageTest, ARowThatIsPushedOnWhileItFallsComesToRest) {
    PlaySeries({"rk-broken"});
    auto row = Rows()[0];
    QuizTest::Drag(row, Place(2));
    // No time passes between the two drags, so the first row is still on its way to rank 2 when
    // this one enters at the top and pushes it on to rank 3.
    QuizTest::Drag(Rows()[3], Place(0));
    Run(1);
    EXPECT_FALSE(row->Host().Find("Lifted")->IsActive());
    EXPECT_EQ(row->Host().Find("Rank")->GetComponent<TextGraphic>()->GetText(), "");
}

TEST_F(RankingPageTest, ARowThatATapHasPickedComesToRestAfterADrag) {
    PlaySeries({"rk-broken"});
    auto row = Rows()[1];
    // A tap leaves the row lifted without a finger on it. The drag that follows has to end that
    // state too, or the row would stay lifted.
    Click(row);
    EXPECT_TRUE(row->Host().Find("Lifted")->IsActive());
    QuizTest::Drag(row, Place(3));
    Run(1);
    EXPECT_FALSE(row->Host().Find("Lifted")->IsActive());
    EXPECT_EQ(row->Rank(), "");
}

TEST_F(RankingPageTest, ARowThatIsBroughtBackIsntPicked) {
    PlaySeries({"rk-broken"});
    auto row = Rows()[0];
    pointer.Press(Place(0));
    Step();
    // The row ends where it began, as after a tap. What tells them apart is that it was elsewhere
    // in between.
    for (int rank : {2, 0}) {
        pointer.MoveTo(Place(rank));
        Step();
    }
    pointer.Release();
    Run(1);
    EXPECT_FALSE(row->Host().Find("Lifted")->IsActive());
}

TEST_F(RankingPageTest, TapsMoveARowAlsoWithAFingerThatShakes) {
    PlaySeries({"rk-broken"});
    auto tap = [&](int rank) {
        // A drag of three pixels has to pass for a tap. The wait afterwards separates it from the
        // next one.
        QuizTest::Drag(Rows()[rank], Place(rank) + Vector2{0, 3});
        Run(1);
    };
    auto order = Order();
    tap(0);
    tap(0); // puts it down
    // Picks the last row, and the tap on rank 1 puts it there, so the second and third rows move
    // down by one. Without the second tap on rank 0, the first row would still be the picked one.
    tap(3);
    tap(1);
    EXPECT_EQ(Order(), (std::vector{order[0], order[3], order[1], order[2]}));
    for (auto& row : Rows()) EXPECT_FALSE(row->Host().Find("Lifted")->IsActive());
}

TEST_F(RankingPageTest, ASecondFingerTakesNothing) {
    PlaySeries({"rk-broken"});
    // Compared with the order at the start, so the test doesn't depend on which order the page
    // opens with.
    const auto order = Order();
    auto first = ScriptedPointer::Finger(), second = ScriptedPointer::Finger(1);
    first.MoveTo(Place(0));
    first.Press();
    second.MoveTo(Place(2));
    second.Press();
    Step();
    second.MoveTo(Place(3));
    Step();
    second.Release();
    first.Release();
    Run(1);
    EXPECT_EQ(Order(), order);
    // Passes with no log lines at all, but any line about something else is a failure.
    for (auto& line : TakeLog()) EXPECT_NE(line.find("Ignoring multi touch"), std::string::npos) << line;
}

TEST_F(RankingPageTest, NobodyGetsStuck) {
    // An element without question or answers has to let the learner go on, with full marks and a
    // single log line.
    PlayElements({XmlConverter::Deserialize<RankingMinigameElement>(
        "<RankingMinigameElement><ResourceId>none</ResourceId></RankingMinigameElement>")});
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EXPECT_EQ(TakeLog().size(), 1u);

    PlaySeries({"rk-broken", "tf-unknown"});
    Continue();
    EventBus::Publish(New<MinigameQuitMessage>()); // in the middle of the scores
    // Longer than four scores take, so a score that came in after the quitting would be noticed.
    // The second element of the series must not open either.
    Run(3);
    EXPECT_FALSE(Page());
    EXPECT_LT(scores.size(), 4u);
}

// Twelve answers on a screen of 360 by 640, more than fit at once. The element is built here from
// text and is not part of any loaded quiz.
struct LongRankingTest : PortraitTest {
    LongRankingTest() : PortraitTest(360, 640, 1) {
        std::string answers;
        for (int i = 1; i <= 12; i++)
            answers += "<CompetenceAnswer>" + longtexts::Media("Alternative", "Step " + std::to_string(i)) +
                       "</CompetenceAnswer>";
        PlayElements({XmlConverter::Deserialize<RankingMinigameElement>(
            "<RankingMinigameElement>" + longtexts::Media("Question", "What comes first?", "salmon") + "<Answers>" +
            answers + "</Answers></RankingMinigameElement>")});
        list = Page()->Host().FindBelow<RankList>();
    }
    /// From one place to the other, where the finger stays for a while.
    void Swipe(Vector2 from, Vector2 to, double seconds) {
        finger.MoveTo(from);
        Step();
        finger.Press();
        Step();
        // Ten small moves with a frame after each, so the page sees a finger that travels rather
        // than one that jumps.
        for (int i = 1; i <= 10; i++) {
            finger.MoveTo(Lerp(from, to, static_cast<float>(i) / 10));
            Step();
        }
        // Time at the target before letting go. Zero makes a plain swipe, a few seconds let the
        // list scroll under a held row.
        Run(seconds);
        finger.Release();
        Run(1);
    }

    Ref<RankList> list;
    ScriptedPointer finger = ScriptedPointer::Finger();
};

TEST_F(LongRankingTest, ManyAnswersCanBeReadAndScrolled) {
    Look();
    const auto rows = list->Buttons();
    EXPECT_GE(GetScreenRect(*rows[0]->Host().Rect()).Size().y, 44);
    EXPECT_GE(GetScreenRect(*PartOfPage("Media")->Rect()).Size().y, 120);

    // A row is carried by its grip. The same movement that starts on the body of a row scrolls the
    // list, which the second swipe shows.
    const Vector2 grip = Middle(rows[3]->Host().Find("Grip")->Rect());
    Swipe(grip, {grip.x, 80}, 4);
    Look();
    EXPECT_EQ(rows[3]->Index(), 11) << "held over the edge, it takes the list along";
    const auto order = list->Buttons();
    const Vector2 last = Middle(rows[3]);
    // The finger goes down by three rows, and the content with it, so the last row sinks by more
    // than 50 while the order stays the same.
    Swipe(Middle(order[7]), Middle(order[10]), 0);
    Look();
    EXPECT_LT(Middle(rows[3]).y, last.y - 50);
    EXPECT_EQ(list->Buttons(), order) << "it has only scrolled";

    Continue();
    // At half a second for each answer, twelve take six seconds.
    Run(7);
    Look();
    EXPECT_EQ(scores.size(), 12u);
    // The list has to scroll along while it is scored, as not all rows fit between these heights.
    for (Vector2 place : places) EXPECT_TRUE(place.y > 60 && place.y < 500) << "in sight: " << place.y;
    LogsOnly({"Creating a ScoringDefinition 'on the fly'"}); // this element is in no document
}

TEST_F(LongRankingTest, KeysCarryARowToTheEndOfTheList) {
    const auto rows = list->Buttons();
    keys.Tap(Key::Tab);
    Run(0.3);
    Focus::Select(&rows[0]->Host());
    Run(0.3);
    // Return picks the row, each Down carries it one rank further, and the second Return puts it
    // down. Eleven steps lead from index 0 to 11, and the list must have followed the row.
    keys.Tap(Key::Return);
    Run(0.3);
    for (int i = 0; i < 11; i++) {
        keys.Tap(Key::Down);
        Run(0.4);
    }
    Look();
    EXPECT_EQ(rows[0]->Index(), 11);
    keys.Tap(Key::Return);
    Run(1);
    Look();
    EXPECT_EQ(rows[0]->Index(), 11);
    EXPECT_GT(Middle(rows[0]).y, 70) << "in sight";
}

struct ConnectPageTest : PortraitTest {
    using Half = Ref<ConnectTextButton>;
    // Leaves one half per pair. The other one is reached through Counterpart.
    std::vector<Half> Lefts() {
        auto halves = Page()->Host().FindAllBelow<ConnectTextButton>();
        std::erase_if(halves, [](auto& half) { return half->Side() != ConnectTextButton::Sides::Left; });
        return halves;
    }
    void Join(const Half& from, const Half& to) {
        QuizTest::Drag(from, Middle(to));
        Run(0.6);
    }
    std::string Counter() { return PartOfPage("More/Line")->GetComponent<RichTextUi>()->GetText(); }
};

TEST_F(ConnectPageTest, EachAttemptCounts) {
    struct Case {
        int mistakes;
        float percent;
    };
    // With one mistake the first half is joined to the partner of the second and the other three
    // are right, 3 of 4, so 75. With four, each goes to the partner of the next one, and the last
    // wraps round to the first.
    for (auto [mistakes, percent] : {Case{0, 100}, Case{1, 75}, Case{4, 0}}) {
        PlaySeries({"cn-temperature"});
        const auto lefts = Lefts();
        ASSERT_EQ(lefts.size(), 4u);
        EXPECT_EQ(Counter(), "Attempts left: 4");
        for (int i = 0; i < 4; i++) {
            // The way on stays closed until the last attempt is made, whether the attempts before
            // were right or wrong.
            EXPECT_FALSE(host->IsContinueButtonEnabled());
            const bool isMistake = i < mistakes;
            auto other = lefts[isMistake ? (i + 1) % 4 : i]->Counterpart();
            if (i % 2) Join(other, lefts[i]); // from either side
            else Join(lefts[i], other);
        }
        Run(0.5);
        Look();
        EXPECT_EQ(Counter(), "Attempts left: 0");
        EXPECT_EQ(scores.size(), 4u);
        for (auto& left : lefts) EXPECT_NE(left->ResolvedState(), ConnectTextButton::ResolvedStates::None);
        EXPECT_EQ(PartOfPage("Pairs/View/All/Over/Lines")->Children().size(), 4u)
            << "those that were missed are joined as well";
        auto missed = Lefts();
        std::erase_if(missed,
                      [](auto& left) { return left->ResolvedState() == ConnectTextButton::ResolvedStates::Positive; });
        // Heights grow upwards, so sorting from great to small lists the missed pairs from the
        // top, in the order their numbers must have.
        std::ranges::sort(missed, std::greater(), [](auto& left) { return Middle(left).y; });
        for (size_t i = 0; i < missed.size(); i++)
            EXPECT_EQ(missed[i]->ConnectionRect()->Host().template FindBelow<Text>()->GetText(), std::to_string(i + 1))
                << "one counts from the top";
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent});
    }
}

TEST_F(ConnectPageTest, APairThatWasFoundSparkles) {
    PlaySeries({"cn-temperature"});
    const auto left = Lefts()[0];
    auto sparks = PartOfPage("Pairs/Effects");
    QuizTest::Drag(left, Middle(left->Counterpart()));
    EXPECT_EQ(sparks->Children().size(), 1u);
    Run(0.2);
    Look();
    Run(1);
    EXPECT_TRUE(sparks->Children().empty());
}

TEST_F(ConnectPageTest, PairsWithoutIdsAreNoneTheLessPairs) {
    LoadQuizzes();
    auto element = Minigame::Elements::Get<ConnectMinigameElement>("cn-temperature");
    // With all ids empty, comparing ids would make any two halves a pair. The wrong line below
    // would then count and the result would be 100 instead of 75.
    for (auto& pair : element->answers) pair->resourceId.clear();
    PlayElements({element});
    const auto lefts = Lefts();
    Join(lefts[0], lefts[1]->Counterpart());
    for (int i = 1; i < 4; i++) Join(lefts[i], lefts[i]->Counterpart());
    Continue();
    EXPECT_EQ(Percents(), std::vector{75.0f});
}

TEST_F(ConnectPageTest, ManyPairsStayReadableAndComeAlongWithTheLine) {
    LoadQuizzes();
    auto element = Minigame::Elements::Get<ConnectMinigameElement>("cn-temperature");
    while (element->answers.size() < 20) element->answers.push_back(element->answers[element->answers.size() % 4]);
    PlayElements({element});
    Look();
    const auto lefts = Lefts();
    const Rect view = GetScreenRect(*PartOfPage("Pairs/View")->Rect());
    auto isSeen = [&](const Half& half) { return view.Contains(Middle(half)); };
    for (auto& left : lefts) {
        EXPECT_GT(GetScreenRect(*left->Host().Rect()).height, 50);
        EXPECT_FALSE(left->Host().FindBelow<RichTextUi>()->GetLayout().IsOverflowing());
    }
    // Starts at a half that can be seen and looks for the lowest partner. That one must be out of
    // view, or the test would prove nothing about scrolling.
    const Half from = *std::ranges::find_if(lefts, isSeen);
    Half below = from->Counterpart();
    for (auto& left : lefts)
        if (Middle(left->Counterpart()).y < Middle(below).y) below = left->Counterpart();
    ASSERT_FALSE(isSeen(below));
    auto finger = ScriptedPointer::Finger();
    finger.Press(Middle(from));
    Step();
    // Held ten above the lower edge of the view, the line makes the list scroll until its target
    // appears.
    finger.MoveTo({Middle(below).x, view.y + 10});
    EXPECT_TRUE(RunUntil([&] { return isSeen(below); }));
    finger.MoveTo(Middle(below));
    Step();
    Look();
    finger.Release();
    Run(0.1);
    // Right or wrong, a line that reaches the other side is one attempt and gives one score.
    EXPECT_EQ(scores.size(), 1u);
}

TEST_F(ConnectPageTest, OnlyALineToTheOtherSideIsAnAttempt) {
    PlaySeries({"cn-temperature"});
    const auto lefts = Lefts();
    Join(lefts[0], lefts[1]);
    QuizTest::Drag(lefts[0], {270, 400});
    auto first = ScriptedPointer::Finger(), second = ScriptedPointer::Finger(1);
    first.MoveTo(Middle(lefts[0]));
    first.Press();
    Step();
    first.MoveTo(Middle(lefts[0]->Counterpart()));
    Run(0.3);
    // The line has touched the right partner and is drawn back before it is let go. Only the place
    // of the release counts.
    first.MoveTo(Middle(lefts[0]->Counterpart()) - Vector2{140, 0});
    second.MoveTo(Middle(lefts[1]));
    second.Press();
    Step();
    // While the first finger holds its line, a second one draws from one side to the other, and
    // that must not count as an attempt.
    second.MoveTo(Middle(lefts[2]->Counterpart()));
    Run(0.2);
    Look();
    second.Release();
    first.Release();
    Run(0.2);
    EXPECT_TRUE(scores.empty());
    EXPECT_EQ(Counter(), "Attempts left: 4");
    EXPECT_FALSE(PartOfPage("Pairs/View/All/Over/Finger")->IsActive());
    first.MoveTo(Middle(lefts[0]));
    first.Press();
    Step();
    // The page is closed while a line is being drawn, so the release after it finds no page to
    // report to.
    EventBus::Publish(New<MinigameQuitMessage>());
    first.Release();
    Run(1);
    EXPECT_FALSE(Page());
}

TEST_F(PortraitTest, ACurveGoesFromEndToEnd) {
    auto stroke = SceneObject::Create("Stroke", &canvas->Host())->AddComponent<BezierStroke>();
    stroke->UpdateLine({10, 20}, {110, 20});
    auto points = stroke->UiLineRenderer()->Points();
    // Twenty pieces have 21 points, and the point with index 10 is the middle of the curve.
    ASSERT_EQ(points.size(), 21u);
    for (auto& point : points) EXPECT_NEAR(point.y, 20, 0.01);
    stroke->UpdateHandles({0, 40}, {0, 40});
    points = stroke->UiLineRenderer()->Points();
    EXPECT_EQ(points.front(), Vector2(10, 20));
    EXPECT_EQ(points.back(), Vector2(110, 20));
    // The handles are offsets from the ends, so the inner control points lie at height 60. At the
    // middle of a cubic curve the ends weigh a quarter and the handles three quarters: 0.25 * 20 +
    // 0.75 * 60 = 50.
    EXPECT_NEAR(points[10].y, 50, 0.01);
    stroke->ClearLine();
    EXPECT_TRUE(stroke->UiLineRenderer()->Points().empty());
}

TEST_F(PortraitTest, CopiesFlyOneAfterTheOther) {
    auto spawner = SceneObject::Create("Spawner")->AddComponent<BezierSpawner>();
    spawner->SetTemplate(New<SceneObject>());
    std::vector<Ref<BezierItem>> flying;
    int arrived = 0;
    // Both callbacks are set before the call that also starts the run, so the first copy can't be
    // missed.
    spawner->SetOnSpawnedItem([&](const Ref<BezierItem>& item) { flying.push_back(item); });
    spawner->SetOnItemComplete([&] { arrived++; });
    spawner->SetEndpointsAndRun({}, {100, 0, 0}, Vector3{50, 0, 0}, Vector3{50, 0, 0});
    Run(0.5);
    ASSERT_EQ(flying.size(), 1u);
    // Half the way after half a second: a flight takes about one second, so it has arrived at 1.1.
    EXPECT_NEAR(flying[0]->Host().Position().x, 50, 5);
    EXPECT_EQ(arrived, 0);
    Run(0.6);
    EXPECT_EQ(arrived, 1);
    // The vector still holds its reference, which turns false once the object is destroyed.
    EXPECT_FALSE(flying[0]) << "it leaves at the end";
    spawner->Host().SetActive(false);
    // An inactive spawner must start nothing, so the number of copies stays at one.
    spawner->Run();
    EXPECT_EQ(flying.size(), 1u);
}

}

}
