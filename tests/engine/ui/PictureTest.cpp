/*
 * Renders real frames and checks single pixels or whole pictures of them. A test places graphics
 * with Add, lets Look run a frame and take its picture, and reads colours with At, where y counts
 * upwards from the bottom. Words puts laid out text on the canvas, and Floor plays the part of a
 * 3D scene with a known colour and depth. Several tests reach a state by small changes, then force
 * a full redraw and demand the same pixels, so shortcuts in drawing may save work but not alter
 * the result.
 */
#include <GLES3/gl3.h>

#include <random>

#include "engine/cameras/Volume.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/UiPainter.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// Looks at what a learner would see.
struct PictureTest : EngineTest {
    // The screen gets its size before the canvas exists. Pixel positions in the tests count on 200
    // by 100, except where a test resizes the screen itself.
    PictureTest() {
        Screen::Resize(200, 100);
        canvas = Object("Canvas")->AddComponent<Canvas>();
    }
    // Puts the pivot and both anchors at the parent's lower left corner, so the anchored position
    // is that corner of the box and the size delta is its full size. For example {100, 20, 60, 60}
    // covers x from 100 to 160 and y from 20 to 80 within the parent. Without a parent the box
    // goes onto the canvas.
    template <class T = Image>
    Ref<T> Add(Rect place, Color color, const Ref<SceneObject>& parent = {}) {
        auto graphic = Object("Box", parent ? parent : Ref(&canvas->Host()))->template AddComponent<T>();
        auto& rect = graphic->Rect();
        rect.SetPivot({0, 0});
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetAnchoredPosition(place.Min());
        rect.SetSizeDelta(place.Size());
        graphic->SetColor(color);
        return graphic;
    }
    // The frame has to run before the picture is taken, so that changes made since the last one
    // are in it. Tests keep the old Ref and compare it with the next one, so each call must yield
    // a texture of its own.
    void Look() {
        Step();
        picture = Renderer::TakePicture();
        // With PICTURES set to a folder, the picture is also written there for a person to look
        // at. The file is named after the test, so a test that looks several times uses the same
        // name each time.
        if (const char* folder = std::getenv("PICTURES"))
            Files::Write(
                std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png",
                picture->EncodePng());
    }
    // Pixels lie row by row from the bottom: at a width of 200, At(10, 15) reads index 3010. Both
    // coordinates must lie within the picture.
    Color32 At(int x, int y) { return picture->Pixels()[y * picture->Width() + x]; }

    Ref<Canvas> canvas;
    Ref<Texture> picture;
};

/// Words on a canvas, as text components draw them.
class Words : public Graphic {
    TYPE(Words, Graphic)
public:
    // Lays the text out anew on each build, in the rectangle and at the pixel density of the
    // moment. The quads carry places within a glyph page, so the mesh must be given that same page
    // too, or they would point into nothing useful.
    void BuildMesh(MeshBuilder& mesh) override {
        TextLayout layout;
        TextStyle style;
        style.size = size;
        layout.SetText(text);
        layout.SetStyle(style);
        layout.SetBox(Rect().Rect());
        TextMesh built;
        layout.BuildMesh(built, GetColor(), PixelsPerUnit());
        for (auto& quad : built.quads) mesh.AddQuad(quad.place, quad.color, quad.texture);
        mesh.SetGlyphs(built.page);
    }
    // Plain fields, which tell nobody when they are written. Once the words have been drawn, a
    // change needs SetDirty to lead to a new mesh.
    std::string text = "Hand gloves";
    float size = 14;
};

TEST_F(PictureTest, EdgesAreSharpWhereTheyAreUprightAndSoftWhereTheyAreNot) {
    // The box runs from 10.3 to 30.3, and both sides settle on whole pixels: 10 is the first lit
    // column and 29 the last.
    Add({10.3f, 10.4f, 20, 20}, Color::White());
    // This line runs from 50.4 to 51.6. Rounding each side by itself would give 50 and 52, a line
    // two pixels wide, so the sum of the two columns below shows whether its width was kept.
    Add({50.4f, 10, 1.2f, 20}, Color::White());
    Add<CornerImage>({100, 20, 60, 60}, Color::White());
    Look();
    EXPECT_EQ(At(9, 15).r, 0);
    EXPECT_EQ(At(10, 15).r, 255);
    EXPECT_EQ(At(29, 15).r, 255);
    EXPECT_EQ(At(30, 15).r, 0);
    EXPECT_EQ(At(50, 15).r + At(51, 15).r, 255) << "a line keeps its width, wherever it is";
    // Counts the different reds in a block of 30 by 30 pixels. A hard edge between black and white
    // gives two, a smoothed one many more.
    auto shades = [&](int left, int bottom) {
        std::set<int> found;
        for (int x = left; x < left + 30; x++)
            for (int y = bottom; y < bottom + 30; y++) found.insert(At(x, y).r);
        return found.size();
    };
    EXPECT_GT(shades(100, 20), 20u) << "around a quarter of a circle";

    // A black shape covers the white one exactly, and its white child is cut to it. The shades
    // counted next therefore come from the mask's edge, and the white middle at (130, 50) proves
    // that the child is drawn at all.
    auto hole = Add<CornerImage>({100, 20, 60, 60}, Color::Black());
    hole->Host().AddComponent<Mask>();
    Add({0, 0, 60, 60}, Color::White(), &hole->Host());
    auto turned = Add({0, 60, 30, 30}, Color::White());
    // Turns clockwise around the lower left corner. The left side then runs from (0, 60) to about
    // (10, 88), slanting through the block that is counted.
    turned->Host().SetLocalRotation(Quaternion::Euler({0, 0, -20}));
    Look();
    EXPECT_GT(shades(100, 20), 20u) << "cut by a round mask";
    EXPECT_EQ(At(130, 50).r, 255);
    EXPECT_GT(shades(0, 60), 20u) << "a box that was turned";
}

TEST_F(PictureTest, DistancesStayWhileContentGlides) {
    auto content = Add({0, 0, 100, 100}, Color::Clear());
    // Lets the children be placed on pixels as a group. Rounded one by one, they would start at 10
    // and 41 without a shift but at 11 and 41 with a shift of 0.25, so the gap would flicker
    // between 31 and 30.
    content->Rect().SetMovesAsOne(true);
    Add({10.3f, 0, 10, 10}, Color::White(), &content->Host());
    Add({40.6f, 0, 10, 10}, Color::White(), &content->Host());
    for (float shift = 0; shift < 2; shift += 0.25f) {
        content->Rect().SetAnchoredPosition({shift, 0});
        Look();
        // Each search walks right to the first lit column. The second may start at 30, since the
        // first box ends at 10.3 + 1.75 + 10 = 22.05 at the latest and the second begins beyond
        // 40.
        int first = 0, second = 30;
        while (At(first, 5).r == 0) first++;
        while (At(second, 5).r == 0) second++;
        EXPECT_EQ(second - first, 31) << shift;
    }
}

TEST_F(PictureTest, PicturesAreDecodedWhenTheyComeOntoTheScreen) {
    auto texture = New<Texture>();
    ASSERT_TRUE(texture->DecodeLater(New<Texture>(20, 10)->EncodePng()));
    // At x = 300 the image lies wholly right of the 200 wide screen, so a frame passes without its
    // pixels being needed. Moving it to 120 brings it into view.
    auto image = Add<RawImage>({300, 10, 50, 50}, Color::White());
    image->SetTexture(texture);
    Look();
    EXPECT_FALSE(texture->Content()->uploaded);
    image->Rect().SetAnchoredPosition({120, 10, 0});
    Look();
    EXPECT_TRUE(texture->Content()->uploaded);
}

TEST_F(PictureTest, LargePicturesAreAsSharpAsTheyAreShownLarge) {
    std::vector<Color32> stripes(1000 * 600);
    // Runs of 8 pixels alternate between black and white. A row holds 125 runs, an odd number, so
    // the next row starts with the other colour.
    for (size_t i = 0; i < stripes.size(); i++) stripes[i] = i / 8 % 2 == 0 ? Color32(0, 0, 0) : Color32(255, 255, 255);
    auto texture = New<Texture>();
    texture->SetPixels(1000, 600, stripes);
    ASSERT_TRUE(texture->DecodeLater(texture->EncodeJpeg(100)));
    // The two columns are 8 apart, so at full size they fall into neighbouring runs, here the
    // second and third, and differ strongly.
    auto contrast = [&](int y) { return std::abs(At(12, y).r - At(20, y).r); };

    // Ten picture pixels share each screen pixel in both directions, so black and white have to
    // blend into an even grey.
    auto small = Add<RawImage>({0, 0, 100, 60}, Color::White());
    small->SetTexture(texture);
    Look();
    EXPECT_LT(contrast(10), 30) << "two stripes in a pixel";
    // The same texture is now shown at full size too. What was enough for the small image is too
    // coarse here, so it has to become sharper while the small one stays even.
    auto whole = Add<RawImage>({0, 60, 1000, 600}, Color::White());
    whole->SetTexture(texture);
    Look();
    EXPECT_LT(contrast(10), 30);
    EXPECT_GT(contrast(80), 220) << "shown larger, beside the small one";
}

TEST_F(PictureTest, MasksCutToTheirShapeAndWithinEachOther) {
    // A picture whose left half is clear cuts by its pixels, a plain box by its edges.
    auto half = New<Texture>();
    std::vector<Color32> pixels(8, Color32(0, 0, 0, 0));
    // Four clear pixels, then four opaque ones. Stretched over 100 units they put the border at x
    // = 50, between the two points checked at 20 and 80.
    std::fill(pixels.begin() + 4, pixels.end(), Color32(0, 0, 0));
    half->SetPixels(8, 1, pixels);
    // The mask's own colour is clear, so it paints nothing itself, yet the picture's alpha still
    // decides what its children show.
    auto byPixels = Add({0, 0, 100, 100}, Color::Clear());
    byPixels->SetSprite(New<Sprite>(half));
    byPixels->Host().AddComponent<Mask>();
    auto byEdges = Add({0, 0, 200, 50}, Color::Blue(), &byPixels->Host());
    byEdges->Host().AddComponent<Mask>();
    auto turned = Add({0, 0, 200, 100}, Color::Red(), &byEdges->Host());
    Add({0, 60, 200, 20}, Color::Green());
    Look();
    EXPECT_EQ(At(20, 20), Color32(0, 0, 0)) << "clear in the mask's picture";
    EXPECT_EQ(At(80, 20), Color32(255, 0, 0));
    EXPECT_EQ(At(80, 55), Color32(0, 0, 0)) << "above the inner mask";
    EXPECT_EQ(At(120, 20), Color32(0, 0, 0)) << "right of the outer mask";
    EXPECT_EQ(At(20, 70), Color32(0, 255, 0)) << "what comes after is not cut";

    // Turned around its lower left corner, the red box has its lower side at a height of 80 *
    // tan(20°), about 29, where x is 80. The blue mask shows below that at y = 10, and red covers
    // it at 45.
    turned->Host().SetLocalRotation(Quaternion::Euler({0, 0, 20}));
    Look();
    EXPECT_EQ(At(80, 10), Color32(0, 0, 255));
    EXPECT_EQ(At(80, 45), Color32(255, 0, 0));
}

TEST_F(PictureTest, ACanvasBeforeACameraLooksLikeAnOverlay) {
    Add({0, 0, 200, 100}, Color::White());
    Add({10.4f, 10.4f, 50, 20}, Color::Blue());
    Add<CornerImage>({80.3f, 10, 60, 60}, Color::Red());
    Add<Words>({10.3f, 50.6f, 100, 30}, Color::Black());
    Look();
    auto overlay = picture;
    // The camera stands and looks askew on purpose: the canvas has to follow it, whatever its
    // place and direction. The fractions in the positions above make sure that both modes settle
    // edges on the same pixels.
    auto eye = Object("Eye")->AddComponent<Camera>();
    eye->Host().SetPosition({3, -2, 5});
    eye->Host().SetRotation(Quaternion::Euler({20, 130, 0}));
    canvas->SetWorldCamera(eye);
    canvas->SetMode(CanvasMode::Camera);
    Look();
    int different = 0;
    // Green alone is enough to compare, as the ground is white and blue, red and black have none
    // of it, so any edge that moves shows there. Differences of up to 12 are allowed for rounding.
    for (size_t i = 0; i < picture->Pixels().size(); i++)
        different += std::abs(picture->Pixels()[i].g - overlay->Pixels()[i].g) > 12;
    EXPECT_EQ(different, 0);
}

TEST_F(PictureTest, ACameraDrawsIntoATextureThatTheSameFrameShows) {
    auto eye = Object("Eye")->AddComponent<Camera>();
    eye->SetTarget(New<RenderTexture>(50.7f, 50));
    // Half clear blue, shown over a black screen, comes to half of 255, rounded to 128. So the
    // target has to keep its alpha as well as its colour.
    eye->SetBackground({0, 0, 1, 0.5f});
    auto world = Object("World")->AddComponent<Canvas>();
    world->SetMode(CanvasMode::World);
    world->Host().SetPosition({0, 0, 10});
    // The box begins in the middle of the canvas, straight ahead of the camera, and so fills the
    // upper right quarter of its view.
    Add({100, 50, 50, 50}, Color::Red(), &world->Host());
    Add<RawImage>({0, 0, 100, 100}, Color::White())->SetTexture(eye->Target());
    Look();
    EXPECT_EQ(picture->Width(), 200);
    EXPECT_EQ(At(25, 25), Color32(0, 0, 128)) << "over black";
    EXPECT_EQ(At(75, 75), Color32(255, 0, 0)) << "the upper right quarter, as the camera sees it";
    // Right of the image the screen stays black, because a camera with a target leaves the screen
    // itself alone.
    EXPECT_EQ(At(150, 50), Color32(0, 0, 0));
}

/// A floor that covers the lower half of what a camera sees, 5 units away.
struct Floor : SceneDrawer {
    // Reports a change once: reading the flag also clears it. It starts out true, so the first
    // question is answered with yes.
    bool HasChanged(const Camera&) override { return std::exchange(hasChanged, false); }
    void Draw(const Camera& camera, bool) override {
        // Clearing obeys the scissor, so a colour and a depth for a part of the view need no
        // shader or mesh. At a height of 100 the floor fills rows 0 to 49.
        glEnable(GL_SCISSOR_TEST);
        glScissor(0, 0, static_cast<int>(camera.PixelSize().x), static_cast<int>(camera.PixelSize().y) / 2);
        glClearColor(color.r, color.g, color.b, 1);
        // Projecting gives a depth from -1 to 1, while clearing expects 0 to 1, so a projected 0.5
        // becomes 0.75. This lets things 4 units away stand before the floor and things 6 away
        // vanish behind it.
        glClearDepthf((camera.Projection().Project({0, 0, 5}).z + 1) / 2);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        // Clear depth and scissor are state of the whole context. Left as they are, they would
        // spoil the next clearing done elsewhere.
        glClearDepthf(1);
        glDisable(GL_SCISSOR_TEST);
        count++;
    }
    bool IsEmpty() const override { return isEmpty; }
    Color color = Color::Green();
    bool hasChanged = true, isEmpty = false;
    int count = 0;
};

TEST_F(PictureTest, AnEmptyWorldBehindAPictureIsDrawnOnceItCanBeSeen) {
    auto floor = std::make_unique<Floor>();
    // The reference is taken before the pointer moves into the renderer, which owns the drawer
    // from then on.
    Floor& drawer = *floor;
    drawer.isEmpty = true;
    Renderer::SetSceneDrawer(std::move(floor));
    Object("Eye")->AddComponent<Camera>()->SetBackground(Color::Blue());
    auto texture = New<Texture>(2, 2);
    texture->SetPixels(2, 2, std::vector<Color32>(4, Color32(0, 255, 255)));
    auto cover = Add({0, 0, 200, 100}, Color::White());
    cover->SetSprite(New<Sprite>(texture));
    Look();
    EXPECT_EQ(At(75, 75), Color32(0, 255, 255));
    EXPECT_EQ(drawer.count, 0);
    // At half alpha the cyan cover lets the blue background through: green falls to 128 while blue
    // stays at 255. The camera's background is therefore needed from this frame on.
    cover->SetColor(Color::White().WithAlpha(0.5f));
    Look();
    EXPECT_EQ(At(75, 75), Color32(0, 128, 255));
    DestroyNow(&cover->Host());
    Look();
    EXPECT_EQ(At(75, 75), Color32(0, 0, 255));
}

TEST_F(PictureTest, TheInterfaceLiesOverWhatCamerasSeeAndSignsStandWithinIt) {
    auto floor = std::make_unique<Floor>();
    Floor& drawer = *floor;
    Renderer::SetSceneDrawer(std::move(floor));
    Object("Eye")->AddComponent<Camera>()->SetBackground(Color::Blue());
    Add({0, 0, 50, 100}, Color::White());
    // An offset on the screen grows with x divided by distance. The near sign spans 0/4 to 1/4 and
    // the far one 3/6 to 4/6, so they stand side by side, one before the floor at 5 and one behind
    // it.
    for (float distance : {4.0f, 6.0f}) {
        auto sign = Object("Sign")->AddComponent<Canvas>();
        sign->SetMode(CanvasMode::World);
        sign->Host().SetPosition({distance == 4 ? 0.0f : 3.0f, 0, distance});
        Add({100, 0, 1, 100}, Color::Red(), &sign->Host());
    }
    Look();
    EXPECT_EQ(At(25, 25), Color32(255, 255, 255));
    EXPECT_EQ(At(75, 25), Color32(0, 255, 0));
    EXPECT_EQ(At(75, 75), Color32(0, 0, 255));
    EXPECT_EQ(At(102, 25), Color32(255, 0, 0)) << "a sign before the floor";
    EXPECT_EQ(At(146, 75), Color32(255, 0, 0)) << "the upper half of one behind it";
    EXPECT_EQ(At(146, 25), Color32(0, 255, 0));
    drawer.color = Color::Yellow();
    // The drawer's colour is its own affair, so this flag is what tells the renderer to draw the
    // scene again.
    drawer.hasChanged = true;
    Look();
    EXPECT_EQ(At(75, 25), Color32(255, 235, 4));
    EXPECT_EQ(At(25, 25), Color32(255, 255, 255));

    auto volume = scene.Load<Volume>(R"({"components": [{"type": "Volume", "depthOfField": {"active": true}}]})");
    Look();
    // Row 49 is the floor's topmost. Its yellow has a blue of just 4, so more than 40 must have
    // come from the sky above.
    EXPECT_GT(At(75, 49).b, 40) << "where the floor ends, its colour and the sky's flow into each other";
    EXPECT_EQ(At(49, 25), Color32(255, 255, 255)) << "the interface stays sharp";
    volume->GetDepthOfField()->active = false;
    Look();
    EXPECT_EQ(At(75, 49), Color32(255, 235, 4));
}

TEST_F(PictureTest, ShownPixelsOutliveTheirTextureAndFollowItsChanges) {
    auto texture = New<Texture>();
    texture->SetPixels(1, 1, std::vector{Color32(255, 0, 0)});
    auto image = Add({0, 0, 50, 50}, Color::White());
    image->SetSprite(New<Sprite>(texture));
    Look();
    EXPECT_EQ(At(25, 25), Color32(255, 0, 0));
    // The same texture changes its size along with its colour, so room kept for one pixel no
    // longer fits.
    texture->SetPixels(2, 2, std::vector<Color32>(4, Color32(0, 255, 0)));
    Look();
    EXPECT_EQ(At(25, 25), Color32(0, 255, 0));
    Destroy(texture);
    Destroy(image->GetSprite());
    Step();
    // A frame has passed with texture and sprite destroyed. Growing the image to 60 makes (55, 55)
    // a newly covered pixel, which can be green only if the pixels were kept for it.
    image->Rect().SetSizeDelta({60, 60});
    Look();
    EXPECT_EQ(At(55, 55), Color32(0, 255, 0));

    auto frame = Add<RawImage>({100, 0, 50, 50}, Color::White());
    for (Color color : {Color::Red(), Color::Blue()}) {
        auto next = New<Texture>();
        next->SetPixels(1, 1, std::vector<Color32>{color});
        frame->SetTexture(next);
        Look();
        EXPECT_EQ(At(125, 25), Color32(color)) << "a new texture, and nothing else";
    }
}

TEST_F(PictureTest, TextsShowWhateverRoomTheirGlyphsNeed) {
    Add<Words>({10, 5, 150, 30}, Color::Yellow()); // stays where it was drawn first, while that grows
    std::vector<Ref<Texture>> pictures;
    // The page grows twice and then returns to its first size. White words are added fresh on each
    // page, while the yellow ones live through all the turns.
    for (int size : {1024, 2048, 4096, 1024}) {
        GlyphAtlas::Shared().TurnPage(size);
        auto words = Add<Words>({10, 40, 150, 40}, Color::White());
        Look();
        pictures.push_back(picture);
        DestroyNow(&words->Host());
        EXPECT_TRUE(std::ranges::equal(picture->Pixels(), pictures[0]->Pixels())) << size;
    }
    // Equal pictures could also be equally empty, so this makes sure that there is text in them.
    EXPECT_GT(std::ranges::count_if(picture->Pixels(), [](Color32 color) { return color.r > 128; }), 50);
}

TEST_F(PictureTest, ChangesWrittenInPlaceLookLikeAFreshPicture) {
    Add({0, 0, 200, 100}, Color::White());
    auto view = Add({0, 0, 120, 100}, Color::Yellow());
    view->Host().AddComponent<Mask>();
    std::vector<Ref<Words>> words;
    // The words start at x = 5, 45, 85 and 125 in a mask 120 wide: the third may reach over its
    // edge and the fourth lies outside of it.
    for (int i = 0; i < 4; i++)
        words.push_back(Add<Words>({5 + i * 40.0f, 70 - i * 22.0f, 60, 22}, Color::Black(), &view->Host()));
    auto box = Add({130, 10, 40, 40}, Color::Red());
    Look();
    const char* texts[] = {"", "Hi", "Gloves in hand", "Hand gloves, and a text that is longer than all before"};
    for (int round = 0; round < 4; round++) {
        for (int i = 0; i < 4; i++) {
            // Over four rounds each of the words gets each of the texts, so meshes vanish, grow
            // and shrink in different places.
            words[i]->text = texts[(i + round) % 4];
            words[i]->SetDirty();
        }
        box->SetColor({0, 0, round / 4.0f, 1});
        box->SetTintAlpha(round == 2 ? 0.0f : 0.5f);
        Look();
        auto inPlace = picture;
        // Discards what was updated in place, so the next look gives the picture to compare with.
        DisplayList::Touch();
        Look();
        EXPECT_TRUE(std::ranges::equal(inPlace->Pixels(), picture->Pixels())) << round;
    }
}

TEST_F(PictureTest, DrawingOnlyWhatHasChangedLooksLikeAFreshPicture) {
    Screen::Resize(400, 300);
    // A fixed seed repeats the same run, so a round that fails can be reached again.
    std::mt19937 random(7);
    auto pick = [&](int count) { return static_cast<int>(random() % count); };
    auto color = [&] { return Color{pick(5) / 4.0f, pick(5) / 4.0f, pick(5) / 4.0f, pick(3) ? 1 : 0.5f}; };
    // Boxes may begin up to 40 outside the left or lower edge and reach over the others. The width
    // comes in quarters and may be 0.
    auto place = [&] {
        return Rect{pick(400) - 40.0f, pick(300) - 40.0f, pick(150) + pick(4) / 4.0f, 5.0f + pick(150)};
    };
    auto ring = New<Texture>();
    std::vector<Color32> pixels(32 * 32);
    // Opaque apart from the nine lowest rows and nine leftmost columns, where alpha climbs in
    // steps of 32: column 3 has 96. Such partly clear pixels show when something is blended twice
    // or not at all.
    for (int i = 0; i < 32 * 32; i++) pixels[i] = Color32(255, 255, 255, i % 32 > 8 && i / 32 > 8 ? 255 : i % 8 * 32);
    ring->SetPixels(32, 32, pixels);
    auto sprite = New<Sprite>(ring);

    std::vector<Ref<Graphic>> graphics{Add({0, 0, 400, 300}, Color::White())};
    for (int i = 0; i < 60; i++) {
        // Picks among the graphics made so far, of which there are i + 1, so the tree grows
        // without a cycle.
        auto parent = Ref(&graphics[pick(i + 1)]->Host());
        Ref<Graphic> graphic;
        if (i % 4 == 0) graphic = Add<CornerImage>(place(), color(), parent);
        else if (i % 4 == 1) graphic = Add<Words>(place(), color(), parent);
        else graphic = Add(place(), color(), parent);
        if (auto* image = As<Image>(graphic.Get()); image && i % 3 == 2) image->SetSprite(sprite);
        if (i % 6 == 0) graphic->Host().AddComponent<Mask>();
        graphics.push_back(graphic);
    }
    for (int round = 0; round < 300; round++) {
        // Makes one to three changes before each look, so that changes also meet within a frame.
        for (int change = pick(3); change >= 0; change--) {
            auto& graphic = *graphics[pick(graphics.size())];
            auto& object = graphic.Host();
            switch (pick(9)) {
                case 0:
                    graphic.SetColor(color());
                    break;
                case 1:
                    graphic.SetTintAlpha(pick(3) / 2.0f);
                    break;
                case 2:
                    graphic.Rect().SetAnchoredPosition(place().Min());
                    break;
                case 3:
                    graphic.Rect().SetSizeDelta(place().Size());
                    break;
                case 4:
                    object.SetSiblingIndex(pick(3));
                    break;
                case 5:
                    object.SetActive(!object.IsActive());
                    break;
                case 6:
                    object.SetLocalRotation(Quaternion::Euler({0, 0, pick(2) * 30.0f}));
                    break;
                case 7:
                    object.GetOrAddComponent<CanvasGroup>()->SetAlpha(pick(3) / 2.0f);
                    break;
                case 8:
                    // Graphics with a mask switch it on or off, and the others move below the
                    // ground. The ground itself keeps its parent, as it must not become its own
                    // child.
                    if (auto mask = object.GetComponent<Mask>()) mask->SetEnabled(!mask->IsEnabled());
                    else object.SetParent(graphics[0] == &graphic ? object.Parent() : &graphics[0]->Host());
                    break;
            }
        }
        Look();
        auto changed = picture;
        // Forces a full redraw of the same state. The assertion ends the test at the first
        // difference, since later rounds build on the same tree.
        Renderer::DrawAgain();
        Look();
        ASSERT_TRUE(std::ranges::equal(changed->Pixels(), picture->Pixels())) << "after change " << round;
    }
}

TEST_F(PictureTest, APictureBetweenFramesLeavesNothingBehind) {
    auto box = Add({0, 0, 40, 40}, Color::White());
    Look();
    box->Rect().SetSizeDelta({20, 20});
    box->SetColor(Color::Red());
    // Taken without a frame, while the box is small and red. The box then gets back the size of
    // the last frame, so (30, 30) turns red only if the next frame does not mistake it for
    // unchanged.
    Renderer::TakePicture();
    box->Rect().SetSizeDelta({40, 40});
    Look();
    EXPECT_EQ(At(30, 30), Color32(255, 0, 0));
}

TEST_F(PictureTest, AMenuOfFiveHundredPicturesAndTextsTakesFewDrawCalls) {
    Screen::Resize(1080, 1920);
    for (int i = 0; i < 250; i++) {
        auto texture = New<Texture>();
        // Sides run from 16 to 75, so the pictures have many sizes and cannot share one fixed cell
        // by accident. Each colour tells which picture it is.
        int side = 16 + i % 60;
        std::vector<Color32> pixels(side * side, Color32(i, 255 - i, 128));
        texture->SetPixels(side, side, pixels);
        float x = 20 + i % 10 * 105.0f, y = 20 + i / 10 * 75.0f;
        Add({x, y, 60, 60}, Color::White())->SetSprite(New<Sprite>(texture));
        Add<Words>({x + 10, y + 10, 90, 30}, Color::White())->text = std::to_string(i) + "\u00e9";
    }
    Look();
    // Pictures and texts alternate and each text lies over its picture, so a call for each texture
    // would come to hundreds.
    EXPECT_LE(UiPainter::DrawCalls(), 10);
    // Column 5 of row 7 is picture 75, hence the colour (75, 180, 128). The 2 units inwards stay
    // clear of the text, which begins at 10.
    EXPECT_EQ(At(20 + 5 * 105 + 2, 20 + 7 * 75 + 2), Color32(75, 180, 128));
}

TEST_F(PictureTest, WhatLeavesAMaskShowsWhole) {
    auto ring = Add<CornerImage>({10, 10, 20, 20}, Color::White());
    ring->SetBorderWidth(4);
    auto mask = ring->Host().AddComponent<Mask>();
    // The child's place counts from the ring's corner, so it covers 10 to 60 on the screen. (45,
    // 45) lies in it but outside the ring, which ends at 30.
    Add({0, 0, 50, 50}, Color::Red(), &ring->Host());
    Look();
    EXPECT_EQ(At(45, 45), Color32(0, 0, 0));
    for (bool isMasked : {false, true}) {
        mask->SetEnabled(isMasked);
        Look();
        EXPECT_EQ(At(45, 45).r, isMasked ? 0 : 255);
    }
}

TEST_F(PictureTest, AnotherPictureShowsHoweverOftenTheTwoHaveChangedBefore) {
    auto image = Add<RawImage>({0, 0, 50, 50}, Color::White());
    auto paint = [](const Ref<Texture>& texture, Color32 color) { texture->SetPixels(1, 1, {&color, 1}); };
    auto old = New<Texture>(), next = New<Texture>();
    // The old texture is painted twice and the next one once, so the switch must be noticed by
    // which texture it is, not by a count of changes.
    paint(old, {0, 0, 255});
    paint(old, {255, 0, 0});
    paint(next, {0, 255, 0});
    image->SetTexture(old);
    Look();
    EXPECT_EQ(At(25, 25), Color32(255, 0, 0));
    image->SetTexture(next);
    Look();
    EXPECT_EQ(At(25, 25), Color32(0, 255, 0));
}

}

}
