/*
 * Decodes and encodes PNG with libpng and JPEG with libjpeg, and tells whether a file is complete.
 * `Decode` chooses the format by the first bytes; both ways check the size from the header before
 * they take memory for pixels. A Bitmap begins with its lowest row and the files with their
 * highest, so reading and writing turn the rows over. Errors of the libraries reach callers as
 * exceptions, for JPEG by way of a jump and a returned false.
 */
#include <png.h>
#include <zlib.h>

#include <csetjmp>
// jpeglib.h needs stdio's types before it.
#include <jerror.h>
#include <jpeglib.h>

#include "engine/core/Exceptions.h"
#include "engine/drawing/Picture.h"

namespace merivo {

namespace {

// The sides are checked before the product, which is then at most 8192 × 8192 and fits an
// unsigned. 8192 × 2048 is just allowed, 8192 × 4096 isn't.
void CheckSize(unsigned width, unsigned height) {
    if (width == 0 || height == 0) throw FormatException("The picture is empty.");
    if (width > MaxPictureSide || height > MaxPictureSide || width * height > MaxPicturePixels)
        throw FormatException("The picture is too large: " + std::to_string(width) + " × " + std::to_string(height) +
                              " pixels.");
}

// libpng wants its version in the struct before the first call. The destructor frees what the
// library holds, also when `Check` throws.
struct PngImage : png_image {
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngImage() { png_image_free(this); }
    void Check(int succeeded) const {
        if (!succeeded) throw FormatException(std::string("The PNG file is broken: ") + message + ".");
    }
};

enum class Part { Size, All };

Bitmap DecodePng(std::string_view file, Part part) {
    PngImage png;
    png.Check(png_image_begin_read_from_memory(&png, file.data(), file.size()));
    CheckSize(png.width, png.height);
    // Set after the header was read, which fills in the file's own format: it tells the library to
    // convert any picture to four bytes a pixel.
    png.format = PNG_FORMAT_RGBA;
    Bitmap bitmap{static_cast<int>(png.width), static_cast<int>(png.height), {}};
    if (part == Part::Size) return bitmap;
    bitmap.colors.resize(size_t{png.width} * png.height);
    // The negative row stride makes libpng put the top row at the end of the memory.
    png.Check(png_image_finish_read(&png, nullptr, bitmap.colors.data(), -PNG_IMAGE_ROW_STRIDE(png), nullptr));
    return bitmap;
}

// The library reports errors by a jump out of its calls. Between `setjmp` and the jump no C++ object may come or go, so
// everything that owns memory lives outside of the two functions that call it.

struct JpegErrors : jpeg_error_mgr {
    // Where `Fail` jumps to. Each function that calls the library sets it anew, since a jump into
    // one that has returned is undefined.
    std::jmp_buf failed;
    char text[JMSG_LENGTH_MAX] = {};
};

// The library relies on `error_exit` not returning. The message is written before the jump, while
// the details are at hand. The cast holds because `err` points to a JpegErrors in both users.
void Fail(j_common_ptr jpeg) {
    auto* errors = static_cast<JpegErrors*>(jpeg->err);
    errors->format_message(jpeg, errors->text);
    std::longjmp(errors->failed, 1);
}

// Levels below 0 are warnings, the others only trace messages.
void Warn(j_common_ptr jpeg, int level) {
    // The library would fill what is missing with grey. Its other warnings are about files that show well.
    if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) Fail(jpeg);
}

void SetUp(JpegErrors& errors) {
    // Fills the whole table with defaults, so our own two functions have to be set after it.
    jpeg_std_error(&errors);
    errors.error_exit = Fail;
    errors.emit_message = Warn;
}

bool ReadHeader(jpeg_decompress_struct& jpeg, JpegErrors& errors, std::string_view file, int eighths) {
    // Gives 0 at first; after a jump from `Fail` it returns a second time, with 1, and the
    // function reports the failure.
    if (setjmp(errors.failed)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&jpeg, TRUE);
    // With 1 eighth, a width of 1000 becomes 125. The output size is worked out here already, so
    // that the caller can make room before the rows are read.
    jpeg.scale_num = static_cast<unsigned>(eighths);
    jpeg.scale_denom = 8;
    jpeg_calc_output_dimensions(&jpeg);
    return true;
}

// Follows a successful `ReadHeader` on the same struct. `colors` must have room for the output's
// width times its height; the caller owns it, as a vector made here would be lost in a jump.
bool ReadRows(jpeg_decompress_struct& jpeg, JpegErrors& errors, Color32* colors) {
    if (setjmp(errors.failed)) return false;
    // The library doesn't turn inks into RGB. Such a picture is read as four inks into the place
    // of its pixels, and mixed there row by row.
    bool isPrint = jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK;
    jpeg.out_color_space = isPrint ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
        Color32* row = colors + size_t{jpeg.output_height - 1 - jpeg.output_scanline} * jpeg.output_width;
        auto* bytes = reinterpret_cast<JSAMPLE*>(row);
        jpeg_read_scanlines(&jpeg, &bytes, 1);
        if (!isPrint) continue;
        for (unsigned x = 0; x < jpeg.output_width; x++) { // inks are stored inverted
            // 255 stands for no ink, so multiplying darkens: 200 with a black of 128 gives 200 *
            // 128 / 255 = 100.
            int black = row[x].a;
            row[x] = Color32(row[x].r * black / 255, row[x].g * black / 255, row[x].b * black / 255);
        }
    }
    jpeg_finish_decompress(&jpeg);
    return true;
}

Bitmap DecodeJpeg(std::string_view file, Part part, int eighths, Bitmap bitmap) {
    // Zeroed, so that destroying it does no harm even if creating it failed. The destructor also
    // runs when `check` throws, which happens outside of the functions with `setjmp`.
    struct Reader : jpeg_decompress_struct {
        Reader() : jpeg_decompress_struct{} {}
        ~Reader() { jpeg_destroy_decompress(this); }
    } jpeg;
    JpegErrors errors;
    SetUp(errors);
    jpeg.err = &errors;
    auto check = [&](bool succeeded) {
        if (!succeeded) throw FormatException(std::string("The JPEG file is broken: ") + errors.text + ".");
    };
    check(ReadHeader(jpeg, errors, file, eighths));
    // Measures the whole picture, not the scaled one: one that is too large is refused at an
    // eighth too.
    CheckSize(jpeg.image_width, jpeg.image_height);
    if (part == Part::Size) return {static_cast<int>(jpeg.image_width), static_cast<int>(jpeg.image_height), {}};
    bitmap.width = static_cast<int>(jpeg.output_width);
    bitmap.height = static_cast<int>(jpeg.output_height);
    // Reuses the memory of the bitmap passed in, as far as it suffices.
    bitmap.colors.resize(size_t{jpeg.output_width} * jpeg.output_height);
    check(ReadRows(jpeg, errors, bitmap.colors.data()));
    return bitmap;
}

// `bytes` and `size` point to variables of the caller, where the library leaves the buffer it has
// allocated and its length.
bool WriteJpeg(jpeg_compress_struct& jpeg, JpegErrors& errors, const Bitmap& bitmap, int quality, unsigned char** bytes,
               unsigned long* size) {
    if (setjmp(errors.failed)) return false;
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, bytes, size);
    jpeg.image_width = static_cast<JDIMENSION>(bitmap.width);
    jpeg.image_height = static_cast<JDIMENSION>(bitmap.height);
    // Four bytes a pixel, of which the fourth is skipped, so rows of Color32 can be passed as they
    // are.
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_RGBX;
    // The defaults depend on the colour space set above, and include a quality, so the wanted one
    // has to follow them.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
        const Color32* row =
            bitmap.colors.data() + size_t{jpeg.image_height - 1 - jpeg.next_scanline} * jpeg.image_width;
        // The library's parameter isn't const, though it only reads the row.
        auto* input = reinterpret_cast<JSAMPLE*>(const_cast<Color32*>(row));
        jpeg_write_scanlines(&jpeg, &input, 1);
    }
    jpeg_finish_compress(&jpeg);
    return true;
}

// `eighths` and `over` matter for JPEG only. An empty file gets its own message.
Bitmap Decode(std::string_view file, Part part, int eighths = 8, Bitmap over = {}) {
    if (file.starts_with("\x89PNG")) return DecodePng(file, part);
    if (file.starts_with("\xff\xd8")) return DecodeJpeg(file, part, eighths, std::move(over));
    throw FormatException(file.empty() ? "The picture file is empty." : "The file is neither PNG nor JPEG.");
}

}

Bitmap DecodePicture(std::string_view file) { return Decode(file, Part::All); }

Bitmap DecodePicture(std::string_view file, Bitmap over) { return Decode(file, Part::All, 8, std::move(over)); }

Bitmap DecodePicture(std::string_view file, int eighths) { return Decode(file, Part::All, eighths); }

Bitmap DecodePictureSize(std::string_view file) { return Decode(file, Part::Size); }

std::string EncodePng(const Bitmap& bitmap) {
    PngImage png;
    png.width = static_cast<png_uint_32>(bitmap.width);
    png.height = static_cast<png_uint_32>(bitmap.height);
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST; // half as large again, in a fourth of the time
    // Room for a picture that can't be compressed; what stays empty takes no memory.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    // Freed also when `Check` throws. `size` goes in as the room there is, and comes back as the
    // length of the file.
    std::unique_ptr<void, void (*)(void*)> bytes(std::malloc(size), std::free);
    if (!bytes) throw std::bad_alloc();
    png.Check(png_image_write_to_memory(&png, bytes.get(), &size, 0, bitmap.colors.data(), -PNG_IMAGE_ROW_STRIDE(png),
                                        nullptr));
    return {static_cast<const char*>(bytes.get()), size};
}

// Walks through the chunks without unpacking them: 4 bytes of length, 4 of name, the data, and 4
// of checksum, which covers name and data. The file is whole once an empty IEND chunk with a right
// checksum is reached; what follows it doesn't matter.
static bool IsWholePng(std::string_view file) {
    constexpr std::string_view signature = "\x89PNG\r\n\x1a\n";
    if (!file.starts_with(signature)) return false;
    file.remove_prefix(signature.size());
    constexpr size_t number = 4, name = 4;
    auto numberAt = [&](size_t at) {
        uint32_t value = 0;
        // The highest byte comes first: 0, 0, 1, 2 give 258. Without the cast, a negative char
        // would set all the higher bits.
        for (char byte : file.substr(at, number)) value = value << 8 | static_cast<uint8_t>(byte);
        return value;
    };
    // An empty chunk takes 12 bytes. With at least that many left, the subtraction below can't
    // wrap round.
    while (file.size() >= 2 * number + name) {
        const size_t size = numberAt(0);
        if (file.size() - 2 * number - name < size) return false;
        const auto chunk = file.substr(number, name + size);
        if (numberAt(number + chunk.size()) != crc32_z(0, reinterpret_cast<const Bytef*>(chunk.data()), chunk.size()))
            return false;
        if (chunk == "IEND") return true;
        file.remove_prefix(2 * number + chunk.size());
    }
    return false;
}

bool IsWholePicture(std::string_view file) {
    if (file.starts_with("\x89PNG")) return IsWholePng(file);
    try {
        // Throws for what is neither format, or has a broken header or a size that is refused; all
        // these count as not whole.
        DecodePictureSize(file);
        // Some programs add something after the end.
        if (!file.ends_with("\xff\xd9")) DecodePicture(file, 1);
        return true;
    } catch (const FormatException&) {
        return false;
    }
}

std::string EncodeJpeg(const Bitmap& bitmap, int quality) {
    struct Writer : jpeg_compress_struct {
        Writer() : jpeg_compress_struct{} {}
        ~Writer() { jpeg_destroy_compress(this); }
    } jpeg;
    JpegErrors errors;
    SetUp(errors);
    jpeg.err = &errors;
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    bool succeeded = WriteJpeg(jpeg, errors, bitmap, quality, &bytes, &size);
    // Copied because the library allocated the buffer with malloc, which the string can't take
    // over.
    std::string file(reinterpret_cast<char*>(bytes), size);
    std::free(bytes);
    if (!succeeded)
        throw InvalidOperationException(std::string("The picture can't be written as JPEG: ") + errors.text + ".");
    return file;
}

}
