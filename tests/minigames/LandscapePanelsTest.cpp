/*
 * Plays the quiz panels of the wide screen with a scripted pointer and checks the points, the
 * final percentage and what is to be seen. Play starts an element and leaves its result pending,
 * picks add to scores, and the result is settled by the panel, often through its Next button, or
 * by Quit. End and Quit hand it back as a percentage, while Run and Step let time pass in between.
 * Panels are used again from round to round, which is why several tests leave a round in the
 * middle and then look for its traces in the next.
 */
#include "engine/drawing/Palette.h"
#include "engine/drawing/Screen.h"
#include "engine/records/XmlConverter.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/extensions/Rects.h"
#include "minigames/QuizTest.h"
#include "minigames/framework/MinigameTester.h"
#include "minigames/kinds/bubbles/BubblesPanel.h"
#include "minigames/kinds/choice/MultipleChoicePanel.h"
#include "minigames/kinds/connect/ConnectPanel.h"
#include "minigames/kinds/hotspot/HotspotPanel.h"
#include "minigames/kinds/info/InfoPanel.h"
#include "minigames/kinds/ranking/RankingPanel.h"
#include "minigames/kinds/survey/SurveyMultipleChoicePanel.h"
#include "minigames/kinds/swipe/SwipePanel.h"
#include "minigames/kinds/truefalse/TrueFalsePanel.h"
#include "model/scoring/ScoreColors.h"

namespace merivo {

namespace {

using testing::ElementsAre;

/// Every kind is played to its end.
struct LandscapePanelsTest : QuizTest {
    // Skips what is selected, so a second call with true gives another right answer once the first
    // was clicked. The result is null if none is left.
    Ref<SelectableMultipleChoiceAnswer> Choice(bool isCorrect) {
        for (auto& item : Items<SelectableMultipleChoiceAnswer>())
            if (item->Data()->isCorrect == isCorrect && !item->IsSelected()) return item;
        return {};
    }
    Ref<SelectableConnectMinigameAnswer> Piece(const Ref<CompetenceAnswer>& answer) {
        // Compares the answer objects themselves and not their ids, so pieces are still found
        // after a test has cleared the ids.
        for (auto& each : Items<SelectableConnectMinigameAnswer>())
            if (each->Data() == answer) return each;
        return {};
    }
    /// A round before the one that counts, which must not show in that.
    void LeaveInTheMiddle(const std::string& name, const std::function<void()>& begin) {
        Play(name);
        begin();
        Quit();
        Run(0.3);
    }
};

TEST_F(LandscapePanelsTest, AnswersAreRevealedAndScoredWhenTheyArePicked) {
    Play("mc-queue-two");
    Look();
    Click(Choice(true));
    Look();
    // A right pick is worth 25 and a wrong one -5. Points come with the pick, while the result
    // waits for the Next button.
    EXPECT_THAT(scores, ElementsAre(25));
    EXPECT_TRUE(result.IsPending());
    Click(Choice(false));
    EXPECT_THAT(scores, ElementsAre(25, -5));
    // Both picks are used up, so this click on the remaining right answer must not score.
    Click(Choice(true));
    EXPECT_EQ(scores.size(), 2u) << "there were two picks";
    Run(0.5);
    Look();
    Click("MultipleChoiceText/Halves/Column/Foot/Next/Button");
    // One of the two right answers was found, which gives 50. The -5 doesn't lower the percentage.
    EXPECT_EQ(End(), 50);

    Play("mc-queue-two");
    EXPECT_EQ(Quit(), 0);
    Play("mc-queue-two");
    for (int i = 0; i < 2; i++) Click(Choice(true));
    Click("MultipleChoiceText/Halves/Column/Foot/Next/Button");
    EXPECT_EQ(End(), 100);
}

TEST_F(LandscapePanelsTest, PicturesArePicked) {
    LeaveInTheMiddle("mp-date-first", [this] { Click(Choice(true)); });
    Play("mp-date-first");
    Look();
    Click(Choice(false));
    Run(0.5);
    Look();
    Click("MultipleChoiceImages/Halves/Column/Foot/Next/Button");
    EXPECT_EQ(End(), 0);
    // The -5 stands alone, so the 25 of the round left before is gone. The percentage stops at 0
    // and doesn't become negative.
    EXPECT_THAT(scores, ElementsAre(-5));
}

TEST_F(LandscapePanelsTest, TwoPicturesAreLargerThanFour) {
    // Measures whichever right picture is on the panel at the time of the call, so it serves both
    // elements.
    auto size = [&] { return GetScreenRect(*Choice(true)->Host().Rect()).Size(); };
    Play("mp-date-first");
    const Vector2 ofFour = size();
    Quit();
    // An element of two pictures, built in place. The second answer leaves out IsCorrect and is
    // thereby wrong, so Choice(true) finds the first.
    Play(XmlConverter::Deserialize<MultipleChoiceImagesMinigameElement>(
        "<MultipleChoiceImagesMinigameElement><AnswerCount>2</AnswerCount><Answers>"
        "<MultipleChoiceAnswer><Alternative><Image>q_cod</Image></Alternative><IsCorrect>true</IsCorrect>"
        "</MultipleChoiceAnswer><MultipleChoiceAnswer><Alternative><Image>q_milk</Image></Alternative>"
        "</MultipleChoiceAnswer></Answers></MultipleChoiceImagesMinigameElement>"));
    Look();
    EXPECT_GT(size().x, 2 * ofFour.x);
    EXPECT_NEAR(size().y, ofFour.y, 1);
}

TEST_F(LandscapePanelsTest, APictureThatIsMissingIsNotThatOfTheElementBefore) {
    // The first round fills the items with real pictures. In the second the same element names one
    // that doesn't exist, and an item that kept its old sprite would show a picture that isn't its
    // own.
    auto element = Play<MultipleChoiceImagesMinigameElement>("mp-date-first");
    Quit();
    for (auto& answer : element->answers) answer->alternative.image = "none";
    Play(element);
    Look();
    for (auto& item : Items<SelectableMultipleChoiceAnswer>())
        EXPECT_FALSE(item->GetComponent<Image>()->GetSprite()) << item->Host().Path();
    Quit();
    LogsOnly({"Image null! => none"});
}

TEST_F(LandscapePanelsTest, WhereABindingHasNoMediaNothingIsSeen) {
    // The converter hands each new value to the view through onChanged, so the test sets values on
    // the one and looks at the other.
    auto converter = scene.Load<MediaElementBindingConverter>(
        R"({"name": "Media", "components": ["MediaElementView", {"type": "MediaElementBindingConverter", "onChanged": [{"target": "#MediaElementView", "method": "Populate"}]}]})");
    auto view = converter->GetComponent<MediaElementView>();
    MediaElement picture;
    picture.image = "q_cod";
    converter->SetValue(picture);
    // Loading may take several steps. The sprite has to be there before the value is taken away,
    // or its removal would prove nothing.
    EXPECT_TRUE(RunUntil([&] { return IsAlive(view->ImageSprite()); }));
    converter->SetValue(nullptr);
    EXPECT_FALSE(view->MediaElement());
    EXPECT_FALSE(view->ImageSprite());
    EXPECT_TRUE(view->HasImage()) << "that of the element before";
    // There is no picture to come, so whoever waits for the view must not be kept waiting.
    EXPECT_TRUE(view->WhenReady().IsResolved());
}

TEST_F(LandscapePanelsTest, AStatementIsTrueOrFalse) {
    for (bool answer : {true, false}) {
        // True is pressed in the round before, whichever button follows. Its colours and its score
        // must not reach the round that counts.
        LeaveInTheMiddle("tf-fish-week", [this] { Click("TrueFalse/Halves/Column/Answers/Buttons/True"); });
        Play("tf-fish-week");
        Look();
        Click(answer ? "TrueFalse/Halves/Column/Answers/Buttons/True"
                     : "TrueFalse/Halves/Column/Answers/Buttons/False");
        Run(0.5);
        Look();
        // The statement is false, so picking True costs 5 and picking False gives 25.
        EXPECT_THAT(scores, ElementsAre(answer ? -5 : 25));
        auto color = [&](const std::string& button) {
            return Part("TrueFalse/Halves/Column/Answers/Buttons/" + button)->GetComponent<Image>()->GetColor();
        };
        // The picked button stays opaque and the other fades to 0.4. A picked True also turns
        // grey, with its red at 0.4, while False keeps its red at 1 in both runs.
        EXPECT_NEAR(color("True").a, answer ? 1 : 0.4, 0.01);
        EXPECT_NEAR(color("True").r, answer ? 0.4 : 1, 0.01) << "a wrong pick turns grey";
        EXPECT_NEAR(color("False").a, answer ? 0.4 : 1, 0.01);
        EXPECT_NEAR(color("False").r, 1, 0.01);
        EXPECT_EQ(Part("TrueFalse/Halves/Column/Answers/Buttons/False/Missed")->IsActive(), answer)
            << "what is right has a check mark";
        Click("TrueFalse/Halves/Column/Answers/Buttons/Next/Button");
        EXPECT_EQ(End(), answer ? 0 : 100);
    }
}

TEST_F(LandscapePanelsTest, AButtonThatIsStillFadingIsNewForTheNextStatement) {
    Play("tf-fish-week");
    Click("TrueFalse/Halves/Column/Answers/Buttons/True");
    // Quits straight after the click, while the button's colour is still changing. An animation
    // that ran on would tint the button in the new round.
    Quit();
    Play("tf-fish-week");
    for (const char* button : {"True", "False"})
        EXPECT_EQ(Part("TrueFalse/Halves/Column/Answers/Buttons")->Find(button)->GetComponent<Image>()->GetColor(),
                  Color::White());
}

TEST_F(LandscapePanelsTest, RowsAreDraggedIntoTheirOrder) {
    using minigames::SelectableRankingAnswer;
    LeaveInTheMiddle("rk-complaint", [this] {
        Click("Ranking/Halves/Column/Foot/Next/Button");
        Run(1.2); // the first row is scored, the others wait
    });
    Play("rk-complaint");
    Look();
    auto rows = Items<SelectableRankingAnswer>();
    // Gives the row that belongs at a rank, while rowAt gives the one that lies there now. Both
    // dereference what they find without a check, so each rank asked for needs its row.
    auto rowFor = [&](int rank) {
        return *std::ranges::find_if(rows, [rank](auto& row) { return row->correctIndex == rank; });
    };
    auto rowAt = [&](int rank) {
        return *std::ranges::find_if(rows, [rank](auto& row) { return row->Index() == rank; });
    };
    // Goes from the top down: a row dragged up to its rank leaves the ranks above it alone, so
    // they stay right.
    for (int rank = 0; rank < 4; rank++) {
        if (rowFor(rank) != rowAt(rank)) Drag(rowFor(rank), Middle(rowAt(rank))); // else it would be a tap
        Run(0.5);
        EXPECT_EQ(rowFor(rank)->Index(), rank);
    }
    // The two in the middle change places.
    Drag(rowAt(1), Middle(rowAt(2)));
    Run(0.5);
    Look();
    Click("Ranking/Halves/Column/Foot/Next/Button");
    Run(3);
    // The last drag turned the order 0123 into 0213, so the outer rows are right and the two in
    // the middle wrong. Rows are scored one after another, hence the three seconds before this.
    EXPECT_EQ(scores, (std::vector{25, -5, -5, 25}));
    Look();
    EXPECT_FALSE(Part("Ranking/Halves/Column/Answers/How")->GetComponent<TextGraphic>()->IsEnabled())
        << "nothing is to be dragged any more";
    // Gathers the numbers in the right order. The middle rows were swapped, so 1234 shows that
    // they have gone to their right places and changed their numbers.
    std::string numbers;
    for (int rank = 0; rank < 4; rank++) numbers += rowFor(rank)->IndexText();
    EXPECT_EQ(numbers, "1234") << "those of the places where they are now";
    EXPECT_TRUE(result.IsPending());
    // The same button has two tasks: the first click has the order scored, the second ends the
    // element.
    Click("Ranking/Halves/Column/Foot/Next/Button");
    EXPECT_EQ(End(), 50);
}

TEST_F(LandscapePanelsTest, PiecesAreJoined) {
    auto element = Play<ConnectMinigameElement>("cn-temperature");
    Look();
    // The indices are those of the pairs, so join(1, 2) is a mistake and join(1, 1) is right. The
    // wait lets the pieces settle before they are checked.
    auto join = [&](int left, int right) {
        Drag(Piece(element->answers[left]->left), Middle(Piece(element->answers[right]->right)));
        Run(1.6);
        Look();
        for (auto& each : Items<SelectableConnectMinigameAnswer>())
            EXPECT_TRUE(each->isFinished || ScriptedPointer::CanPress(*each)) << "it lies below a pair";
    };
    join(0, 0);
    EXPECT_THAT(scores, ElementsAre(25));
    // Some authors leave ids out.
    for (auto& pair : element->answers)
        for (auto& answer : {pair->left, pair->right}) answer->resourceId.clear();
    // The ids are all empty now. If answers were compared by id, the pieces of pairs 1 and 2 would
    // match and score 25.
    join(1, 2);
    EXPECT_THAT(scores, ElementsAre(25, -5));
    join(1, 1);
    join(2, 2);
    EXPECT_THAT(scores, ElementsAre(25, -5, 25, 25));
    // Four tries for four pairs are used up, one of them on a mistake, so pair 3 was never joined.
    // Its pieces lie where they started and are marked as missed.
    for (auto& missed : {Piece(element->answers[3]->left), Piece(element->answers[3]->right)}) {
        EXPECT_NEAR(Distance(missed->Host().LocalPosition(), Vector3(missed->startPosition)), 0, 1);
        EXPECT_EQ(missed->Host().Find("Foreground")->GetComponent<Image>()->GetColor(),
                  Settings::Get<ScoreColors>().negative.WithAlpha(0.5f));
    }
    Click("Connect/Next/Button");
    EXPECT_EQ(End(), 75);

    Play("cn-temperature");
    for (auto& each : Items<SelectableConnectMinigameAnswer>())
        EXPECT_EQ(each->Host().Find("Mark")->GetComponent<Graphic>()->GetColor(), Palette::Find("missed"))
            << "numbers on the colour of pairs that were found";
    EXPECT_EQ(Quit(), 0);
}

TEST_F(LandscapePanelsTest, PlacesAreFoundInAPicture) {
    Play("hs-hazards");
    Look();
    auto regions = Items<SelectableHotspotAnswer>();
    ASSERT_EQ(regions.size(), 3u);
    Click(regions[0]);
    Run(0.6);
    Click(regions[0]);
    EXPECT_THAT(scores, ElementsAre(25)) << "the second click on it counts for nothing";
    // There is no region up and to the left of the middle, so this click is a miss.
    Click(Middle(Part("Hotspots/Around/Picture")->Rect()) + Vector2{-180, 180});
    EXPECT_THAT(scores, ElementsAre(25, -5));
    Click(regions[2]);
    Run(1.5);
    Look();
    // Three regions allow three picks, and they were found, missed and found. The region left over
    // is revealed, and 2 of 3 give 66.67 below.
    EXPECT_EQ(regions[1]->IndicatorColor(), Settings::Get<ScoreColors>().negative) << "nobody has found it";
    Click("Hotspots/Next/Button");
    for (auto& region : regions) EXPECT_EQ(region->GetCanvasGroup()->Alpha(), 0);
    EXPECT_NEAR(End(), 66.67, 0.01);

    Play("hs-hazards");
    Click(Items<SelectableHotspotAnswer>()[0]);
    // Quitting keeps what was found until then, here one of three regions.
    EXPECT_NEAR(Quit(), 33.33, 0.01);

    Screen::Resize(360, 640);
    Play("hs-hazards");
    Click(Items<SelectableHotspotAnswer>()[0]);
    // Checks after each of 60 steps and not just at the end, so a counter that leaves the narrow
    // screen during an animation is noticed too.
    for (int i = 0; i < 60; i++) {
        Step();
        EXPECT_GE(GetScreenRect(*Part("Hotspots/Side/Left/Count")->Rect()).Min().x, 0) << "the counter is cut off";
    }
}

TEST_F(LandscapePanelsTest, APlaceThatCantBeFoundDoesntCount) {
    LoadQuizzes();
    auto element = Minigame::Elements::Get<HotspotMinigameElement>("hs-hazards");
    // The element is changed before it is played. An answer without a hotspot can't be clicked, so
    // the other two make up the whole and give 100.
    element->answers[1]->hotspot = nullptr;
    Play(element);
    for (int i = 0; i < 2; i++) {
        Click(Items<SelectableHotspotAnswer>()[i]);
        Run(0.6);
    }
    Click("Hotspots/Next/Button");
    EXPECT_EQ(End(), 100);
}

TEST_F(LandscapePanelsTest, CardsAreSortedToTwoSides) {
    LeaveInTheMiddle("sw-now-later", [this] {
        Click("Swipe/Cards/Start/Button");
        Run(5);
    });
    auto element = Play<SwipeMinigameElement>("sw-now-later");
    Look();
    Click("Swipe/Cards/Start/Button");
    Run(1);
    Look();
    // Gives a card that is on its way, or an empty reference in the pause between two. The loops
    // below step until there is one.
    auto falling = [&] {
        for (auto& card : Items<SelectableSwipeMinigameAnswer>())
            if (card->IsFalling()) return card;
        return Ref<SelectableSwipeMinigameAnswer>();
    };
    // A card that went wrong is shown on the side where it belonged, with its own text. By then
    // the next card may be falling, so the text is compared with the card handed in.
    auto expectShown = [&](const Ref<CompetenceAnswer>& card) {
        auto shown = Part(element->IsRight(card) ? "Swipe/Area/Right/Missed" : "Swipe/Area/Left/Missed");
        EXPECT_TRUE(shown->IsActive()) << "where it belonged";
        EXPECT_EQ(shown->FindBelow<RichTextUi>()->GetText(), card->alternative.text.Value()) << "and not the next one";
    };
    // The first goes to the wrong side, the second falls out, the third is sorted by a click.
    auto first = falling();
    // A card that is right goes to the left here and the other way round, so the first one scores
    // -5.
    Drag(first, Middle(Part(element->IsRight(first->Data()) ? "Swipe/Area/Left" : "Swipe/Area/Right")->Rect()));
    EXPECT_THAT(scores, ElementsAre(-5));
    Look();
    expectShown(first->Data());
    while (!falling()) Step();
    // Kept before the card falls out, because falling then gives another card or none.
    const auto missed = falling()->Data();
    while (scores.size() < 2) Step();
    Look();
    expectShown(missed);
    // The count is the number of scores expected after each card. Two are there already, so the
    // loop sorts cards three to eight.
    for (size_t count = 3; count <= 8; count++) {
        while (!falling()) Step();
        bool isRight = element->IsRight(falling()->Data());
        // The third card is sorted by a click on the side instead of a drag. The click lies 100
        // above the middle, so a point off the centre has to work too.
        if (count == 3) Click(Middle(Part(isRight ? "Swipe/Area/Right" : "Swipe/Area/Left")->Rect()) + Vector2{0, 100});
        else Drag(falling(), Middle(Part(isRight ? "Swipe/Area/Right" : "Swipe/Area/Left")->Rect()));
        EXPECT_EQ(scores.size(), count);
    }
    EXPECT_THAT(scores, ElementsAre(-5, -5, 10, 10, 10, 10, 10, 10));
    Run(1);
    Look();
    Click("Swipe/Next/Button");
    // Six of the eight cards were sorted right, which gives 75.
    EXPECT_EQ(End(), 75);
}

TEST_F(LandscapePanelsTest, ACardThatWasSortedWrongIsNotShownInTheNextRound) {
    auto element = Play<SwipeMinigameElement>("sw-now-later");
    Click("Swipe/Cards/Start/Button");
    Run(1);
    auto card = Items<SelectableSwipeMinigameAnswer>().front();
    const std::string right = element->IsRight(card->Data()) ? "Right" : "Left",
                      wrong = right == "Left" ? "Right" : "Left";
    // Dropping the card on the wrong side shows Missed on the right one. In the next round neither
    // this nor the Mark of the other side may be left.
    Drag(card, Middle(Part("Swipe/Area/" + wrong)->Rect()));
    EXPECT_TRUE(Part("Swipe/Area/" + right + "/Missed")->IsActive());
    Quit();
    Play("sw-now-later");
    EXPECT_FALSE(Part("Swipe/Area/" + right + "/Missed")->IsActive());
    EXPECT_FALSE(Part("Swipe/Area/" + wrong + "/Mark")->IsActive());
}

TEST_F(LandscapePanelsTest, CardsWaitBehindAQuestion) {
    Play("sw-now-later");
    Click("Swipe/Cards/Start/Button");
    Run(1);
    auto question = CoverScreen();
    // Twenty seconds are enough for a card to fall out when nothing holds it back, as the same
    // time without the cover shows below.
    Run(20);
    EXPECT_TRUE(scores.empty());
    DestroyNow(question);
    Run(20);
    EXPECT_FALSE(scores.empty());
}

TEST_F(LandscapePanelsTest, CardsGoWhereTheFingerThatHoldsThemIs) {
    auto thumb = ScriptedPointer::Finger(0), left = ScriptedPointer::Finger(1), right = ScriptedPointer::Finger(2);
    auto element = Play<SwipeMinigameElement>("sw-now-later");
    Click("Swipe/Cards/Start/Button");
    std::vector<Ref<SelectableSwipeMinigameAnswer>> falling;
    // Steps until two cards fall at the same time, gathering them anew in each step. The ASSERT
    // also ends the loop once a card is lost.
    while (falling.size() < 2) {
        Step();
        falling.clear();
        for (auto& card : Items<SelectableSwipeMinigameAnswer>())
            if (card->IsFalling()) falling.push_back(card);
        ASSERT_TRUE(scores.empty()) << "the first has fallen out";
    }
    auto width = [](auto& card) { return GetScreenRect(*card->Host().Rect()).width; };
    EXPECT_NEAR(width(falling[1]), 0.5f * width(falling[0]), 1);
    thumb.Press({30, 30}); // rests at the edge
    // Each card gets a finger of its own while the thumb is already down. A card that followed the
    // first pointer would go to the edge.
    left.Press(falling[0]);
    right.Press(falling[1]);
    Step();
    left.MoveTo(Middle(Part("Swipe/Area/Left")->Rect()));
    right.MoveTo(Middle(Part("Swipe/Area/Right")->Rect()));
    Step();
    // The fingers let go one after another, which fixes the order of the scores: first the card on
    // the left, then the one on the right.
    left.Release();
    Step();
    right.Release();
    Step();
    EXPECT_THAT(scores, ElementsAre(element->IsRight(falling[0]->Data()) ? -5 : 10,
                                    element->IsRight(falling[1]->Data()) ? 10 : -5));
}

TEST_F(LandscapePanelsTest, ARowUnderAFingerGoesToItsPlaceToo) {
    using minigames::SelectableRankingAnswer;
    Play("rk-complaint");
    auto row = Items<SelectableRankingAnswer>()[0];
    auto finger = ScriptedPointer::Finger();
    finger.Press(row);
    Step();
    for (int i = 0; i < 10; i++) {
        // Lifts the row by 40 a step until it is the first, then by just 3, so it is held near the
        // top when the order is handed in.
        finger.MoveBy(9, row->Index() == 0 ? 3 : 40);
        Step();
    }
    // The button is invoked directly, so the order is handed in while the finger still holds the
    // row.
    Part("Ranking/Halves/Column/Foot/Next/Button")->GetComponent<Button>()->Clicked().Invoke();
    Run(1);
    finger.Release();
    Run(1);
    Look();
    auto list = row->Host().Parent()->GetComponent<minigames::RankingSelectionView>();
    // The row must not stay where the finger was: it lies at the first place and has its normal
    // size again.
    EXPECT_NEAR(Distance(row->Host().LocalPosition(), Vector3(list->GetPosition(0))), 0, 0.1);
    EXPECT_NEAR(row->Host().LocalScale().x, 1, 0.01);
}

TEST_F(LandscapePanelsTest, APieceUnderAFingerIsJoinedAtItsPlace) {
    auto element = Play<ConnectMinigameElement>("cn-temperature");
    auto held = Piece(element->answers[0]->left), dropped = Piece(element->answers[0]->right);
    auto first = ScriptedPointer::Finger(0), second = ScriptedPointer::Finger(1);
    first.Press(held);
    second.Press(dropped);
    Step();
    first.MoveBy(60, 60);
    Step();
    // The second finger brings the counterpart to the held piece, so the pair is joined while the
    // first is still down. Releasing that one afterwards must neither score again nor pull the
    // pair apart.
    second.MoveTo(Middle(held));
    Step();
    second.Release();
    Step();
    first.Release();
    Run(1);
    Look();
    EXPECT_THAT(scores, ElementsAre(25));
    // Joined pieces lie 0.98 of a width apart and so overlap a little: with a width of 200 that is
    // 196.
    EXPECT_NEAR(Distance(held->Host().LocalPosition(), dropped->Host().LocalPosition()), 0.98 * held->Rect().Size().x,
                1);
}

TEST_F(LandscapePanelsTest, NothingIsLostWhenTheDeviceIsTurned) {
    auto area = [&](const char* path) { return GetScreenRect(*Part(path)->Rect()); };
    auto element = Play<ConnectMinigameElement>("cn-temperature");
    auto left = Piece(element->answers[0]->left), right = Piece(element->answers[0]->right);
    Drag(left, Middle(right));
    Run(1);
    auto finger = ScriptedPointer::Finger();
    Ref<SelectableConnectMinigameAnswer> held; // some lie below others
    // Pressing the middle of a piece may take up another that lies on top of it. So the finger
    // goes to two points, and the piece found near both is the one it holds.
    for (int i = 1; i < 4 && !held; i++) {
        finger.Press(Piece(element->answers[i]->left));
        Step();
        finger.MoveTo(400, 400);
        Run(0.3);
        finger.MoveTo(300, 300);
        auto pieces = Items<SelectableConnectMinigameAnswer>();
        // Keeps the pieces near the first point. This alone wouldn't do, since a piece may lie
        // there by chance.
        std::erase_if(pieces, [&](auto& each) { return Distance(Middle(each), {400, 400}) > 10; });
        Run(0.3);
        for (auto& each : pieces)
            if (Distance(Middle(each), {300, 300}) < 10) held = each;
        if (!held) finger.Release();
    }
    ASSERT_TRUE(held);
    Screen::Resize(800, 1280);
    Run(1);
    Look();
    EXPECT_NEAR(Distance(Vector3(Middle(held)), {300, 300, 0}), 0, 10) << "it stays in the hand";
    finger.Release();
    Run(1);
    for (auto& each : Items<SelectableConnectMinigameAnswer>())
        EXPECT_TRUE(area("Connect/Area").Contains(Middle(each))) << each->Name();
    EXPECT_NEAR(Distance(left->Host().LocalPosition(), right->Host().LocalPosition()), 0.98 * left->Rect().Size().x, 1);
    Quit();

    // Back to the wide screen, so that the bubbles start there and have spread when it is turned.
    Screen::Resize(1280, 800);
    Play("bt-milk");
    Run(3);
    Screen::Resize(800, 1280);
    Run(1);
    Look();
    for (auto& each : Items<SelectableBubblesMinimageAnswer>())
        EXPECT_TRUE(area("Bubbles/Area").Contains(Middle(each))) << each->Name();
}

TEST_F(LandscapePanelsTest, APieceThatIsHeldOverTheButtonGivesWay) {
    auto element = Play<ConnectMinigameElement>("cn-temperature");
    auto holding = ScriptedPointer::Finger(0), playing = ScriptedPointer::Finger(1);
    holding.Press(Piece(element->answers[0]->left));
    Step();
    holding.MoveTo(Middle(Part("Connect/Next/Button")->Rect()));
    Step();
    for (int i = 0; i < 4; i++) {
        // Pairs 1 and 2 don't match, so each of the four tries is a mistake. The pause lets the
        // pieces go back before they are pressed again.
        playing.Press(Piece(element->answers[1]->left));
        Step();
        playing.MoveTo(Middle(Piece(element->answers[2]->right)));
        Step();
        playing.Release();
        Run(1.2);
    }
    EXPECT_THAT(scores, ElementsAre(-5, -5, -5, -5));
    holding.Release();
    Run(1);
    Look();
    // The held piece was let go over this button and must have moved out of the way for the click
    // to land.
    Click("Connect/Next/Button");
    EXPECT_EQ(End(), 0);
}

TEST_F(LandscapePanelsTest, BubblesArePopped) {
    for (const char* name : {"bt-milk", "picture-cold"}) {
        // Doesn't ask whether a bubble was popped. The third click still finds another right one,
        // because a popped bubble is no longer among the items.
        auto bubble = [&](bool isCorrect) {
            for (auto& each : Items<SelectableBubblesMinimageAnswer>())
                if (each->Data()->isCorrect == isCorrect) return each;
            return Ref<SelectableBubblesMinimageAnswer>();
        };
        LeaveInTheMiddle(name, [&] { Click(bubble(true)); });
        Play(name);
        Look();
        Run(2);
        Look();
        for (bool isCorrect : {true, false, true}) Click(bubble(isCorrect));
        EXPECT_THAT(scores, ElementsAre(25, -5, 25));
        Click("Bubbles/Next/Button");
        EXPECT_NEAR(End(), 66.67, 0.01);
    }
}

TEST_F(LandscapePanelsTest, BubblesOfWhichNoneIsRightEndToo) {
    // Once there is no answer at all, once there is one that isn't right. The empty element ends
    // by itself, the other after a click and Next. Both have no right answer to count against and
    // still end at 0.
    for (std::string answers : {"", "<MultipleChoiceAnswer></MultipleChoiceAnswer>"}) {
        Play(XmlConverter::Deserialize<BubblesMinigameElement>("<BubblesMinigameElement><Answers>" + answers +
                                                               "</Answers></BubblesMinigameElement>"));
        if (!answers.empty()) {
            Click(Items<SelectableBubblesMinimageAnswer>()[0]);
            Click("Bubbles/Next/Button");
        }
        EXPECT_EQ(End(), 0);
    }
    LogsOnly({"Creating a ScoringDefinition '"});
}

TEST_F(LandscapePanelsTest, ACardIsRead) {
    Play("in-allergens");
    Look();
    // This card needs no Next button: reading it ends the element with 100, and leaving it unread
    // gives 0.
    Click("Info/Card/Read");
    Look();
    EXPECT_EQ(End(), 100);
    Play("in-allergens");
    EXPECT_EQ(Quit(), 0);
    EXPECT_TRUE(scores.empty());
}

TEST_F(LandscapePanelsTest, ABigPictureGivesItsCardTheWidth) {
    const std::string marks =
        "<OptionalData><OptionalDataBool><Name>BigImageLayout</Name><Value>true</Value>"
        "</OptionalDataBool></OptionalData>";
    // The same picture comes twice, so the second round meets one that was loaded before, and the
    // round without a picture follows one that had it. The card is equally wide in all three.
    for (std::string image : {"<Image>c_rush</Image>", "<Image>c_rush</Image>", ""}) {
        Play(XmlConverter::Deserialize<InfoMinigameElement>(
            "<InfoMinigameElement>" + marks +
            "<Info><Text><Elements><Element><Value>Five people, one till, no problem"
            "</Value></Element></Elements></Text>" +
            image + "</Info></InfoMinigameElement>"));
        Look();
        EXPECT_NEAR(Part("BigInfo/Card")->Rect()->Size().x, 1126, 1);
        EXPECT_EQ(Part("BigInfo/Card/Frame/Words")->GetComponent<RichTextUi>()->GetColor().a, 1) << "it is seen";
        Run(0.3); // who taps on as before hasn't read it
        Click("BigInfo/Card/Read");
        EXPECT_EQ(End(), 100);
    }
}

TEST_F(LandscapePanelsTest, ASurveyTakesAnyAnswer) {
    LeaveInTheMiddle("sv-help", [] {});
    auto element = Play<SurveyMultipleChoiceMinigame>("sv-help");
    Look();
    auto items = Items<SurveySelectableMultipleChoiceAnswer>();
    // Compares by position, so shuffled answers would fail here.
    for (size_t i = 0; i < element->answers.size(); i++)
        EXPECT_EQ(items[i]->Data(), element->answers[i]) << "a scale has its order";
    Click(items[2]);
    Look();
    // Any choice completes a survey: the result is 100 although no points are given.
    EXPECT_EQ(End(), 100);
    EXPECT_TRUE(scores.empty());
}

TEST_F(LandscapePanelsTest, AnswersAreReportedWhenTheyAreTracked) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    Settings::Get<AnalyticsSettings>().trackMinigameSelections = true;
    auto lastEvent = [&] {
        // The request may arrive some steps after the click. Forgetting the requests afterwards
        // lets the next call find its own event at index 0.
        EXPECT_TRUE(RunUntil([&] { return !server.Requests().empty(); }));
        auto event = DemoServer::Json::parse(server.Requests()[0]["body"].get<std::string>())["EventData"];
        server.ForgetRequests();
        return event.dump();
    };
    Play("mc-queue-two");
    auto wrong = Choice(false);
    Click(wrong);
    // The event is compared as text, so names, values and their order must all match.
    EXPECT_EQ(lastEvent(),
              R"({"Id":")" + wrong->Data()->resourceId +
                  R"(","ScoreType":"Quiz.Wrong","Value":-5,"ValueType":"negative","ContextType":"Minigame",)"
                  R"("Context":"mc-queue-two","Description":null})");
    Quit();
    Play("sv-help");
    auto answer = Items<SurveySelectableMultipleChoiceAnswer>()[0];
    Click(answer);
    // A survey reports the text of the answer, not an id with a score.
    EXPECT_EQ(lastEvent(), R"({"MinigameResourceId":"sv-help","Answer":[")" + answer->Media().text.Value() + R"("]})");
}

TEST_F(LandscapePanelsTest, ATesterPlaysWithoutAScenario) {
    LoadQuizzes();
    auto tester = scene.Load<MinigameTester>(
        R"({"name": "Tester", "components": [{"type": "MinigameTester", "containerName": "Know your goods", "singleGameUniqueName": "mc-queue-two"}]})");
    auto panel = Part("MultipleChoiceText");
    tester->PlaySingleGame();
    Run(1);
    // A game is already running, so this must neither replace it nor open a second panel.
    tester->PlayContainer();
    EXPECT_TRUE(panel->IsActive()) << "one at a time";
    for (int i = 0; i < 2; i++) Click(Choice(true));
    Click("MultipleChoiceText/Halves/Column/Foot/Next/Button");
    Run(0.5);
    EXPECT_FALSE(panel->IsActive()) << "a perfect answer needs no second look";
    // The container asked for in between wasn't kept for later: when the first game ends, none
    // follows.
    EXPECT_FALSE(Minigamer::HasActiveGame());

    tester->PlayCustomMadeContainer();
    EXPECT_TRUE(Minigamer::HasActiveGame());
    // The element at index 0 is being played, so the next one is at index 1.
    EXPECT_EQ(Minigamer::NextElement(), Minigame::Containers::Get("quiz-goods")->elements[1]);
    // Has to end the whole container, not just the element that is being played, so no game may be
    // active half a second later.
    tester->ForceQuitMinigames();
    Run(0.5);
    EXPECT_FALSE(Minigamer::HasActiveGame());
    EXPECT_FALSE(Part("TrueFalse")->IsActive());
}

}

}
