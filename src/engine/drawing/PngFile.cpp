/*
 * Writes a bitmap as a PNG file and checks whether such a file is undamaged. EncodePng cuts the
 * rows into stripes, which Workers compress independently of each other. It then joins the pieces
 * in order into one zlib stream, adding the header and the combined checksum that the pieces lack,
 * and wraps it in chunks. IsWholePng goes through the chunks of a file and compares their
 * checksums, without decompressing pixels.
 */
#include <zlib.h>

#include "engine/core/Workers.h"
#include "engine/drawing/Picture.h"

namespace merivo {

namespace {

constexpr int rowsPerStripe = 64;

std::string BigEndian(uint32_t number) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    return bytes;
}

/// Some rows, compressed apart from the others: one stream can be put together from such pieces.
class Stripe {
public:
    /// From the top, as the file has them.
    void Compress(const Bitmap& bitmap, bool isOpaque, int first, int last) {
        z_stream stream{};
        // A negative window means bare deflate data without header or checksum, which is what
        // allows the pieces to be joined. The window is 2^12 = 4096 bytes.
        constexpr int smallWindow = -12, smallMemory = 5; // several are at work, and most repetition is near
        if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, smallWindow, smallMemory, Z_DEFAULT_STRATEGY) != Z_OK)
            throw std::bad_alloc();
        const size_t rowSize = 1 + size_t(isOpaque ? 3 : 4) * bitmap.width;
        std::vector<uint8_t> row(rowSize);
        char written[4096];
        for (int y = first; y < last; y++) {
            FillRow(bitmap, isOpaque, y, row);
            // Taken over the filtered row before compression, as the stream's checksum demands.
            checksum = adler32_z(checksum, row.data(), rowSize);
            stream.next_in = row.data();
            stream.avail_in = static_cast<uInt>(rowSize);
            // The sync flush ends a stripe on a whole byte without marking the end of the stream,
            // so the next can follow directly. Only the stripe with the bitmap's last row finishes
            // it.
            const int flush = y + 1 < last ? Z_NO_FLUSH : last < bitmap.height ? Z_SYNC_FLUSH : Z_FINISH;
            // A full buffer may mean that more output is waiting, so it goes on until some space
            // is left.
            do {
                stream.next_out = reinterpret_cast<Bytef*>(written);
                stream.avail_out = sizeof written;
                deflate(&stream, flush);
                bytes.append(written, sizeof written - stream.avail_out);
            } while (stream.avail_out == 0);
        }
        length = rowSize * (last - first);
        deflateEnd(&stream);
    }

    std::string bytes;
    // Adler-32 starts from 1, not 0.
    uint32_t checksum = 1;
    size_t length = 0; ///< before it was compressed

private:
    /// Each pixel as its difference from the one above: most are the same.
    static void FillRow(const Bitmap& bitmap, bool isOpaque, int y, std::vector<uint8_t>& row) {
        constexpr uint8_t fromAbove = 2;
        // The bitmap has its bottom row first, so the row above is one width further on in memory.
        const Color32* colors = &bitmap.colors[size_t(bitmap.height - 1 - y) * bitmap.width];
        uint8_t* to = row.data();
        *to++ = fromAbove;
        for (int x = 0; x < bitmap.width; x++) {
            // It reads the bitmap and not the previous output, so a stripe can begin anywhere.
            // Differences wrap: 10 below 250 is stored as 16, and 250 + 16 gives 10 again in a
            // byte.
            const Color32 color = colors[x], above = y > 0 ? colors[x + bitmap.width] : Color32(0, 0, 0, 0);
            *to++ = static_cast<uint8_t>(color.r - above.r);
            *to++ = static_cast<uint8_t>(color.g - above.g);
            *to++ = static_cast<uint8_t>(color.b - above.b);
            if (!isOpaque) *to++ = static_cast<uint8_t>(color.a - above.a);
        }
    }
};

constexpr std::string_view Signature = "\x89PNG\r\n\x1a\n";

uint32_t ChecksumOf(std::string_view bytes) {
    return static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

void AppendChunk(std::string& file, std::string name, std::string_view content) {
    file += BigEndian(static_cast<uint32_t>(content.size()));
    // The checksum covers name and content but not the length before them.
    const size_t start = file.size();
    file.append(name).append(content);
    file += BigEndian(ChecksumOf(std::string_view(file).substr(start)));
}

}

std::string EncodePng(const Bitmap& bitmap) {
    const bool isOpaque = std::ranges::all_of(bitmap.colors, [](Color32 color) { return color.a == 255; });
    // Rounded up: 130 rows make three stripes, the last with 2 rows.
    std::vector<Stripe> stripes((bitmap.height + rowsPerStripe - 1) / rowsPerStripe);
    Workers::Get().Run(stripes.size(), [&](size_t i) {
        const int first = static_cast<int>(i) * rowsPerStripe;
        stripes[i].Compress(bitmap, isOpaque, first, std::min(first + rowsPerStripe, bitmap.height));
    });

    std::string pixels = "\x78\x01"; // the stream's header: compressed quickly
    uint32_t checksum = 1;
    for (auto& stripe : stripes) {
        pixels += stripe.bytes;
        // Combining needs the uncompressed length of each stripe, and the same order as the bytes.
        checksum =
            static_cast<uint32_t>(adler32_combine(checksum, stripe.checksum, static_cast<z_off_t>(stripe.length)));
    }
    pixels += BigEndian(checksum);

    constexpr char bitsPerPart = 8, withAlpha = 6, withoutAlpha = 2;
    std::string header = BigEndian(bitmap.width) + BigEndian(bitmap.height);
    header.append({bitsPerPart, isOpaque ? withoutAlpha : withAlpha, 0, 0, 0});
    std::string file(Signature);
    AppendChunk(file, "IHDR", header);
    AppendChunk(file, "IDAT", pixels);
    AppendChunk(file, "IEND", {});
    return file;
}

bool IsWholePng(std::string_view file) {
    if (!file.starts_with(Signature)) return false;
    file.remove_prefix(Signature.size());
    constexpr size_t number = 4, name = 4;
    while (file.size() >= 2 * number + name) {
        uint32_t size = 0;
        for (char byte : file.substr(0, number)) size = size << 8 | static_cast<uint8_t>(byte);
        // Subtracts instead of adding to `size`, so a huge length can't overflow; the loop's
        // condition keeps the left side from going below 0.
        if (file.size() - 2 * number - name < size) return false;
        const auto chunk = file.substr(number, name + size);
        if (file.substr(number + chunk.size(), number) != BigEndian(ChecksumOf(chunk))) return false;
        // Equal only if the chunk has no content. Whatever follows it is ignored.
        if (chunk == "IEND") return true;
        file.remove_prefix(2 * number + chunk.size());
    }
    return false;
}

}
