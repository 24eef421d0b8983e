#include "app/gallery/GalleryModel.h"

#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// The scene that the app opens, used as a learner would.
struct GalleryTest : ScreenTest {
    GalleryTest() : ScreenTest(540, 960) {
        AddDrawingTypes();
        AddBindingTypes();
        Types::Add<GalleryModel>();
        Scenes::Load("Scenes/Gallery");
        Run(0.1);
        root = Scenes::FindActive<GalleryModel>()->Host().FindBelow<GalleryModel>();
    }
    ~GalleryTest() override { EndEngine(); }

    Ref<SceneObject> Part(std::string_view path) { return root->Host().Find(path); }
    std::string TextOf(std::string_view path) { return Part(path)->GetComponent<Text>()->GetText(); }
    void Tap(std::string_view path) {
        Vector3 at = Part(path)->Position();
        pointer.Press(at.x, at.y);
        Step();
        pointer.Release();
        Step();
    }
    Ref<GalleryModel> root;
};

TEST_F(GalleryTest, ValuesGoToTheScreenAndBack) {
    const std::string first = "Page/Cards/First/Today/", second = "Page/Cards/Second/Settings/";
    EXPECT_EQ(TextOf(first + "Heading"), "Good morning, Kari!");
    EXPECT_EQ(TextOf(first + "Progress/Points"), "375 points");
    Tap(first + "Actions/Play");
    EXPECT_EQ(TextOf(first + "Progress/Points"), "500 points");

    Part(second + "Name")->GetComponent<InputField>()->SetText("Ola");
    EXPECT_EQ(TextOf(first + "Heading"), "Good morning, Ola!");
    Tap(second + "Sound/Switch");
    EXPECT_EQ(TextOf(second + "Sound/Level"), "off");
    Tap(second + "Sound/Switch");
    Part(second + "Volume")->GetComponent<Slider>()->SetValue(0.25f);
    EXPECT_EQ(TextOf(second + "Sound/Level"), "25 %");
    EXPECT_EQ(TextOf(second + "Language/Caption"), "English");
    Tap(second + "Language");
    Run(0.3);
    EXPECT_TRUE(Part(second + "Language")->GetComponent<DropDown>()->IsOpen());
    Look();
}

}

}
