/*
 * Sets up a screen with a canvas and an input module, puts objects below that canvas and reads
 * back what was drawn. Look steps the engine and replaces the kept picture, which At and
 * ExpectPicture read. ExpectPicture either writes its reference file anew or compares with it, and
 * leaves a copy of what it saw when they differ too much.
 */
#include "support/ScreenTest.h"

#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/input/InputModule.h"
#include "engine/scene/SceneReader.h"

namespace merivo {

ScreenTest::ScreenTest(int width, int height) : width(width), height(height) {
    Screen::Resize(width, height);
    canvas = Object("Canvas")->AddComponent<Canvas>();
    Object("Events")->AddComponent<InputModule>();
}

// The kept width and height are those at density 1, so a second call doesn't build on the first:
// 400 by 300 at 1.5 gives 600 by 450 pixels. The canvas is scaled by the same factor.
void ScreenTest::SetDensity(float density) {
    auto pixels = [density](int points) { return static_cast<int>(std::lround(static_cast<float>(points) * density)); };
    Screen::Resize(pixels(width), pixels(height), density);
    canvas->SetScaleFactor(density);
}

Ref<SceneObject> ScreenTest::Show(std::string_view json) {
    auto object = SceneReader::ReadTemplate(json, "test");
    if (!object) throw ArgumentException("The test's document can't be read.", "json");
    object->SetParent(&canvas->Host(), Keep::LocalPlacement);
    return object;
}

Ref<Image> ScreenTest::ShowImage(std::string name, const Ref<SceneObject>& parent, Vector2 position, Vector2 size) {
    auto image = Object(std::move(name), parent ? parent : &canvas->Host())->AddComponent<Image>();
    image->Rect().SetSizeDelta(size);
    image->Rect().SetAnchoredPosition(position);
    return image;
}

const Texture& ScreenTest::Look() {
    Step();
    picture = Renderer::TakePicture();
    if (const char* folder = std::getenv("PICTURES")) {
        // Counts on through all tests of the process, so several looks in one test get different
        // file names.
        static int count = 0;
        auto* test = testing::UnitTest::GetInstance()->current_test_info();
        Files::Write(std::string(folder) + "/" + test->name() + "-" + std::to_string(++count) + ".png",
                     picture->EncodePng());
    }
    return *picture;
}

// Needs a Look before it, and nothing checks the range. In a picture 400 wide, (10, 2) is pixel
// 810.
Color32 ScreenTest::At(int x, int y) const { return picture->Pixels()[y * picture->Width() + x]; }

void ScreenTest::ExpectPicture(const std::string& name) {
    Look();
    const std::string file = MERIVO_PICTURES "/" + name + ".png", seen = name + ".seen.png";
    if (std::getenv("ACCEPT_PICTURES")) {
        Files::Write(file, picture->EncodePng());
        return;
    }
    auto wanted = New<Texture>();
    ASSERT_TRUE(wanted->Decode(Files::Read(file).value_or(""))) << file;
    // The loop below uses one index for both pictures, so it must not start when their sizes
    // differ.
    ASSERT_EQ(wanted->Size(), picture->Size());

    // Other versions of the font and graphics libraries draw edges a little differently, and nobody sees that.
    int different = 0, x = 0, y = 0;
    for (int i = 0; i < wanted->Width() * wanted->Height(); i++) {
        Color32 a = wanted->Pixels()[i], b = picture->Pixels()[i];
        // A pixel counts as different once a single channel is off by 48 or more; 47 in all three
        // still passes.
        if (std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) < 48) continue;
        different++;
        x = i % wanted->Width(), y = i / wanted->Width();
    }
    // One pixel in a thousand may differ: of 400 by 300, 120 pass and 121 fail.
    if (different * 1000 <= wanted->Width() * wanted->Height()) return;
    Files::Write(seen, picture->EncodePng());
    ADD_FAILURE() << different << " pixels are different, the last at " << x << ", " << y << ". See " << seen;
}

}
