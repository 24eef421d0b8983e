/*
 * Draws small scenes into a picture of 400 × 300 pixels and compares its colours with what
 * geometry and light predict. SolidPictureTest sets up the camera, AddBox and the tests themselves
 * fill the scene, Look or Run has it drawn, and Seen reads a pixel of the last Look by its place
 * in units. Some tests let the picture grow out of many small changes and then call
 * ExpectSameAnew, which demands the same pixels from a complete drawing. SunTest adds a ground, a
 * post and a sun for light and shadow.
 */
#include <random>

#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Renderer.h"
#include "engine/resources/Resources.h"
#include "engine/solid/Light.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/solid/SkinnedMesh.h"
#include "engine/solid/SolidStage.h"
#include "engine/solid/SolidTypes.h"
#include "engine/solid/SolidWorld.h"
#include "engine/solid/SpriteRenderer.h"
#include "engine/time/Clock.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/RawImage.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// A camera at the origin that sees 4 × 3 units, 100 pixels to each; at the depth of 10 units stands whatever a test
/// puts there.
struct SolidPictureTest : ScreenTest {
    SolidPictureTest() {
        AddSolidTypes();
        camera = Object("Eye")->AddComponent<Camera>();
        camera->SetOrthographic(true);
        // This is half the height, so 3 units fill the 300 pixels.
        camera->SetOrthographicSize(1.5f);
        camera->SetBackground(Color::Black());
        Light::SetAmbientColor(Color::White());
    }

    // The place counts from 0, 0, 10, so a negative z is nearer to the camera. The surface is
    // unlit, which lets tests compare its exact colour; those about light have to give the box
    // another material or surface.
    Ref<MeshRenderer> AddBox(Vector3 place, Color color, Vector3 size = {1, 1, 1}) {
        auto box = Object("Box")->AddComponent<MeshRenderer>();
        box->Host().SetPosition(place + Vector3{0, 0, 10});
        box->SetMesh(New<BoxMesh>(size));
        auto material = New<Material>();
        material->SetSurface({.color = color, .isLit = false});
        box->ShareMaterials({material});
        return box;
    }
    /// Of the last look, at a place in units.
    Color32 Seen(float x, float y) const {
        // The middle of the picture is 0, 0; a place of -0.5, 0 is the pixel 150, 150.
        return At(static_cast<int>(200 + x * 100), static_cast<int>(150 + y * 100));
    }
    /// What was drawn piece by piece until now looks as when all is drawn at once.
    void ExpectSameAnew(const std::string& change) {
        // Moving the camera away and back makes everything be drawn again, and the check in
        // between proves that the picture did follow. The camera ends at the origin, so this suits
        // only tests that have it there.
        auto pixels = [&] { return Look().Content()->bitmap.colors; };
        auto alone = pixels();
        camera->Host().SetPosition({0.5f, 0, 0});
        EXPECT_NE(pixels(), alone);
        camera->Host().SetPosition({});
        auto all = pixels();
        int different = 0;
        for (size_t i = 0; i < all.size(); i++) different += all[i] != alone[i];
        EXPECT_EQ(different, 0) << change;
    }
    static Ref<Texture> Stripes(Color32 left, Color32 right) {
        auto texture = New<Texture>();
        // In each row the columns 0 to 31 keep the left colour and 32 to 63 get the right one.
        std::vector<Color32> pixels(64 * 64, left);
        for (size_t i = 0; i < pixels.size(); i++)
            if (i % 64 >= 32) pixels[i] = right;
        texture->SetPixels(64, 64, pixels);
        return texture;
    }

    Ref<Camera> camera;
};

constexpr Color32 Red(255, 0, 0), Green(0, 255, 0), Blue(0, 0, 255), Black(0, 0, 0);

TEST_F(SolidPictureTest, WhatIsNearerHidesWhatIsBehindIt) {
    // Red reaches from -0.7 to 0.3 and green from -0.3 to 0.7, so both cover 0, where green is 2
    // units nearer.
    AddBox({-0.2f, 0, 2}, Color::Red());
    AddBox({0.2f, 0, 0}, Color::Green());
    Look();
    EXPECT_EQ(Seen(-0.5f, 0), Red);
    EXPECT_EQ(Seen(0, 0), Green);
    EXPECT_EQ(Seen(1, 0), Black);
}

TEST_F(SolidPictureTest, TheThinEdgeOfALongPavementKeepsItsColour) {
    const Color grey{0.84f, 0.82f, 0.79f, 1};
    camera->SetOrthographic(false);
    // The background has the colour of the unlit pavement, so a pixel of any other colour can only
    // come from a wrongly drawn edge.
    camera->SetBackground(grey);
    AddBox({0, -1.6f, -5}, grey, {80, 0.02f, 3});
    for (int turn = 0; turn < 90; turn += 3) {
        camera->Host().SetRotation(Quaternion::Euler({0, static_cast<float>(turn), 0}));
        Look();
        int strange = 0;
        for (int x = 0; x < 400; x++)
            for (int y = 0; y < 300; y++) strange += At(x, y) != Color32(grey);
        EXPECT_EQ(strange, 0) << turn;
    }
}

TEST_F(SolidPictureTest, WhoWalksThroughTheViewIsNotSeenFromInside) {
    camera->SetOrthographic(false);
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    // The background is black, so whatever isn't black counts as a part of Ken.
    auto countSeen = [&](float distance) {
        ken->SetPosition({0, -1.5f, distance});
        Look();
        int seen = 0;
        for (int x = 0; x < 400; x++)
            for (int y = 0; y < 300; y++) seen += At(x, y) != Black;
        return seen;
    };
    countSeen(2);
    EXPECT_GT(countSeen(1.5f), 1000);
    // At this distance the camera would be within the body, so it has to vanish as a whole instead
    // of showing its inner sides.
    EXPECT_EQ(countSeen(0.1f), 0);
}

TEST_F(SolidPictureTest, WhoHasLeftThePictureIsNoLongerSeenThere) {
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    ken->SetPosition({0, -1, 10});
    Look();
    EXPECT_NE(Seen(0, 0), Black);
    ken->SetPosition({-30, -1, 10});
    Look();
    EXPECT_EQ(Seen(0, 0), Black);
}

/// Such as a shine in the dark, or teeth that come through the lip.
TEST_F(SolidPictureTest, PeopleWhoSpeakHaveNoGreySpecksInTheirMouths) {
    constexpr Vector3 mouth{0, 1.471f, 0.12f};
    // Now 0.07 units fill the height, so the picture shows little more than the mouth.
    camera->SetOrthographicSize(0.035f);
    Light::SetAmbientColor({0.5f, 0.5f, 0.5f, 1});
    auto sun = Object("Sun")->AddComponent<Light>();
    sun->SetColor({0.7f, 0.7f, 0.7f, 1});
    sun->Host().SetRotation(Quaternion::Euler({40, -30, 0}));
    // Walter's moustache is white.
    for (std::string name : {"Amira", "Grace", "Jonas", "Ken", "Mia", "Petter", "Ruth", "BaseMeshF", "BaseMeshM"}) {
        auto person = Instantiate(Resources::Load<SceneObject>("Models/People/" + name));
        auto face = person->FindBelow<SkinnedMesh>();
        face->SetWeight(*face->ShapeIndex("Smile"), 70);
        for (auto* sound : {"MouthA", "MouthO"}) {
            face->SetWeight(*face->ShapeIndex(sound), 75);
            for (float turn : {-35.0f, 0.0f}) {
                person->SetRotation(Quaternion::Euler({0, 180 + turn, 0}));
                // Shifts the person by the way from where the mouth is now to 0, 0, 10. The
                // rotation has to be set before, because ToWorld depends on it.
                person->SetPosition(person->Position() + Vector3{0, 0, 10} - person->ToWorld(mouth));
                Look();
                int grey = 0;
                for (int x = 0; x < 400; x++)
                    for (int y = 0; y < 300; y++) {
                        const Color32 seen = At(x, y);
                        // Counts bright pixels that have hardly more red than green or blue: 200,
                        // 190, 185 differs by 15 and counts, while skin of 200, 150, 120 differs
                        // by 80 and doesn't.
                        grey += seen.r > 80 && seen.r - std::min(seen.g, seen.b) < 30;
                    }
                EXPECT_LT(grey, 20) << name << ", " << sound << ", turned by " << turn;
            }
            // Smile stays on, but each sound has to go before the next one, or their shapes would
            // add up.
            face->SetWeight(*face->ShapeIndex(sound), 0);
        }
        DestroyNow(person);
    }
}

TEST_F(SolidPictureTest, WhoStirsTakesAPictureOnlyWhenThatCanBeSeen) {
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    ken->SetPosition({0, -1, 10});
    auto head = ken->Find("Root/Hips/Spine/Chest/Neck/Head");
    Run(1);
    int pictures = 0;
    Renderer::SetPresent([&] { pictures++; });
    auto picturesOfASecond = [&](float pixelsAtOnce) {
        pictures = 0;
        for (int i = 0; i < 60; i++) {
            // There are 100 pixels to a unit, so 2 pixels are 0.02 units. The head moves on from
            // where the last call left it.
            head->SetPosition(head->Position() + Vector3{pixelsAtOnce / 100, 0, 0});
            Step();
        }
        return pictures;
    };
    // The first call lets pictures of earlier changes run out, and its count is ignored; the same
    // is done below after each change of the scene.
    picturesOfASecond(0);
    EXPECT_EQ(picturesOfASecond(0), 0);
    // Slow movement is gathered up: 0.25 pixels a step make 15 in 60 steps, and 10 pictures of
    // them. At 2 pixels a step every fourth one gets a picture, and at 13 each does.
    EXPECT_NEAR(picturesOfASecond(0.25f), 10, 1) << "someone who breathes";
    EXPECT_NEAR(picturesOfASecond(2), 15, 1) << "a gesture in the back";
    EXPECT_EQ(picturesOfASecond(13), 60);
    auto panel = ShowImage("Panel", {}, {}, {400, 300});
    picturesOfASecond(0);
    EXPECT_EQ(picturesOfASecond(2), 0) << "behind a panel";
    DestroyNow(Ref(&panel->Host()));
    ken->SetPosition({-30, -1, 10});
    picturesOfASecond(0);
    EXPECT_EQ(picturesOfASecond(2), 0) << "outside the picture";
    // The callback refers to a local variable, so it has to go before the test ends.
    Renderer::SetPresent(nullptr);
}

TEST_F(SolidPictureTest, ThingsMoveHideAndChangeTheirColoursAfterTheyHaveStoodStill) {
    auto box = AddBox({}, Color::Red()), other = AddBox({1.2f, 0, 0}, Color::Red());
    // Both boxes now use one material. Materials() below gives box a copy of its own, so its new
    // colour doesn't reach other, and a property that the material doesn't know changes nothing.
    other->ShareMaterials(box->SharedMaterials());
    // Several looks without a change let the boxes come to rest, which is the state that the later
    // changes have to break up.
    for (int i = 0; i < 5; i++) Look();

    box->Materials().at(0)->SetColor("_BaseColor", Color::Green());
    box->Materials().at(0)->SetColor("_Unknown", Color::Blue());
    Look();
    EXPECT_EQ(Seen(0, 0), Green);
    EXPECT_EQ(Seen(1.2f, 0), Red) << "which had the same material";

    box->Host().SetPosition({-1, 0, 10});
    Look();
    EXPECT_EQ(Seen(0, 0), Black);
    EXPECT_EQ(Seen(-1, 0), Green);

    other->SetEnabled(false);
    Look();
    EXPECT_EQ(Seen(1.2f, 0), Black);
    DestroyNow(Ref(&box->Host()));
    Run(1); // long enough for the room to be lit anew
    Look();
    EXPECT_EQ(Seen(-1, 0), Black);

    other->SetEnabled(true);
    Look();
    EXPECT_EQ(Seen(1.2f, 0), Red) << "which comes back to its old place";
}

TEST_F(SolidPictureTest, TexturesShowUprightAndOutliveWhoeverDestroysThem) {
    auto wall = AddBox({}, Color::White());
    auto texture = Stripes(Red, Blue);
    wall->Materials().at(0)->SetTexture("_MainTex", texture);
    // The material is still in use, so what it shows has to last beyond the texture object.
    DestroyNow(texture);
    Look();
    EXPECT_EQ(Seen(-0.25f, 0), Red);
    EXPECT_EQ(Seen(0.25f, 0), Blue);
    wall->Materials().at(0)->SetMainTexture(nullptr);
    Look();
    EXPECT_EQ(Seen(0.25f, 0), Color32(255, 255, 255));
}

TEST_F(SolidPictureTest, SeeThroughThingsMixWithWhatIsBehindThemFromAllSides) {
    // Blue at half strength over green gives 128 of each; red at half strength over that gives 128
    // red, 64 blue and 64 green. Red was added first, so drawing in the order of adding would end
    // with blue on top and swap the first two numbers.
    for (float depth : {0.0f, 2.0f}) { // the farther one was added last
        auto glass = AddBox({0, 0, depth}, depth == 0 ? Color::Red() : Color::Blue());
        auto surface = glass->Materials().at(0)->GetSurface();
        surface.isSeeThrough = true;
        surface.color.a = 0.5f;
        glass->Materials().at(0)->SetSurface(surface);
    }
    AddBox({0, 0, 4}, Color::Green());
    Look();
    EXPECT_NEAR(Seen(0, 0).r, 128, 3);
    EXPECT_NEAR(Seen(0, 0).b, 64, 3);
    EXPECT_NEAR(Seen(0, 0).g, 64, 3);
}

TEST_F(SolidPictureTest, SpritesStandInTheWorldAndAreSeenFromBehindToo) {
    auto sprite = Object("Icon")->AddComponent<SpriteRenderer>();
    // With 64 pixels to a unit the sprite is one unit wide, and its pivot at the left edge makes
    // it reach from 0 to 1.
    sprite->SetSprite(New<Sprite>(Stripes(Red, Color32(255, 255, 255)), Vector2{0, 0.5f}, 64));
    sprite->Host().SetPosition({0, 0, 10});
    Look();
    EXPECT_EQ(Seen(0.25f, 0), Red);
    EXPECT_EQ(Seen(-0.25f, 0), Black) << "left of its pivot";
    sprite->SetColor(Color::Green());
    // Turned about its pivot, it reaches from 0 to -1 with the red half next to 0. Colours are
    // multiplied, so white becomes green and red becomes black.
    sprite->Host().SetLocalEulerAngles({0, 180, 0});
    Look();
    EXPECT_EQ(Seen(-0.75f, 0), Green);
    EXPECT_EQ(Seen(-0.25f, 0), Black) << "red in green light";
    AddBox({-0.75f, 0, -2}, Color::Blue(), {0.4f, 0.4f, 0.4f});
    Look();
    EXPECT_EQ(Seen(-0.75f, 0), Blue);
}

TEST_F(SolidPictureTest, CamerasDrawOverEachOtherByDepthAndIntoTextures) {
    AddBox({}, Color::Red());
    // Looks from above, over the picture of the first.
    auto second = Object("Second")->AddComponent<Camera>();
    second->SetOrthographic(true);
    // Twice the size means 50 pixels to a unit. Seen from x = 3 the box lies 3 units to the left,
    // which is 150 pixels, so it shows at -1.5. The clear background leaves the first camera's
    // picture in place.
    second->SetOrthographicSize(3);
    second->SetDepth(1);
    second->SetBackground(Color::Clear());
    second->Host().SetPosition({3, 0, 0});
    Look();
    EXPECT_EQ(Seen(0, 0), Red);
    EXPECT_EQ(Seen(-1.5f, 0), Red) << "as the second camera sees it";

    auto target = New<RenderTexture>(100, 100, 24);
    // From here on the second camera no longer draws on the screen, so its box at -1.5 goes. The
    // texture's middle stays empty until the camera moves back in front of the box.
    second->SetTarget(target);
    auto view = Show<RawImage>(R"({"name": "View", "components": ["RawImage"]})");
    view->Rect().SetAnchoredPosition({100, 0});
    view->SetTexture(target);
    Look();
    EXPECT_EQ(Seen(-1.5f, 0), Black);
    EXPECT_EQ(Seen(1, 0), Black);
    second->Host().SetPosition({});
    Look();
    EXPECT_EQ(Seen(1, 0), Red) << "in the texture";
    EXPECT_EQ(Seen(0.55f, 0.4f), Black) << "where it is clear";
}

TEST_F(SolidPictureTest, WhatIsDrawnAloneLooksAsWhenAllIsDrawnAnew) {
    AddBox({0, 0, 4}, Color::Blue(), {3, 1, 1});
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    ken->SetPosition({0, -1, 10});
    auto sign = Object("Sign")->AddComponent<Canvas>();
    sign->SetMode(CanvasMode::World);
    sign->Host().SetPosition({-1, 0, 9});
    auto dot = ShowImage("Dot", &sign->Host(), {}, {0.4f, 0.4f});
    Ref<Image> panel;
    int pictures = 0;
    Renderer::SetPresent([&] { pictures++; });
    Run(1);
    auto expectSame = [&](const char* change) {
        // Gives the change time to be drawn in the usual way, before the comparison draws all of
        // it again.
        Run(0.2);
        ExpectSameAnew(change);
    };
    expectSame("at first");
    ken->SetPosition({0.3f, -1, 10});
    expectSame("someone moved");
    dot->SetColor(Color::Red());
    Look();
    EXPECT_EQ(Seen(-1, 0), Red) << "on a canvas in the world";
    expectSame("a canvas in the world has another colour");
    // Only 0.1 before Ken's middle, so parts of him lie before the canvas and parts behind it.
    sign->Host().SetPosition({0.3f, 0, 9.9f});
    expectSame("it stands within someone");
    panel = ShowImage("Panel", {}, {}, {200, 300});
    Run(0.2);
    ken->SetPosition({-0.3f, -1, 10});
    expectSame("someone moved behind a panel");
    DestroyNow(Ref(&panel->Host()));
    expectSame("the panel has gone");

    sign->Host().SetPosition({9, 0, 9});
    Run(0.2);
    // Reset only now, so that the picture for the sign's own departure isn't counted. The new
    // colour takes no picture while out of sight, but has to be there once the sign returns.
    pictures = 0;
    dot->SetColor(Color::Green());
    Run(0.2);
    EXPECT_EQ(pictures, 0) << "out of sight";
    sign->Host().SetPosition({-1, 0, 9});
    Look();
    EXPECT_EQ(Seen(-1, 0), Green);
    Renderer::SetPresent(nullptr);
}

/// What panels hide isn't drawn until they let it be seen.
TEST_F(SolidPictureTest, PeopleMoveBehindPanelsThatComeAndGo) {
    AddBox({0, 0, 4}, Color::Blue(), {3, 1, 1});
    std::vector<Ref<SceneObject>> people;
    for (auto* name : {"Models/People/Ken", "Models/People/Mia"})
        people.push_back(Instantiate(Resources::Load<SceneObject>(name)));
    std::vector<Ref<CornerImage>> panels;
    for (int i = 0; i < 4; i++) {
        panels.push_back(Object("Panel", &canvas->Host())->AddComponent<CornerImage>());
        panels.back()->SetUniform(16);
    }
    Renderer::SetPresent([] {});
    // A fixed seed, and plain remainders instead of a distribution, give the same course in each
    // run, so a failing round can be repeated.
    std::mt19937 random(1);
    auto upTo = [&](int most) { return static_cast<float>(random() % most); };
    for (int round = 0; round < 40; round++) {
        people[round % 2]->SetPosition({upTo(200) / 100 - 1, -1 - upTo(50) / 100, 10});
        auto& panel = *panels[random() % panels.size()];
        panel.Rect().SetAnchoredPosition({upTo(300) - 150, upTo(200) - 100});
        panel.Rect().SetSizeDelta({upTo(300), upTo(200)});
        panel.Host().SetActive(random() % 4 > 0);
        Run(0.05);
        // Compares after rounds 3, 7, 11 and so on, so that four changes of people and panels can
        // pile up in between.
        if (round % 4 == 3) ExpectSameAnew("round " + std::to_string(round));
    }
    Renderer::SetPresent(nullptr);
}

TEST_F(SolidPictureTest, PeopleStirBehindAnInterfaceThatRests) {
    AddBox({0, 0, 4}, Color::Blue(), {3, 1, 1});
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    auto panel = ShowImage("Panel", {}, {}, {150, 300});
    Renderer::SetPresent([] {});
    auto expectSame = [&](const char* change) {
        for (int i = 0; i < 12; i++) {
            // Ken goes through four places, 0 to 0.3, again and again while the panel stays as it
            // is, so only what lies behind it changes.
            ken->SetPosition({static_cast<float>(i % 4) / 10, -1, 10});
            Run(0.05);
        }
        ExpectSameAnew(change);
    };
    panel->SetColor({1, 0, 0, 0.3f});
    expectSame("behind a clear panel");
    panel->SetColor({0, 1, 0, 0.6f});
    expectSame("it has another colour");
    panel->Rect().SetAnchoredPosition({40, 20});
    expectSame("it has moved");
    DestroyNow(Ref(&panel->Host()));
    expectSame("it has gone");
    Renderer::SetPresent(nullptr);
}

/// From above: a post on the ground, in the light of a sun from the left.
struct SunTest : SolidPictureTest {
    // The three members below are made after the base has set up the camera and before this body
    // runs, so they can be used here. The new materials replace the unlit ones of AddBox, which
    // would show no shadows.
    SunTest() {
        camera->Host().SetPosition({0, 10, 10});
        camera->Host().SetLocalEulerAngles({90, 0, 0});
        for (auto& each : {ground, post}) {
            auto material = New<Material>();
            material->SetColor(Color::Gray());
            each->ShareMaterials({material});
        }
        Light::SetAmbientColor(Color::Gray());
        // The light falls to the right at 45 degrees. The post's middle is 0.95 above the top of
        // the ground, so its shadow lies 0.95 to the right. Seen from above, the picture's y is
        // the world's z less 10.
        sun->Host().SetLocalEulerAngles({45, 90, 0});
    }
    Ref<MeshRenderer> ground = AddBox({0, -1, 0}, Color::White(), {3.8f, 0.1f, 2.8f});
    Ref<MeshRenderer> post = AddBox({0, 0, 0}, Color::White(), {0.2f, 0.2f, 0.2f});
    Ref<Light> sun = Object("Sun")->AddComponent<Light>();
};

TEST_F(SunTest, WhatIsLitPieceByPieceBehindACoverLooksAsWhenLitAtOnce) {
    auto cover = ShowImage("Cover", {}, {}, {400, 300});
    Renderer::SetPresent([] {});
    // It is static so that the lambda can use it without capturing anything.
    static std::atomic<int> seconds = 0;
    Clock::SetRealTime([] { return seconds++; }); // so no frame has time for more than one piece
    for (int i = 0; i < 200; i++) {
        // Moves the post while the light is still being worked out in pieces, so what was done for
        // its old place has to be done again.
        if (i == 10) post->Host().SetPosition({0, 0, 11});
        Step();
    }
    Renderer::SetPresent(nullptr);
    DestroyNow(Ref(&cover->Host()));
    auto pixels = [&] { return Look().Content()->bitmap.colors; };
    auto inPieces = pixels();
    EXPECT_LT(Seen(0.95f, 1).r, Seen(0.95f, 0).r - 20);
    // Turning the sun away and back makes the light be worked out anew, this time at once, for
    // comparison with the pieces.
    sun->Host().SetLocalEulerAngles({45, -90, 0});
    Look();
    sun->Host().SetLocalEulerAngles({45, 90, 0});
    EXPECT_EQ(pixels(), inPieces);
}

TEST_F(SunTest, WhatHoversDoesNotHoldUpTheLightOfTheRest) {
    SolidWorld world;
    for (int i = 0; i < 20; i++) {
        // The post moves before each Follow and never rests. If each such move made the room
        // stale, it would have to be built over and over.
        post->Host().SetPosition({0, 0, static_cast<float>(i) / 100});
        world.Follow();
        if (world.IsRoomStale()) world.BuildRoom(INFINITY);
    }
    EXPECT_FALSE(world.IsRoomStale());
}

TEST_F(SunTest, TheProcessorDrawsWhatTheDriverWould) {
    camera->SetOrthographic(false);
    camera->Host().SetPosition({0, 1, 8});
    camera->Host().SetLocalEulerAngles({10, 0, 0});
    auto ken = Instantiate(Resources::Load<SceneObject>("Models/People/Ken"));
    ken->SetPosition({0.3f, -0.5f, 11});
    AddBox({0, -1, 0}, Color::White(), {20, 1, 20})->Materials().at(0)->SetSurface({.color = Color::White()});
    AddBox({-0.6f, 0.2f, 1}, Color::Green(), {0.5f, 2, 0.5f})->Materials().at(0)->SetSurface({.color = Color::Green()});
    AddBox({0.2f, 0.5f, -0.5f}, {})->Materials().at(0)->SetSurface({.color = {0, 0, 1, 0.3f}, .isSeeThrough = true});
    // One above the other: seen from near, from far, and half behind the green box.
    for (float depth : {9.0f, 16.0f, 10.9f}) {
        auto sprite = Object("Sprite")->AddComponent<SpriteRenderer>();
        sprite->SetSprite(New<Sprite>(Stripes(Red, Color32(0, 0, 255, 120)), Vector2{0.5f, 0.5f}, 16));
        sprite->SetColor({1, 0.5f, 1, 0.8f});
        sprite->Host().SetPosition({depth < 10.5f ? 0.3f : -0.9f, depth / 12, depth});
    }
    // A sign whose ground shows beside its picture, seen from near and from far.
    auto sign = New<Material>();
    sign->SetMainTexture(Stripes(Red, Color32(0, 0, 255, 120)));
    AddBox({1, 0, 0.5f}, {}, {0.7f, 0.7f, 0.05f})->SetMaterials({sign});
    AddBox({2.5f, 0.8f, 8}, {}, {0.7f, 0.7f, 0.05f})->SetMaterials({sign});
    Run(1);
    Look();
    std::vector<Color32> byProcessor;
    auto each = [&](auto visit) {
        for (int y = 0; y < 300; y++)
            for (int x = 0; x < 400; x++) visit(At(x, y));
    };
    each([&](Color32 color) { byProcessor.push_back(color); });
    // Guards against comparing two pictures that are mostly empty.
    EXPECT_LT(std::ranges::count(byProcessor, Black), 400 * 300 / 2);
    // Large pictures belong to the driver, which then draws all.
    auto pictured = New<Material>();
    auto large = New<Texture>();
    large->SetPixels(1024, 4, std::vector<Color32>(1024 * 4, Red));
    pictured->SetMainTexture(large);
    // The box is far too small to matter in the picture; it is there only to bring in the large
    // texture.
    AddBox({0, 0.9f, 0}, Color::White(), {0.001f, 0.001f, 0.001f})->SetMaterials({pictured});
    Look();
    int others = 0;
    size_t i = 0;
    each([&](Color32 color) {
        auto& known = byProcessor[i++];
        // Adds up the differences of the three channels: 5, 5 and 2 still pass, 5, 5 and 3 count.
        // At most 599 of the 120,000 pixels may do so.
        others += std::abs(color.r - known.r) + std::abs(color.g - known.g) + std::abs(color.b - known.b) > 12;
    });
    EXPECT_LT(others, 400 * 300 / 200) << "pixels, most of them at edges";
}

TEST_F(SunTest, AGroundMayHaveAnyNumberOfSteps) {
    Mesh::Data steps;
    // Makes 66,000 triangles with three corners of their own, so 198,000 vertices, more than
    // indices of 16 bits could tell apart. They stand in rows of 250, at heights from 0 to 0.99.
    for (uint32_t i = 0; i < 66'000; i++) {
        auto corner = [&](float x, float z) {
            const float column = static_cast<float>(i % 250), row = static_cast<float>(i / 250);
            steps.vertices.push_back(
                {{column + x, static_cast<float>(i % 100) / 100, row + z}, {0, 1, 0}, Color::White(), {}});
        };
        // The order of the three calls gives the corners the indices i * 3 to i * 3 + 2 and makes
        // the triangle face upwards. A side of 1.1 lets neighbours overlap.
        corner(0, 0), corner(0, 1.1f), corner(1.1f, 0);
        steps.indices.insert(steps.indices.end(), {i * 3, i * 3 + 1, i * 3 + 2});
    }
    steps.parts = {{0, static_cast<uint32_t>(steps.indices.size())}};
    ground->SetMesh(New<Mesh>(std::move(steps)));
    Look();
    EXPECT_GT(Seen(1.3f, 0.3f).r, 50);
}

TEST_F(SunTest, LightTurnsWithItsObjectAndThrowsShadows) {
    Look();
    int lit = Seen(-1, 0).r;
    EXPECT_LT(Seen(0.95f, 0).r, lit - 20) << "a unit to the right of the post, which is a unit high";
    // The sun now shines from the other side, so the shadow changes from 0.95 to -0.95.
    sun->Host().SetLocalEulerAngles({45, -90, 0});
    Look();
    EXPECT_NEAR(Seen(0.95f, 0).r, lit, 3);
    EXPECT_LT(Seen(-0.95f, 0).r, lit - 20);
    // What has moved throws its shadow from where it is now, also while something else still moves.
    auto fan = AddBox({1.8f, 0, -1.3f}, Color::White(), {0.1f, 0.1f, 0.1f});
    post->Host().SetPosition({0, 0, 11});
    Look();
    for (int i = 0; i < 60; i++) {
        // The fan turns in each step, away from the places that are measured. The post has moved
        // by one unit in z, so its shadow has to leave -0.95, 0 for -0.95, 1 all the same.
        fan->Host().SetLocalEulerAngles({0, i * 10.0f, 0});
        Step();
    }
    Look();
    EXPECT_NEAR(Seen(-0.95f, 0).r, lit, 3);
    EXPECT_LT(Seen(-0.95f, 1).r, lit - 20);
}

TEST_F(SunTest, AStageIsAWorldOfItsOwnWithItsOwnLight) {
    // Taken before the stage exists, as the measure for whether anything of the stage gets into
    // the shop's own picture.
    const auto shop = Look().Content()->bitmap.colors;
    // At the same place, seen from the same side.
    auto stage = Object("Stage")->AddComponent<SolidStage>();
    stage->SetAmbientColor(Color::Black());
    auto add = [&](const char* name) { return Object(name, &stage->Host()); };
    auto box = AddBox({0, -1, 0}, {}, {2, 0.1f, 2});
    box->Host().SetParent(&stage->Host());
    // Replaces the unlit material of AddBox; with black ambient light the box then shows nothing
    // but the green of the lamp.
    box->SetMaterials({New<Material>()});
    auto lamp = add("Lamp")->AddComponent<Light>();
    lamp->Host().SetLocalEulerAngles({90, 0, 0});
    lamp->SetColor(Color::Green());
    auto eye = add("Eye")->AddComponent<Camera>();
    eye->Host().SetPosition(camera->Host().Position());
    eye->Host().SetRotation(camera->Host().Rotation());
    eye->SetBackground(Color::Blue());
    auto target = New<RenderTexture>(100, 100, 24);
    eye->SetTarget(target);
    auto view = Show<RawImage>(R"({"name": "View", "components": ["RawImage"]})");
    view->SetTexture(target);
    // Drawn by the processor, and then, because of a picture, by the driver.
    for (bool hasPicture : {false, true}) {
        SCOPED_TRACE(hasPicture);
        if (hasPicture) {
            auto sprite = add("Sprite")->AddComponent<SpriteRenderer>();
            sprite->SetSprite(New<Sprite>(Stripes(Red, Red)));
            sprite->SetColor(Color::Clear());
        }
        view->SetEnabled(true);
        Look();
        EXPECT_GT(Seen(0, 0).g, 200);
        EXPECT_LT(Seen(0, 0).r, 30);
        // Beside the box there is only the stage's background, although the shop's ground lies at
        // the same place. With the view off, the shop has to look as before, so neither the box
        // nor the lamp may reach it.
        EXPECT_EQ(Seen(0.45f, 0), Blue);
        view->SetEnabled(false);
        EXPECT_EQ(Look().Content()->bitmap.colors, shop);
    }
}

TEST_F(SolidPictureTest, TheFloorIsDarkerWhereThingsStandOnIt) {
    camera->Host().SetPosition({0, 10, 10});
    camera->Host().SetLocalEulerAngles({90, 0, 0});
    auto ground = AddBox({0, -1, 0}, Color::White(), {3.8f, 0.1f, 2.8f});
    // Keeps the ground itself out of the shadows, so that the box alone can darken it.
    ground->SetCastsShadow(false);
    for (auto& each : {ground, AddBox({0, -0.7f, 0}, Color::White(), {0.5f, 0.5f, 0.5f})}) {
        auto material = New<Material>();
        material->SetColor(Color::Gray());
        each->ShareMaterials({material});
    }
    Light::SetAmbientColor(Color::Gray());
    auto sun = Object("Sun")->AddComponent<Light>();
    // The sun stands straight above, so its shadow stays under the box, which reaches from -0.25
    // to 0.25 and rests on the ground at -0.95. What is darker at 0.3 and 0.4 is therefore the
    // ambient light that the box keeps away.
    sun->Host().SetLocalEulerAngles({90, 0, 0});
    sun->SetColor(Color(0.1f, 0.1f, 0.1f));
    Look();
    int open = Seen(1.5f, 0).r;
    EXPECT_LT(Seen(0.3f, 0).r, open - 10);
    EXPECT_LT(Seen(0.4f, 0).r, open - 5);
    EXPECT_GT(Seen(0.4f, 0).r, Seen(0.3f, 0).r) << "softly";
}

}

}
