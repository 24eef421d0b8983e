/*
 * Plays a scripted mouse or finger over a small screen and compares the exact order of the events
 * its objects receive. Witness components append each event to one shared story, and Take() runs a
 * frame and hands over what was written since the last time. The screen has a card to carry, a
 * basket to drop it on and a button inside a scrolling list, so presses, drags and drops compete
 * as they would in a real view. Each test runs for both kinds of pointer; a finger leaves what it
 * touched when it is lifted, while a mouse stays over it.
 */
#include "engine/input/EventSystem.h"
#include "engine/input/Focus.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Writes down what it is told, as "Card.down".
class Witness : public Component,
                public IPointerEnter,
                public IPointerExit,
                public IPointerDown,
                public IPointerUp,
                public IPointerClick {
    TYPE(Witness, Component)
public:
    void Tell(const std::string& what) { story->push_back(Name() + "." + what); }
    void OnPointerEnter(PointerData&) override { Tell("enter"); }
    void OnPointerExit(PointerData&) override { Tell("exit"); }
    void OnPointerDown(PointerData&) override { Tell("down"); }
    void OnPointerUp(PointerData&) override { Tell("up"); }
    void OnPointerClick(PointerData&) override { Tell("click"); }

    // Set by PointerTest::Add() right after the component is made. It must point to the story
    // before the first event arrives.
    std::vector<std::string>* story = nullptr;
};

/// A card that lets the pointer through while it is carried.
class Carried : public Witness, public IBeginDrag, public IDrag, public IEndDrag {
    TYPE(Carried, Witness)
public:
    void OnBeginDrag(PointerData&) override {
        Tell("beginDrag");
        // Without this the card under the pointer would hide the basket, which could then be
        // neither entered nor dropped on.
        GetComponent<CanvasGroup>()->SetBlocksRays(false);
    }
    void OnDrag(PointerData&) override { Tell("drag"); }
    void OnEndDrag(PointerData& data) override {
        // The drop comes before the end of the drag, so the card can see here whether a basket has
        // set isUsed.
        Tell(data.isUsed ? "endDrag, taken" : "endDrag");
        GetComponent<CanvasGroup>()->SetBlocksRays(true);
    }
};

class Basket : public Witness, public IDrop {
    TYPE(Basket, Witness)
public:
    void OnDrop(PointerData& data) override {
        Tell("drop " + data.dragged->Name());
        data.isUsed = true;
    }
};

struct PointerTest : ScreenTest, testing::WithParamInterface<bool> {
    PointerTest() : ScreenTest(1000, 500) {
        // The parameter chooses the device: true for a finger, false for the mouse.
        if (GetParam()) pointer = ScriptedPointer::Finger();
        list = ShowImage("List", {}, {-300, 0}, {200, 400})->Host().AddComponent<ScrollView>();
        // 1000 high in a list of 400, so there is something to scroll.
        auto content = ShowImage("Content", &list->Host(), {}, {200, 1000});
        list->SetContent(&content->Rect());
        card = Add<Carried>(ShowImage("Card", &canvas->Host(), {0, 0}));
        card->Host().AddComponent<CanvasGroup>();
        button = Add<Witness>(ShowImage("Button", &content->Host()));
        clicks = button->Host().AddComponent<Button>();
        basket = Add<Basket>(ShowImage("Basket", &canvas->Host(), {300, 0}));
        // One frame before the first press, so that the pointer meets a screen that is set up.
        Step();
    }
    template <class T>
    Ref<T> Add(const Ref<Image>& image) {
        auto witness = image->Host().AddComponent<T>();
        witness->story = &story;
        return witness;
    }
    std::vector<std::string> Take() {
        Step();
        return std::exchange(story, {});
    }
    using Story = std::vector<std::string>;

    std::vector<std::string> story;
    Ref<ScrollView> list;
    Ref<Witness> card, button, basket;
    Ref<Button> clicks;
};

INSTANTIATE_TEST_SUITE_P(, PointerTest, testing::Bool(),
                         [](auto& info) { return info.param ? "ByFinger" : "ByMouse"; });

TEST_P(PointerTest, AClickIsPressedAndReleasedOverTheSameObject) {
    int count = 0;
    clicks->Clicked().AddListener([&count] { count++; });
    pointer.Press(button);
    EXPECT_EQ(Take(), Story({"Button.enter", "Button.down"}));
    EXPECT_EQ(Focus::Selected(), &clicks->Host());
    // A hand is never quite still; so small a move starts no drag and must not spoil the click.
    pointer.MoveBy(2, 2);
    EXPECT_EQ(Take(), Story());
    pointer.Release();
    EXPECT_EQ(Take(),
              GetParam() ? Story({"Button.up", "Button.click", "Button.exit"}) : Story({"Button.up", "Button.click"}));
    EXPECT_EQ(count, 1);

    clicks->SetInteractable(false);
    pointer.Press();
    Step();
    pointer.Release();
    Step();
    EXPECT_EQ(count, 1);
    // Pressing a button that can't be used also takes the selection away from it.
    EXPECT_FALSE(Focus::Selected());
}

TEST_P(PointerTest, AListTakesThePressAwayFromItsButtonsOnceItMoves) {
    pointer.Press(button);
    Step();
    pointer.MoveBy(0, 20);
    story.clear();
    // The list takes over the press: the button is told of the release at once, and no click
    // follows later.
    EXPECT_EQ(Take(), Story({"Button.up"}));
    // The content moves just by what exceeds the threshold, so it doesn't jump when the drag
    // begins. The threshold is taken off once: after 20 and 30 more it is 50 less the threshold.
    EXPECT_EQ(list->Content()->AnchoredPosition().y, 20 - EventSystem::Current()->DragThreshold());
    pointer.MoveBy(0, 30);
    Step();
    EXPECT_EQ(list->Content()->AnchoredPosition().y, 50 - EventSystem::Current()->DragThreshold());
    pointer.Release();
    EXPECT_EQ(Take(), GetParam() ? Story({"Button.exit"}) : Story());
}

TEST_P(PointerTest, ASwipeThatNoListFollowsClicksNothing) {
    // The list now ignores sideways moves, so no drag takes the press away from the button. The
    // distance alone has to decide.
    list->SetHorizontal(false);
    // Moved by 15 it is still a click, by 40 it is none. The name clicks stands for the expected
    // number here and hides the fixture's button.
    for (auto [way, clicks] : {std::pair(15, 1), {40, 0}}) {
        pointer.Press(button);
        Step();
        pointer.MoveBy(static_cast<float>(way), 0);
        Step();
        pointer.Release();
        EXPECT_EQ(std::ranges::count(Take(), "Button.click"), clicks) << way;
    }
}

TEST_P(PointerTest, ACarriedCardIsDroppedOnWhatLiesBelowIt) {
    pointer.Press(card);
    Step();
    story.clear();
    pointer.MoveBy(0, 20);
    // The card lets rays through from now on, but what lies under the pointer is found anew only
    // with the next move. That is why its exit comes one step later.
    EXPECT_EQ(Take(), Story({"Card.beginDrag", "Card.drag"}));
    pointer.MoveBy(290, 0);
    EXPECT_EQ(Take(), Story({"Card.exit", "Basket.enter", "Card.drag"}));
    pointer.Release();
    EXPECT_EQ(Take(), GetParam() ? Story({"Card.up", "Basket.drop Card", "Card.endDrag, taken", "Basket.exit"})
                                 : Story({"Card.up", "Basket.drop Card", "Card.endDrag, taken"}));
}

TEST_P(PointerTest, WhatIsInterruptedEndsWithoutClickAndDrop) {
    pointer.Press(button);
    Step();
    story.clear();
    pointer.Cancel();
    // The button gets its release, so it doesn't stay pressed, but no click.
    EXPECT_EQ(Take(), GetParam() ? Story({"Button.up", "Button.exit"}) : Story({"Button.up"}));

    pointer.Press(card);
    Step();
    pointer.MoveBy(300, 0);
    Step();
    story.clear();
    pointer.Cancel();
    // The pointer was over the basket, yet there is no drop, and the drag ends as not taken.
    EXPECT_EQ(Take(),
              GetParam() ? Story({"Card.up", "Card.endDrag", "Basket.exit"}) : Story({"Card.up", "Card.endDrag"}));

    pointer.Press(button);
    Step();
    story.clear();
    // The interruption comes as an event of the system this time. Neither the move in the same
    // frame nor the release after it may bring the press back to life.
    Input::Take({InputEvent::Interrupted});
    pointer.MoveBy(1, 0); // the same frame brings more
    Step();
    pointer.Release();
    Step();
    EXPECT_THAT(Take(), testing::Not(testing::Contains("Button.click")));

    pointer.Press(card);
    Step();
    pointer.MoveBy(20, 0);
    Step();
    story.clear();
    // The card vanishes in the middle of its drag. It still hears of the release and the end,
    // which lets it restore what it changed at the beginning; lifting the pointer later adds
    // nothing.
    card->Host().SetActive(false);
    EXPECT_EQ(Take(), Story({"Card.up", "Card.endDrag"}));
    pointer.Release();
    EXPECT_EQ(Take(), Story());
}

TEST_P(PointerTest, TheMouseClicksAlsoWhileAFingerRests) {
    ScriptedPointer finger = ScriptedPointer::Finger(7), mouse;
    // In a corner of the screen, away from the button. The resting finger must not claim the click
    // of the other pointer.
    finger.Press(990, 10);
    Step();
    mouse.Press(button);
    Step();
    mouse.Release();
    EXPECT_THAT(Take(), testing::Contains("Button.click"));
}

}

}
