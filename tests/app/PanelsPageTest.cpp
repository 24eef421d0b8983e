#include "app/gallery/Gallery.h"
#include "app/gallery/GalleryModel.h"
#include "app/gallery/PanelsModel.h"
#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/ScrollView.h"
#include "gui/Gui.h"
#include "gui/panels/PanelSupervisor.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// The page of panels on a phone, used with a finger.
struct PanelsPageTest : ScreenTest {
    PanelsPageTest() : ScreenTest(360, 640) {
        SetDensity(1.5f);
        AddDrawingTypes();
        AddBindingTypes();
        AddGui();
        AddGallery();
        Scenes::Load("Scenes/Panels");
        Run(0.1);
        page = &Scenes::FindActive<PanelsModel>()->Host();
    }
    ~PanelsPageTest() override { EndEngine(); }

    Ref<SceneObject> Part(std::string_view path) { return page->Find(path); }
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
         {Case{"Page/OpenMenu", "Menu", "Menu/Head/Close"}, Case{"Page/OpenSound", "Sound", "Sound/Head/Close"},
          Case{"Page/OpenLeave", "Leave", "Leave/Stay"},
          Case{"Page/OpenCountries", "Countries", "Countries/Head/Close"},
          Case{"Page/OpenTutorial", "Tutorial", "Tutorial/Close"}}) {
        Tap(button);
        Run(0.1);
        EXPECT_EQ(State(panel), TransitionState::ShowTransition) << panel;
        Look();
        Run(0.4);
        EXPECT_EQ(State(panel), TransitionState::Shown) << panel;
        Look();
        Tap(close);
        Run(0.4);
        EXPECT_EQ(State(panel), TransitionState::Hidden) << panel;
        EXPECT_FALSE(Part("Dim")->IsActive()) << panel;
    }
}

TEST_F(PanelsPageTest, ACountryIsPickedFromTheList) {
    Tap("Page/OpenCountries");
    Run(0.5);
    Part("Countries/View")->GetComponent<ScrollView>()->SetVerticalPosition(1);
    Step();
    Ref<CountryItem> sweden;
    page->GetComponent<PanelsModel>();
    Part("Countries")->GetComponent<CountryList>()->ModifyItems([&](CountryItem& item) {
        if (item.Data() == "Austria") sweden = &item;
    });
    pointer.Press(sweden);
    Step();
    pointer.Release();
    Run(0.1);
    Look();
    Run(0.6);
    EXPECT_EQ(page->GetComponent<PanelsModel>()->Country(), "Austria");
    EXPECT_EQ(State("Countries"), TransitionState::Hidden);
}

TEST_F(PanelsPageTest, TheRestMovesToo) {
    Tap("Page/OpenWalter");
    Run(0.8);
    Look();
    auto words = Part("Walter/Words")->GetComponent<RichTextUi>();
    EXPECT_LT(words->MaxVisibleCharacters(), words->CharacterCount());
    Tap("Dim");
    Run(0.4);
    EXPECT_EQ(State("Walter"), TransitionState::Hidden);

    Run(0.5);
    Tap("Objective");
    Run(0.25);
    Look();
    Run(0.4);
    Look();

    Tap("Page/OpenTutorial");
    Run(0.5);
    Tap("Tutorial/Buttons/Next");
    Run(0.15);
    Look();
    Run(0.5);
    Look();
    Tap("Tutorial/Close");
    Run(0.5);

    Tap("Page/OpenNight");
    Run(1.2);
    Look();
    Run(3.5);
    Look();
    Tap("Header/Back");
    Run(0.2);
    EXPECT_TRUE(Scenes::FindActive<GalleryModel>());
}

}

}
