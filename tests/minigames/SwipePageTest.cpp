/*
 * Plays swipe pages with a scripted pointer and checks which cards are scored, what the page shows
 * and which percentage is left at the end. A test puts a series or a hand-made element on screen,
 * drags the start card to a side and then waits until Buttons() holds a card to sort. The fixture
 * asks the minigame element where the answer belongs, so the tests hold whichever card comes
 * first. Decided cards add to scores, and Percents() is read only after Continue().
 */
#include "foundation/extensions/Rects.h"
#include "gui/panels/TwoStatePanel.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/swipe/QuickSwipeButton.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "minigames/kinds/swipe/QuickSwipeImageButton.h"

namespace merivo::portrait {

namespace {

struct SwipePageTest : PortraitTest {
    Ref<QuickSwipeElementControl> Cards() { return PageAs<QuickSwipeElementControl>(); }
    // Brings the page past its start card: x 450 lies on the right side, and the run afterwards
    // gives the page time to react. Cards may still be missing then, which is why several tests
    // step until Buttons() is filled.
    void Start() {
        Drag("Lanes/Start/Card", {450, 500});
        Run(0.7);
    }
    // Here right means correctly, not the right-hand side. A card that belongs left gives false ==
    // true with right set, so x is 90, the left side; with right unset, false == false gives 450,
    // the wrong side for it.
    Vector2 PlaceFor(const Ref<IQuickSwipeButton>& card, bool right) {
        auto element = As<SwipeMinigameElement>(Page()->Minigame());
        return {element->IsRight(card->Answer()->CompetenceAnswer()) == right ? 450.0f : 90.0f, 400};
    }
    static Component& Shown(const Ref<IQuickSwipeButton>& card) { return *As<Component>(card); }
    /// As the place of a card that was brought elsewhere, or nowhere.
    bool IsShown(bool isRight) { return PartOfPage(isRight ? "Lanes/Right/Missed" : "Lanes/Left/Missed")->IsActive(); }
    // Takes the first card in the list, waiting for one if there is none. The wait has no limit,
    // so call it only while cards are still to come.
    void Sort(bool right) {
        while (Cards()->Buttons().empty()) Step();
        auto card = Cards()->Buttons().front();
        QuizTest::Drag(Shown(card).Host().Rect(), PlaceFor(card, right));
    }
};

TEST_F(SwipePageTest, CardsAreSortedWhereTheyAreLetGo) {
    PlaySeries({"sw-fridge-shelf"});
    Look();
    // x 290 is near the middle between the two places 90 and 450, so this drag must not start the
    // game.
    Drag("Lanes/Start/Card", {290, 500});
    auto tutorial = PartOfPage("Lanes/Tutorial")->GetComponent<TwoStatePanel>();
    EXPECT_FALSE(Cards()->HasStarted()) << "the middle is no side";
    EXPECT_TRUE(tutorial->IsShownOrInShowTransision());
    Start();
    EXPECT_FALSE(tutorial->IsShownOrInShowTransision());
    Run(0.5);
    Look();
    Sort(true);
    Run(0.1);
    EXPECT_EQ(Cards()->Buttons().size(), 1u) << "the next one comes at once";
    Sort(false);
    Run(0.4);
    Look();
    // With the one right and one wrong card above, these six make eight cards, seven of them
    // right. That is 87.5 percent, and the page is expected to report 87, without the fraction.
    for (int i = 0; i < 6; i++) Sort(true);
    EXPECT_EQ(scores.size(), 8u);
    Run(0.5);
    Look();
    // The smallest y of the label must lie beyond the largest y of the button, so the two can't
    // overlap in height.
    EXPECT_GT(GetScreenRect(*PartOfPage("Lanes/Left/Label")->Rect()).Min().y,
              GetScreenRect(*Part("Foot/Next")->Rect()).Max().y)
        << "the sides keep their names";
    Continue();
    EXPECT_EQ(Percents(), std::vector{87.0f});
}

TEST_F(SwipePageTest, ACardThatArrivesIsWrong) {
    PlaySeries({"sw-fridge-shelf"});
    Start();
    // Kept before the wait, because a card leaves Buttons() once it is decided and the front could
    // then be another one.
    const auto first = Cards()->Buttons().front()->Answer()->CompetenceAnswer();
    while (scores.empty()) Step();
    const bool isRight = As<SwipeMinigameElement>(Page()->Minigame())->IsRight(first);
    EXPECT_TRUE(IsShown(isRight) && !IsShown(!isRight)) << "where it belonged";
    const int number = 8;
    // Nobody touches a card from here on: 8 * 2.5 + 9 gives 29 as the time in which the others
    // come, arrive and count as wrong too.
    Run(number * 2.5 + 9);
    EXPECT_EQ(scores.size(), 8u);
    Continue();
    EXPECT_EQ(Percents(), std::vector{0.0f});
}

TEST_F(SwipePageTest, WhoSortsWrongSeesTheRightSide) {
    PlaySeries({"sw-fridge-shelf"});
    Start();
    // The first card is sorted wrongly and the second correctly. The side where the card belonged
    // may be marked only after the wrong one.
    for (bool isWell : {false, true}) {
        while (Cards()->Buttons().empty()) Step();
        // Has to be asked before Sort, which takes the card out of the list.
        const bool isRight =
            As<SwipeMinigameElement>(Page()->Minigame())->IsRight(Cards()->Buttons()[0]->Answer()->CompetenceAnswer());
        Sort(isWell);
        Look();
        EXPECT_EQ(IsShown(isRight), !isWell);
        EXPECT_FALSE(IsShown(!isRight));
        // The next pass expects no mark at all, so the one from this pass must be gone by then.
        Run(1.8);
    }
}

TEST_F(SwipePageTest, CardsCanBePictures) {
    auto element = New<SwipeMinigameElement>();
    element->isImageAnswers = true;
    // A long travel keeps the card under way while the test waits for its picture.
    element->travelDuration = 60;
    // One answer on each side makes two cards; one sorted right and one wrong give the 50 percent
    // below.
    for (auto* bucket : {&element->left, &element->right}) {
        bucket->answers.push_back(New<CompetenceAnswer>());
        bucket->answers.back()->alternative.image = "q_bread";
    }
    PlayElements({element});
    Start();
    while (Cards()->Buttons().empty()) Step();
    auto card = As<QuickSwipeImageButton>(Cards()->Buttons().front());
    // The picture is not there together with the card, so the test runs on until it has arrived.
    EXPECT_TRUE(RunUntil([&] { return !!card->Image(); }));
    Look();
    EXPECT_TRUE(card->Host().Find("Face/Picture")->IsActiveInHierarchy());
    Sort(true);
    Sort(false);
    Continue();
    EXPECT_EQ(Percents(), std::vector{50.0f});
    EXPECT_EQ(TakeLog().size(), 2u) << "no scores are defined for it";
}

TEST_F(SwipePageTest, CardsWaitBehindAQuestion) {
    PlaySeries({"sw-fridge-shelf"});
    Start();
    Run(1);
    auto question = CoverScreen();
    // Three times as long as the run after the question is gone, which is enough for a card to be
    // scored. The single card shows that no new ones come meanwhile either.
    Run(30);
    EXPECT_TRUE(scores.empty());
    EXPECT_EQ(Cards()->Buttons().size(), 1u);
    DestroyNow(question);
    Run(10);
    EXPECT_FALSE(scores.empty());
}

TEST_F(SwipePageTest, AHeldCardIsDecidedWhenItIsLetGo) {
    PlaySeries({"sw-fridge-shelf"});
    Start();
    auto card = As<QuickSwipeCard>(Cards()->Buttons().at(0));
    pointer.MoveTo(Middle(Shown(card).Host().Rect()));
    Step();
    pointer.Press();
    Run(0.3);
    pointer.MoveTo(PlaceFor(card, true));
    Run(0.3);
    Look();
    // The middle between 90 and 450, so the card is held over neither side while its time runs
    // out.
    pointer.MoveTo({270, 400});
    Run(10);
    EXPECT_TRUE(card->DestinationReached());
    EXPECT_FALSE(card->IsResolved());
    // Other cards may have been scored during the long hold, so only the difference made by the
    // release is checked.
    const size_t before = scores.size();
    pointer.Release();
    Step();
    EXPECT_TRUE(card->IsResolved()) << "too late to put it back";
    EXPECT_EQ(scores.size(), before + 1);
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(5);
    EXPECT_FALSE(Page());
}

TEST_F(SwipePageTest, EachFingerSortsItsOwnCard) {
    PlaySeries({"sw-fridge-shelf"});
    Start();
    Run(2.6);
    // A list of its own, since the one on the page gets empty when the fingers let go.
    const auto cards = Cards()->Buttons();
    ASSERT_EQ(cards.size(), 2u);
    ScriptedPointer fingers[] = {ScriptedPointer::Finger(0), ScriptedPointer::Finger(1)};
    for (int i = 0; i < 2; i++) {
        fingers[i].Press(Middle(Shown(cards[i]).Host().Rect()));
        Step();
        // The first finger takes its card to the correct side, the second to the wrong one. They
        // are released in the same order, which is why scores[0] is positive and scores[1]
        // negative.
        fingers[i].MoveTo(PlaceFor(cards[i], i == 0));
        Run(0.3);
    }
    Screen::Resize(600, 960, 1.5f); // and the window isn't what it was
    Run(0.1);
    Look();
    for (auto& finger : fingers) finger.Release();
    Step();
    EXPECT_TRUE(Cards()->Buttons().empty());
    ASSERT_EQ(scores.size(), 2u);
    EXPECT_GT(scores[0], 0);
    EXPECT_LT(scores[1], 0);
}

TEST_F(SwipePageTest, NoCardsKeepNobody) {
    auto element = New<SwipeMinigameElement>();
    // A missing answer makes no card. With nothing to sort, the page must let the player continue
    // and count as fully solved.
    element->left.answers.push_back(nullptr);
    PlayElements({element});
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EXPECT_EQ(TakeLog().size(), 2u);
}

}

}
