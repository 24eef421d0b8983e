/*
 * Loads the page of helper examples, sets off its buttons and checks the outcome: flying items
 * that come and go, a clip that tells when it is over, sizes fitted to a ratio, and a locked
 * pointer. Time has to pass between press and check, as the effects play out over it.
 */
#include "ShellTest.h"
#include "app/gallery/Gallery.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "minigames/portrait/effects/BezierItem.h"
#include "world/cursor/MouseCursor.h"

namespace merivo {

namespace {

struct HelpersPageTest : ShellTest {
    HelpersPageTest() {
        AddGallery();
        Resources::AddFolder(server.ConfigFolder());
    }
    // Members are built before the constructor's body runs, so the folder is there when it is
    // added to the resources.
    DemoServer server;
};

TEST_F(HelpersPageTest, ExamplesDoWhatTheySay) {
    Scenes::Load("Scenes/Helpers");
    Run(0.3);
    Ref<SceneObject> cards;
    for (auto& root : Scenes::Active()->RootObjects())
        if (root->Name() == "Helpers") cards = root->Find("Page/Cards");
    ASSERT_TRUE(cards);
    // Invokes the click directly, without the pointer, so it doesn't matter whether the button is
    // in view.
    auto press = [&](const char* button) { cards->Find(button)->GetComponent<Button>()->Clicked().Invoke(); };

    press("Flight/Fly");
    press("Clip/Flash");
    Run(0.4);
    EXPECT_GE(Scenes::FindAllActive<portrait::BezierItem>().size(), 2u);
    Look();
    Run(1.5);
    EXPECT_TRUE(Scenes::FindAllActive<portrait::BezierItem>().empty());
    EXPECT_EQ(cards->Find("Clip/Told")->GetComponent<Text>()->GetText(), "The clip is over.");
    auto wide = cards->Find("Fitted/Strip/Wide")->Rect()->Size(),
         frame = cards->Find("Fitted/Strip/Frame")->Rect()->Size();
    // Within one unit of the ratio: at a height of 100 the width has to lie between 177 and 179.
    EXPECT_NEAR(wide.x, wide.y * 1.78f, 1);
    EXPECT_NEAR(cards->Find("Fitted/Strip/Frame/Filling")->Rect()->Size().x, frame.x * 0.8f, 1);

    press("Pointer/Lock");
    EXPECT_TRUE(MouseCursor::IsLocked());
    // The lock isn't tied to the scene's objects, so it is released here and can't reach into the
    // next test.
    MouseCursor::Unlock();
}

}

}
