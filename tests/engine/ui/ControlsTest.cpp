/*
 * Drives buttons, toggles, sliders, drop downs and input fields the way a user would: a scripted
 * pointer and scripted keys feed input, and Step or Run lets the frames pass in which the engine
 * handles it. Objects come from JSON given to Show, and listeners write down what they hear, so
 * that tests can compare the order of events as well as the outcome. KeyboardTest adds a page and
 * a hidden dialog to follow where the selection goes, and InputFieldTest records the events of a
 * single field. Input needs a frame between it and the check of its effect.
 */
#include "engine/input/ClickRelay.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Focus.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/input/TakesKeys.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct ControlsTest : ScreenTest {
    // Gives the press and the release a frame each, so what the control does on either has
    // happened when this returns.
    void Click(const Ref<Component>& target) {
        pointer.Press(target);
        Step();
        pointer.Release();
        Step();
    }
    void Tap(Key key) {
        // One frame after a Tap the key still counts as down, which the test of submitting below
        // relies on. The second Step lets that pass, so two calls in a row are two presses.
        keys.Tap(key);
        Step();
        Step();
    }
};

class Carousel : public Component {
    // Describe registers GoLeft under its name, which is how the ClickRelay in the JSON finds the
    // method. A method that takes PointerData learns where the click was.
    TYPE(Carousel, Component)
    static void Describe(TypeBuilder<Carousel>& type) { type.Method("GoLeft", &Carousel::GoLeft); }

public:
    void GoLeft(const Ref<PointerData>& pointer) { places.push_back(pointer->position); }
    std::vector<Vector2> places;
};

TEST_F(ControlsTest, AuthoredListenersOfClicksLearnAllAboutThePointer) {
    // Has to come before Show, because the JSON names the component by its type.
    Types::Add<Carousel>();
    auto carousel = Show<Carousel>(R"({"name": "Pictures", "components": ["Carousel"], "children": [{"name": "Left",
        "components": ["Image", {"type": "ClickRelay", "clicked": [{"target": "Pictures", "method": "GoLeft"}]}]}]})");
    Step();
    Click(carousel->Host().Find("Left")->GetComponent<Image>());
    // The picture stands in the middle of the canvas, so a click on it is at (200, 150).
    EXPECT_EQ(carousel->places, std::vector<Vector2>({{200, 150}}));
}

TEST_F(ControlsTest, ASliderFollowsThePointerAndTheArrowKeys) {
    auto slider = Show<Slider>(R"({"name": "Volume", "rect": {"sizeDelta": [200, 20]},
        "components": ["Image", {"type": "Slider", "maximum": 10, "wholeNumbers": true, "value": 5, "handle": "Handle"}],
        "children": [{"name": "Handle", "rect": {"sizeDelta": 20}, "components": ["Image"]}]})");
    std::vector<float> told;
    slider->Changed().AddListener([&](float value) { told.push_back(value); });
    // With whole numbers 5.2 is rounded to 5, the value that it has already, so nobody is told.
    slider->SetValue(5.2f);
    EXPECT_TRUE(told.empty()) << "it is still 5";
    Step();
    pointer.Press(209, 150); // right of the middle of the handle, which keeps its distance
    Step();
    // The press at 209 was 9 to the right of the handle's middle at 200. The pointer is now at
    // 252, so the middle goes to 243 on a slider that reaches from 100 to 300, and that rounds to
    // 7.
    pointer.MoveBy(43, 0); // farther, it would be at 8
    Step();
    // Far beyond the right end, where the value stops at the maximum of 10. The Left key then
    // takes one whole step back to 9.
    pointer.MoveBy(400, 0);
    Step();
    pointer.Release();
    Step();
    Tap(Key::Left);
    EXPECT_EQ(told, std::vector<float>({7, 10, 9}));
    // Beside the handle, which is at 9 now. Such a press moves the value to the pointer at once,
    // without keeping a distance: 105 is a quarter of a step from the left end and rounds to 0.
    pointer.Press(105, 150);
    Step();
    EXPECT_EQ(slider->Value(), 0);
    pointer.Release();
    Step();

    pointer = ScriptedPointer::Finger();
    pointer.Press(250, 150);
    Step();
    // A finger that moves across the direction of the slider does not set it. At 250 a press of
    // the mouse would have changed the value, so the 0 below shows that the finger's press alone
    // does nothing yet.
    pointer.MoveBy(0, 30);
    Step();
    pointer.Release();
    Step();
    EXPECT_EQ(slider->Value(), 0) << "the finger wanted to scroll";
}

TEST_F(ControlsTest, MarksShowWhatIsOnAndWhereKeysGo) {
    auto toggle = Show<Toggle>(
        R"({"name": "Mail", "components": ["Image", {"type": "Toggle", "mark": "Mark", "focusMark": "Focus"}],
        "children": [{"name": "Focus", "components": ["Image"]},
                     {"name": "Mark", "components": ["Image"], "children": [{"name": "Tick", "components": ["Image"]}]}]})");
    // Names the images that can be seen, in the order of the tree. It goes by the rendered alpha,
    // which includes that of the parents, so Tick appears and vanishes together with Mark without
    // being mentioned by the toggle.
    auto shown = [&] {
        std::string names;
        for (auto& graphic : toggle->Host().FindAllBelow<Image>())
            if (graphic->RenderedAlpha() > 0) names += graphic->Name() + " ";
        return names;
    };
    Step();
    EXPECT_EQ(shown(), "Mail ");
    Click(toggle);
    // Gives the mark time to fade in, and further down to fade out, before its alpha is read.
    Run(0.2);
    EXPECT_EQ(shown(), "Mail Mark Tick ");
    // A second control above the first gives the arrow keys somewhere to go. Up and Down end at
    // the first toggle again, now selected by keys, and that is what shows the focus mark. The
    // click before had selected nothing visibly, and the one after hides the mark again.
    ShowImage("Other", {}, {0, 120})->Host().AddComponent<Toggle>();
    Tap(Key::Up);
    Tap(Key::Down);
    EXPECT_EQ(shown(), "Mail Focus Mark Tick ");
    Click(toggle);
    Run(0.2);
    EXPECT_EQ(shown(), "Mail ");
}

TEST_F(ControlsTest, AListenerThatFailsCostsNoOtherEvent) {
    auto toggle = ShowImage("Sound")->Host().AddComponent<Toggle>();
    auto slider = ShowImage("Volume", {}, {0, 120})->Host().AddComponent<Slider>();
    slider->Changed().AddListener([](float) { throw InvalidOperationException("not now"); });
    slider->Select();
    pointer.Press(toggle);
    Step();
    // The press has come in between, so the slider is selected once more to be the one that gets
    // the Right key.
    slider->Select();
    // The key and the release fall into the same frame. The slider's listener throws while that
    // frame is handled, and the toggle must still get its click. The exception ends up in the log.
    keys.Press(Key::Right);
    pointer.Release();
    Step();
    EXPECT_TRUE(toggle->IsOn());
    EXPECT_THAT(TakeLog(), testing::ElementsAre("InvalidOperationException: not now"));
}

/// A page with a long list, and a dialog that comes over it.
struct KeyboardTest : ControlsTest {
    // The page fills the canvas and has two controls above a list that shows 200 of its 600 units
    // of rows, so reaching the lower rows means scrolling. The dialog fills the canvas too, which
    // makes it cover the page, and it starts inactive. Its No button is marked as the one that
    // cancels.
    KeyboardTest() {
        Show(
            R"({"name": "Page", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Image"], "children": [
            {"name": "Menu", "rect": {"position": [0, 130, 0], "sizeDelta": [60, 30]}, "components": ["Image", "Button"]},
            {"name": "Name", "rect": {"position": [0, 90, 0], "sizeDelta": [60, 30]}, "components": ["Image", "InputField"]},
            {"name": "List", "rect": {"position": [0, -40, 0], "sizeDelta": [200, 200]}, "components": ["Image", "Mask", {"type": "ScrollView", "content": "Rows"}], "children": [
                {"name": "Rows", "rect": {"pivot": [0.5, 1], "anchorMin": [0, 1], "anchorMax": 1, "sizeDelta": [0, 600]}, "components": [{"type": "ColumnLayout", "stretches": true}], "children": [
                    {"name": "First", "components": ["Image", "Button"]}, {"name": "Second", "components": ["Image", "Button"]},
                    {"name": "Third", "components": ["Image", "Button"]}]}]}]})");
        dialog = Show(
            R"({"name": "Dim", "active": false, "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Image"], "children": [
            {"name": "Yes", "rect": {"position": [0, 50, 0], "sizeDelta": 40}, "components": ["Image", "Button"]},
            {"name": "No", "rect": {"position": [0, -50, 0], "sizeDelta": 40}, "components": ["Image", {"type": "Button", "cancels": true}]}]})");
        // Includes inactive objects, since the dialog's buttons are hidden at this point and would
        // otherwise leave no trace in pressed. The name is copied into the listener, as the loop
        // variable is gone when it runs.
        for (auto& button : Scenes::FindAllActive<Button>(Inactive::Include))
            button->Clicked().AddListener([this, name = button->Name()] { pressed += name + " "; });
        dialog->Find("No")->GetComponent<Button>()->Clicked().AddListener([this] { dialog->SetActive(false); });
        Step();
    }
    // Taps the key and names what is selected afterwards, or gives "nothing", so a test reads as a
    // list of keys and places.
    std::string After(Key key) {
        Tap(key);
        return Focus::Selected() ? Focus::Selected()->Name() : "nothing";
    }
    Ref<SceneObject> dialog;
    std::string pressed;
};

TEST_F(KeyboardTest, TabGoesThroughThePageAndScrollsWithIt) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    EXPECT_EQ(After(Key::Tab), "Name");
    EXPECT_EQ(After(Key::Tab), "First") << "out of a field that takes all other keys";
    EXPECT_EQ(After(Key::Down), "Second");
    EXPECT_EQ(After(Key::Down), "Third");
    // The list is 200 high and its middle is 40 below that of the canvas, so its lower edge is at
    // 150 - 40 - 100 = 10. A row whose lower corner is not below that has been scrolled into view.
    EXPECT_GE(Focus::Selected()->Rect()->WorldCorners()[0].y, 10) << "its lower end shows";
    // From the last row Tab starts over at the top of the page, and with Shift held it goes the
    // same way back.
    EXPECT_EQ(After(Key::Tab), "Menu");
    keys.Press(Key::LeftShift);
    EXPECT_EQ(After(Key::Tab), "Third");
}

TEST_F(KeyboardTest, AButtonThatIsOffWhileItWorksKeepsItsPlace) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    auto menu = Focus::Selected()->GetComponent<Button>();
    menu->Clicked().AddListener([&] { menu->SetInteractable(false); });
    // The first Return presses Menu, whose listener switches it off, and the selection is empty
    // from then on. The second finds nothing to press, so pressed holds the name once.
    for (int i = 0; i < 2; i++) EXPECT_EQ(After(Key::Return), "nothing");
    EXPECT_EQ(pressed, "Menu ");
    // The place was kept meanwhile: once it can be used again, the button is selected without any
    // key. The same holds after the next press, where Tab goes on to Name as if Menu were still
    // selected.
    menu->SetInteractable(true);
    Step();
    EXPECT_TRUE(menu->IsSelected());
    Tap(Key::Return);
    EXPECT_EQ(After(Key::Tab), "Name");
}

TEST_F(KeyboardTest, EnterShowsFirstWhatItWouldPress) {
    // With nothing selected, Return only selects the first control. It takes another Return to
    // press it, now that the user can see which one it is.
    EXPECT_EQ(After(Key::Return), "Menu");
    EXPECT_EQ(pressed, "");
    // Its panel has faded out, and gives the keys to what is left.
    auto panel = Focus::Selected()->AddComponent<CanvasGroup>();
    panel->SetInteractable(false);
    Step();
    // Being switched off alone keeps the place of a control, as the test above shows. Being
    // invisible as well gives it up, and the selection moves on to Name after a moment.
    panel->SetAlpha(0);
    Run(0.5);
    ASSERT_TRUE(Focus::Selected());
    EXPECT_EQ(Focus::Selected()->Name(), "Name");
    // One that was answered stays, and arrows lead on.
    Focus::Selected()->GetComponent<InputField>()->SetInteractable(false);
    Step();
    EXPECT_EQ(After(Key::Down), "First");
}

TEST_F(KeyboardTest, TheFirstEnterAfterTheMousePressesTheMainButton) {
    int count = 0;
    auto sheet = Show(
        R"({"name": "Sheet", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Image"], "children": [
        {"name": "Next", "rect": {"sizeDelta": 40}, "components": ["Image", "Button", "MainControl"]}]})");
    sheet->Find("Next")->GetComponent<Button>()->Clicked().AddListener([&] { count++; });
    Step();
    // Unlike a plain button, a MainControl is pressed by the very Return that selects it, so a
    // single key gives both the selection and the count of 1.
    EXPECT_EQ(After(Key::Return), "Next");
    EXPECT_EQ(count, 1);
    // Another one comes while keys are in use, just when somebody presses Enter once more.
    sheet->SetActive(false);
    Step();
    // No frame runs between showing the sheet and the key. The key must not count for a button
    // that was not on the screen when it was pressed.
    sheet->SetActive(true);
    Tap(Key::Return);
    EXPECT_EQ(count, 1) << "nobody has seen it yet";
}

TEST_F(KeyboardTest, KeysStayInTheDialogAndComeBackAfterIt) {
    EXPECT_EQ(After(Key::Down), "Menu");
    EXPECT_EQ(After(Key::Escape), "Menu") << "there is nothing to leave";
    EXPECT_EQ(After(Key::Tab), "Name");
    EXPECT_EQ(After(Key::Tab), "First");
    dialog->SetActive(true);
    Step();
    EXPECT_EQ(Focus::Selected()->Name(), "Yes");
    // Arrows stop at the last control of the dialog, so Down stays on No, whereas Tab goes round
    // to Yes. Neither leads out to the page behind.
    for (auto* next : {"No", "No"}) EXPECT_EQ(After(Key::Down), next);
    EXPECT_EQ(After(Key::Tab), "Yes");
    // Escape presses the button that cancels. Its listener closes the dialog, and the selection
    // returns to First, where it was before the dialog came.
    EXPECT_EQ(After(Key::Escape), "First");
    EXPECT_FALSE(dialog->IsActive());
    EXPECT_EQ(pressed, "No ");

    // Somebody with a mouse opens the dialog with the button that is selected since.
    pointer.Press(Scenes::FindAllActive<Button>().front());
    Step();
    pointer.Release();
    Step();
    dialog->SetActive(true);
    // Drops the name that the click itself has added, so that what follows shows the effect of
    // Return alone.
    pressed.clear();
    Tap(Key::Return);
    EXPECT_EQ(pressed, "") << "not what lies behind it";
}

TEST_F(KeyboardTest, WhoPressesTwiceDoesNotMeanWhatComesNext) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    Focus::Selected()->GetComponent<Button>()->Clicked().AddListener([this] { dialog->SetActive(true); });
    dialog->Find("No")->AddComponent<TakesKeys>();
    EXPECT_EQ(After(Key::Return), "No");
    // Comes right after the dialog has opened, so it is taken for a second tap meant for Menu and
    // No is not pressed. After half a second the same key counts.
    Tap(Key::Return);
    EXPECT_EQ(pressed, "Menu ");
    Run(0.5);
    Tap(Key::Return);
    EXPECT_EQ(pressed, "Menu No ");
}

TEST_F(KeyboardTest, WhoAnswersTwiceDoesNotMeanWhatLiesBehind) {
    dialog->SetActive(true);
    EXPECT_EQ(After(Key::Tab), "Yes");
    EXPECT_EQ(After(Key::Tab), "No");
    Run(0.5);
    // Return presses No and the dialog closes. Nothing was selected before it came, so the page's
    // first control gets the selection. The Return right after that is ignored, as it follows too
    // closely to be meant for Menu.
    EXPECT_EQ(After(Key::Return), "Menu");
    Tap(Key::Return);
    EXPECT_EQ(pressed, "No ");
}

TEST_F(KeyboardTest, KeysStayWhereAPageHasPutThem) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    for (auto* answer : {"Yes", "No"}) dialog->Find(answer)->AddComponent<TakesKeys>();
    auto group = dialog->GetOrAddComponent<CanvasGroup>();
    // Both answers ask for the keys, but cannot have them while the group is off. By the time it
    // is on again the page selects Yes itself, and the half second that follows must not let No
    // take over.
    group->SetInteractable(false);
    dialog->SetActive(true);
    Run(0.5);
    group->SetInteractable(true);
    Focus::Select(dialog->Find("Yes"));
    Run(0.5);
    ASSERT_TRUE(Focus::Selected());
    EXPECT_EQ(Focus::Selected()->Name(), "Yes");
}

TEST_F(KeyboardTest, KeysGoToWhatStandsBesideAGameOnlyWhenLed) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    // Put on the page, this keeps the selection from falling back to it by itself. Tab still leads
    // there, as the end of the test shows.
    Focus::Selected()->Parent()->AddComponent<KeysOnDemand>();
    dialog->SetActive(true);
    dialog->Find("Yes")->SetActive(false);
    // Menu is still selected here, because no frame has passed since the dialog was shown.
    // Switching it off leaves the selection nowhere to return to.
    Focus::Selected()->SetActive(false);
    Run(0.5);
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Focus::Selected()->Name(), "No");
        // Closes the dialog through No. The next Return then finds nothing selected and must not
        // pick a control of the page, so pressed has gained a single name. Taking it out by
        // exchange readies the next round.
        Tap(Key::Return);
        EXPECT_EQ(After(Key::Return), "nothing") << "it would press what nobody has chosen";
        EXPECT_EQ(std::exchange(pressed, {}), "No ");
        dialog->SetActive(true);
        Run(0.5);
    }
    Tap(Key::Return);
    // Menu is inactive, which makes Name the first control that Tab can reach.
    EXPECT_EQ(After(Key::Tab), "Name");
}

TEST_F(KeyboardTest, AnAnswerThatStaysLeavesKeysToTheQuestionAfterIt) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    auto answer = Focus::Selected();
    answer->Parent()->AddComponent<KeysOnDemand>();
    // A button that is off keeps its place, as an earlier test shows. That claim must not hold
    // back the selection when a dialog appears.
    answer->GetComponent<Button>()->SetInteractable(false);
    Run(0.5);
    dialog->SetActive(true);
    Run(0.5);
    ASSERT_TRUE(Focus::Selected());
    EXPECT_EQ(Focus::Selected()->Name(), "Yes");
}

TEST_F(KeyboardTest, KeysGoBackToAGameThatGoesOn) {
    auto play = [this] {
        // KeepArrows is called anew for each frame, before the Step that it applies to.
        for (int i = 0; i < 5; i++) Focus::KeepArrows(), Step();
    };
    Scenes::FindActive<Button>()->Host().Parent()->AddComponent<KeysOnDemand>();
    play();
    keys.Press(Key::Tab);
    play();
    keys.Release(Key::Tab);
    play();
    ASSERT_TRUE(Focus::Selected());
    // These frames run without KeepArrows, as if the game had stopped to show something. The
    // selection that Tab has made lasts through them, and it is dropped when the calls resume.
    Run(0.1); // its map is open
    EXPECT_EQ(Focus::Selected()->Name(), "Menu") << "it closes what it has opened";
    play();
    EXPECT_FALSE(Focus::Selected());
}

TEST_F(KeyboardTest, WhoTypesMeansTheFieldThatWaits) {
    auto field = Scenes::FindActive<InputField>();
    keys.Type("a");
    Step();
    EXPECT_EQ(field->GetText(), "") << "it is one among others";
    field->Host().AddComponent<TakesKeys>();
    // The field was not selected. TakesKeys is what lets typed text go to it, where the "a" before
    // was lost.
    keys.Type("b");
    Step();
    EXPECT_EQ(field->GetText(), "b");

    pointer.Press(Scenes::FindActive<Button>()); // it may have led to the field
    Step();
    pointer.Release();
    Step();
    keys.Type("c");
    Step();
    // The press took the selection away from the field. Typing brings it back with its whole text
    // selected, so "c" replaces "b".
    EXPECT_EQ(field->GetText(), "c") << "in place of what stood there";
}

TEST_F(KeyboardTest, AQuestionWhoseAnswersAllLeadBackBeginsWithTheLast) {
    EXPECT_EQ(After(Key::Tab), "Menu");
    Show(
        R"({"name": "Leave?", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Image"], "children": [
        {"name": "Yes", "rect": {"position": [0, 50, 0]}, "components": ["Image", {"type": "Button", "cancels": true}]},
        {"name": "No", "rect": {"position": [0, -50, 0]}, "components": ["Image", {"type": "Button", "cancels": true}]}]})");
    Step();
    // A dialog normally begins with its first control, Yes in the fixture. Here both buttons
    // cancel, and the last one is selected instead.
    EXPECT_EQ(Focus::Selected()->Name(), "No");
}

struct InputFieldTest : ControlsTest {
    InputFieldTest() {
        field = Show<InputField>(R"({"name": "Field", "rect": {"sizeDelta": [200, 30]},
            "components": ["Image", {"type": "InputField", "text": "Oslo", "label": "Label"}],
            "children": [{"name": "Label", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Text"]}]})");
        Listen("changed", field->Changed());
        Listen("submitted", field->Submitted());
        Listen("ended", field->EndedEdit());
        Listen("selected", field->Selected());
        Listen("deselected", field->Deselected());
        Step();
    }
    // Writes events of different kinds into the same vector, each with the text it was told, so a
    // test can check their order across kinds.
    void Listen(std::string name, Event<std::string>& event) {
        event.AddListener([this, name](const std::string& text) { told.push_back(name + " " + text); });
    }
    // Returns what was told so far and empties the vector, so the next check starts afresh.
    std::vector<std::string> Take() { return std::exchange(told, {}); }
    using Story = std::vector<std::string>;

    Ref<InputField> field;
    std::vector<std::string> told;
};

TEST_F(InputFieldTest, WhatIsTypedIsToldThenSubmittedThenEnded) {
    field->Select();
    EXPECT_EQ(Take(), Story({"selected Oslo"}));
    keys.Type("B");
    keys.Type("\xC3\xA6");
    // The line break becomes a blank in this field. Both characters come in one piece of text and
    // are told as one change.
    keys.Type("r\n");
    Step();
    EXPECT_EQ(Take(), Story({"changed B", "changed B\xC3\xA6", "changed B\xC3\xA6r "})) << "all was selected";
    Tap(Key::Backspace);
    Tap(Key::Backspace);
    // The third Backspace removes a character of two bytes as a whole. Starting from four
    // characters, three taps leave "B".
    Tap(Key::Backspace);
    Take();
    // Taps without the helper, which would run a second frame: the key has to be down still when
    // the listeners' view is checked.
    keys.Tap(Key::Return);
    Step();
    EXPECT_EQ(Take(), Story({"submitted B", "ended B"}));
    EXPECT_TRUE(Input::Down(Key::Return)) << "those who listen can tell why";
    EXPECT_FALSE(field->IsEditing());
    EXPECT_EQ(field->GetComponent<InputField>()->IsSelected(), true);
    Step();

    field->Submitted().AddOneTimeListener([this](const std::string&) { field->Activate(); });
    Tap(Key::Return);
    // The first Return starts editing again and tells nothing, the second submits. The listener
    // calls Activate in the middle of that, and the field must still be in editing when the ending
    // is done.
    Tap(Key::Return);
    EXPECT_EQ(Take(), Story({"submitted B", "ended B"}));
    EXPECT_TRUE(field->IsEditing()) << "its listener wants another try";

    keys.Type("x");
    Step();
    Tap(Key::Escape);
    // Escape puts back the text from the start of the edit, which is told as a change of its own
    // before the end.
    EXPECT_EQ(Take(), Story({"changed Bx", "changed B", "ended B"}));
    EXPECT_TRUE(field->WasCancelled());
    Focus::Select({});
    EXPECT_EQ(Take(), Story({"deselected B"}));
}

TEST_F(InputFieldTest, KeysAndPointerSelectWhatIsCopiedAndReplaced) {
    field->SetText("Bergen, Norway");
    auto label = field->Host().FindBelow<Text>();
    // Finds the point on the screen where the caret stands at a position of the text. Position 8
    // is before the N of Norway and 11 after its r, so dragging from one to the other selects
    // "Nor".
    auto placeOf = [&](size_t position) {
        return label->Host().ToWorld(label->GetLayout().CaretBox(position).Center()).Flat();
    };
    pointer.Press(placeOf(8));
    Step();
    pointer.MoveTo(placeOf(11));
    Step();
    pointer.Release();
    EXPECT_EQ(field->SelectedText(), "Nor");
    keys.Press(Key::LeftShift);
    Tap(Key::End);
    keys.Release(Key::LeftShift);
    // Stays down to the end of the test, so X, Left, V, A and C are shortcuts here. Control and
    // Left jumps back over the whole of "Bergen, ", so the word that was cut is pasted in front of
    // it.
    keys.Press(Key::LeftControl);
    Tap(Key::X);
    Tap(Key::Left);
    EXPECT_EQ(Clipboard::Text(), "Norway");
    Tap(Key::V);
    EXPECT_EQ(field->GetText(), "NorwayBergen, ");
    EXPECT_EQ(label->GetText(), field->GetText());

    auto password = Show<InputField>(R"({"name": "Password", "rect": {"sizeDelta": [200, 30]},
        "components": ["Image", {"type": "InputField", "text": "1234", "secret": true}]})");
    password->Select();
    Step();
    Tap(Key::A);
    EXPECT_EQ(password->SelectedText(), "1234");
    Tap(Key::C);
    Tap(Key::X);
    EXPECT_EQ(Clipboard::Text(), "Norway") << "a password stays where it is";
    EXPECT_EQ(password->GetText(), "1234");
}

TEST_F(InputFieldTest, TheCaretMovesByWholeCharactersAlsoWhileAnInputMethodIsAtWork) {
    const std::string smileys = "\U0001F600\U0001F600";
    field->SetText(smileys);
    field->Activate();
    Input::Take({.kind = InputEvent::Composed, .text = "ni"});
    Step();
    // Outside a composition these keys would delete the first smiley, which is four bytes long.
    // While "ni" is being composed they leave the text alone, and "ni" appears in the label but
    // not in the text.
    for (Key key : {Key::Home, Key::Right, Key::Backspace}) Tap(key);
    EXPECT_EQ(field->GetText(), smileys);
    EXPECT_EQ(field->Host().FindBelow<Text>()->GetText(), "ni" + smileys);
}

TEST_F(InputFieldTest, AKeyboardOnTheScreenIsThereWhileAFieldIsEdited) {
    ScreenKeyboard::SetSupported(true);
    field->SetKeyboardKind(KeyboardKind::PhonePad);
    pointer = ScriptedPointer::Finger();
    pointer.Press(field);
    Step();
    EXPECT_FALSE(field->IsEditing()) << "the finger may be about to scroll";
    pointer.Release();
    Step();
    auto keyboard = field->Keyboard();
    ASSERT_TRUE(keyboard);
    EXPECT_EQ(keyboard->Kind(), KeyboardKind::PhonePad);
    Take();
    // The keyboard loses its focus at once, but the field notices in the next frame. It then ends
    // the edit without submitting and lets go of the keyboard.
    Engine::SetFocused(false);
    EXPECT_EQ(keyboard->Status(), KeyboardStatus::LostFocus);
    Step();
    EXPECT_EQ(Take(), Story({"ended Oslo"}));
    EXPECT_FALSE(field->Keyboard());
}

TEST_F(ControlsTest, ADropDownListsItsOptionsAndTellsANewChoice) {
    auto choice = Show<DropDown>(R"({"name": "Town", "rect": {"sizeDelta": [120, 30]},
        "components": ["Image", {"type": "DropDown", "caption": "Caption", "list": "List", "item": "List/Item"}],
        "children": [
            {"name": "Caption", "components": ["Text"]},
            {"name": "List", "active": false, "rect": {"anchorMin": [0, 0], "anchorMax": [1, 0], "pivot": [0.5, 1], "sizeDelta": [0, 90]},
             "components": ["Image", "ColumnLayout"],
             "children": [{"name": "Item", "rect": {"sizeDelta": [120, 30]}, "components": ["Image", "Toggle", {"type": "LayoutElement", "preferredHeight": 30}],
                           "children": [{"rect": {"sizeDelta": 30}, "components": ["Text"]}]}]}]})");
    // How a caption is shown before anything was chosen.
    for (auto* town : {"Oslo", "Bergen", "Choose a town"}) choice->AddOption(town);
    choice->SetValue(2);
    // Removing the chosen option leaves its caption standing and does not move the value to a
    // neighbour: choosing Bergen below is still told as a change to 1.
    choice->RemoveOption(2);
    EXPECT_EQ(choice->Caption()->GetText(), "Choose a town");
    std::vector<int> told;
    choice->Changed().AddListener([&](int value) { told.push_back(value); });
    Step();

    auto list = choice->Host().Find("List");
    for (int i = 0; i < 2; i++) {
        Click(choice);
        ASSERT_TRUE(list->Find("Bergen"));
        Click(list->Find("Bergen")->GetComponent<Toggle>());
        EXPECT_FALSE(choice->IsOpen());
    }
    EXPECT_EQ(told, std::vector<int>({1})) << "the second choice was the same";
    EXPECT_EQ(choice->Caption()->GetText(), "Bergen");
    // The rows made for the options are gone after closing. What remains is the item that they are
    // copied from.
    EXPECT_EQ(list->Children().size(), 1u);

    Click(choice);
    pointer.Press(5, 5);
    Step();
    pointer.Release();
    Step();
    EXPECT_FALSE(choice->IsOpen()) << "a press beside it";

    // The middle of the control is now at 150 - 120 = 30 and its box reaches from 15 to 45. The
    // list usually hangs below, where 15 units are too few, so it opens upwards from 45.
    choice->Host().Rect()->SetAnchoredPosition({0, -120});
    choice->Open();
    EXPECT_GT(list->Rect()->WorldCorners()[0].y, 40) << "there is no room below";
    // The keys start at the current choice, Bergen, so Up leads to Oslo and Return tells 0.
    Tap(Key::Up);
    Tap(Key::Return);
    EXPECT_EQ(told, std::vector<int>({1, 0}));
}

/// Closes the list that it stands in as soon as it shows.
class Closer : public Component {
    TYPE(Closer, Component)
    void Enabled() override {
        // Relies on a row having the name of its option by the time it is enabled. The template is
        // called Item, so it does not match. Switching off happens in the middle of Open, with
        // Moss still to come in the list of options.
        if (Host().Name() == "Bergen") Host().FindAbove<DropDown>()->SetEnabled(false);
    }
};

TEST_F(ControlsTest, AnOptionMaySwitchItsDropDownOffWhileItOpens) {
    Types::Add<Closer>();
    auto choice = Show<DropDown>(R"({"name": "Town", "components": ["Image",
        {"type": "DropDown", "list": "List", "item": "List/Item", "options": ["Oslo", "Bergen", "Moss"], "value": 2}],
        "children": [{"name": "List", "rect": {},
                      "children": [{"name": "Item", "active": false, "components": ["Toggle", "Closer"]}]}]})");
    choice->Open();
    EXPECT_FALSE(choice->IsOpen());
    Step();
    EXPECT_EQ(choice->Host().Find("List")->Children().size(), 1u) << "no option is left over";
    // There are three options, so 3 is the first index past the end.
    EXPECT_THROW(choice->RemoveOption(3), ArgumentOutOfRangeException);
}

TEST_F(ControlsTest, ADropDownOpensWhateverValueItsDocumentHas) {
    // A value far below zero matches no option, and opening must cope with it.
    auto choice = Show<DropDown>(R"({"name": "Town", "components": ["Image",
        {"type": "DropDown", "list": "List", "item": "List/Item", "options": ["Oslo"], "value": -300000}],
        "children": [{"name": "List", "active": false, "rect": {},
                      "children": [{"name": "Item", "components": ["Toggle"]}]}]})");
    choice->Open();
    EXPECT_TRUE(choice->IsOpen());
}

}

}
