/*
 * Checks that taps and Enter on a control that has just appeared are ignored until its reader has
 * had time to notice it. The fixture stacks three buttons, `Replace` swaps the top one for a
 * marked newcomer, and `TapAt` or `Enter` returns the names pressed since the last look. Tests
 * differ in the waiting time, the spot tapped and the kind given to the mark.
 */
#include "engine/input/Unread.h"
#include "engine/ui/Button.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// "Next" gives way to "Answer", which is as large, and "Behind" was there before both.
struct UnreadTest : ScreenTest {
    UnreadTest() {
        for (auto* name : {"Behind", "Answer", "Next"}) {
            auto button = ShowImage(name, {}, {}, {300, 200})->Host().AddComponent<Button>();
            button->Clicked().AddListener([this, name] { pressed.emplace_back(name); });
            buttons[name] = button;
        }
        buttons["Answer"]->Host().SetActive(false);
        Step();
    }
    void Replace(Unread::Kind kind = Unread::Kind::Question) {
        buttons["Next"]->Host().SetActive(false);
        buttons["Answer"]->Host().SetActive(true);
        Unread::Mark(buttons["Answer"]->Host(), kind);
    }
    std::vector<std::string> TapAt(float x) {
        pointer.Press(x, 150);
        Step();
        pointer.Release();
        Step();
        // Hands over the names and empties the list, so that one tap's result never shows up in
        // the next.
        return std::exchange(pressed, {});
    }
    std::vector<std::string> Enter() {
        keys.Tap(Key::Return);
        Step();
        return std::exchange(pressed, {});
    }
    std::map<std::string, Ref<Button>> buttons;
    std::vector<std::string> pressed;
};
using Names = std::vector<std::string>;

TEST_F(UnreadTest, WhoTapsOnMeansWhatWasThere) {
    EXPECT_EQ(TapAt(150), Names{"Next"});
    Replace();
    buttons["Answer"]->Select(); // as new forms do with their first field
    // Ignored taps may prolong the wait, but not without end: four fail over some 1.6 s, and the
    // fifth at about 2 s counts.
    for (int i = 0; i < 4; i++) {
        Run(0.4);
        EXPECT_EQ(TapAt(155), Names()) << "they have not stopped yet";
        EXPECT_TRUE(buttons["Answer"]->IsSelected());
    }
    Run(0.4);
    EXPECT_EQ(TapAt(155), Names{"Answer"}) << "nobody is shut out";
}

TEST_F(UnreadTest, WhoTapsOnSlowlyHasntReadItEither) {
    for (double gap : {0.8, 1.0, 1.2})
        for (bool isOnGround : {false, true}) { // a talk goes on with a tap anywhere
            buttons["Next"]->Host().SetActive(!isOnGround);
            // With both buttons out of play the first tap meets no button, yet it must still count
            // as the start of a tapping rhythm.
            buttons["Behind"]->SetEnabled(!isOnGround);
            TapAt(150);
            Run(gap / 2);
            Replace();
            // With a gap of 0.8 the question is 0.4 s old at the ignored tap and about 1.2 s old
            // at the accepted one.
            Run(gap / 2);
            EXPECT_EQ(TapAt(155), Names());
            Run(gap);
            EXPECT_EQ(TapAt(155), Names{"Answer"});
            buttons["Answer"]->Host().SetActive(false);
            Run(2);
        }
}

TEST_F(UnreadTest, APanelThatAppearsAroundAQuestionLeavesTimeToReadIt) {
    TapAt(150);
    Replace();
    Step();
    // Marking the parent afterwards must not replace the longer wait of the question inside it.
    Unread::Mark(*buttons["Answer"]->Host().Parent());
    Run(0.9);
    EXPECT_EQ(TapAt(155), Names());
}

TEST_F(UnreadTest, OnlyAnswersTakeLongToRead) {
    for (bool byKeys : {false, true}) {
        buttons["Next"]->Host().SetActive(true);
        buttons["Next"]->Select();
        auto press = [&] { return byKeys ? Enter() : TapAt(150); };
        EXPECT_EQ(press(), Names{"Next"});
        Replace(Unread::Kind::Plain);
        buttons["Answer"]->Select();
        Run(0.4);
        EXPECT_EQ(press(), Names());
        Run(0.2);
        EXPECT_EQ(press(), Names{"Answer"}) << "as pages of a form are gone through";
        Run(2);
    }
}

TEST_F(UnreadTest, WhoeverAimsHasSeenIt) {
    TapAt(100);
    Replace();
    Run(0.2);
    // Another spot is no excuse after 0.2 s, but is enough after 0.4 s.
    EXPECT_EQ(TapAt(300), Names()) << "nobody is as fast";
    Run(0.2);
    EXPECT_EQ(TapAt(100), Names{"Answer"});
}

TEST_F(UnreadTest, TapsOnWhatIsOnItsWayDontHoldUpThoseThatFollow) {
    TapAt(50);
    Replace();
    Run(0.1);
    EXPECT_EQ(TapAt(250), Names());
    Run(0.2);
    for (int i = 0; i < 2; i++) EXPECT_EQ(TapAt(250), Names{"Answer"}) << "it is there";
}

TEST_F(UnreadTest, TheSecondOfTwoQuickTapsIsForWhatTheFirstHasClosed) {
    TapAt(150);
    // Nothing is marked here; the closing alone must guard what lies beneath.
    buttons["Next"]->Host().SetActive(false);
    Run(0.1);
    EXPECT_EQ(TapAt(150), Names());
    Run(0.5);
    EXPECT_EQ(TapAt(150), Names{"Behind"});
}

TEST_F(UnreadTest, EnterIsForWhatOneHasRead) {
    buttons["Next"]->Select();
    EXPECT_EQ(Enter(), Names{"Next"});
    Replace();
    buttons["Answer"]->Select();
    Run(0.8);
    EXPECT_EQ(Enter(), Names());
    Run(0.8);
    EXPECT_EQ(Enter(), Names{"Answer"});
}

}

}
