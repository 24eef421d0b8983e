/*
 * Reads a whole file of joined JPEGs into memory, cuts it into views, and decodes a picture when
 * it is to be shown.
 */
#include "engine/video/JpegVideo.h"

#include "engine/drawing/RenderTexture.h"
#include "engine/files/Files.h"

namespace merivo {

JpegVideo::JpegVideo(const std::string& path) : file(Files::Read(path).value_or("")) {
    const Bitmap first = DecodePictureSize(file);
    width = first.width;
    height = first.height;
    for (size_t at = 0, end; at < file.size(); at = end) {
        // With the pair at 1000 this picture ends at 1002; without one, the cut falls at the
        // file's end.
        end = std::min(file.find("\xff\xd9\xff\xd8", at), file.size() - 2) + 2; // one ends, another begins
        pictures.push_back(std::string_view(file).substr(at, end - at));
    }
    rate = 50;
    length = static_cast<double>(pictures.size()) / rate;
}

bool JpegVideo::GoTo(double time, double) {
    // 0.58 * 50 gives 28.999999999999996; the small addition makes that picture 29.
    const size_t index = std::min(static_cast<size_t>(time * rate + 1e-4), pictures.size() - 1);
    if (std::exchange(present, index) != index) isShown = false;
    return true;
}

bool JpegVideo::Show(RenderTexture& target) {
    if (std::exchange(isShown, true)) return false;
    decoded = DecodePicture(pictures[present], std::move(decoded));
    target.SetPixels(decoded.width, decoded.height, decoded.colors);
    return true;
}

}
