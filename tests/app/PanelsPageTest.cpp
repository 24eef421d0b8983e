/*
 * Opens the scene of panels on a small screen and works it by pointer, checking that panels show,
 * hide and react as they should. The fixture adds the modules, loads the scene and keeps the
 * object that hosts PanelsModel, from which the tests find parts by path. A test taps, lets time
 * run, and then asks PanelSupervisor for the panel's state, so the lengths of the runs decide
 * whether it sees a panel in motion or at rest.
 */
#include "app/gallery/Gallery.h"
#include "app/gallery/GalleryModel.h"
#include "app/gallery/PanelsModel.h"
#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/ScrollView.h"
#include "gui/Gui.h"
#include "gui/panels/PanelSupervisor.h"
#include "minigames/Minigames.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

/// The page of panels on a phone, used with a finger.
struct PanelsPageTest : ScreenTest {
    explicit PanelsPageTest(int width = 360, int height = 640) : ScreenTest(width, height) {
        SetDensity(1.5f);
        AddDrawingTypes();
        AddBindingTypes();
        AddWorld();
        AddGui();
        AddUi();
        AddMinigames(); // the switches slide as theirs do
        AddGallery();
        // The types and modules are added before the scene is loaded, and the page is looked up
        // only after it has run for a moment.
        Scenes::Load("Scenes/Panels");
        Run(0.1);
        page = &Scenes::FindActive<PanelsModel>()->Host();
    }

    Ref<SceneObject> Part(std::string_view path) { return page->Find(path); }
    // Press and release each get a step of their own, so they are handled as two separate events.
    // The rectangle is read at the press, so a part that has moved is tapped where it is now.
    void Tap(std::string_view path) {
        pointer.Press(Part(path)->Rect());
        Step();
        pointer.Release();
        Step();
    }
    TransitionState State(std::string_view name) { return PanelSupervisor::GetPanel(name)->State(); }

    Ref<SceneObject> page;
};

TEST_F(PanelsPageTest, EachPanelOpensAndCloses) {
    struct Case {
        const char *button, *panel, *close;
    };
    for (auto [button, panel, close] :
         {Case{"View/Page/OpenMenu", "Menu", "Menu/Head/Close"},
          Case{"View/Page/OpenSound", "Sound", "Sound/Head/Close"}, Case{"View/Page/OpenLeave", "Leave", "Leave/Stay"},
          Case{"View/Page/OpenCountries", "Countries", "Countries/Head/Close"},
          Case{"View/Page/OpenTutorial", "Tutorial", "Tutorial/Close"}}) {
        Tap(button);
        Run(0.1);
        // At 0.1 after the tap the panel must still be on its way in, and at 0.5 in all it must
        // have arrived. A transition that is skipped fails here, one that is too slow fails at the
        // next check.
        EXPECT_EQ(State(panel), TransitionState::ShowTransition) << panel;
        Look();
        Run(0.4);
        EXPECT_EQ(State(panel), TransitionState::Shown) << panel;
        Look();
        Tap(close);
        Run(0.4);
        EXPECT_EQ(State(panel), TransitionState::Hidden) << panel;
        // The dimming has to go with the panel, before the next round taps a button on the page.
        EXPECT_FALSE(Part("Dim")->IsActive()) << panel;
    }
}

/// The same phone, held sideways.
struct LowPanelsPageTest : PanelsPageTest {
    // Height is halved and width grows to 640, so less of the page fits in from top to bottom.
    LowPanelsPageTest() : PanelsPageTest(640, 320) {}
};

TEST_F(LowPanelsPageTest, EverythingCanBeReached) {
    Tap("View/Page/OpenCountries");
    Run(0.5);
    Tap("Countries/Head/Close");
    Run(0.5);
    EXPECT_EQ(State("Countries"), TransitionState::Hidden);
    // The page is scrolled after the panel has closed, and gets a step before the button's
    // rectangle is read.
    Part("View")->GetComponent<ScrollView>()->SetVerticalPosition(0);
    Step();
    Tap("View/Page/OpenWalter");
    EXPECT_EQ(State("Walter"), TransitionState::ShowTransition);
}

TEST_F(PanelsPageTest, ACountryIsPickedFromTheList) {
    Tap("View/Page/OpenCountries");
    Run(0.5);
    Part("Countries/View")->GetComponent<ScrollView>()->SetVerticalPosition(1);
    Step();
    Ref<CountryItem> sweden;
    page->GetComponent<PanelsModel>();
    Part("Countries")->GetComponent<CountryList>()->ModifyItems([&](CountryItem& item) {
        if (item.Data() == "Austria") sweden = &item;
    });
    // Tap takes a path, but this item is found by its data, so the press and release are done by
    // hand.
    pointer.Press(sweden);
    Step();
    pointer.Release();
    Run(0.1);
    Look();
    Run(0.6);
    EXPECT_EQ(page->GetComponent<PanelsModel>()->Country(), "Austria");
    // No close button was tapped: picking a country has to hide the panel by itself.
    EXPECT_EQ(State("Countries"), TransitionState::Hidden);
}

TEST_F(PanelsPageTest, TheRestMovesToo) {
    Tap("View/Page/OpenWalter");
    Run(0.8);
    Look();
    auto words = Part("Walter/Words")->GetComponent<RichTextUi>();
    // After 0.8 the words must still be appearing, with fewer characters visible than the text
    // has.
    EXPECT_LT(words->MaxVisibleCharacters(), words->CharacterCount());
    // A tap on the dimmed area, outside the panel, closes it too.
    Tap("Dim");
    Run(0.4);
    EXPECT_EQ(State("Walter"), TransitionState::Hidden);

    Run(0.5);
    Tap("Objective");
    Run(0.25);
    Look();
    Run(0.4);
    Look();

    Tap("View/Page/OpenTutorial");
    Run(0.5);
    Tap("Tutorial/Buttons/Next");
    Run(0.15);
    Look();
    Run(0.5);
    Look();
    Tap("Tutorial/Close");
    Run(0.5);

    Tap("View/Page/OpenNight");
    Run(1.2);
    Look();
    Run(3.5);
    Look();
    Tap("Header/Back");
    Run(0.2);
    // Going back must have made the gallery's own scene active again.
    EXPECT_TRUE(Scenes::FindActive<GalleryModel>());
}

}

}
