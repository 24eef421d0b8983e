/*
 * Tests how a XuiButtonCollection chooses among its buttons, both by clicks from the scripted
 * pointer and by calls from code. Group builds a row of the buttons A, B and C and notes in told
 * which of them say that they were selected or deselected. A Witness on each button notes
 * separately which reactions were called, so a test can compare the two.
 */
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/PointerReaction.h"
#include "ui/components/XuiButtonCollection.h"

namespace merivo {

namespace {

// Adds a character for each call: + for Select, - for Deselect and ^ for a pointer that went up.
// The empty overrides leave no trace, so the expected strings hold nothing else.
struct Witness final : PointerReaction {
    TYPE(Witness, PointerReaction)
public:
    void Select() override { seen += '+'; }
    void Deselect() override { seen += '-'; }
    void Enable() override {}
    void Disable() override {}
    void OnPointerEnter(PointerData&) override {}
    void OnPointerExit(PointerData&) override {}
    void OnPointerUp(PointerData&) override { seen += '^'; }
    std::string seen;
};

struct ButtonTest : ScreenTest {
    ButtonTest() {
        AddUi();
        // The documents name Witness as a component, so it must be a known type before Group shows
        // one.
        Types::Add<Witness>();
    }
    // The fields are pasted right behind the type, so they start with a comma unless they are
    // empty.
    void Group(const std::string& fields) {
        std::string buttons;
        for (const char* name : {"A", "B", "C"})
            buttons +=
                std::string(buttons.empty() ? "" : ", ") + R"({"name": ")" + name +
                R"(", "rect": {"sizeDelta": [50, 50]}, "components": ["Image", "Witness", "XuiSelectableButton"]})";
        auto root = Show(R"({"name": "Group", "components": ["RowLayout", {"type": "XuiButtonCollection")" + fields +
                         R"(}], "children": [)" + buttons + "]}");
        group = root->GetComponent<XuiButtonCollection>();
        buttonsInIt = root->FindAllBelow<XuiSelectableButton>();
        // The listeners are there before the Step, so told also gets the choice that the group
        // makes at its start.
        for (auto& button : buttonsInIt) {
            button->OnSelected().AddListener([this, button] { told += "+" + button->Name(); });
            button->OnDeselected().AddListener([this, button] { told += "-" + button->Name(); });
        }
        Step();
    }
    void Click(int index) {
        pointer.Press(buttonsInIt[index]);
        // Input arrives with the next step, so the press and the release each get their own.
        Step();
        pointer.Release();
        Step();
    }
    std::string Selected() const {
        std::string names;
        for (auto& button : buttonsInIt)
            if (button->IsSelected()) names += button->Name();
        return names;
    }
    Ref<XuiButtonCollection> group;
    std::vector<Ref<XuiSelectableButton>> buttonsInIt;
    std::string told;
};

TEST_F(ButtonTest, ListenersMayAddButtonsWhileOneIsChosen) {
    Group(R"(, "buttonLogic": "Radio", "selectButtonAtStart": 0)");
    buttonsInIt[0]->OnDeselected().AddListener([this] {
        // The buttons come in while ForceSelect is still at work. So many of them would upset a
        // walk over a list whose storage moves as it grows.
        for (int i = 0; i < 20; i++) group->AddButton(Object("New")->AddComponent<XuiSelectableButton>());
    });
    group->ForceSelect(2);
    EXPECT_EQ(Selected(), "C");
}

TEST_F(ButtonTest, AGroupHearsAButtonOnceThatWasAddedBeforeItWasActive) {
    group = Show<XuiButtonCollection>(R"({"name": "Group", "active": false, "components": [
        {"type": "XuiButtonCollection", "buttonLogic": "ToggleUnique"}]})");
    auto button = Object("New")->AddComponent<XuiSelectableButton>();
    group->AddButton(button);
    group->Host().SetActive(true);
    Step();
    EXPECT_TRUE(button->IsSelected());
    // If the group heard this button twice, one click would switch it off and on again, and the
    // last check would fail.
    button->OnClicked().Invoke();
    EXPECT_FALSE(button->IsSelected());
}

TEST_F(ButtonTest, AClickMeansWhatTheGroupSays) {
    struct Row {
        const char *logic, *afterStart, *afterB, *afterBAgain, *afterC, *told;
    };
    // Radio and ToggleUnique tell the same, but for different reasons: with Radio, B goes when C
    // is clicked, with ToggleUnique at its own second click. ToggleAll leaves the others alone, so
    // A stays through A, AB, A and AC. AutoDeselect takes back each choice at once.
    for (auto& row :
         {Row{"Radio", "A", "B", "B", "C", "+A-A+B-B+C"}, Row{"ToggleUnique", "A", "B", "", "C", "+A-A+B-B+C"},
          Row{"ToggleAll", "A", "AB", "A", "AC", "+A+B-B+C"},
          Row{"AutoDeselect", "", "", "", "", "+A-A+B-B+B-B+C-C"}}) {
        SCOPED_TRACE(row.logic);
        told.clear();
        Group(std::string(R"(, "buttonLogic": ")") + row.logic + '"');
        EXPECT_EQ(Selected(), row.afterStart);
        Click(1);
        EXPECT_EQ(Selected(), row.afterB);
        Click(1);
        EXPECT_EQ(Selected(), row.afterBAgain);
        Click(2);
        EXPECT_EQ(Selected(), row.afterC);
        EXPECT_EQ(told, row.told);
        // Without this the buttons of one row would still be on the canvas when the next row
        // clicks.
        DestroyNow(Ref(&group->Host()));
    }
}

TEST_F(ButtonTest, ALockedButtonIgnoresClicksAndAGroupCanBeChangedByCode) {
    Group(R"(, "buttonLogic": "AutoDeselect", "selectButtonAtStart": -1)");
    buttonsInIt[0]->SetIsInteractable(false);
    Click(0);
    EXPECT_EQ(told, "");
    // The lock stops the selection, but the reaction still hears the pointer go up.
    EXPECT_EQ(buttonsInIt[0]->GetComponent<Witness>()->seen, "^");
    group->ForceSelect(1);
    group->ForceSelect(2);
    // Unlike clicks, choices by code stay under AutoDeselect, and the second doesn't replace the
    // first.
    EXPECT_EQ(Selected(), "BC");
    group->ForceDeselect(1);
    group->ForceDeselectAll();
    // ForceDeselectAll tells only of C, because A was never selected and B is already off.
    EXPECT_EQ(told, "+B+C-B-C");
    EXPECT_EQ(buttonsInIt[1]->GetComponent<Witness>()->seen, "+-");
    EXPECT_THROW(group->ForceSelect(3), ArgumentOutOfRangeException);

    Group("");
    group->ForceDeselectAll();
    // With no fields given, the group starts with A and doesn't let go of it; the refusal leaves
    // one line in the log, which has to be taken or the test fails at its end.
    EXPECT_EQ(Selected(), "A");
    EXPECT_EQ(TakeLog().size(), 1u);
}

}

}
