/*
 * Plays quiz elements with keys instead of a pointer, then tests single cases of focus, carrying
 * and repeated presses; a few tests use taps or drags. PlayByKeys asks a fixture for the next move
 * and Do carries it out: Tab until the control has the focus, Return to take it, arrows to steer,
 * Return to let go. The fixtures find a move by comparing the element's right answers with what
 * the scene shows at that moment, so it is worked out anew in each round. A round without a move
 * lets time pass, which waits out animations and blocked input.
 */
#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/KeyCarrier.h"
#include "engine/math/Random.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/bubbles/BubblesSelectionView.h"
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainMinigameElementControl.h"
#include "minigames/kinds/choice/MultipleChoiceSelectionView.h"
#include "minigames/kinds/code/CodeInputMinigameElement.h"
#include "minigames/kinds/connect/ConnectMinigameElementControl.h"
#include "minigames/kinds/connect/ConnectSelectionView.h"
#include "minigames/kinds/connect/ConnectTextButton.h"
#include "minigames/kinds/hotspot/HotspotPanel.h"
#include "minigames/kinds/info/InfoPanel.h"
#include "minigames/kinds/ranking/RankingSelectionView.h"
#include "minigames/kinds/swipe/QuickSwipeButton.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "minigames/kinds/swipe/SwipePanel.h"
#include "minigames/kinds/text/UserInputMinigameElementControl.h"
#include "minigames/kinds/truefalse/TrueFalsePanel.h"
#include "minigames/portrait/answers/RankList.h"

namespace merivo {

namespace {

/// What somebody who knows the answers does next: Return on a control, with its thing carried or aimed to a place.
struct Move {
    Ref<SceneObject> control;
    // A place on the screen, as Place gives it. Without it the move is a plain press of Return.
    std::optional<Vector2> to;
};

/// Plays with keys alone. Which ones it takes depends on where the keys are.
template <class Base>
struct KeysTest : Base {
    void Press(Key key, double seconds = 0.4) {
        this->keys.Tap(key);
        this->Run(seconds);
    }
    static Vector2 Place(const Ref<SceneObject>& object) { return Selectable::MiddleOnScreen(*object); }
    // Follows the longer axis, or the shorter one if isAside is set. For a way of (300, -40) that
    // is Right, and aside it is Down. Screen y grows upwards, and a 0 on the chosen axis gives
    // Down or Left.
    static Key KeyTowards(Vector2 way, bool isAside) {
        const bool isVertical = (std::abs(way.y) > std::abs(way.x)) != isAside;
        if (isVertical) return way.y > 0 ? Key::Up : Key::Down;
        return way.x > 0 ? Key::Right : Key::Left;
    }
    static Ref<Selectable> Selected() {
        return Focus::Selected() ? Focus::Selected()->GetComponent<Selectable>() : nullptr;
    }

    // A selected control shows itself by a mark that is active and fully tinted or, if it has no
    // mark, by a press place other than zero. A failed ASSERT leaves just this function, so
    // callers look at HasFailure themselves.
    void ExpectSeen() {
        auto control = Selected();
        ASSERT_TRUE(control);
        auto mark = control->FocusMark();
        EXPECT_TRUE(mark ? mark->IsActiveAndEnabled() && mark->TintAlpha() == 1 : control->PressPlace() != Vector2())
            << control->Host().Path();
    }
    void GoTo(const Ref<SceneObject>& control) {
        // Sixty stops are the limit, so a control that Tab doesn't reach fails the test instead of
        // hanging it.
        for (int i = 0; i < 60 && Focus::Selected() != control; i++) {
            Press(Key::Tab, 0.05);
            ExpectSeen();
            if (this->HasFailure()) break;
        }
        ASSERT_EQ(Focus::Selected(), control) << control->Path();
    }
    void Do(const Move& move) {
        GoTo(move.control);
        if (this->HasFailure()) return;
        if (!move.to) return Press(Key::Return, 0.8); // slowly enough to read
        auto carrier = Scenes::FindActive<KeyCarrier>();
        auto place = [&] { return carrier->Held() ? carrier->Held()->position : Selected()->PressPlace(); };
        // A touchable below a carrier is taken up with a first Return. Anything else with a target
        // is merely aimed at: arrows shift the press place, and the last Return presses there.
        const bool isCarried = As<Touchable>(Selected()) && Handlers::FindAbove<ICarrier>(move.control);
        if (isCarried) {
            this->Run(0.5);
            Press(Key::Return);
            ASSERT_TRUE(carrier->Held()) << move.control->Path();
        }
        Vector2 before;
        // Within 15 units counts as arrived, since the steps of an arrow may not hit the place
        // exactly. A hundred steps are the limit for a place that can't be reached.
        for (int i = 0; i < 100 && (*move.to - place()).Length() > 15; i++) {
            // If the last arrow changed nothing, the way is blocked on that axis and the next
            // arrow takes the other one. The exchange also stores the present place for the next
            // comparison.
            const bool isStuck = std::exchange(before, place()) == place();
            Press(KeyTowards(*move.to - place(), isStuck), isCarried ? 0.5 : 0.05);
            if (isCarried && !carrier->Held()) return; // what has only two sides is let go there
        }
        Press(Key::Return);
        EXPECT_FALSE(carrier->Held());
    }
    /// Until nothing is left to do. None waits.
    void PlayByKeys(const std::function<std::optional<Move>()>& next, const std::function<bool()>& isOver,
                    const std::string& name) {
        this->Run(1); // or the first Enter is too early
        for (int i = 0; i < 120 && !isOver(); i++) {
            auto move = next();
            if (move) Do(*move);
            else this->Run(0.3);
            if (i == 0) this->Look();
            // A failed ASSERT in Do ends Do alone. Without this check the loop would play on with
            // the focus in the wrong place.
            if (this->HasFailure()) break;
        }
        EXPECT_TRUE(isOver()) << name << " is stuck at " << (Focus::Selected() ? Focus::Selected()->Path() : "nothing");
    }

    /// The first of the items for which there is something to do.
    template <class Item, class Function>
    std::optional<Move> First(const Ref<SceneObject>& below, Function find) {
        for (auto& item : below->template FindAllBelow<Item>())
            if (std::optional<Move> move = find(*item)) return move;
        return {};
    }
};

// Plays on the wide panels. Next tries one kind after another, and a kind whose items aren't on
// the panels yields nothing, so one chain serves all these elements.
struct WideKeysTest : KeysTest<QuizTest> {
    using Pick = SelectableListAlternativeBase;
    /// A right answer that isn't picked yet.
    template <class Item>
    std::optional<Move> PickRight() {
        return First<Item>(panels, [](Item& item) -> std::optional<Move> {
            // A picked answer is selected and drops out here, so the next call gives the next
            // right one.
            const bool isOpen = item.Data()->isCorrect && !item.IsSelected() && item.IsResponsive();
            return isOpen ? std::optional(Move{&item.Host(), {}}) : std::nullopt;
        });
    }
    std::optional<Move> Next(const MinigameElementBase& element) {
        // A reachable Next button goes before anything else. Ranking is the exception: there the
        // button hands in the order, so it has to wait until no row is out of place.
        for (auto& button : panels->FindAllBelow<Button>())
            if (button->Host().Parent()->Name() == "Next" && button->IsWithinReach() && !IsRanking())
                return Move{&button->Host(), {}};
        if (auto move = PickRight<SelectableMultipleChoiceAnswer>()) return move;
        if (auto move = PickRight<SelectableBubblesMinimageAnswer>()) return move;
        if (auto trueOrFalse = dynamic_cast<const TrueFalseMinigameElement*>(&element))
            return First<SelectableTrueFalseAnswer>(panels, [&](auto& item) -> std::optional<Move> {
                if (item.Data() != trueOrFalse->answer || !item.IsResponsive()) return {};
                return Move{&item.Host(), {}};
            });
        if (auto read = panels->FindBelow<SelectableInfoAnswer>(); read && read->IsResponsive())
            return Move{&read->Host(), {}};
        if (auto move = NextToFind()) return move;
        if (auto move = NextRank()) return move;
        if (auto move = NextPair()) return move;
        return NextCard(element);
    }
    bool IsRanking() {
        auto rows = Items<minigames::SelectableRankingAnswer>();
        // For an empty list any_of is false, so front() isn't reached without rows. Locked rows
        // can't be put in order any more, so they don't hold back the Next button.
        return std::ranges::any_of(rows, [](auto& row) { return row->Index() != row->correctIndex; }) &&
               !rows.front()->isLocked;
    }
    std::optional<Move> NextRank() {
        if (!IsRanking()) return {};
        auto rows = Items<minigames::SelectableRankingAnswer>();
        // Looks for a row out of place and for the one that lies where it belongs. A row at 0 that
        // belongs at 2 is carried to the middle of the row now at 2. It is one row per call,
        // because a drop shifts others and the indices have to be read again.
        for (auto& row : rows)
            for (auto& other : rows)
                if (row->Index() != row->correctIndex && other->Index() == row->correctIndex)
                    return Move{&row->Host(), Place(&other->Host())};
        return {};
    }
    std::optional<Move> NextToFind() {
        return First<SelectableHotspotAnswer>(panels, [&](auto& region) -> std::optional<Move> {
            if (region.IsSelected() || !region.IsResponsive()) return {};
            return Move{region.Host().Parent(), Place(&region.Host())};
        });
    }
    std::optional<Move> NextPair() {
        // A pair takes two calls. The first gives the left piece and stores its partner, the
        // second gives that partner and clears it, so the third searches again.
        if (auto picked = std::exchange(partner, nullptr)) return Move{&picked->Host(), {}};
        auto pieces = Items<SelectableConnectMinigameAnswer>();
        // Other kinds have no pieces and leave connect null, so this return has to come before the
        // loop that reads it.
        if (pieces.empty()) return {};
        for (auto& pair : connect->answers)
            for (auto& left : pieces)
                for (auto& right : pieces)
                    if (left->Data() == pair->left && right->Data() == pair->right && !left->isFinished) {
                        partner = right;
                        return Move{&left->Host(), {}};
                    }
        return {};
    }
    std::optional<Move> NextCard(const MinigameElementBase& element) {
        auto swipe = dynamic_cast<const SwipeMinigameElement*>(&element);
        auto panel = panels->FindBelow<SwipeMinigamePanel>();
        if (!swipe || !panel) return {};
        // Cards fall after the start button was clicked. From then on a move is the button of the
        // side where the falling card belongs, and between two cards there is none.
        if (!panel->StartButtonClicked()) return Move{&panel->StartButton()->FindBelow<Button>()->Host(), {}};
        for (auto& card : Items<SelectableSwipeMinigameAnswer>())
            if (card->IsFalling())
                return Move{&(swipe->IsRight(card->Data()) ? panel->RightTarget() : panel->LeftTarget())->Host(), {}};
        return {};
    }

    // Set by the test before the keys play, and null for elements of other kinds.
    Ref<ConnectMinigameElement> connect;
    Ref<SelectableConnectMinigameAnswer> partner; ///< of the piece that was picked
};

// Plays on the portrait pages. Next passes one move through a row of blocks, and some later blocks
// overwrite what earlier ones found, so their order matters. The foot button comes last and is
// taken if no block has a move.
struct PageKeysTest : KeysTest<portrait::PortraitTest> {
    std::optional<Move> Next() {
        using namespace portrait;
        if (!Page()) return {};
        const Ref<SceneObject> page = &Page()->Host();
        std::optional<Move> move;
        // Buttons follows the present order of the rows, so the entry at a row's CorrectIndex is
        // the row that lies there now. The first row out of place is taken.
        if (auto list = page->FindBelow<RankList>(); list && !list->Buttons().front()->Locked())
            for (auto& row : list->Buttons())
                if (!row->IsInPlace() && !move)
                    move = Move{&row->Host(), Place(&list->Buttons()[row->CorrectIndex()]->Host())};
        if (auto connect = PageAs<ConnectMinigameElementControl>())
            move = First<ConnectTextButton>(page, [](auto& half) -> std::optional<Move> {
                // A half knows its counterpart, so a pair is one carry here, where the wide panels
                // need two presses. Resolved halves are skipped.
                if (half.ResolvedState() != ConnectTextButton::ResolvedStates::None) return {};
                return Move{&half.Host(), Place(&half.Counterpart()->Host())};
            });
        if (auto blanks = PageAs<BlanksMinigameElementControl>();
            blanks && blanks->CurrentGameState() == BlanksMinigameElementControl::GameState::Started) {
            // A word fits if its text agrees, the gap is empty and the word isn't in another gap
            // yet. The last check matters when two buttons have the same word.
            for (auto& gap : blanks->Placeholders())
                for (auto& word : blanks->Buttons())
                    if (!move && !gap->DelegatedButton() && word->Word() == gap->CorrectWord() &&
                        !word->CurrentPlaceholder()) {
                        // Leaves the whole function, not just the loop. Otherwise a later block
                        // might press something else while the word is on its way.
                        if (!word->GetComponent<Selectable>()->IsWithinReach()) return {}; // it is still to come
                        move = Move{&word->Host(), Place(&gap->Host())};
                    }
            // Comes after the gaps, so the answer is handed in once no gap asks for a word.
            auto answer = PartOfPage("Answer/Place/Button");
            if (!move && answer->IsActive()) move = Move{answer, {}};
        }
        if (auto swipe = PageAs<QuickSwipeElementControl>(); swipe && !(swipe->HasStarted() && swipe->IsCompleted())) {
            auto card = swipe->FindCarried({});
            if (!card) return {};
            auto answer = card->GetComponent<QuizButton>()->Answer();
            const bool isRight =
                answer && As<SwipeMinigameElement>(swipe->Minigame())->IsRight(answer->CompetenceAnswer());
            // The x becomes 432 for right and 108 for left. The y is the card's own, so the way is
            // level and KeyTowards begins with Left or Right. A card without an answer goes to the
            // left.
            return Move{page->Find("Lanes"), Vector2{540 * (isRight ? 0.8f : 0.2f), Place(card).y}};
        }
        if (!move)
            move = First<QuizButton>(page, [](auto& answer) -> std::optional<Move> {
                auto control = answer.template GetComponent<Selectable>();
                if (!answer.IsAnswerCorrect() || answer.IsSelected() || !control || !control->IsWithinReach())
                    return {};
                return Move{&answer.Host(), {}};
            });
        if (auto element = As<TrueFalseMinigameElement>(Page()->Minigame())) {
            // A button that no longer takes input leaves the move as it was, which gives the foot
            // button its turn.
            auto button = PartOfPage(element->answer ? "Answers/True" : "Answers/False");
            if (button->GetComponent<Selectable>()->TakesInput()) move = Move{button, {}};
        }
        if (auto chain = As<ChoiceChainMinigameElement>(Page()->Minigame()))
            move = First<ChoiceChainAnswerControl>(page, [&](auto& answer) -> std::optional<Move> {
                // An answer is right if any pair of the chain names it as correct. The reach check
                // then leaves out those that can't be pressed at the moment.
                const bool isRight = std::ranges::any_of(chain->answerPairs,
                                                         [&](auto& pair) { return pair->correct == answer.Answer(); });
                if (!isRight || !answer.template GetComponent<Selectable>()->IsWithinReach()) return {};
                return Move{&answer.Host(), {}};
            });
        if (auto spots = As<HotspotMinigameElement>(Page()->Minigame())) move = NextToFind(*spots);
        auto next = Part("Foot/Next/Button");
        // Being within reach isn't enough: a canvas group around the button can still refuse
        // presses.
        const bool isThere = next->GetComponent<Selectable>()->IsWithinReach() && CanvasGroup::At(*next).takesPresses;
        if (!move && isThere) move = Move{next, {}};
        return move;
    }
    std::optional<Move> NextToFind(const HotspotMinigameElement&) {
        auto picture = Page()->Host().FindBelow<Touchable>();
        if (!picture || !picture->IsWithinReach()) return {};
        for (auto& region : picture->Host().Children())
            if (region->Name() == "Correct" && region->Children().empty()) return Move{&picture->Host(), Place(region)};
        return {};
    }
};

}

TEST_F(WideKeysTest, EveryKindIsAnsweredByKeysAlone) {
    for (std::string name : {"mc-queue-two", "mp-date-first", "tf-fish-week", "bt-milk", "hs-hazards", "rk-complaint",
                             "cn-temperature", "sw-now-later", "in-allergens"}) {
        auto element = Play(name);
        connect = As<ConnectMinigameElement>(element);
        PlayByKeys([&] { return Next(*element); }, [this] { return !result.IsPending(); }, name);
        EXPECT_EQ(End(), 100) << name;
        Run(0.5);
    }
}

TEST_F(PageKeysTest, EveryKindIsAnsweredByKeysAlone) {
    for (std::string name : {"mc-queue-two", "mp-date-first", "tf-fish-week", "bt-milk", "picture-cold", "hs-hazards",
                             "ps-sign", "sw-fridge-shelf", "bl-fish", "ch-age", "rk-complaint", "cn-temperature"}) {
        PlaySeries({name});
        PlayByKeys([this] { return Next(); }, [this] { return IsOver(); }, name);
        EXPECT_EQ(Percents(), std::vector{100.0f}) << name;
        Run(0.5);
    }
}

TEST_F(PageKeysTest, PicturesCodesAndTextsAreChosenAndTyped) {
    PlaySeries({"ca-no-milk"});
    auto carousel = Page()->Host().FindBelow<portrait::ImageCarousel>();
    Press(Key::Tab);
    ExpectSeen();
    // One Tab is enough, so the first stop is the selected picture and not a button.
    EXPECT_EQ(Focus::Selected(), &carousel->SelectedImage()->Host());
    const int before = carousel->SelectedIndex();
    for (Key key : {Key::Right, Key::Return}) Press(key, 1);
    EXPECT_NE(carousel->SelectedIndex(), before);
    for (int i = 0; i < 2; i++) Do({Part("Foot/Next/Button"), {}}), Run(1);
    EXPECT_TRUE(IsOver());

    for (std::string name : {"co-oranges", "tx-salmon"}) {
        PlaySeries({name});
        Run(0.2);
        // No Tab was pressed here. The field must have the focus by itself, or what is typed next
        // would go nowhere.
        ExpectSeen();
        std::string right;
        if (auto code = As<CodeInputMinigameElement>(Page()->Minigame())) right = code->answer.Value();
        if (auto text = As<UserInputMinigameElement>(Page()->Minigame())) right = text->answer.Value();
        keys.Type(right);
        Run(0.2);
        // A text is ended with Return, whereas a complete code moves the focus to the foot button
        // on its own.
        if (PageAs<portrait::UserInputMinigameElementControl>()) Press(Key::Return, 1);
        else EXPECT_EQ(Focus::Selected(), Part("Foot/Next/Button")) << "the code is complete, and Enter gives it";
        // Stops as soon as the series is over, so the loop needn't know how many presses each kind
        // takes.
        for (int i = 0; i < 2 && !IsOver(); i++) Do({Part("Foot/Next/Button"), {}}), Run(1);
        EXPECT_EQ(Percents(), std::vector{100.0f}) << name;
    }
}

TEST_F(PageKeysTest, KeysBeginWithTheAnswersAlsoAfterAnotherQuestion) {
    for (std::string name : {"ca-no-milk", "rk-complaint", "co-oranges", "cn-temperature"}) {
        PlaySeries({"tf-fish-week", name});
        // Kept to tell when the next question has replaced this page.
        const auto first = Page();
        PlayByKeys([this] { return Next(); }, [&] { return Page() != first; }, "tf-fish-week");
        Run(1.5);
        ExpectSeen();
        EXPECT_TRUE(Focus::Selected()->IsBelow(Page()->Host())) << "of " << name << ", not the button that answers";
        auto carousel = Page()->Host().FindBelow<portrait::ImageCarousel>();
        EXPECT_TRUE(!carousel || Focus::Selected() == &carousel->SelectedImage()->Host());
        // No half may lie more than 1 above the one with the focus, so the keys begin at the top.
        // Pages of other kinds have no halves and skip this.
        for (auto& half : Page()->Host().FindAllBelow<portrait::ConnectTextButton>())
            EXPECT_LE(half->Host().Position().y, Focus::Selected()->Position().y + 1);
        if (name == "co-oranges") keys.Type("1"); // nothing is no answer
        // Next has no case for codes, so after the one digit it just presses the foot button. The
        // score isn't looked at here.
        PlayByKeys([this] { return Next(); }, [this] { return IsOver(); }, name);
        Run(0.5);
    }
}

TEST_F(PageKeysTest, AFingerTakesWhatKeysHold) {
    PlaySeries({"sw-fridge-shelf"});
    for (Key key : {Key::Tab, Key::Return}) Press(key);
    ASSERT_TRUE(Scenes::FindActive<KeyCarrier>()->Held());
    // The keys hold the card when this drag begins. The drag must win, which shows in the game
    // having started.
    Drag("Lanes/Start/Card", {450, 500});
    Run(0.5);
    EXPECT_TRUE(PageAs<portrait::QuickSwipeElementControl>()->HasStarted());
}

TEST_F(PageKeysTest, AnArrowTakesTheCardToItsSide) {
    PlaySeries({"sw-fridge-shelf"});
    // There is no Return here: an arrow on the focused card takes it to its side and lets it go in
    // one.
    for (Key key : {Key::Tab, Key::Right}) Press(key, 1);
    EXPECT_TRUE(PageAs<portrait::QuickSwipeElementControl>()->HasStarted());
    EXPECT_FALSE(Scenes::FindActive<KeyCarrier>()->Held());
}

TEST_F(PageKeysTest, WhoPressesTwiceAnswersOnce) {
    PlaySeries({"tf-fish-week", "tf-unknown"});
    const auto first = Page();
    PlayByKeys([this] { return Next(); }, [&] { return Page() != first; }, "tf-fish-week");
    scores.clear();
    // Twelve quick presses take about 0.6 seconds and the held key adds another second. The new
    // question must not listen to any of this.
    for (int i = 0; i < 12; i++) Press(Key::Return, 0.05);
    keys.Press(Key::Return); // and holds it
    Run(1);
    keys.Release(Key::Return);
    EXPECT_TRUE(scores.empty());
    EXPECT_TRUE(Focus::Selected());
}

TEST_F(PageKeysTest, WhoPressesOnSlowlyDoesntAnswerAtOnceEither) {
    PlaySeries({"tf-fish-week", "tf-unknown"});
    const auto first = Page();
    double pressed = 0, shown = 0;
    for (int i = 0; i < 20 && (Page() == first || scores.empty()); i++) {
        // Scores of the first page are thrown away, so the loop ends with the first answer to the
        // second page, or after 20 presses.
        if (Page() == first) scores.clear();
        pressed = Clock::Time();
        Press(Key::Return, 0.9);
        if (Page() != first && shown == 0) shown = pressed;
    }
    EXPECT_EQ(scores.size(), 1u);
    // Presses are about 0.9 seconds apart. If the press at 0 brings the page, the one at 0.9 must
    // not answer, and the one at 1.8 may.
    EXPECT_GT(pressed, shown + 1.2);
}

TEST_F(PageKeysTest, EscapePutsBackWhatKeysHaveTakenUp) {
    using namespace portrait;
    PlaySeries({"rk-complaint", "bl-fish"});
    auto list = Page()->Host().FindBelow<RankList>();
    // A copy of the order, because the list itself changes while the row is carried.
    const auto before = list->Buttons();
    GoTo(&before[1]->Host());
    for (Key key : {Key::Return, Key::Down, Key::Down}) Press(key);
    // Two steps down from 1 make 3, so the row has really moved before Escape takes it back.
    EXPECT_EQ(before[1]->Index(), 3);
    Press(Key::Escape);
    EXPECT_EQ(list->Buttons(), before);
    EXPECT_FALSE(Scenes::FindActive<KeyCarrier>()->Held());
    EXPECT_EQ(Focus::Selected(), &before[1]->Host());
}

TEST_F(WideKeysTest, TapsRankAndJoin) {
    using minigames::SelectableRankingAnswer;
    Play("rk-complaint");
    auto rows = Items<SelectableRankingAnswer>();
    // Works from the top down. Ranks above the present one are already right, so the row looked
    // for lies at this rank or lower, and moving it up leaves them untouched.
    for (int rank = 0; rank < 4; rank++) {
        auto at = [&](auto member) { return *std::ranges::find_if(rows, member); };
        auto right = at([&](auto& row) { return row->correctIndex == rank; });
        auto there = at([&](auto& row) { return row->Index() == rank; });
        if (right == there) continue;
        Click(right);
        Run(0.3);
        Click(there);
        Run(0.5);
        EXPECT_EQ(right->Index(), rank);
    }
    Quit();

    auto element = Play<ConnectMinigameElement>("cn-temperature");
    auto tap = [&](const Ref<CompetenceAnswer>& answer) {
        for (auto& piece : Items<SelectableConnectMinigameAnswer>())
            if (piece->Data() == answer) Click(piece);
        Run(0.7);
    };
    tap(element->answers[1]->left);
    tap(element->answers[0]->left); // another choice, and no mistake
    EXPECT_TRUE(scores.empty());
    // Had the first choice stuck, this would join the left of pair 1 to the right of pair 0 and
    // cost points. A single 25 shows that the second tap replaced it.
    tap(element->answers[0]->right);
    EXPECT_EQ(scores, std::vector{25});
}

TEST_F(PageKeysTest, TapsRankAndJoin) {
    using namespace portrait;
    PlaySeries({"rk-complaint"});
    auto list = Page()->Host().FindBelow<RankList>();
    const auto first = list->Buttons()[0], last = list->Buttons()[3];
    Click(first);
    Run(0.3);
    Click(last);
    Run(0.5);
    EXPECT_EQ(first->Index(), 3);
    // The row is inserted, not swapped. Going from 0 to 3 it pushes the others up by one, so the
    // last ends at 2 and not at 0.
    EXPECT_EQ(last->Index(), 2);
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(0.5);

    PlaySeries({"cn-temperature"});
    auto halves = Page()->Host().FindAllBelow<ConnectTextButton>();
    auto left = *std::ranges::find(halves, ConnectTextButton::Sides::Left, &ConnectTextButton::Side);
    Click(left);
    Run(0.3);
    Click(left->Counterpart());
    EXPECT_EQ(scores, std::vector{25});
}

}
