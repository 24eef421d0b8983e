/*
 * Operates the gallery's scenes with a simulated pointer and keyboard and reads the results from
 * the texts on the screen. The fixture registers the types, loads the gallery scene and keeps its
 * model as the root from which parts are found by path. Input takes effect when the engine steps,
 * so each press is followed by steps before anything is checked. One test covers values bound in
 * both directions, one the layout at several widths, and one loads a second scene for animation
 * and dragging.
 */
#include "app/gallery/Gallery.h"
#include "app/gallery/GalleryModel.h"

#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Focus.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/ui/Button.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/FlowLayout.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

/// The scene that the app opens, used as a learner would.
struct GalleryTest : ScreenTest {
    // The types are added before the scene is loaded, since the scene is built from them. The
    // short run gives it time to settle before the first lookup.
    GalleryTest() : ScreenTest(768, 1024) {
        AddDrawingTypes();
        AddBindingTypes();
        AddWorld();
        AddGui();
        AddUi();
        AddPhysics2DTypes();
        AddMinigames();
        AddGallery();
        Scenes::Load("Scenes/Gallery");
        Run(0.1);
        root = Scenes::FindActive<GalleryModel>()->Host().FindBelow<GalleryModel>();
    }

    // Paths start at the host of the root model. The helpers below use the result unchecked, so a
    // path has to exist.
    Ref<SceneObject> Part(std::string_view path) { return root->Host().Find(path); }
    std::string TextOf(std::string_view path) { return Part(path)->GetComponent<Text>()->GetText(); }
    void Tap(std::string_view path) {
        // Press and release fall into separate steps, so the button sees the pointer go down in
        // one and up in the next.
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
    EXPECT_EQ(TextOf(first + "Headline"), "Good morning, Kari!");
    EXPECT_EQ(TextOf(first + "Progress/Points"), "375");
    Tap(first + "Play");
    EXPECT_EQ(TextOf(first + "Progress/Points"), "500");
    EXPECT_TRUE(TextOf(first + "Message").starts_with("The shop opens"));
    // Return is pressed while the slider has the focus and still has the effect of the play
    // button: each press is worth 125 points, so 375 becomes 500 and then 625.
    Focus::Select(Part(second + "Loudness/Volume"));
    keys.Tap(Key::Return);
    Step();
    EXPECT_EQ(TextOf(first + "Progress/Points"), "625");

    Part(second + "Name/Field")->GetComponent<InputField>()->SetText("Ola");
    EXPECT_EQ(TextOf(first + "Headline"), "Good morning, Ola!");
    Tap(second + "Sound/Switch");
    EXPECT_EQ(TextOf(second + "Loudness/Level"), "off");
    // The sound has to be on again before the volume is set; while it is off, the level reads
    // "off" instead of a percentage.
    Tap(second + "Sound/Switch");
    Part(second + "Loudness/Volume")->GetComponent<Slider>()->SetValue(0.25f);
    EXPECT_EQ(TextOf(second + "Loudness/Level"), "25 %");
    EXPECT_EQ(TextOf(second + "Language/Caption"), "English");
    Tap(second + "Language");
    Run(0.3);
    EXPECT_TRUE(Part(second + "Language")->GetComponent<DropDown>()->IsOpen());
    Look();
}

// Goes through the texts of all cards at four widths. Sideways, a text has to stay within the
// edges of its card; in height, its own rectangle has to be large enough.
TEST_F(GalleryTest, NothingSticksOutOfItsCardOnAnyScreen) {
    for (int width : {360, 390, 768, 1280}) {
        Screen::Resize(width, 800);
        Run(0.1);
        auto cards = Part("Page/Cards");
        for (auto& column : cards->Children())
            for (auto& card : column->Children()) {
                auto edges = card->Rect()->WorldCorners();
                for (auto& text : card->FindAllBelow<Text>()) {
                    // Texts in a strip that scrolls sideways may reach beyond the card. The result
                    // is used unchecked, so each text needs a scroll view somewhere above it.
                    if (text->Host().FindAbove<ScrollView>()->IsHorizontal()) continue;
                    auto corners = text->Rect().WorldCorners();
                    // Corners 0 and 2 lie diagonally opposite, so their x values are the left and
                    // right edges.
                    EXPECT_TRUE(corners[0].x >= edges[0].x && corners[2].x <= edges[2].x)
                        << width << ": " << text->Host().Parent()->Name() << ", " << text->GetText();
                    // Half a unit is allowed for rounding: a text that wants 40.4 fits into 40,
                    // one that wants 40.6 doesn't.
                    EXPECT_LE(text->PreferredSize(Axis::Vertical), text->Rect().Size().y + 0.5f)
                        << width << ": " << text->GetText();
                }
            }
    }
}

TEST_F(GalleryTest, ShapesAnswerToTheirListeners) {
    AddWorld();
    Scenes::Load("Scenes/Shapes");
    Run(0.5);
    // Returns the object of the first active graphic with this name, or an empty reference if
    // there is none.
    auto find = [](const char* name) -> Ref<SceneObject> {
        for (auto& text : Scenes::FindAllActive<Graphic>())
            if (text->Name() == name) return &text->Host();
        return {};
    };
    auto button = find("Count"), score = find("Score");
    const float size = score->GetComponent<RichTextUi>()->FontSize();
    pointer.Press(button->GetComponent<Button>());
    Step();
    pointer.Release();
    Run(0.15);
    EXPECT_GT(score->GetComponent<RichTextUi>()->FontSize(), size);
    Look();

    auto star = find("Star"), box = find("Right");
    auto page = box->FindAbove<FlowLayout>()->Host().Rect();
    // Scrolls the page by hand until the box can be reached: with the box at y = -900 on the page,
    // the page is set to 900 - 200 = 700.
    page->SetAnchoredPosition({0, -page->Host().ToLocal(box->Position())->y - 200});
    Run(0.5);
    Look();
    pointer.Press(star->Rect());
    Step();
    // A short move in a step of its own lets the drag begin at the star before the pointer goes on
    // to the box. The box's position is read after the scrolling, which has changed it.
    pointer.MoveBy(40, 0);
    Step();
    pointer.MoveTo(box->Position().x, box->Position().y);
    Step();
    pointer.Release();
    Run(0.2);
    EXPECT_EQ(star->Parent(), box.Get());
    Look();
}

}

}
