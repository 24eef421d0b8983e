/*
 * Fills textures with pixels, reads them back and encodes them. The pixels live in a Picture that
 * others may hold as well, either decoded or as a file that Read decodes at first need. New
 * content goes through Take, which changes that Picture in place, so all its holders see it.
 */
#include "engine/drawing/Texture.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Picture.h"
#include "engine/log/Console.h"

namespace merivo {

// Pixels that are there are final. The file stays after decoding, for EncodePng and Cropped.
const Bitmap& Picture::Read() {
    if (!bitmap.colors.empty() || file.empty()) return bitmap;
    try {
        bitmap = DecodeFile(8);
    } catch (const Exception& e) {
        Console::Error("Can't read a picture: " + e.Message());
        // The size is known from the file's beginning, so blank pixels can stand in. Without the
        // file, EncodePng and Cropped go by them, too.
        bitmap.colors.resize(static_cast<size_t>(bitmap.width) * bitmap.height);
        file.clear();
    }
    return bitmap;
}

/// The region lies inside.
static Bitmap Crop(const Bitmap& whole, const IntRect& region) {
    Bitmap part{region.width, region.height, {}};
    part.colors.reserve(static_cast<size_t>(region.width) * region.height);
    for (int y = region.y; y < region.y + region.height; y++) {
        const auto row = whole.colors.begin() + static_cast<ptrdiff_t>(y) * whole.width + region.x;
        part.colors.insert(part.colors.end(), row, row + region.width);
    }
    return part;
}

// `part` counts pixels of the full size and is scaled to what was decoded: if 800 pixels became
// 400, a part from 200 on, 100 wide, becomes 50 from 100 on.
Bitmap Picture::DecodeFile(int eighths) const {
    Bitmap whole = DecodePicture(file, eighths);
    if (part.width == 0) return whole;
    const Bitmap size = DecodePictureSize(file);
    auto shrink = [](int value, int now, int before) { return static_cast<int>(int64_t{value} * now / before); };
    const int x = shrink(part.x, whole.width, size.width), y = shrink(part.y, whole.height, size.height);
    // Five pixels at one eighth would round down to none, so at least one is left. It still lies
    // inside, because the start is rounded down as well.
    return Crop(whole, {x, y, std::max(1, shrink(part.width, whole.width, size.width)),
                        std::max(1, shrink(part.height, whole.height, size.height))});
}

// The other constructor checks the size before this one multiplies it to make room.
Texture::Texture(int width, int height) : Texture(width, height, std::make_shared<Picture>()) {
    picture->bitmap = {width, height, std::vector<Color32>(static_cast<size_t>(width) * height)};
}

Texture::Texture(int width, int height, std::shared_ptr<Picture> picture)
    : width(width), height(height), picture(std::move(picture)) {
    if (width < 1 || height < 1 || width > MaxPictureSide || height > MaxPictureSide)
        throw ArgumentOutOfRangeException("width, height", "A texture can't have " + std::to_string(width) + " × " +
                                                               std::to_string(height) + " pixels.");
}

const Ref<Texture>& Texture::White() {
    struct WhiteTexture : Texture {
        WhiteTexture() : Texture(4, 4) {
            SetName("White");
            std::ranges::fill(picture->bitmap.colors, Color32(255, 255, 255));
        }
        bool CanBeDestroyed() const override { return false; }
    };
    static PerRun<Ref<Texture>> white;
    if (!*white) *white = New<WhiteTexture>();
    return *white;
}

bool Texture::Decode(std::string_view file) { return Take(file, DecodePicture); }

// Take empties `file`, so it is set only afterwards. Until Read, the bitmap has a size but no
// colours.
bool Texture::DecodeLater(std::string file) {
    if (!Take(file, DecodePictureSize)) return false;
    picture->file = std::move(file);
    return true;
}

// Decoding ends before anything is replaced, so a broken file leaves the old content.
bool Texture::Take(std::string_view file, Bitmap (*decode)(std::string_view)) {
    try {
        Take(decode(file));
        return true;
    } catch (const Exception& e) {
        Console::Error("Can't read a picture into " + ToText() + ": " + e.Message(), this);
        return false;
    }
}

void Texture::SetPixels(int width, int height, std::span<const Color32> pixels) {
    if (width < 1 || height < 1 || pixels.size() != static_cast<size_t>(width) * height)
        throw ArgumentException("The pixels don't fill the texture.", "pixels");
    // The pixels are copied before the old ones go, so they may even be this texture's own.
    Take({width, height, {pixels.begin(), pixels.end()}});
}

void Texture::Take(Bitmap bitmap) {
    if (!picture) throw InvalidOperationException("The texture was destroyed.");
    width = bitmap.width;
    height = bitmap.height;
    picture->bitmap = std::move(bitmap);
    // File and part belong to the old content; left here, EncodePng and Cropped would still go by
    // them.
    picture->file.clear();
    picture->part = {};
    picture->isReadable = true;
    // Comes last, when the new content is complete.
    picture->Changed();
}

std::span<const Color32> Texture::Pixels() const {
    return picture && picture->isReadable ? std::span<const Color32>(picture->Read().colors)
                                          : std::span<const Color32>();
}

// Calling Pixels also decodes a waiting file, so the bitmap is filled afterwards.
const Bitmap& Texture::Readable() const {
    if (Pixels().empty()) throw InvalidOperationException("The pixels of " + ToText() + " can't be read.");
    return picture->bitmap;
}

// A whole PNG that is still at hand goes out as it came. A crop, a JPEG or set pixels are encoded.
std::string Texture::EncodePng() const {
    const bool isPng =
        picture && picture->isReadable && picture->part.width == 0 && picture->file.starts_with("\x89PNG");
    return isPng ? picture->file : merivo::EncodePng(Readable());
}

std::string Texture::EncodeJpeg(int quality) const { return merivo::EncodeJpeg(Readable(), quality); }

Ref<Texture> Texture::Cropped(const IntRect& region) const {
    // Subtracting instead of adding x and width keeps huge values from overflowing.
    if (region.x < 0 || region.y < 0 || region.width < 1 || region.height < 1 || region.width > width - region.x ||
        region.height > height - region.y)
        return {};
    auto part = New<Texture>();
    if (!picture || picture->file.empty()) {
        part->Take(Crop(Readable(), region));
        return part;
    }
    // Its pixels, too, are made when somebody needs them.
    part->Take(Bitmap{region.width, region.height, {}});
    // Has to follow Take, which clears both fields.
    part->picture->file = picture->file;
    // Counted in the file, not in this texture: a crop from 5 on within a crop from 10 on begins
    // at 15.
    part->picture->part = {picture->part.x + region.x, picture->part.y + region.y, region.width, region.height};
    return part;
}

// Only sets a mark that Pixels heeds; the next Take lifts it.
void Texture::DropReadableCopy() {
    if (picture) picture->isReadable = false;
}

}
