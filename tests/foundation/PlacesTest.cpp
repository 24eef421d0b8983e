/*
 * Checks how objects and UI rectangles are found, placed and followed in a small scene tree. The
 * fixtures build on one another: a parent of 400 × 300 with a centred child serves the rectangle
 * tests, and the scroll tests add a view with larger content. Expected numbers follow from those
 * sizes, so changing a fixture changes them too. Several tests reuse the state left by their
 * previous step, which makes the order of statements matter.
 */
#include "engine/drawing/Screen.h"
#include "engine/ui/Canvas.h"
#include "foundation/events/EventLocation.h"
#include "foundation/extensions/Components.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/ScrollReveal.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;

class Marker : public Component {
    TYPE(Marker, Component)
};

struct ComponentsTest : EngineTest {
    // Members are initialised in this order, so a parent must stand before its children.
    Ref<SceneObject> root = Object("Root"), a = Object("A", root), a1 = Object("A1", a), b = Object("B", root);
};

TEST_F(ComponentsTest, ChildrenAndAncestorsAreSearchedWithoutTheObjectItself) {
    for (auto& object : {root, a, a1, b}) object->AddComponent<Marker>();
    auto names = [](auto&& markers) {
        std::string all;
        for (auto& marker : markers) all += marker->Name() + " ";
        return all;
    };
    auto at = [](auto& object) { return object->template GetComponent<Marker>(); };
    // The order is depth first: A1 comes right after its parent A and before B.
    EXPECT_EQ(names(GetChildComponents<Marker>(at(root))), "A A1 B ");
    EXPECT_EQ(names(GetComponentsOnAncestors<Marker>(*a1)), "A Root ");
    EXPECT_EQ(GetComponentOnAncestors<Marker>(at(a1)), at(a));

    // Inactive objects are passed over in both directions: the search from the root skips A and
    // finds B, the one from A1 skips A and reaches the root.
    a->SetActive(false);
    EXPECT_EQ(GetChildComponent<Marker>(root), at(b));
    EXPECT_EQ(GetChildComponent<Marker>(root, Inactive::Include), at(a));
    EXPECT_EQ(GetComponentOnAncestors<Marker>(a1), at(root));

    EXPECT_EQ(GetComponentOnAncestors<Marker>(at(root)), nullptr);
    EXPECT_THAT(GetChildComponents<Marker>(at(b)), ElementsAre());
    EXPECT_THAT(TakeLog(), ElementsAre("Object is root object and has no parents to get components from",
                                       "No children to get components from"));
}

TEST_F(ComponentsTest, WhatIsGoneFindsNothing) {
    auto marker = GetOrAddComponent<Marker>(a);
    EXPECT_EQ(GetOrAddComponent<Marker>(Ref<Component>(marker)), marker);
    EXPECT_EQ(NullCoalesceAssign(Ref<Marker>(), marker), marker);
    EXPECT_EQ(NullCoalesce(Ref<Marker>(), [&] { return marker; }), marker);
    DestroyNow(a);
    // Destroying the object took its marker along. Nothing is added to a destroyed object; the
    // result is null.
    EXPECT_EQ(GetOrAddComponent<Marker>(a), nullptr);
    EXPECT_EQ(GetComponentOnAncestors<Marker>(marker), nullptr);
    // The value and its replacement are the same destroyed component, so there is nothing left to
    // return.
    EXPECT_THROW(NullCoalesceAssign(marker, Ref<Component>(marker)), ArgumentNullOrDestroyedException);
}

struct RectsTest : EngineTest {
    Ref<UiRect> Element(const Ref<SceneObject>& parent, Vector2 size) {
        auto rect = Object("Element", parent)->AddComponent<UiRect>();
        rect->SetSizeDelta(size);
        return rect;
    }
    /// Lower left and upper right, in the parent.
    static Rect Place(const UiRect& rect) {
        // The local position is that of the pivot and the rectangle is measured from the pivot, so
        // their sum doesn't depend on where the pivot or the anchors are.
        Vector2 position = rect.LocalPosition().Flat();
        return Rect::Between(position + rect.Rect().Min(), position + rect.Rect().Max());
    }
    static void ExpectSame(const Rect& actual, const Rect& expected) {
        for (auto member : {&Rect::x, &Rect::y, &Rect::width, &Rect::height})
            EXPECT_NEAR(actual.*member, expected.*member, 1e-3);
    }

    // The child is created below the parent's object, so the parent must be initialised first.
    Ref<UiRect> parent = Element(Object("Root"), {400, 300}),
                rect = Element(Ref<SceneObject>(&parent->Host()), {100, 50});
};

TEST_F(RectsTest, PivotAndAnchorsChangeWithoutAMove) {
    rect->SetAnchoredPosition({20, 30});
    Rect before = Place(*rect);
    SetPivotWithoutMoving(*rect, {0, 0});
    // The pivot goes from the centre of 100 × 50 to the lower left corner, 50 to the left and 25
    // down: (20 - 50, 30 - 25).
    EXPECT_EQ(rect->AnchoredPosition(), Vector3(-30, 5));
    ExpectSame(Place(*rect), before);

    // By default anchors are limited to the parent, so the 2 becomes 1.
    SetAnchorsWithoutMoving(*rect, {0.1f, 0.2f}, {0.7f, 2});
    EXPECT_EQ(rect->AnchorMax(), (Vector2{0.7f, 1}));
    ExpectSame(Place(*rect), before);
    SetPivotWithoutMoving(*rect, {0.3f, 0.9f});
    ExpectSame(Place(*rect), before);
    // Anywhere lifts that limit, but the maximum still can't lie below the minimum: 0.2 is raised
    // to 0.5.
    SetAnchorsWithoutMoving(*rect, {0.5f, -1}, {0.2f, 2}, AnchorRange::Anywhere);
    EXPECT_EQ(rect->AnchorMin(), (Vector2{0.5f, -1}));
    EXPECT_EQ(rect->AnchorMax(), (Vector2{0.5f, 2}));
    ExpectSame(Place(*rect), before);

    parent->Host().SetParent(nullptr);
    SetAnchorsWithoutMoving(*parent, {0, 0}, {1, 1});
    EXPECT_EQ(parent->SizeDelta(), (Vector2{400, 300})) << "there is nothing to keep its place in";
}

TEST_F(RectsTest, SizesGrowAroundThePivotAndEdgesFollowTheirAnchors) {
    SetSize(*rect, {120, 40});
    // The pivot is still in the centre, so half of 120 × 40 lies on either side of it.
    EXPECT_EQ(rect->OffsetMin(), (Vector2{-60, -20}));
    rect->SetPivot({0, 0});
    Vector2 corner = Place(*rect).Min();
    SetWidth(*rect, 200);
    EXPECT_EQ(Place(*rect).Min(), corner);
    EXPECT_EQ(rect->Size(), (Vector2{200, 40}));

    FillParent(*rect);
    ExpectSame(Place(*rect), parent->Rect());
    SetLeft(*rect, 10);
    SetRight(*rect, 20);
    SetTop(*rect, 30);
    SetBottom(*rect, 40);
    // The parent reaches from (-200, -150) over 400 × 300. The insets give -200 + 10 and -150 + 40
    // for the corner, 400 - 10 - 20 and 300 - 30 - 40 for the size.
    ExpectSame(Place(*rect), {-190, -110, 370, 230});
}

TEST_F(RectsTest, RectanglesAreMeasuredOnTheScreenAndInOtherSpaces) {
    Screen::Resize(800, 600);
    parent->Host().Root().AddComponent<Canvas>();
    Step();
    // The element is centred on the screen: 400 - 50 and 300 - 25.
    ExpectSame(GetScreenRect(*rect), {350, 275, 100, 50});
    rect->Host().SetLocalEulerAngles({0, 0, 90});
    ExpectSame(GetScreenRect(*rect), {375, 250, 50, 100});

    parent->Host().SetLocalScale({2, 2, 2});
    Bounds bounds = GetBoundsRelativeTo(rect, parent->Host());
    // The quarter turn makes the height of 50 the width. The parent's scale of 2 doesn't count, as
    // the bounds are in the parent's own space.
    EXPECT_NEAR(bounds.Size().x, 50, 1e-3);
    DestroyNow(rect);
    EXPECT_EQ(GetBoundsRelativeTo(rect, parent->Host()), Bounds());

    Rect flat{10, 10, 0, 100};
    EXPECT_EQ(NormalizedToPositionUnclamped(flat, {2, 1.5f}), (Vector2{10, 160}));
    // A width of 0 can't be divided by, so x becomes 0 wherever the point is; y is (160 - 10) /
    // 100.
    EXPECT_EQ(PositionToNormalizedUnclamped(flat, {99, 160}), (Vector2{0, 1.5f}));
}

TEST_F(RectsTest, FeedbackFollowsWhatItIsAbout) {
    auto world = EventLocation::World(Ref<SceneObject>(&rect->Host()), {0, 1, 0});
    auto element = EventLocation::Screen(rect, {0, 5, 0});
    rect->SetPivot({0, 0});
    rect->Host().SetPosition({7, 8, 9});
    EXPECT_EQ(world.Position(), Vector3(7, 9, 9));
    // A screen location starts from the centre of the element, not its pivot: 7 + 50, and 8 + 25
    // plus the offset of 5.
    EXPECT_EQ(element.Position(), Vector3(57, 38, 9));
    DestroyNow(Ref<SceneObject>(&rect->Host()));
    EXPECT_EQ(world.Position(), Vector3());
    EXPECT_EQ(element.Position(), Vector3());
    EXPECT_THROW(EventLocation::World(Ref<SceneObject>(&rect->Host()), {}), ArgumentNullException);
    EXPECT_EQ(EventLocation::Screen(nullptr, {1, 1, 1}).Position(), Vector3());

    Screen::Resize(800, 600);
    // The centre is taken once and, unlike the locations above, doesn't follow later changes.
    auto center = EventLocation::ScreenCenter();
    Screen::Resize(80, 60);
    EXPECT_EQ(center.Position(), Vector3(400, 300));
}

/// A view of 100 × 100 onto content of 300 × 300, which stands with its lower left corner in that of the view.
struct ScrollRevealTest : RectsTest {
    // With pivot and anchors in the lower left corner, the anchored position of the content is
    // exactly how far it has been scrolled, which is what Shift() returns.
    ScrollRevealTest() {
        view->SetContent(content);
        content->SetPivot({0, 0});
        content->SetAnchorMin({0, 0});
        content->SetAnchorMax({0, 0});
        content->SetAnchoredPosition({});
    }
    /// Its lower left corner in the content.
    Ref<UiRect> Item(Vector2 place, Vector2 size = {20, 20}) {
        auto item = Element(Ref<SceneObject>(&content->Host()), size);
        item->SetPivot({0, 0});
        item->SetAnchorMin({0, 0});
        item->SetAnchorMax({0, 0});
        item->SetAnchoredPosition(place);
        return item;
    }
    Vector3 Shift() { return content->AnchoredPosition(); }

    Ref<UiRect> viewport = Element(Object("View"), {100, 100}),
                content = Element(Ref<SceneObject>(&viewport->Host()), {300, 300});
    Ref<ScrollView> view = viewport->Host().AddComponent<ScrollView>();
};

TEST_F(ScrollRevealTest, TheContentMovesJustFarEnough) {
    view->SetVelocity({100, 100});
    RevealElement(*view, Item({50, 50}));
    EXPECT_EQ(Shift(), Vector3());
    EXPECT_EQ(view->Velocity(), Vector2()) << "stopped all the same";

    // The right edge at 130 is 30 past the view. The upper edge at 100.005 is just 0.005 past it.
    RevealElement(*view, Item({110, 80.005f}));
    EXPECT_EQ(Shift(), Vector3(-30, 0)) << "too little to move for";
    RevealElement(*view, Item({10, 200}));
    // The content still stands at -30, so the item's left edge is at -20 and needs 20 to the
    // right; its upper edge at 220 needs 120 down.
    EXPECT_EQ(Shift(), Vector3(-10, -120));
    view->SetHorizontal(false);
    RevealElement(*view, Item({200, 0}));
    EXPECT_EQ(Shift(), Vector3(-10, 0));
}

TEST_F(ScrollRevealTest, OfALargeElementTheNearerEdgeIsShown) {
    // The item spans -2 to 108: its lower edge needs 2 up, its upper edge 8 down.
    RevealElement(*view, Item({0, -2}, {20, 110}));
    EXPECT_EQ(Shift(), Vector3(0, 2));
    EXPECT_THAT(TakeLog(), ElementsAre("Item is larger than view, smaller delta selected: 2"));
}

TEST_F(ScrollRevealTest, AnElementIsCentredAsFarAsTheContentReaches) {
    RevealElementCentered(*view, Item({140, 0}));
    // The item's centre (150, 10) would need a shift of (-100, 40), but 40 would open a gap below
    // the content.
    EXPECT_EQ(Shift(), Vector3(-100, 0));
    RevealElementCentered(*view, Item({280, 140}));
    // Centring would need -240, but the content ends at 100 - 300 = -200.
    EXPECT_EQ(Shift(), Vector3(-200, -100));
    view->SetMovement(ScrollMovement::Unrestricted);
    RevealElementCentered(*view, Item({280, 0}));
    EXPECT_EQ(Shift(), Vector3(-240, 40));

    view->SetMovement(ScrollMovement::Clamped);
    content->SetSizeDelta({50, 50});
    RevealElementCentered(*view, Item({0, 0}));
    EXPECT_EQ(Shift(), Vector3(0, 50)) << "small content stays left and at the top";
}

TEST_F(ScrollRevealTest, ForeignElementsChangeNothing) {
    view->SetVelocity({1, 1});
    RevealElement(*view, parent);
    EXPECT_THAT(TakeLog(), ElementsAre("Element is not child of ScrollRect.content"));
    // The element is checked before the view is stopped, so a refused call leaves the velocity
    // alone.
    EXPECT_EQ(view->Velocity(), (Vector2{1, 1}));
}

}
