#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

/// Pixels, row by row, the lowest first; colours are not multiplied by alpha.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<Color32> colors;

    /// Their memory too, which a vector that is only emptied would keep.
    void ForgetColors() { std::vector<Color32>().swap(colors); }
};

/// What textures and those who show them share.
struct Picture {
    /// The colours are empty while nobody needs them: the graphics card has them, or the file.
    Bitmap bitmap;
    /// PNG or JPEG. None when the colours didn't come from one, or can't be read.
    std::string file;
    /// The pixels of the file's picture that it shows; empty for all.
    IntRect part;
    bool isReadable = true;
    /// Cameras and videos draw into it: it changes often, and is shown at about its own size.
    bool isTarget = false;
    bool hasDepth = false;
    /// Counts the changes, for whoever keeps something made from it.
    int version = 1;
    /// For whoever draws: what was made from the pixels.
    std::shared_ptr<void> uploaded;
    /// For a camera that draws into it.
    std::shared_ptr<void> target;

    void Changed();
    /// With its colours, unless the graphics card alone has them.
    const Bitmap& Read();
    /// Its part of the file, in so many eighths of its size.
    Bitmap DecodeFile(int eighths) const;
};

/// Larger pictures are refused: no screen shows them, and they would take the memory of everything else.
constexpr int MaxPictureSide = 8192;
constexpr int MaxPicturePixels = 16 << 20;

/// PNG or JPEG, told apart by content. Throws a FormatException that says what is wrong with the file.
Bitmap DecodePicture(std::string_view file);
/// The same in the memory of one that is over, for films.
Bitmap DecodePicture(std::string_view file, Bitmap over);
/// The same in so many eighths of its size, if that spares anything: a PNG file comes as it is.
Bitmap DecodePicture(std::string_view file, int eighths);
/// The same without colours, for which the first bytes suffice.
Bitmap DecodePictureSize(std::string_view file);
std::string EncodePng(const Bitmap& bitmap);
/// Without its pixels, which take far longer: a PNG file has checksums, and a JPEG file a mark at its end.
bool IsWholePicture(std::string_view file);
/// Without alpha. `quality` goes to 100.
std::string EncodeJpeg(const Bitmap& bitmap, int quality);

}
