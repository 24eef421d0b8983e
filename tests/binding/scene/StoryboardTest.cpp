/*
 * Checks that a storyboard keeps one current frame among its children and that a frame can step
 * through named states of its own. Page writes each entry, exit and state into one shared string,
 * so a test can compare the whole order of events at once. A change of frame leaves the old one
 * first and then enters the new one.
 */
#include "binding/scene/Storyboard.h"

#include "binding/BindingTypes.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

// Being global it outlives a test, so the fixture clears it, and Said empties it with each
// reading.
std::string said;

class Page : public StoryboardFrame {
    TYPE(Page, StoryboardFrame)
public:
    void Enter() override {
        StoryboardFrame::Enter();
        said += "+" + Name() + " ";
    }
    void Exit() override {
        StoryboardFrame::Exit();
        said += "-" + Name() + " ";
    }

protected:
    void OnSubState(const std::string& subState) override { said += subState + " "; }
};

// Differs from Page in nothing but its type, which is what tells the two Summary frames apart.
class Menu : public Page {
    TYPE(Menu, Page)
};

struct StoryboardTest : EngineTest {
    StoryboardTest() {
        AddBindingTypes();
        Types::Add<Page, Menu>();
        said.clear();
    }
    static std::string Said() { return std::exchange(said, {}); }
};

TEST_F(StoryboardTest, OneFrameIsCurrent) {
    auto board =
        scene.Load<Storyboard>(R"({"name": "Board", "components": [{"type": "Storyboard", "startFrame": "Main"}],
        "children": [{"name": "Main", "components": ["Page"]}, {"name": "Summary", "components": ["Page"]},
                     {"name": "Summary", "active": false, "components": ["Menu"]},
                     {"name": "Group", "children": [{"name": "Deep", "components": ["Page"]}]}]})");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("StoryBoard ~ Frame name duplicate: Summary"));
    // The start frame is entered with the first step, not while loading.
    Step();
    EXPECT_EQ(Said(), "+Main ");
    board->ChangeFrame("Summary");
    EXPECT_EQ(Said(), "-Main +Summary ");
    EXPECT_EQ(board->PreviousFrame()->Name(), "Main");
    EXPECT_THAT(TakeLog(true), testing::ElementsAre("Storyboard ~ Switching frames Main (Page) -> Summary (Page)"));
    // The name alone finds the first Summary. The type picks the second, which is found although
    // it was loaded inactive.
    board->ChangeFrame<Menu>("Summary");
    EXPECT_EQ(board->CurrentFrame(), board->AllFrames()[2]);
    board->CurrentFrame()->StartMe();
    // Starting the current frame again counts as a change, so it becomes its own predecessor.
    EXPECT_EQ(board->PreviousFrame(), board->CurrentFrame());

    Said();
    // Deep is a grandchild, and only direct children count as frames. The failed change leaves the
    // current frame alone, with no exit.
    board->ChangeFrame("Deep");
    EXPECT_EQ(Said(), "");
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre("Storyboard ~ Frame not found: 'Deep', have you added it in the scene?"));
    EXPECT_THROW(board->ChangeFrame(Ref<StoryboardFrame>()), ArgumentNullException);
}

TEST_F(StoryboardTest, AFrameStepsThroughStatesOfItsOwn) {
    auto page = Object("Page")->AddComponent<Page>();
    page->PlayNextSubState();
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Can't change to next SubState. NextSubState not set"));
    page->SetAndPlayNextSubstate("stars");
    page->SetNextSubState("medals");
    // Setting the next state just stores it. The current one changes when it is played.
    EXPECT_EQ(page->CurrentSubState(), "stars");
    page->PlayNextSubState();
    // Playing does not use up the stored state, so the second call plays it again.
    page->PlayNextSubState();
    EXPECT_EQ(Said(), "stars medals medals ");
}

}

}
