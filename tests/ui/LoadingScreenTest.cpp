/*
 * Shows the loading screen with a look of its own, then without one, and reads colours, text and
 * bar from its parts to see that nothing of the first look remains.
 */
#include "ui/components/LoadingScreen.h"

#include "binding/BindingTypes.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "gui/Gui.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

struct LoadingScreenTest : ScreenTest {
    LoadingScreenTest() {
        AddBindingTypes();
        AddGui();
        AddUi();
        AddWorld();
    }
    // Finds the screen anew by type on each call, so it works only while a loading screen is
    // active.
    static Ref<SceneObject> Part(const std::string& path) {
        return Scenes::FindActive<LoadingScreen>()->Host().Find(path);
    }
};

TEST_F(LoadingScreenTest, LooksAsWhoeverShowsItWants) {
    const Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};
    // The second round starts from the restored look, which proves that the first change and its
    // undoing can be repeated.
    for (int round = 0; round < 2; round++) {
        LoadingScreen::Show(LoadingScreenConfig{{}, red, "On the way to the shop", blue, green, false});
        Run(1);
        Look();
        EXPECT_EQ(Part("Ground")->GetComponent<Image>()->GetColor(), red);
        EXPECT_EQ(Part("Text")->GetComponent<Text>()->GetText(), "On the way to the shop");
        EXPECT_EQ(Part("Text")->GetComponent<Text>()->GetColor(), blue);
        EXPECT_EQ(Part("Bar/Fill")->GetComponent<Graphic>()->GetColor(), green);
        EXPECT_FALSE(Part("Widget")->IsActive());
        EXPECT_EQ(Part("Bar")->GetComponent<Slider>()->Value(), 1) << "nothing is missing";

        // The app's own look comes back.
        LoadingScreen::Show();
        // Text and widget are the parts that the configured look had changed visibly.
        Run(0.1);
        EXPECT_EQ(Part("Text")->GetComponent<Text>()->GetText(), "");
        EXPECT_TRUE(Part("Widget")->IsActive());
    }
}

}

}
