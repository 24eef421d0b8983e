/*
 * Fills a selectable list with strings, clicks its rows with a simulated pointer and checks what
 * the list reports. Countries makes its rows from a prototype in the scene and Country counts how
 * often it gets data, while the fixture collects selections as "+name" and deselections as "-name"
 * in one string. Fill has to come before Row or Click, because the rows are made from the names it
 * passes.
 */
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "gui/lists/SelectableItemsViewPanel.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct Country final : SelectableListAlternative<std::string> {
    TYPE(Country, SelectableListAlternative<std::string>)
public:
    int timesSet = 0;

protected:
    void OnDataSet() override { timesSet++; }
};

struct Countries final : SelectableItemsViewPanel<std::string, Country> {
    TYPE(Countries, SelectableItemsViewPanel<std::string, Country>)
};

struct ListTest : ScreenTest {
    ListTest() {
        Types::Add<Country, Countries>();
        // "Title" stands before the prototype in the same parent and is no Country. Texts
        // therefore skips it, and Row has to count past it.
        list = Show<Countries>(R"({"name": "List", "components": [{"type": "Countries", "prototype": "Rows/Row"}],
            "children": [{"name": "Rows", "components": ["ColumnLayout"], "children": [
                {"name": "Title", "rect": {"sizeDelta": [100, 20]}},
                {"name": "Row", "rect": {"sizeDelta": [100, 20]}, "components": ["Image", {"type": "Country",
                    "indicatorColor": "#FF0000"}]}]}]})");
        rows = list->Host().Find("Rows");
        list->OnAlternativeSelected().AddListener([this](auto& item) { said += "+" + item->Data(); });
        list->OnAlternativeDeselected().AddListener([this](auto& item) { said += "-" + item->Data(); });
    }

    void Fill(const std::vector<std::string>& names) {
        // The lambda gives the shown text, while the record stays the bare name: "NO" is shown as
        // "+NO".
        list->Populate(names, [](auto& name) { return "+" + name; });
        Step();
    }
    std::string Texts() {
        std::string texts;
        for (auto& item : rows->FindAllBelow<Country>()) texts += item->TextContent();
        return texts;
    }
    Ref<Country> Row(int index) { return rows->Children().at(index + 1)->GetComponent<Country>(); }
    void Click(const Ref<Country>& row) {
        // Press and release fall into different frames, as with a real click.
        pointer.Press(row);
        Step();
        pointer.Release();
        Step();
    }

    Ref<Countries> list;
    Ref<SceneObject> rows;
    std::string said;
};

TEST_F(ListTest, AListReusesItsRows) {
    Fill({"NO", "SE", "DK", "FI", "IS"});
    EXPECT_EQ(Texts(), "+NO+SE+DK+FI+IS");
    // The rows are 20 high, so the fifth lies 4 x 20 = 80 below the first.
    EXPECT_EQ(Row(4)->Host().Position().y, Row(0)->Host().Position().y - 80);
    auto first = Row(0);
    Click(first);
    first->SetIndicatorColor(Color::Green());
    first->SetIsInteractable(false);

    said.clear();
    // Going from five names to two keeps the first row object. What the earlier use left on it,
    // its selection, colour and lock, has to be undone.
    Fill({"DE", "FR"});
    EXPECT_EQ(Texts(), "+DE+FR");
    EXPECT_EQ(Row(0), first);
    EXPECT_EQ(said, "-NO") << "taken back before it gets its new record";
    EXPECT_EQ(first->IndicatorColor(), Color::Red());
    EXPECT_TRUE(first->IsInteractable());
    int count = 0;
    list->ModifyItems([&](Country&) { count++; });
    // Rows left over from the longer list are not visited.
    EXPECT_EQ(count, 2);

    said.clear();
    Click(first);
    EXPECT_EQ(said, "+DE") << "told once";
    // The two calls are for "NO" and "DE". Setting an equal value again doesn't count.
    EXPECT_EQ(first->timesSet, 2);
    first->SetData("DE");
    EXPECT_EQ(first->timesSet, 2);
}

TEST_F(ListTest, AnItemIsPickedOnceUnlessItIsASwitch) {
    Fill({"a", "b"});
    auto plain = Row(0), toggle = Row(1);
    toggle->SetIsToggle(true);
    Click(plain);
    Click(plain);
    EXPECT_EQ(said, "+a");
    // A picked row that is no switch stops responding, so the second click says nothing.
    EXPECT_FALSE(plain->IsResponsive());
    Click(toggle);
    toggle->ClickHandler(); // as keys do
    EXPECT_EQ(said, "+a+b");
    for (int i = 0; i < 2; i++) {
        // After a click the switch ignores further ones until it is made responsive again. From
        // selected, the two rounds give "-b" and then "+b".
        toggle->SetIsResponsive(true);
        Click(toggle);
    }
    EXPECT_EQ(said, "+a+b-b+b");

    // With a button on it, one click is still one.
    Fill({"c"});
    said.clear();
    auto row = Row(0);
    // One click now reaches the row directly and through the button. Counting both would switch it
    // on and off again, "+c-c".
    row->Host().AddComponent<Button>()->Clicked().AddListener(Bind<&Country::ClickHandler>(row));
    row->SetIsToggle(true);
    Run(0.5); // nobody clicks as fast on purpose
    Click(row);
    EXPECT_EQ(said, "+c");
    row->SetIsInteractable(false);
    row->SetIsSelected(false);
    said.clear();
    row->ClickHandler();
    EXPECT_EQ(said, "");
}

TEST_F(ListTest, AButtonThatCameLaterKeepsNoClicksAway) {
    Fill({"a"});
    // Nothing is bound to this button, so the row has to notice the click by itself.
    Row(0)->Host().AddComponent<Button>();
    Run(0.5);
    Click(Row(0));
    EXPECT_EQ(said, "+a");
}

TEST_F(ListTest, TheIndicatorFollowsThePointerAndTheChoice) {
    Fill({"a", "b"});
    auto row = Row(0);
    Vector3 middle = row->Host().Position();
    pointer.MoveTo(middle.Flat());
    Step();
    EXPECT_TRUE(row->IsIndicatorVisible());
    pointer.MoveTo(0, 0);
    Step();
    EXPECT_FALSE(row->IsIndicatorVisible());
    row->SetIsSelected(true);
    row->SetIsInteractable(false);
    // Being out of use hides the indicator even for a selected row. Once the row is usable again,
    // the selection alone brings it back, with the pointer elsewhere.
    EXPECT_FALSE(row->IsIndicatorVisible());
    EXPECT_FALSE(row->GetCanvasGroup()->IsInteractable());
    row->SetIsInteractable(true);
    EXPECT_TRUE(row->IsIndicatorVisible());
}

}

}
