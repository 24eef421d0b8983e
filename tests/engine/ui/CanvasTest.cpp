/*
 * Builds small trees of canvases and images and checks their scale, order, hits, transparency and
 * meshes. DisplayList gives what is drawn from back to front and finds what lies under a point
 * from front to back. Changes of order, place or grouping are asked for right away, whereas canvas
 * sizes and meshes are looked at after Step, which runs a frame. The tests share a fixture with
 * one canvas that fills a screen of 1000 by 500.
 */
#include "engine/ui/Canvas.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Mask.h"
#include "engine/ui/MeshEffect.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct CanvasTest : EngineTest {
    CanvasTest() {
        // Comes before the canvas, so that the canvas finds this size from the start.
        Screen::Resize(1000, 500);
        canvas = Object("Canvas")->AddComponent<Canvas>();
    }
    // Positions count from the middle of the parent. With the default values a box on the canvas
    // covers x from 450 to 550 and y from 200 to 300.
    Ref<Image> Box(std::string name, const Ref<SceneObject>& parent, Vector2 position = {}, Vector2 size = {100, 100}) {
        auto image = Object(std::move(name), parent)->AddComponent<Image>();
        image->Rect().SetSizeDelta(size);
        image->Rect().SetAnchoredPosition(position);
        return image;
    }
    Ref<Image> Box(std::string name) { return Box(std::move(name), &canvas->Host()); }
    std::string Order() {
        std::string names;
        for (auto& item : DisplayList::Items()) names += item.graphic->Name();
        return names;
    }
    std::string At(Vector2 point) {
        std::vector<Ref<Graphic>> hits;
        DisplayList::FindAt(point, hits);
        std::string names;
        for (auto& graphic : hits) names += graphic->Name();
        return names;
    }

    Ref<Canvas> canvas;
};

/// Counts how often the pointer asks for it.
class Pane : public Image {
    TYPE(Pane, Image)
public:
    // Counts and agrees in one expression, whatever the point is. Points outside the rectangle
    // must therefore be sorted out before this is asked.
    bool HitTest(Vector2, const Camera*) const override { return ++count > 0; }
    static inline int count = 0;
};

TEST_F(CanvasTest, TheSearchForTheTopmostEndsThere) {
    Ref<SceneObject> top;
    for (int i = 0; i < 10; i++) top = &Object("Pane", &canvas->Host())->AddComponent<Pane>()->Host();
    Step();
    EXPECT_EQ(&DisplayList::FindTopmost({500, 250})->Host(), top);
    // All ten panes lie under the point, but the search starts at the top and ends with the first
    // hit, so the others are never asked.
    EXPECT_EQ(Pane::count, 1);
    top->Rect()->SetAnchoredPosition({300, 0});
    EXPECT_EQ(&DisplayList::FindTopmost({820, 250})->Host(), top) << "where it is now";
    EXPECT_FALSE(DisplayList::FindTopmost({900, 250}));
}

TEST_F(CanvasTest, AnOverlaySharesTheCoordinatesOfTheScreenAtAnyScale) {
    canvas->Host().AddComponent<CanvasScaler>()->SetReferenceSize({2000, 500});
    auto corner = Box("A");
    corner->Rect().SetAnchorMin({1, 1});
    corner->Rect().SetAnchorMax({1, 1});
    Step();
    // The smaller ratio wins: 1000 / 2000 is 0.5 and 500 / 500 is 1. The canvas then measures 1000
    // / 0.5 by 500 / 0.5, while world positions stay pixels of the screen.
    EXPECT_EQ(canvas->ScaleFactor(), 0.5f);
    EXPECT_EQ(canvas->Host().LocalScale().x, 0.5f);
    EXPECT_EQ(canvas->Host().Rect()->Size(), Vector2(2000, 1000));
    EXPECT_EQ(corner->Host().Position(), Vector3(1000, 500));
    corner->Host().SetPosition({10, 20});
    // The box of 100 is 50 pixels wide at this scale, so its corner lies 25 below and to the left
    // of (10, 20).
    EXPECT_EQ(corner->Rect().WorldCorners()[0], Vector3(-15, -5));
    Screen::Resize(500, 1000);
    Step();
    EXPECT_EQ(canvas->ScaleFactor(), 0.25f);
    EXPECT_EQ(canvas->Host().Rect()->WorldCorners()[2], Vector3(500, 1000));

    // In points, unless that leaves too little room.
    canvas->GetComponent<CanvasScaler>()->SetReferenceSize({});
    canvas->GetComponent<CanvasScaler>()->SetLeastSize({320, 480});
    // With two pixels per point, 960 pixels are 480 points and just enough. 720 pixels would be
    // only 360 points, so the scale sinks to 720 / 480 = 1.5.
    for (auto [height, scale] : {std::pair(960, 2.0f), {720, 1.5f}}) {
        Screen::Resize(1280, height, 2);
        Step();
        EXPECT_EQ(canvas->ScaleFactor(), scale);
    }
}

TEST_F(CanvasTest, WhatComesLaterOrHasAHigherOrderIsOnTopAndHitFirst) {
    auto a = Box("A"), b = Box("B", &a->Host()), c = Box("C");
    auto dialog = Object("Dialog", &a->Host())->AddComponent<Canvas>();
    Box("D", &dialog->Host());
    // The order follows the tree, not the time of creation: the dialog was made last, but as a
    // child of A it comes before C. With an order of its own it leaves that place and goes on top.
    EXPECT_EQ(Order(), "ABDC");
    dialog->SetSortingOrder(5);
    EXPECT_EQ(Order(), "ABCD");
    EXPECT_EQ(At({500, 250}), "DCBA");
    c->Host().SetSiblingIndex(0);
    EXPECT_EQ(Order(), "CABD");
    dialog->SetEnabled(false);
    b->Host().SetActive(false);
    EXPECT_EQ(At({500, 250}), "AC");
}

TEST_F(CanvasTest, ThePointerPassesWhatDoesNotBlockRaysAndWhatAMaskHides) {
    auto view = Box("V", &canvas->Host(), {100, 0}), inside = Box("I", &view->Host(), {50, 0});
    view->Host().AddComponent<Mask>();
    EXPECT_EQ(At({610, 250}), "IV");
    EXPECT_EQ(At({690, 250}), "") << "inside the image, outside the mask";
    auto group = inside->Host().AddComponent<CanvasGroup>();
    group->SetAlpha(0);
    EXPECT_EQ(At({610, 250}), "IV") << "clear things are hit too";
    group->SetBlocksRays(false);
    EXPECT_EQ(At({610, 250}), "V");
    view->SetCatchesRays(false);
    EXPECT_EQ(At({610, 250}), "");
}

TEST_F(CanvasTest, GroupsMultiplyTheirAlphaUpToOneThatIgnoresItsParents) {
    auto a = Box("A"), b = Box("B", &a->Host()), c = Box("C", &b->Host());
    for (auto& image : {a, b, c}) image->Host().AddComponent<CanvasGroup>()->SetAlpha(0.5f);
    c->SetTintAlpha(0.5f);
    // Three groups of 0.5 give 0.125, and the tint halves that again. The item in the list carries
    // only the share of the groups. Once b ignores its parents, a drops out and 0.5 * 0.5 remains.
    EXPECT_EQ(c->RenderedAlpha(), 0.0625f);
    EXPECT_EQ(DisplayList::Items().back().alpha, 0.125f);
    b->GetComponent<CanvasGroup>()->SetIgnoresParents(true);
    EXPECT_EQ(c->RenderedAlpha(), 0.125f);
    EXPECT_EQ(DisplayList::Items().back().alpha, 0.25f);
}

/// Counts what the engine asks of it.
class Counter : public Image {
    TYPE(Counter, Image)
public:
    void BuildMesh(MeshBuilder& mesh) override {
        // Counts before a possible failure, so a failed attempt counts as well.
        built++;
        if (fails) throw InvalidOperationException("no mesh today");
        Image::BuildMesh(mesh);
    }
    void RectChanged() override { resized++; }
    int built = 0, resized = 0;
    bool fails = false;
};

TEST_F(CanvasTest, AMeshIsBuiltOnceAFrameAndOnlyAfterAChange) {
    auto counter = Object("A", &canvas->Host())->AddComponent<Counter>();
    auto& rect = counter->Rect();
    Step();
    Step();
    EXPECT_EQ(counter->built, 1);
    EXPECT_EQ(counter->resized, 1);
    // Three changes within one frame lead to a single new mesh, and two new sizes to a single
    // notice.
    counter->SetColor(Color::Red());
    rect.SetSizeDelta({50, 50});
    rect.SetSizeDelta({60, 50});
    Step();
    EXPECT_EQ(counter->built, 2);
    EXPECT_EQ(counter->resized, 2);
    rect.SetAnchoredPosition({5, 5});
    counter->SetTintAlpha(0.5f);
    Step();
    EXPECT_EQ(counter->built, 2) << "moving and tinting leave the mesh alone";
    EXPECT_EQ(counter->resized, 2);
    // With its anchors apart the rectangle grows with its parent, so a new screen size alone now
    // asks for another mesh.
    rect.SetAnchorMax({1, 1});
    Step();
    Screen::Resize(500, 500);
    Step();
    EXPECT_EQ(counter->built, 4) << "its parent's size is a part of its own";

    // A failure while building must not end the frame: it goes to the log, and the mesh is left
    // empty instead of keeping its former corners.
    counter->fails = true;
    counter->SetDirty();
    Step();
    EXPECT_TRUE(counter->Mesh().corners.empty());
    EXPECT_THAT(TakeLog(), testing::ElementsAre("InvalidOperationException: no mesh today"));
}

TEST_F(CanvasTest, EffectsChangeTheMeshInTheirOrderAndDrawBehindIt) {
    auto box = Box("A");
    box->SetColor({1, 1, 1, 0.5f});
    auto shadow = box->Host().AddComponent<Shadow>();
    shadow->SetColor(Color::Red());
    auto outline = box->Host().AddComponent<Outline>();
    Step();
    auto& mesh = box->Mesh();
    // The shadow doubles the four corners of the image, and the outline after it adds four copies
    // of those eight: 4 * 2 * 5 = 40.
    EXPECT_EQ(mesh.corners.size(), 4u * 2 * 5);
    EXPECT_EQ(mesh.corners[mesh.indices.back()].color, Color32(255, 255, 255, 128)) << "the image itself comes last";
    // An effect that can't be seen adds no corners, which leaves the image and its shadow.
    outline->SetColor(Color::Clear());
    Step();
    EXPECT_EQ(mesh.corners.size(), 8u);
    // The shadow is opaque red itself and takes on the alpha of the image, 0.5, which is 128 as a
    // byte.
    EXPECT_EQ(mesh.corners[mesh.indices.front()].color, Color32(255, 0, 0, 128));
    shadow->SetEnabled(false);
    Step();
    EXPECT_EQ(mesh.corners.size(), 4u);
}

TEST_F(CanvasTest, ScreenPointsFindTheirPlaceOnFlatTurnedAndScaledRectangles) {
    auto box = Box("A");
    // A depth of 0 leaves the transform without an inverse, and still a point has to be found.
    // (510, 270) is (10, 20) from the middle; turning back by 90 degrees and halving gives (10,
    // -5).
    box->Host().SetLocalScale({2, 2, 0});
    box->Host().SetLocalRotation(Quaternion::Euler({0, 0, 90}));
    auto local = box->Rect().ScreenToLocal({510, 270});
    ASSERT_TRUE(local);
    EXPECT_NEAR(Distance(*local, {10, -5}), 0, 1e-4);
    EXPECT_NEAR(Distance(*box->Rect().ScreenToWorld({510, 270}), {510, 270}), 0, 1e-3);
    // Seen from its edge the rectangle has no area on the screen, so there is no answer.
    box->Host().SetLocalRotation(Quaternion::Euler({0, 90, 0}));
    EXPECT_FALSE(box->Rect().ScreenToLocal({510, 270}));
}

TEST_F(CanvasTest, CamerasAndTheirCanvasesAgreeAboutPoints) {
    auto eye = Object("Eye")->AddComponent<Camera>();
    eye->Host().SetPosition({5, 6, 7});
    eye->Host().SetRotation(Quaternion::Euler({10, 200, 0}));
    eye->Host().SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), eye);
    canvas->SetWorldCamera(eye);
    canvas->SetMode(CanvasMode::Camera);
    Box("A");
    for (bool isOrthographic : {false, true}) {
        eye->SetOrthographic(isOrthographic);
        Step();
        auto corners = canvas->Host().Rect()->WorldCorners();
        // The canvas stands 100 in front of the camera and exactly fills its view, so opposite
        // corners land on opposite corners of the screen in either projection.
        EXPECT_NEAR(Distance(eye->WorldToScreen(corners[0]), {0, 0, 100}), 0, 0.05);
        EXPECT_NEAR(Distance(eye->WorldToScreen(corners[2]), {1000, 500, 100}), 0, 0.05);
        EXPECT_EQ(At({510, 260}), "A");
        EXPECT_EQ(At({580, 260}), "");
        Ray ray = eye->ScreenRay({700, 100});
        EXPECT_NEAR(Distance(eye->WorldToScreen(ray.At(20)).Flat(), {700, 100}), 0, 0.05);
        EXPECT_LT(eye->WorldToViewport(eye->Host().Position() - eye->Host().Forward()).z, 0);

        // A point a little outside of each side in turn is behind that plane alone.
        Vector2 outside[] = {{-1, 250}, {1001, 250}, {500, -1}, {500, 501}};
        // The planes begin with left, right, bottom and top, in the order of the points above. The
        // last two must have all of the points in front of them.
        auto planes = eye->Planes();
        for (int side = 0; side < 4; side++)
            for (int plane = 0; plane < 6; plane++)
                EXPECT_EQ(planes[plane].DistanceTo(eye->ScreenRay(outside[side]).At(10)) < 0, plane == side)
                    << side << " " << plane;
    }
}

TEST_F(CanvasTest, WhoHearsOfANewSizeMayAddCanvases) {
    std::vector<Ref<SceneObject>> added;
    // The listener adds canvases while the engine is still telling canvases of their new size.
    // Those made earlier, such as the last one, must still be reached, and twenty additions show
    // that the listener ran once.
    canvas->Resized().AddListener([&] {
        for (int i = 0; i < 20; i++) {
            added.push_back(Object("Panel"));
            added.back()->AddComponent<Canvas>();
        }
    });
    auto last = Object("Last")->AddComponent<Canvas>();
    Screen::Resize(600, 800);
    Step();
    EXPECT_EQ(added.size(), 20u);
    EXPECT_EQ(last->Size(), Vector2(600, 800));
}

}

}
