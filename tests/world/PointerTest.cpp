/*
 * Moves a scripted mouse or finger over things on a small screen and checks the events they tell,
 * the cursor, dragging and dropping, and effects under the pointer. Input takes effect in steps,
 * so a test moves or presses, steps, and then looks. Follow writes the events of a thing into one
 * text, and Take hands it over and empties it, so each check sees what has happened since the last
 * one.
 */
#include "engine/input/InputModule.h"
#include "support/ScreenTest.h"
#include "world/World.h"
#include "world/cursor/MouseCursor.h"
#include "world/drag/DraggableUIElement.h"
#include "world/player/Player.h"
#include "world/pointer/HoverEffects.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

struct PointerTest : ScreenTest {
    PointerTest() { AddWorld(); }
    std::string told;
    // The listeners keep a pointer to the fixture and to the words, which are literals and so live
    // long enough.
    void Follow(PointerInteractable& thing) {
        auto note = [this](const char* text) { return Action<Ref<PointerData>>([=, this] { told += text; }); };
        thing.OnPointerEnter().AddListener(note("enter "));
        thing.OnPointerExit().AddListener(note("exit "));
        thing.OnPointerClick().AddListener(note("click "));
    }
    std::string Take() { return std::exchange(told, {}); }
    // A step after each half lets the press be seen before the release follows.
    void Click() {
        pointer.Press();
        Step();
        pointer.Release();
        Step();
    }
};

TEST_F(PointerTest, AThingAnswersWhileItMayAndThePlayerIsNear) {
    auto thing = ShowImage("Box")->Host().AddComponent<PointerInteractable>();
    Follow(*thing);
    pointer.MoveTo(200, 150);
    Step();
    Click();
    EXPECT_EQ(Take(), "enter click ");
    PointerInteractable::Groups::SetEnabled("default", false);
    // The thing's group is switched off, so this click may bring the exit but no click.
    Click();
    EXPECT_EQ(Take(), "exit ");
    // Names of groups ignore case, and the thing answers without waiting for a step.
    PointerInteractable::Groups::SetEnabled("DEFAULT", true);
    EXPECT_EQ(Take(), "enter ");

    auto player = Object("Player")->AddComponent<Player>();
    // Just beyond the range of 5 that is set next. Below, at exactly 5, the player counts as near
    // again, but that is noticed with the next step.
    player->Host().SetPosition(thing->Host().Position() + Vector3{5.1f, 0, 0});
    thing->SetInteractionRange(5);
    EXPECT_EQ(Take(), "exit ");
    player->Host().SetPosition(thing->Host().Position() + Vector3{5, 0, 0});
    Step();
    EXPECT_EQ(Take(), "enter ");
    thing->SetEnabled(false);
    EXPECT_EQ(Take(), "exit ");
}

TEST_F(PointerTest, WhoDragsOverAThingDoesntClickIt) {
    Follow(*ShowImage("Box")->Host().AddComponent<PointerInteractable>());
    // A move of 5 still counts as a click, one of 40 as a drag. The pointer stays on the box
    // through both rounds, so there is a single enter and a single click.
    for (float way : {5.0f, 40.0f}) {
        pointer.Press(200, 150);
        Step();
        pointer.MoveBy(way, 0);
        Step();
        pointer.Release();
        Step();
    }
    EXPECT_EQ(Take(), "enter click ") << "a finger that shakes does";
}

TEST_F(PointerTest, AThingMayStandBeforeTheEventSystemOfItsScene) {
    // Leaves the scene below with its own event system alone. What the removal writes to the log
    // is dropped, so that the last check sees the scene's messages.
    DestroyNow(&Scenes::FindActive<EventSystem>()->Host());
    TakeLog();
    // The thing comes before the event system, so it may come to life while there is none yet.
    scene.Load(R"({"name": "Scene", "children": [{"name": "Thing", "components": ["PointerInteractable"]},
        {"name": "Events", "components": ["EventSystem", "InputModule"]}]})");
    EXPECT_THAT(TakeLog(), testing::IsEmpty());
}

TEST_F(PointerTest, AMouseLeavesOnceWhenInputEnds) {
    ShowImage("Box")->Host().AddComponent<PointerInteractable>();
    pointer.MoveTo(200, 150);
    Step();
    Scenes::FindActive<InputModule>()->SetEnabled(false);
    EXPECT_THAT(TakeLog(), testing::IsEmpty()); // each button of the mouse knows where it is
}

TEST_F(PointerTest, TheMostImportantCursorIsShown) {
    auto a = New<MouseCursorAsset>(), b = New<MouseCursorAsset>();
    MouseCursor::Push(a);
    // Among equals, the one pushed last is shown.
    MouseCursor::Push(b);
    EXPECT_EQ(MouseCursor::Current(), b);
    MouseCursor::Pop(b);
    EXPECT_EQ(MouseCursor::Current(), a);
    // The low number puts b below a, although b is pushed later.
    MouseCursor::Push(b, -100);
    EXPECT_EQ(MouseCursor::Current(), a);
    // An empty reference takes away the cursor that is shown, here a, and b comes up from below.
    MouseCursor::Pop({});
    EXPECT_EQ(MouseCursor::Current(), b);
    MouseCursor::ResetCursor();
    EXPECT_EQ(MouseCursor::Current(), MouseCursor::DefaultCursor());
}

TEST_F(PointerTest, APartThatMayNotBeTouchedLeavesTheCursorToWhatIsBehindIt) {
    auto box = Show(R"({"name": "Box", "components": ["Image", "HoverCursor"], "children": [{"name": "Part",
        "components": ["Image", {"type": "HoverCursor", "cursorAsset": "Interact"}, "PointerInteractable"]}]})");
    auto hand = Cursors::Default::Interact();
    ASSERT_TRUE(hand);
    pointer.MoveTo(200, 150);
    Step();
    EXPECT_EQ(MouseCursor::Current(), hand);
    // The pointer leaves before the part is switched off, so that coming back is a new entry.
    pointer.MoveTo(5, 5);
    Step();
    box->FindBelow<PointerInteractable>()->SetIsInteractable(false);
    pointer.MoveTo(200, 150);
    Step();
    EXPECT_NE(MouseCursor::Current(), hand);
}

TEST_F(PointerTest, ALockedCursorWithoutAPictureCoversNothing) {
    Look();
    // The picture without a cursor, to compare with after an empty one has been pushed.
    const Color32 ground = At(200, 150);
    MouseCursor::Lock(true);
    MouseCursor::Push({});
    Look();
    EXPECT_EQ(At(200, 150), ground);
    // The lock is not part of the fixture, so the test takes it back itself.
    MouseCursor::Unlock();
}

TEST_F(PointerTest, AnElementStaysWhereItIsTakenAndElseGoesHome) {
    // The layer is written " Fruit " here and "fruit" at the target: spaces at the ends and case
    // must not keep them apart.
    auto box = Show(R"({"name": "From", "rect": {"position": [-120, 0, 0]}, "components": ["Image"],
        "children": [{"name": "Card", "rect": {"sizeDelta": [40, 40]}, "components": ["Image",
            {"type": "DraggableUIElement", "eventLayerId": " Fruit ", "disableWhenDropped": false}]}]})");
    auto target = Show<DragDropTargetUI>(R"({"name": "To", "rect": {"position": [120, 0, 0]}, "components": ["Image",
        {"type": "DragDropTargetUI", "eventLayerId": "fruit", "allowedDropCount": 1}]})");
    auto card = box->FindBelow<DraggableUIElement>();
    int cancelled = 0;
    card->OnCancelDrag().AddListener([&] { cancelled++; });
    Step();
    // Moves by 20 first, so that the drag has begun before the pointer jumps to its goal. The
    // boxes stand 120 to either side of the middle at 200, so 80 is over the first and 320 over
    // the target.
    auto drag = [&](float x) {
        pointer.Press(card);
        Step();
        pointer.MoveBy(20, 0);
        Step();
        pointer.MoveTo(x, 150);
        Step();
        EXPECT_TRUE(card->IsBeingDragged());
        pointer.Release();
        Step();
    };
    drag(200); // nobody is there
    EXPECT_EQ(card->Host().Parent(), box.Get());
    EXPECT_EQ(cancelled, 1);
    drag(320);
    EXPECT_EQ(card->Host().Parent(), &target->Host());
    // After the drop, the target is the card's home, so a failed drag brings it back there and no
    // longer to the first box.
    drag(80); // the image there takes nothing
    EXPECT_EQ(card->Host().Parent(), &target->Host());
    EXPECT_EQ(cancelled, 2);
    // The one drop that was allowed is used up, and the cancelled drag away from the target
    // changes nothing about that.
    EXPECT_EQ(target->AllowedDropCount(), 0);
}

TEST_F(PointerTest, WhatComesHomeTakesNoMoreRoomThanBefore) {
    auto show = [this](const char* name, float x, const char* fields) {
        // The text of fields ends up inside the component, so it has to close the component, the
        // list and the object itself. That lets the first caller add children.
        return Show<DragDropTargetUI>(R"({"name": ")" + std::string(name) + R"(", "rect": {"position": [)" +
                                      std::to_string(x) + R"(, 0, 0]}, "components": ["Image", {"type": )" +
                                      R"("DragDropTargetUI", "containedElementsMax": 1, )" + fields);
    };
    // Counts the card it is loaded with: one of one, so it is full from the start.
    auto home = show("Home", -120, R"("containedElementsCount": 1}], "children": [{"name": "Card",
        "rect": {"sizeDelta": [40, 40]}, "components": ["Image",
            {"type": "DraggableUIElement", "disableWhenDropped": false}]}]})");
    auto other = show("Other", 120, R"("eventLayerId": ""}]})");
    auto card = home->Host().FindBelow<DraggableUIElement>();
    Step();
    // Each side has room for one card. If leaving didn't lower the count, the second visit to the
    // other side would find it full. The first drop, at 90, is on the control the card came from.
    for (auto [x, owner] : {std::pair(90, home), {320, other}, {80, home}, {320, other}}) {
        pointer.Press(card);
        Step();
        pointer.MoveTo(static_cast<float>(x), 160);
        Step();
        pointer.Release();
        Step();
        EXPECT_EQ(card->Host().Parent(), &owner->Host());
    }
    LogsOnly({"<color=orange>Draggable Element originated from this control."});
}

TEST_F(PointerTest, WhatIsRefusedForItsLayerTakesRoom) {
    auto target = Show<DragDropTargetUI>(R"({"name": "To", "components": ["Image",
        {"type": "DragDropTargetUI", "eventLayerId": "fruit", "containedElementsMax": 1}]})");
    auto drop = [&](const char* layer) {
        // Hands the drop to the target directly, without a pointer, so that its answer can be
        // checked.
        auto data = New<PointerData>();
        data->dragged = Show(R"({"name": "Card", "components": [{"type": "DraggableUIElement", "eventLayerId": ")" +
                             std::string(layer) + R"("}]})");
        return target->HandleOnDrop(*data);
    };
    // The fish is refused for its layer but still takes the one place, so the fruit after it finds
    // none until an element is removed.
    EXPECT_FALSE(drop("fish"));
    EXPECT_FALSE(drop("fruit"));
    target->RemoveElement();
    EXPECT_TRUE(drop("fruit"));
}

TEST_F(PointerTest, HoverEffectsComeAndGo) {
    auto image = ShowImage("Box");
    auto grow = image->Host().AddComponent<HoverScaleObject>();
    auto blink = image->Host().AddComponent<GraphicBlinkHoverEffect>();
    for (int i = 0; i < 2; i++) { // it leaves at the same place
        pointer.MoveTo(200, 150);
        Run(0.7);
        EXPECT_NEAR(image->Host().LocalScale().x, 2, 0.01);
        EXPECT_TRUE(blink->IsBlinking());
        EXPECT_EQ(image->GetColor().a, 1);
        pointer.MoveTo(5, 5);
        // Gives the blinking time to end on plain white; the color is compared exactly.
        Run(3);
        EXPECT_NEAR(image->Host().LocalScale().x, 1, 0.01);
        EXPECT_FALSE(blink->IsBlinking());
        EXPECT_EQ(image->GetColor(), Color::White());
    }
    pointer.MoveTo(200, 150);
    Run(0.7);
    // The pointer is still over the image, so the color has to come back because of the switch
    // alone.
    blink->SetEnabled(false); // no reason to stay half blue
    Run(3);
    EXPECT_EQ(image->GetColor(), Color::White());
}

TEST_F(PointerTest, WhatGrowsUnderAFingerShrinksWhenItIsLifted) {
    auto image = ShowImage("Box");
    auto grow = image->Host().AddComponent<HoverScaleObject>();
    auto finger = ScriptedPointer::Finger();
    finger.Press(200, 150);
    Run(0.1);
    EXPECT_GT(image->Host().LocalScale().x, 1.1f);
    finger.Release();
    Run(1);
    EXPECT_EQ(image->Host().LocalScale().x, 1);

    pointer.MoveTo(200, 150);
    // Too short for the growth to end, so the effect is switched off in the middle of it.
    Run(0.1);
    grow->SetEnabled(false);
    Run(1);
    EXPECT_EQ(image->Host().LocalScale().x, 1);
}

TEST_F(PointerTest, ATextOfAnyColorFadesToThatOfItsEffectAndBack) {
    auto text = Show<Text>(R"({"name": "Link", "components": [{"type": "Text", "color": [0, 0, 1, 1]},
        {"type": "HoverTextEffect", "useCrossFadingForColor": true, "duration": 0.5}]})");
    pointer.MoveTo(200, 150);
    Run(0.6);
    // What is seen is the product of color and tint. The text is blue, and its red part of 0 stays
    // 0 under whatever tint, so the effect has to change the color itself to get red.
    EXPECT_EQ(text->GetColor() * text->Tint(), Color::Red());
    pointer.MoveTo(5, 5);
    Run(0.6);
    EXPECT_EQ(text->GetColor() * text->Tint(), Color(0, 0, 1, 1));
}

}

}
