/*
 * Draws the graphics of the interface on a small screen and compares single pixels, mesh vertices
 * or properties with numbers worked out by hand. Draw replaces the previous shape by a new one
 * loaded from settings, sizes it and renders it; Alpha then reads a pixel relative to the middle.
 * It reads the red channel, which for white shapes tells how far the pixel is covered. After later
 * changes to a shape a test has to call Look again before it reads pixels. Where exact geometry
 * matters, BuildMesh or a similar method fills a mesh builder directly.
 */
#include "engine/ui/Canvas.h"
#include "gui/Gui.h"
#include "gui/graphics/AlphaColor.h"
#include "gui/graphics/BackgroundImage.h"
#include "gui/graphics/Border.h"
#include "gui/graphics/CircleGraphic.h"
#include "gui/graphics/CircleShadow.h"
#include "gui/graphics/GradientGraphic.h"
#include "gui/graphics/GuiUtils.h"
#include "gui/graphics/MaterialShadowCoordinator.h"
#include "gui/graphics/RadialGradient.h"
#include "gui/graphics/RoundedBorder.h"
#include "gui/graphics/RoundedImage.h"
#include "gui/graphics/Slideshow.h"
#include "gui/graphics/TiledImage.h"
#include "gui/graphics/TooltipStem.h"
#include "gui/graphics/UIGradient.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Shapes of 100 x 60 in the middle of a screen of 200 x 150.
struct GraphicsTest : ScreenTest {
    GraphicsTest() : ScreenTest(200, 150) { AddGui(); }

    template <class T>
    Ref<T> Draw(const std::string& settings = {}, Vector2 size = {100, 60}) {
        // The previous shape has to go first, or its pixels would mix with those of the new one.
        if (shape) DestroyNow(shape);
        // The component is named by the type T, and the settings are spliced in as further members
        // of the same JSON object.
        auto drawn = Show<T>(R"({"name": "Shape", "components": [{"type": ")" + TypeOf<T>().Name() + '"' +
                             (settings.empty() ? "" : ", " + settings) + "}]}");
        shape = &drawn->Host();
        shape->Rect()->SetSizeDelta(size);
        Look();
        return drawn;
    }
    /// From the middle of the screen.
    int Alpha(int x, int y) { return At(100 + x, 75 + y).r; }
    using Corner = RoundedGraphic::Corner;

    Ref<SceneObject> shape;
};

TEST_F(GraphicsTest, LinesCoverWholePixelsWhereWanted) {
    // Without pixel perfection the values pass through unrounded.
    EXPECT_EQ(GuiUtils::GetPixelAdjustedFloat(canvas, 2.9f), 2.9f);
    EXPECT_EQ(GuiUtils::GetPixelAdjustedHalfFloat(canvas, 5), 2.5f);
    canvas->SetPixelPerfect(true);
    // Rounding goes towards zero: -2.7 becomes -2, not -3.
    EXPECT_EQ(GuiUtils::GetPixelAdjustedFloat(canvas, -2.7f), -2);
    // Halves of odd widths are rounded down up to 7, which gives 3, while 9 gives 5.
    for (auto [whole, half] : {std::pair{0, 0}, {3, 1}, {4, 2}, {5, 2}, {7, 3}, {8, 4}, {9, 5}, {16, 8}})
        EXPECT_EQ(GuiUtils::GetPixelAdjustedHalfFloat(canvas, static_cast<float>(whole)), half) << whole;
}

TEST_F(GraphicsTest, QuadsAreMadeOfPointsAndEdges) {
    const std::vector<Vector2> points{{0, 0}, {0, 9}, {9, 9}, {9, 0}, {5, 5}};
    const auto three = GuiUtils::CreateUIVertexQuad(std::span(points).first(3), Color::Red());
    EXPECT_EQ(three[2].position, (Vector3{9, 9, 0}));
    // The third corner has the texture coordinates (1, 1), whose sum is 2.
    EXPECT_EQ(three[2].uv0.x + three[2].uv0.y, 2);
    // With three points the fourth vertex keeps its default values, while five points are refused.
    EXPECT_EQ(three[3].color, Color32());
    EXPECT_THROW(GuiUtils::CreateUIVertexQuad(points, Color::Red()), IndexOutOfRangeException);

    MeshBuilder mesh;
    GuiUtils::DrawQuad(1, 8, 5, 2, mesh, Color::Red());
    EXPECT_EQ(mesh.Get(1).position, (Vector3{1, 8, 0})) << "upper left";
    // Seen from the pivot the point lies at (1, 0). A quarter turn brings it to (0, 1), and adding
    // the pivot gives (1, 2).
    const Vector3 turned = GuiUtils::RotatePointAroundPivot({2, 1, 0}, {1, 1, 0}, {0, 0, 90});
    EXPECT_NEAR((turned - Vector3(1, 2, 0)).Length(), 0, 1e-5);
}

TEST_F(GraphicsTest, RoundCornersMakeRoomForEachOther) {
    // The box reaches from -50 to 50 and from -30 to 30, so the pixel read next lies 2 from both
    // edges and falls outside a radius of 30. The other corners keep their default of 6.
    auto image = Draw<RoundedImage>(R"("topLeftRounding": 30)");
    EXPECT_EQ(Alpha(-48, 28), 0);
    EXPECT_EQ(Alpha(45, 28), 255);
    EXPECT_EQ(Alpha(0, 0), 255);
    // The left side is 60 high, so 80 is cut to 60 and nothing is left for the lower corner. The
    // upper side is 100 wide and has room for 60 + 6, so the right corner stays.
    image->SetRounding(Corner::TopLeft, 80);
    EXPECT_EQ(image->Rounding(Corner::TopLeft), 60);
    EXPECT_EQ(image->Rounding(Corner::BottomLeft), 0);
    EXPECT_EQ(image->Rounding(Corner::TopRight), 6);
    // Equal corners can have at most half of the shorter side, 60 / 2 = 30.
    image->SetUniformRounding(500);
    for (Corner corner : {Corner::TopLeft, Corner::TopRight, Corner::BottomRight, Corner::BottomLeft})
        EXPECT_EQ(image->Rounding(corner), 30);
    Look();
    EXPECT_EQ(Alpha(-48, 20), 0);
    EXPECT_EQ(Alpha(-48, 0), 255);

    // Here the radii come from the loaded settings instead of a setter. The drawing must still fit
    // them into the height of 60.
    Draw<RoundedImage>(
        R"("topLeftRounding": 80, "topRightRounding": 80, "bottomRightRounding": 80, "bottomLeftRounding": 80)");
    EXPECT_EQ(Alpha(-48, 20), 0);
    EXPECT_EQ(Alpha(-48, 0), 255) << "a box that is too small for its corners";
    EXPECT_EQ(Alpha(0, 28), 255);

    image = Draw<RoundedImage>(R"("lockRounding": true)");
    // With locked rounding a single corner can't be changed and stays at 6; all four together can.
    image->SetRounding(Corner::TopLeft, 20);
    EXPECT_EQ(image->Rounding(Corner::TopLeft), 6);
    image->SetUniformRounding(20);
    EXPECT_EQ(image->Rounding(Corner::TopLeft), 20);

    // Without clipping, the square picture gets 60 x 60 in the middle of the box and ends at 30 to
    // either side.
    Draw<RoundedImage>(R"("preserveAspectMode": "NoClipping")");
    EXPECT_EQ(Alpha(-28, 0), 255);
    EXPECT_EQ(Alpha(-32, 0), 0) << "a square picture";
}

TEST_F(GraphicsTest, FramesLieWhereTheyShould) {
    Draw<RoundedBorder>(
        R"("topLeftRounding": 20, "topRightRounding": 20, "bottomRightRounding": 20, "bottomLeftRounding": 20)");
    EXPECT_EQ(Alpha(0, 25), 255);
    EXPECT_EQ(Alpha(0, 18), 0);
    EXPECT_EQ(Alpha(-48, 28), 0);
    // Where a rounded border meets a square corner its band runs out, while the side next to it
    // keeps its full width.
    Draw<RoundedBorder>(R"("topLeftRounding": 0, "topRightRounding": 20)");
    EXPECT_LT(Alpha(-49, 29), 64) << "the band ends at a square corner";
    EXPECT_EQ(Alpha(20, 27), 255);

    // The right edge of the box is at 50. A frame of 10 covers pixels 40 to 49 inside it, 50 to 59
    // outside it, or half of each when centred. The neighbours on both sides must stay empty.
    for (auto [position, from, to] : {std::tuple{"Inside", 40, 49}, {"Center", 45, 54}, {"Outside", 50, 59}}) {
        Draw<Border>(R"("frameThickness": 10, "framePosition": ")" + std::string(position) + '"');
        EXPECT_EQ(Alpha(from, 0), 255) << position;
        EXPECT_EQ(Alpha(to, 0), 255) << position;
        EXPECT_EQ(Alpha(from - 1, 0), 0) << position;
        EXPECT_EQ(Alpha(to + 1, 0), 0) << position;
    }
    // Red 0x80 is 128, which is what Alpha reads in the filled middle.
    Draw<Border>(R"("useFill": true, "fillColor": "#800000")");
    EXPECT_EQ(Alpha(0, 0), 128);
}

TEST_F(GraphicsTest, WhatHasNoAreaIsNotSeen) {
    // Looks along the middle and close to one edge in both directions, and a little beyond the
    // box, for the brightest pixel. A stray line of a shape without area would show up there.
    auto brightest = [this] {
        int most = 0;
        for (int x = -60; x < 60; x++) most = std::max({most, Alpha(x, 0), Alpha(x, 28)});
        for (int y = -40; y < 40; y++) most = std::max({most, Alpha(0, y), Alpha(48, y)});
        return most;
    };
    // With neither a filled centre nor round corners nothing remains to be drawn.
    Draw<RoundedImage>(R"("fillCenter": false)")->SetUniformRounding(0);
    Look();
    EXPECT_EQ(brightest(), 0);
    Draw<RoundedBorder>(R"("width": 0)");
    EXPECT_EQ(brightest(), 0);
    Draw<CircleGraphic>(R"("border": true, "thickness": 0)");
    EXPECT_EQ(brightest(), 0);
    // The empty size makes a circle in a box of 0 x 0.
    Draw<CircleGraphic>({}, {});
    EXPECT_EQ(brightest(), 0);
}

TEST_F(GraphicsTest, ShadowsRunOut) {
    // The offset moves the shadow down by 10, so its lower edge lies at -40 and its upper one at
    // 20. The blur spreads 10 to both sides of an edge: half strength at -40, nothing beyond -50
    // or above 30.
    auto box = Draw<BoxShadow>(R"("offset": [0, 10], "blur": 10, "color": "white")");
    EXPECT_EQ(Alpha(0, -10), 255);
    EXPECT_NEAR(Alpha(0, -40), 128, 12);
    EXPECT_EQ(Alpha(0, -51), 0);
    EXPECT_EQ(Alpha(0, 31), 0);
    box->SetBlur(50);
    box->SetFillCenter(false);
    Look();
    // The blur is limited to half of the shorter side, here 30.
    EXPECT_EQ(box->Blur(), 30);
    const Vector2 size = box->Rect().SizeDelta();
    // Shrinking to nothing and growing again must not lose the blur that was set, though no blur
    // fits into a size of 0.
    for (Vector2 next : {Vector2(), size}) { // as panels open
        box->Rect().SetSizeDelta(next);
        Look();
    }
    EXPECT_EQ(box->Blur(), 30);
    box->SetBlur(0);
    Look();
    EXPECT_EQ(Alpha(0, -10), 255);

    // The circle takes its radius of 30 from the shorter side. It has half strength at 30 and is
    // gone at 42, beyond the blur of 10.
    auto circle = Draw<CircleShadow>(R"("offset": 0, "blur": 10)");
    EXPECT_EQ(Alpha(0, 0), 255);
    EXPECT_NEAR(Alpha(30, 0), 128, 15);
    EXPECT_EQ(Alpha(42, 0), 0);
    circle->SetFillCenter(false);
    Look();
    EXPECT_EQ(Alpha(0, 0), 0);
    // Without centre and blur no part of the shadow is left.
    circle->SetBlur(0);
    Look();
    EXPECT_EQ(Alpha(29, 0), 0);
    // Fewer than three segments enclose no area, so 2 is raised to 3.
    circle->SetSegments(2);
    EXPECT_EQ(circle->Segments(), 3);
}

TEST_F(GraphicsTest, CirclesCanBePartsAndRings) {
    // A quarter that starts at the top and runs counterclockwise is the upper left one.
    auto circle =
        Draw<CircleGraphic>(R"("fillPercent": 25, "fillDirection": "CounterClockwise", "raycastFilter": "Shape")");
    EXPECT_EQ(Alpha(-15, 15), 255);
    EXPECT_EQ(Alpha(15, 15), 0);
    EXPECT_EQ(Alpha(-15, -15), 0);
    // Hit tests take screen positions: (85, 90) is the pixel (-15, 15) seen from the middle at
    // (100, 75).
    EXPECT_TRUE(circle->HitTest({85, 90}, nullptr));
    EXPECT_FALSE(circle->HitTest({115, 90}, nullptr));
    circle->SetFillPercent(150);
    EXPECT_EQ(circle->FillPercent(), 100);
    // The point lies (45, 25) from the middle, inside the box but farther away than the radius of
    // 30.
    EXPECT_FALSE(circle->HitTest({145, 100}, nullptr)) << "beside the circle";

    // The ring covers distances from 20 to 30, and its blur of 4 fades beyond that, so 32 is
    // partly covered. With the filter "Border" the hole lets the pointer through.
    circle = Draw<CircleGraphic>(R"("border": true, "thickness": 10, "raycastFilter": "Border", "blur": 4)");
    EXPECT_EQ(Alpha(25, 0), 255);
    EXPECT_EQ(Alpha(0, 0), 0);
    EXPECT_NEAR(Alpha(32, 0), 96, 50);
    EXPECT_FALSE(circle->HitTest({100, 75}, nullptr));
    EXPECT_TRUE(circle->HitTest({125, 75}, nullptr));
}

TEST_F(GraphicsTest, ShadowsFollowTheElevation) {
    auto shadow = Draw<MaterialShadowCoordinator>();
    // Expected values for one elevation: offset, blur, spread and alpha for each of the three
    // shadow layers.
    struct Row {
        float elevation;
        std::array<std::array<float, 4>, 3> layers;
    };
    for (auto& row : {Row{2, {{{1, 5, 1, 0.0522f}, {0, 3, 0.25f, 0.1f}, {2, 3, 0, 0.32f}}}},
                      Row{4, {{{1, 10, 1, 0.0565f}, {2.5f, 6, 0.5f, 0.1f}, {3, 3, 0, 0.32f}}}},
                      Row{8, {{{3, 16, 2, 0.0652f}, {5, 12, 1, 0.1f}, {5, 6, -1, 0.32f}}}},
                      Row{16, {{{6, 32, 4.5714f, 0.0826f}, {10, 24, 2, 0.128f}, {10, 12, -4, 0.32f}}}},
                      Row{24, {{{9, 48, 8, 0.1f}, {15, 36, 3, 0.192f}, {15, 18, -7, 0.32f}}}}}) {
        shadow->SetElevation(row.elevation);
        for (int i = 0; i < 3; i++) {
            auto [offset, blur, spread, alpha] = shadow->Layers()[i];
            EXPECT_NEAR(offset, row.layers[i][0], 1e-3) << row.elevation << " " << i;
            EXPECT_NEAR(blur, row.layers[i][1], 1e-3) << row.elevation << " " << i;
            EXPECT_NEAR(spread, row.layers[i][2], 1e-3) << row.elevation << " " << i;
            EXPECT_NEAR(alpha, row.layers[i][3], 1e-3) << row.elevation << " " << i;
        }
    }
    auto layer = [&] { return shape->Find("KeyLight2Shadow"); };
    // The loop has ended at elevation 24, whose last layer has an offset of 15.
    EXPECT_EQ(layer()->GetComponent<BoxShadow>()->Offset().y, 15);
    shadow->SetElevation(0);
    EXPECT_FALSE(layer()->IsActive());
    shadow->TweenElevation(8, 0.2f, Easing::Linear);
    Run(0.25);
    EXPECT_TRUE(layer()->IsActive());
    EXPECT_EQ(shadow->Elevation(), 8);
    EXPECT_THROW(shadow->TweenElevation(-1, 1, Easing::Linear), ArgumentOutOfRangeException);
    // The components are exchanged on the three existing layers; no further children may appear.
    shadow->SetIsCircleShadow(true);
    EXPECT_TRUE(layer()->GetComponent<CircleShadow>());
    EXPECT_EQ(shape->Children().size(), 3u);

    shape->SetActive(false);
    // The change is made while the shape is inactive and has to be carried out by the time it is
    // active again.
    shadow->SetIsCircleShadow(false);
    shape->SetActive(true);
    EXPECT_TRUE(layer()->GetComponent<BoxShadow>()) << "changed while nobody saw it";
}

TEST_F(GraphicsTest, GradientsMergeTheirKeys) {
    const Color white = Color::White(), black = Color::Black();
    // Writes each stop as position:brightness/alpha in percent, reading brightness from red
    // because the colours are grey.
    auto stops = [](const Gradient& gradient) {
        std::string text;
        for (auto& [position, stop] : AlphaColor::CreateDictionaryFromGradient(gradient, {})) {
            const Color color = stop->GetColor();
            text += std::to_string(position) + ":" + std::to_string(std::lround(color.r * 100)) + "/" +
                    std::to_string(std::lround(color.a * 100)) + " ";
        }
        return text;
    };
    // Colours and alphas have separate keys, and a stop is made wherever either has one. At 50
    // there is just an alpha key, so the colour is interpolated to 50.
    EXPECT_EQ(stops({{{white, 0}, {black, 1}}, {{1, 0}, {0, 0.5f}, {1, 1}}}), "0:100/100 50:50/0 100:0/100 ");
    // The other way round: the colour key at 50 gets an alpha halfway between 100 and 0.
    EXPECT_EQ(stops({{{white, 0}, {black, 0.5f}, {white, 1}}, {{1, 0}, {0, 1}}}), "0:100/100 50:0/50 100:100/0 ");
    // Both colour keys fall on position 25, where the first one stays. The black is lost, so the
    // gradient is white up to its end.
    EXPECT_EQ(stops({{{white, 0.25f}, {black, 0.251f}}, {{1, 0}, {1, 1}}}), "0:100/100 25:100/100 100:100/100 ");
    // The ends take over the nearest colours. The stops at 20 and 80 carry the alphas 100 and 0,
    // not values in between.
    EXPECT_EQ(stops({{{white, 0.2f}, {black, 0.8f}}, {{1, 0}, {0, 1}}}), "0:100/100 20:100/100 80:0/0 100:0/0 ");
    // A gradient without keys counts as opaque white from end to end.
    EXPECT_EQ(stops({}), "0:100/100 100:100/100 ");
}

TEST_F(GraphicsTest, GradientsGoTheirWay) {
    Draw<GradientGraphic>();
    // White at the top runs to black at the bottom. The row at 28 is 58 of 60 from the dark end,
    // about 0.97 * 255 = 247.
    EXPECT_NEAR(Alpha(0, 28), 250, 6);
    EXPECT_NEAR(Alpha(0, -28), 6, 6);
    // Flipped and horizontal, the dark end lies on the left.
    Draw<GradientGraphic>(R"("orientation": "Horizontal", "flipDirection": true)");
    EXPECT_NEAR(Alpha(-48, 0), 4, 6);
    EXPECT_NEAR(Alpha(48, 0), 250, 6);

    Draw<RadialGradient>();
    // The radius is 30, half of the height: half strength at 15 and nothing at 31.
    EXPECT_NEAR(Alpha(0, 0), 250, 8);
    EXPECT_NEAR(Alpha(15, 0), 128, 8);
    EXPECT_EQ(Alpha(31, 0), 0);
    // In this mode the beams reach farther than the radius of 30, so 25 is still about half
    // bright. The four of them lie along the axes and leave the diagonal dark.
    Draw<RadialGradientBeams>(R"("beamCount": 4, "fillMode": "Overflow")");
    EXPECT_NEAR(Alpha(25, 0), 120, 10);
    EXPECT_EQ(Alpha(18, 18), 0);

    auto plain = ShowImage("Plain", {}, {}, {100, 60});
    // The last shape lies in the same place and would spoil the pixels of the plain image.
    shape->SetActive(false);
    auto tint = plain->Host().AddComponent<UIGradient>();
    tint->color2 = Color::Black();
    Look();
    EXPECT_NEAR(Alpha(0, 28), 250, 8);
    EXPECT_NEAR(Alpha(0, -28), 6, 8);
    // The rectangle starts at x = -25 and is 100 wide, so x = 50 lies at (50 + 25) / 100 = 0.75.
    const auto toShares = UIGradientUtils::LocalPositionMatrix({-25, 0, 100, 60}, UIGradientUtils::RotationDir(90));
    EXPECT_NEAR((toShares * Vector2{50, 10}).y, 0.75, 1e-5) << "to the right";
}

TEST_F(GraphicsTest, PicturesFitIntoTheirPlace) {
    auto picture = New<Texture>(200, 200);
    auto image = Draw<BackgroundImage>({}, {100, 50});
    using Sizing = BackgroundImage::SizingType;
    // Expected size of the quad and the texture coordinates of its first corner. The opposite
    // corner mirrors them.
    struct Case {
        Sizing sizing;
        Vector2 size, uv;
    };
    // A picture of 200 x 200 goes into 100 x 50. Centred it keeps its scale and shows 100 / 200 =
    // 0.5 of its width, from 0.25 to 0.75. Clipped to the best fit it fills the width and loses
    // half of its height, so v starts at 0.25.
    for (auto [sizing, size, uv] :
         {Case{Sizing::Center, {100, 50}, {0.25f, 0.375f}}, Case{Sizing::Stretch, {100, 50}, {0, 0}},
          Case{Sizing::BestFitNoClipping, {50, 50}, {0, 0}}, Case{Sizing::BestFitClipping, {100, 50}, {0, 0.25f}}}) {
        MeshBuilder mesh;
        image->SetTexture(picture);
        image->SetSizing(sizing);
        image->BuildMesh(mesh);
        const UiVertex &first = mesh.Get(0), &last = mesh.Get(2);
        EXPECT_EQ((last.position - first.position).Flat(), size) << static_cast<int>(sizing);
        EXPECT_EQ((Vector2{first.uv0.x, first.uv0.y}), uv) << static_cast<int>(sizing);
        EXPECT_EQ((Vector2{last.uv0.x, last.uv0.y}), (Vector2{1, 1} - uv)) << static_cast<int>(sizing);
    }
    image->SetSizing(Sizing::Tile);
    image->SetTexture(New<Texture>(40, 40));
    MeshBuilder tiles;
    image->BuildMesh(tiles);
    // Tiles of 40 need three columns (40, 40, 20) and two rows (40, 10), with four vertices each.
    EXPECT_EQ(tiles.Count(), 3 * 2 * 4);
    // Vertex 10 is the far corner of the third tile, which shows 20 of its 40 pixels.
    EXPECT_EQ(tiles.Get(10).uv0.x, 0.5f);
    // 131 * 125 = 16375 tiles would need 65500 vertices. The image reports that and builds none.
    image->Rect().SetSizeDelta({40 * 131, 40 * 125});
    image->BuildMesh(tiles);
    EXPECT_TRUE(image->IsTextureTooSmallForTiling());
    EXPECT_EQ(tiles.Count(), 0) << "nothing is left of the mesh before";
}

TEST_F(GraphicsTest, TilesCanBeParts) {
    struct Case {
        float tiling, offset;
        std::vector<Vector2> pieces; ///< length and start in the picture
    };
    // A tile is 100 / tiling long. With tiling 2 and offset 0.25 the pictures of 50 move right by
    // a quarter: the first piece starts at 0.75 and is 12.5 long, a whole one follows and 37.5
    // remain. Whole numbers in the offset make no difference, so 1.25 acts like 0.25, and -0.25
    // starts at 0.25.
    for (auto& [tiling, offset, pieces] :
         {Case{2.5f, 0, {{40, 0}, {40, 0}, {20, 0}}}, Case{2, 0.25f, {{12.5f, 0.75f}, {50, 0}, {37.5f, 0}}},
          Case{1, 0.25f, {{25, 0.75f}, {75, 0}}}, Case{1, 1.25f, {{25, 0.75f}, {75, 0}}},
          Case{1, -0.25f, {{75, 0.25f}, {25, 0}}}, Case{0.5f, 0, {{100, 0}}}}) {
        auto image = Draw<TiledImage>();
        image->SetTiling({tiling, 1});
        image->SetOffset({offset, 0});
        MeshBuilder mesh;
        image->BuildMesh(mesh);
        // Has to stop the test on a wrong count, because the loop below reads vertices by index.
        ASSERT_EQ(mesh.Count(), static_cast<int>(pieces.size()) * 4) << tiling << " " << offset;
        for (size_t i = 0; i < pieces.size(); i++) {
            const UiVertex &first = mesh.Get(i * 4), &last = mesh.Get(i * 4 + 2);
            EXPECT_NEAR(last.position.x - first.position.x, pieces[i].x, 0.01) << tiling << " " << offset;
            EXPECT_NEAR(first.uv0.x, pieces[i].y, 1e-3) << tiling << " " << offset;
        }
    }
}

TEST_F(GraphicsTest, AStemPointsFromItsBubble) {
    // The bubble covers x from -80 to -20 and y from 20 to 60, so the stem leaves its lower side
    // towards (40, -40).
    auto bubble = ShowImage("Bubble", {}, {-50, 40}, {60, 40});
    auto stem = ShowImage("Place", {}, {40, -40}, {10, 10});
    auto pointer = Object("Stem", &stem->Host())->AddComponent<TooltipStem>();
    pointer->SetStemSource(&bubble->Rect());
    Look();
    EXPECT_GT(Alpha(-20, 10), 150) << "between the two";
    EXPECT_EQ(Alpha(40, 40), 0);
    // Turned upside down, the bubble's own lower side faces up. The stem must choose the side by
    // where it lies on the screen.
    bubble->Host().SetLocalEulerAngles({0, 0, 180});
    Look();
    Look();
    EXPECT_GT(Alpha(-55, 15), 100) << "still at its lower side";
    // The stem follows the bubble to its new place and must reach it although its own object is
    // now turned by 30 degrees.
    bubble->Rect().SetAnchoredPosition({50, 50, 0});
    pointer->Host().SetLocalEulerAngles({0, 0, 30});
    Look();
    Look();
    EXPECT_EQ(Alpha(-20, 10), 0);
    EXPECT_GT(Alpha(45, 10), 100);
    bubble->SetColor(Color::Black());
    Look();
    Look();
    EXPECT_LT(Alpha(45, 20), 90) << "the base has the colour of the bubble";
    // A hidden bubble takes its stem with it.
    bubble->Host().SetActive(false);
    Look();
    EXPECT_EQ(Alpha(45, 10), 0);
}

TEST_F(GraphicsTest, AStemInTheWorldReachesABubbleBehindIt) {
    auto bubble = ShowImage("Bubble", {}, {-50, 40}, {60, 40});
    bubble->Rect().SetAnchoredPosition({-50, 40, 30});
    auto stem = ShowImage("Place", {}, {40, -40}, {10, 10})->Host().AddComponent<TooltipStem>();
    stem->SetStemSource(&bubble->Rect());
    MeshBuilder mesh;
    stem->GenerateWorldSpace(mesh);
    // The first two vertices form the base at the depth of the bubble, the third is the tip at the
    // stem's own origin.
    EXPECT_NEAR(mesh.Get(0).position.z, 30, 1e-3);
    EXPECT_NEAR(mesh.Get(1).position.z, 30, 1e-3);
    EXPECT_EQ(mesh.Get(2).position, Vector3());
}

TEST_F(GraphicsTest, PicturesFollowEachOther) {
    auto show = Draw<Slideshow>(R"("autoStart": false, "randomizeOrder": false)", {200, 150});
    std::vector<Ref<Texture>> pictures{New<Texture>(), New<Texture>(), New<Texture>()};
    show->SetImages(pictures);
    // The last child is drawn over the others, so it is the picture in front.
    auto top = [&] { return shape->Children().back()->GetComponent<BackgroundImage>(); };
    auto isShown = [&](int index) { return top()->GetTexture() == pictures[index] && top()->GetColor().a > 0.99f; };
    EXPECT_FALSE(top()->Host().IsActive());
    // The index 7 is beyond the three pictures and is limited to the last one, 2.
    show->StartSlideshow(7);
    EXPECT_TRUE(isShown(2));
    // The zoom starts at 1.1 times the width of 200 and shrinks evenly to 200 in 5 s, so after 4.4
    // s it is at 220 - 20 * 4.4 / 5 = 202.4.
    EXPECT_NEAR(top()->Rect().Size().x, 220, 0.1);
    Run(4.4);
    EXPECT_NEAR(top()->Rect().Size().x, 202.4, 0.5);
    // After 5.1 s in all the show has passed the last picture and goes on with the first.
    Run(0.7);
    EXPECT_TRUE(top()->GetTexture() == pictures[0]);
    Run(5);
    EXPECT_TRUE(top()->GetTexture() == pictures[1]);

    show->SetZoom(false);
    show->StartSlideshow(0);
    // Started while another picture is showing, the new one begins transparent and is faded in
    // over it.
    EXPECT_EQ(top()->GetColor().a, 0);
    Run(5.1);
    // By now the next picture has come to the front, and picture 0 has moved to the back.
    EXPECT_TRUE(shape->Children()[0]->GetComponent<BackgroundImage>()->GetTexture() == pictures[0]);
    show->StopSlideshow();
    // Stopping leaves time to fade out; after 6 s the picture in front is inactive.
    Run(6);
    EXPECT_FALSE(top()->Host().IsActive());
}

}

}
