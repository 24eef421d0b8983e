/*
 * Opens the gallery scene on a screen of 360 by 640, taps its buttons as a finger would, and
 * checks colours, rings, a stored picture and the floating praise. The constructor registers the
 * modules, then loads the scene and keeps its page object, from which the helpers resolve their
 * paths.
 */
#include "app/gallery/ComponentsPage.h"
#include "app/gallery/Gallery.h"
#include "app/scenario/Scenarios.h"
#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/RichTextUi.h"
#include "gui/Gui.h"
#include "services/startup/AutoInitializer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

/// The page of the component library on a phone.
struct ComponentsPageTest : ScreenTest {
    // The registrations come before the load, so that the scene finds its component types, and the
    // page is looked up after some frames, when the scene has become active.
    ComponentsPageTest() : ScreenTest(360, 640) {
        AddDrawingTypes();
        AddBindingTypes();
        AddWorld();
        AddGui();
        AddUi();
        AddScenarios();
        AddGallery();
        AutoInitializer::SelfInitialize();
        Scenes::Load("Scenes/Components");
        Run(0.3);
        page = &Scenes::FindActive<ComponentsPage>()->Host();
    }

    // The step between press and release lets a frame see the finger down; the time afterwards
    // lets the page react before the caller checks.
    void Tap(std::string_view path) {
        pointer.Press(page->Find(path)->Rect());
        Step();
        pointer.Release();
        Run(0.5);
    }
    Color ColorOf(std::string_view path) { return page->Find(path)->GetComponent<Graphic>()->GetColor(); }

    Ref<SceneObject> page;
};

TEST_F(ComponentsPageTest, AButtonPutsAnotherSheetOverThePage) {
    EXPECT_EQ(ColorOf("Page"), Color(Color32(0xF7, 0xF3, 0xEB)));
    Tap("Page/Themes/Night");
    EXPECT_EQ(ColorOf("Page"), Color(Color32(0x14, 0x1C, 0x28)));
    EXPECT_EQ(ColorOf("Page/Card/Title"), Color::White());
    // The ring marks the chosen theme, so exactly one of the two may be enabled.
    EXPECT_TRUE(page->Find("Page/Themes/Night/Parts/Ring")->GetComponent<CornerImage>()->IsEnabled());
    EXPECT_FALSE(page->Find("Page/Themes/Day/Parts/Ring")->GetComponent<CornerImage>()->IsEnabled());
    ExpectPicture("components-night");

    Tap("Page/Success/Answers/Right");
    auto text = page->Find("FloatingTexts")->FindBelow<RichTextUi>();
    ASSERT_TRUE(text);
    EXPECT_EQ(text->GetText(), "<color=#1A7F4E>Riktig! +100</color>");
}

}

}
