/*
 * Sends small computed pictures through files, crops, sprites and the PictureStore, and compares
 * the pixels that come back. A Texture hands out its picture through Content(), which sprites made
 * from it keep alive as well. Decode() reads a file at once; DecodeLater() takes just the size and
 * leaves the pixels until somebody asks for them. What can't be read ends in one line of the log.
 */
#include "engine/drawing/Texture.h"

#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureStore.h"
#include "engine/drawing/Sprite.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct TextureTest : EngineTest {
    /// Darker towards the top, clearer towards the right.
    static Ref<Texture> Picture(int width, int height) {
        // The rows run from the bottom up. Colours differ from column to column and from row to
        // row, so a flipped or shifted picture is noticed.
        std::vector<Color32> pixels;
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) pixels.emplace_back(250 - y * 3, 200 - x, 50, 255 - x * 3);
        auto texture = New<Texture>();
        texture->SetPixels(width, height, pixels);
        return texture;
    }
};

TEST_F(TextureTest, PicturesSurviveTheWayThroughTheirFiles) {
    auto original = Picture(20, 10), copy = New<Texture>();
    ASSERT_TRUE(copy->Decode(original->EncodePng()));
    EXPECT_EQ(copy->Size(), Vector2(20, 10));
    EXPECT_TRUE(std::ranges::equal(copy->Pixels(), original->Pixels()));

    // JPEG loses detail and has no alpha: colours are compared with a tolerance, and the last
    // pixel of the row comes back opaque although it went in with 255 - 93 = 162.
    ASSERT_TRUE(copy->Decode(Picture(32, 32)->EncodeJpeg(95)));
    EXPECT_EQ(copy->Size(), Vector2(32, 32));
    EXPECT_NEAR(copy->Pixels()[0].r, 250, 6) << "the lowest row comes first";
    // Row 30, column 4: 250 - 30 × 3 = 160.
    EXPECT_NEAR(copy->Pixels()[32 * 30 + 4].r, 160, 6);
    EXPECT_EQ(copy->Pixels()[31].a, 255);
}

TEST_F(TextureTest, ABrokenOrGiantFileIsRefusedAndLeavesThePictureAsItWas) {
    std::string png = Picture(64, 64)->EncodePng(), jpeg = Picture(64, 64)->EncodeJpeg(), giant = png;
    // Makes the width 256 + 64 = 320 while the data still holds rows of 64.
    giant[18] = 1; // the third byte of the width; the header's checksum no longer fits either
    EXPECT_TRUE(IsWholePicture(png) && IsWholePicture(jpeg));
    auto texture = Picture(5, 5);
    texture->SetName("Logo");
    for (auto& [file, reason] :
         std::vector<std::pair<std::string, std::string>>{{"", "is empty"},
                                                          {"<svg/>", "neither PNG nor JPEG"},
                                                          {png.substr(0, png.size() / 2), "PNG file is broken"},
                                                          {giant, "PNG"},
                                                          {jpeg.substr(0, jpeg.size() / 2), "JPEG file is broken"},
                                                          {jpeg.substr(0, 3), "JPEG file is broken"}}) {
        EXPECT_FALSE(IsWholePicture(file));
        EXPECT_FALSE(texture->Decode(file));
        EXPECT_THAT(TakeLog(), testing::ElementsAre(
                                   testing::AllOf(testing::StartsWith("Can't read a picture into Logo (Texture): "),
                                                  testing::HasSubstr(reason))));
    }
    // After all these failures the texture still has the size and pixels it had before the loop.
    EXPECT_EQ(texture->Size(), Vector2(5, 5));
    EXPECT_EQ(texture->Pixels()[0], Color32(250, 200, 50));

    // A correct header of a JPEG that claims 60000 × 60000 pixels.
    size_t frame = jpeg.find("\xff\xc0");
    // Two bytes of marker, two of length and one of precision come first, so offsets 5 to 8 hold
    // height and width. 0xeaea is 60138.
    for (int i = 5; i < 9; i++) jpeg[frame + i] = static_cast<char>(0xea);
    EXPECT_FALSE(texture->Decode(jpeg));
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("too large: 60138 × 60138")));
}

TEST_F(TextureTest, PicturesThatAreDecodedLaterLookTheSameAndKeepNoPixelsOnceTheyAreShown) {
    std::string file = Picture(20, 10)->EncodePng();
    auto texture = New<Texture>();
    ASSERT_TRUE(texture->DecodeLater(file));
    EXPECT_EQ(texture->Size(), Vector2(20, 10));
    auto& pixels = texture->Content()->bitmap.colors;
    // Only the header has been read so far, which is enough for the size.
    EXPECT_TRUE(pixels.empty());
    // Showing the picture decodes it into the store and frees the memory here, hence the check of
    // the capacity and not just of the size. Pixels() can still supply the colours afterwards.
    PictureStore::Find(*texture->Content());
    EXPECT_EQ(pixels.capacity(), 0u);
    EXPECT_TRUE(std::ranges::equal(texture->Pixels(), Picture(20, 10)->Pixels()));

    // 60 bytes contain the whole header, so the call succeeds and the damage comes to light only
    // when the pixels are wanted. Then 20 × 10 default colours take their place.
    ASSERT_TRUE(texture->DecodeLater(file.substr(0, 60)));
    EXPECT_EQ(texture->Pixels().size(), 200u);
    EXPECT_EQ(texture->Pixels()[0], Color32());
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("PNG file is broken")));
}

TEST_F(TextureTest, ACropHasThePixelsOfItsRegion) {
    auto whole = Picture(10, 6), later = New<Texture>();
    ASSERT_TRUE(later->DecodeLater(whole->EncodePng()));
    for (auto& texture : {whole, later}) {
        // The second crop is taken from the first, so the offsets add up: (3, 2) and (2, 1) lead
        // to column 5, row 3 of the whole picture.
        auto part = texture->Cropped({3, 2, 4, 4}), corner = part->Cropped({2, 1, 2, 3});
        EXPECT_EQ(part->Size(), Vector2(4, 4));
        EXPECT_EQ(part->Pixels()[1 * 4 + 2], whole->Pixels()[3 * 10 + 5]);
        EXPECT_EQ(corner->Pixels()[0], whole->Pixels()[3 * 10 + 5]);
        // Encoding a crop must write its own region and not the picture it was cut from.
        ASSERT_TRUE(later->Decode(part->EncodePng()));
        EXPECT_EQ(later->Size(), part->Size());
        // Brings back the whole picture, since the next round of the loop crops this very texture.
        later->DecodeLater(whole->EncodePng());
    }
    // 7 + 4 = 11 goes beyond the width of 10. Such a region gives null and is not trimmed, and
    // neither is an empty one accepted.
    EXPECT_FALSE(whole->Cropped({7, 2, 4, 4}));
    EXPECT_FALSE(whole->Cropped({0, 0, 0, 4}));
}

TEST_F(TextureTest, DestroyedTexturesLeaveTheirPixelsToWhoStillShowsThem) {
    auto texture = Picture(8, 8);
    auto sprite = New<Sprite>(texture);
    // The namespace is needed because the fixture's function Picture() hides the type of the same
    // name.
    std::weak_ptr<merivo::Picture> pixels = texture->Content();
    DestroyNow(texture);
    EXPECT_FALSE(texture);
    EXPECT_FALSE(sprite->GetTexture());
    // The sprite no longer returns the texture but still holds its pixels, which go when the
    // sprite is destroyed.
    EXPECT_FALSE(pixels.expired());
    DestroyNow(sprite);
    EXPECT_TRUE(pixels.expired()) << "though both objects are still referred to";

    // The shared white texture can be had again even after somebody destroyed it.
    DestroyNow(Texture::White());
    EXPECT_TRUE(Texture::White());
    EXPECT_EQ(New<Sprite>(Texture::White(), Rect{2, 2, 2, 2})->Name(), "");
}

TEST_F(TextureTest, SmallPicturesComeAndGoAndNeverLieOnEachOther) {
    std::vector<Ref<Texture>> shown;
    for (int round = 0; round < 3; round++) {
        while (shown.size() < 150) shown.push_back(Picture(120, 120));
        for (size_t i = 0; i < shown.size(); i++)
            for (size_t k = 0; k < i; k++) {
                auto &a = PictureStore::Find(*shown[i]->Content()), &b = PictureStore::Find(*shown[k]->Content());
                // Two pictures may have overlapping places if they are on different layers.
                ASSERT_FALSE(a.layer == b.layer && a.place.Overlaps(b.place)) << i << " and " << k;
            }
        // Removes about a third, chosen by id and so scattered over the store. The next round
        // fills the gaps with new pictures, which is where a wrongly reused place would show.
        std::erase_if(shown, [&](auto& texture) { return texture->InstanceId() % 3 == round; });
    }
}

}

}
