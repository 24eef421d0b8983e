/*
 * Reads binary glTF and checks its sizes, counts and offsets before using them. The constructor
 * splits the file into a JSON document and raw bytes. Later calls go from an accessor through its
 * buffer view to those bytes, and `Read` hands the numbers one by one to the callback of `Numbers`
 * or `Indices`. Compressed views are unpacked once and kept. Reading and unpacking draw on one
 * shared allowance, `room`, so a huge count is refused before memory is taken for it.
 */
#include "engine/solid/GltfFile.h"

#include <meshoptimizer.h>

#include <cstring>

#include "engine/core/Exceptions.h"

namespace merivo {

// Adds the full stop itself, so callers pass their text without one.
void GltfFile::Fail(const std::string& problem) { throw FormatException(problem + "."); }

static uint32_t Word(std::string_view text, size_t offset) {
    uint32_t word;
    if (offset + 4 > text.size()) GltfFile::Fail("the file is cut off");
    // Copied instead of cast, because the offset needn't be aligned for a `uint32_t`.
    std::memcpy(&word, text.data() + offset, 4);
    return word;
}

/// Without the others a file can't be shown as it is meant.
static constexpr const char* KnownExtensions[] = {"EXT_meshopt_compression", "KHR_materials_unlit",
                                                  "KHR_mesh_quantization", "KHR_texture_transform"};

// `bytes` points into `file` and copies nothing, so the caller has to keep that memory for as long
// as numbers or views are read from here.
GltfFile::GltfFile(std::string_view file) {
    if (!file.starts_with("glTF")) Fail("it is no binary glTF file");
    if (Word(file, 4) != 2) Fail("it is of another version than 2");
    std::string_view text;
    // The parts follow a header of 12 bytes. Each starts with 8 bytes for its size and kind: a
    // first part of 100 bytes has its content from 20 to 120, and the next part starts at 120.
    for (size_t at = 12; at < file.size();) {
        size_t size = Word(file, at), kind = Word(file, at + 4);
        at += 8;
        // Both words were there to read, so `at` isn't beyond the end and the subtraction can't
        // wrap.
        if (size > file.size() - at) Fail("the file is cut off");
        // The first part of each kind that has content counts. Later ones and unknown kinds are
        // passed over.
        if (kind == 0x4e4f534a && text.empty()) text = file.substr(at, size);
        else if (kind == 0x004e4942 && bytes.empty()) bytes = file.substr(at, size);
        at += size;
    }
    // Told not to throw, the parser returns a discarded value for broken text. That is no object,
    // so the next check catches it.
    document = Json::parse(text, nullptr, false);
    if (!document.is_object()) Fail("its JSON part is broken");
    if (IsDeeperThan(100, document)) Fail("it is nested too deeply");
    for (auto& extension : Items("extensionsRequired"))
        if (std::ranges::find(KnownExtensions, extension) == std::end(KnownExtensions))
            Fail("it needs " + extension.dump() + ", which isn't supported: export it without");
}

// A missing list reads as an empty one, so callers can loop without asking. The static `none` is
// there because a reference is returned.
const Json& GltfFile::List(const Json& object, const char* key) {
    static const Json none = Json::array();
    auto* list = Member(object, key);
    if (!list) return none;
    if (!list->is_array()) Fail(std::string(key) + " is no list");
    return *list;
}

const Json& GltfFile::Items(const char* list) const { return List(document, list); }

const Json& GltfFile::Item(const char* list, size_t index) const {
    auto& items = Items(list);
    if (index >= items.size()) Fail("there is no " + std::to_string(index) + " among its " + list);
    return items[index];
}

// Only a missing member gives an empty result. Negative numbers, fractions and even 2.0 throw, as
// the parser keeps none of them as unsigned.
std::optional<size_t> GltfFile::OptionalIndex(const Json& object, const char* key) {
    auto* value = Member(object, key);
    if (!value) return {};
    if (!value->is_number_unsigned()) Fail(std::string(key) + " is no whole number");
    return value->get<size_t>();
}

size_t GltfFile::Index(const Json& object, const char* key) {
    auto index = OptionalIndex(object, key);
    if (!index) Fail(std::string(key) + " is missing");
    return *index;
}

// Whatever is no number becomes NAN, so one check refuses both that and numbers too large for a
// float, such as 1e39.
float GltfFile::Finite(const Json& number) {
    float value = number.is_number() ? number.get<float>() : NAN;
    if (!std::isfinite(value)) Fail("a number is none");
    return value;
}

float GltfFile::Number(const Json& object, const char* key, float otherwise) {
    auto* value = Member(object, key);
    return value ? Finite(*value) : otherwise;
}

// The compressed form wins where a view has one; the view's own offset and length are then not
// looked at.
std::string_view GltfFile::View(size_t index) const {
    auto& view = Item("bufferViews", index);
    if (auto* compressed = Extension(view, "EXT_meshopt_compression")) return Unpacked(index, *compressed);
    size_t offset = OptionalIndex(view, "byteOffset").value_or(0), size = Index(view, "byteLength");
    return Bytes(OptionalIndex(view, "buffer").value_or(0), offset, size);
}

std::string_view GltfFile::Bytes(size_t buffer, size_t offset, size_t size) const {
    if (buffer != 0) Fail("it keeps numbers in another file");
    // Compared by subtraction, since `offset + size` could wrap round with numbers from the file.
    if (offset > bytes.size() || size > bytes.size() - offset) Fail("it names bytes beyond its end");
    return bytes.substr(offset, size);
}

// Returns a view into `unpacked`. A map leaves its entries in place when others are added, so
// earlier views stay valid while more are unpacked.
std::string_view GltfFile::Unpacked(size_t view, const Json& compressed) const {
    auto [known, isNew] = unpacked.try_emplace(view);
    std::vector<uint32_t>& result = known->second;
    // Needed on later calls too, as the returned length is computed from them.
    size_t count = Index(compressed, "count"), stride = Index(compressed, "byteStride");
    if (isNew) {
        auto packed = Bytes(Index(compressed, "buffer"), OptionalIndex(compressed, "byteOffset").value_or(0),
                            Index(compressed, "byteLength"));
        std::string mode = TextMember(compressed, "mode"), filter = TextMember(compressed, "filter");
        bool hasItems = mode == "ATTRIBUTES";
        // The library takes no other sizes.
        if (hasItems ? stride == 0 || stride > 256 || stride % 4 != 0 : stride != 2 && stride != 4)
            Fail("it has compressed numbers of a wrong size");
        // The stride is at least 2 by now, so nothing is divided by zero, and `count * stride`
        // can't overflow below. With all of `room` left and a stride of 16, up to 8388608 items
        // pass.
        if (count > room * 4 / stride) Fail("it claims too many numbers");
        room -= count * stride / 4;
        // Rounded up to whole words: three indices of 2 bytes are 6 bytes and take 2 words.
        result.resize((count * stride + 3) / 4);
        auto* from = reinterpret_cast<const unsigned char*>(packed.data());
        int problem = hasItems ? meshopt_decodeVertexBuffer(result.data(), count, stride, from, packed.size())
                      : mode == "INDICES"
                          ? meshopt_decodeIndexSequence(result.data(), count, stride, from, packed.size())
                      : mode == "TRIANGLES" && count % 3 == 0
                          ? meshopt_decodeIndexBuffer(result.data(), count, stride, from, packed.size())
                          : 1;
        // An unknown mode, or triangles whose count isn't a multiple of 3, arrives here as 1 and
        // fails like broken data.
        if (problem != 0) Fail("its compressed numbers are broken");
        if (hasItems && filter == "OCTAHEDRAL" && (stride == 4 || stride == 8))
            meshopt_decodeFilterOct(result.data(), count, stride);
        else if (hasItems && filter == "QUATERNION" && stride == 8)
            meshopt_decodeFilterQuat(result.data(), count, stride);
        else if (hasItems && filter == "EXPONENTIAL") meshopt_decodeFilterExp(result.data(), count, stride);
        else if (!filter.empty() && filter != "NONE") Fail("its numbers are compressed in an unknown way");
    }
    return {reinterpret_cast<const char*>(result.data()), count * stride};
}

const Json* GltfFile::Extension(const Json& object, const char* name) {
    auto* extensions = Member(object, "extensions");
    return extensions ? Member(*extensions, name) : nullptr;
}

namespace {

size_t WidthOf(std::string_view type) {
    static constexpr std::pair<std::string_view, size_t> widths[] = {
        {"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}};
    for (auto& [name, width] : widths)
        if (name == type) return width;
    GltfFile::Fail("there are no numbers of the type \"" + std::string(type) + "\"");
}

/// One number of a file, and how it is written there.
class NumberType {
public:
    NumberType(size_t code, bool isNormalized) : code(code), isNormalized(isNormalized) {
        // `Size` and `Read` rely on this check: their last branches take whatever is left for a
        // number of 4 bytes or a float.
        if (code < 5120 || code > 5126 || code == 5124)
            GltfFile::Fail("there are no numbers of the type " + std::to_string(code));
    }
    size_t Size() const { return code <= 5121 ? 1 : code <= 5123 ? 2 : 4; }
    double Read(const char* from) const {
        switch (code) {
            case 5120:
                return As<int8_t>(from);
            case 5121:
                return As<uint8_t>(from);
            case 5122:
                return As<int16_t>(from);
            case 5123:
                return As<uint16_t>(from);
            case 5125:
                return As<uint32_t>(from);
            default:
                return As<float>(from);
        }
    }

private:
    template <class T>
    double As(const char* from) const {
        // A double holds each of these types exactly, even a `uint32_t`. Normalized integers are
        // divided by their largest value: a byte of 255 gives 1, and a signed -128 gives -128 /
        // 127, which is raised to -1.
        T value;
        std::memcpy(&value, from, sizeof value);
        if constexpr (std::is_integral_v<T>)
            if (isNormalized) return std::max(-1.0, value / double{std::numeric_limits<T>::max()});
        return value;
    }
    size_t code;
    bool isNormalized;
};

/// Numbers that lie in one part of the file, `stride` bytes from one item to the next.
struct Run {
    std::string_view bytes;
    size_t stride;

    Run(std::string_view view, size_t offset, size_t stride, size_t count, size_t itemSize)
        : bytes(view), stride(stride) {
        // An empty run may have any offset. It leaves before `count - 1` would wrap.
        if (count == 0) return;
        // The last item has to fit as a whole, though the gap after it may be missing. With 100
        // bytes, offset 4, items of 12 and a stride of 16, (100 - 4 - 12) / 16 is 5, so 6 items
        // fit; the last one ends at 96.
        if (offset > view.size() || itemSize > view.size() - offset ||
            (count - 1) > (view.size() - offset - itemSize) / std::max<size_t>(stride, 1) || stride < itemSize)
            GltfFile::Fail("it names numbers beyond its end");
        bytes.remove_prefix(offset);
    }
    const char* At(size_t index) const { return bytes.data() + index * stride; }
};

}

// Calls `take(count, place, value)` first with the place `size_t(-1)`, on which the callback has
// to make its room, then once for each number in the view and each sparse change. A place counts
// single numbers: item 2 of width 3 starts at 6.
template <class Take>
void GltfFile::Read(size_t index, size_t width, Take take) const {
    auto& accessor = Item("accessors", index);
    auto* isNormalized = Member(accessor, "normalized");
    NumberType type(Index(accessor, "componentType"), isNormalized && *isNormalized == true);
    size_t count = Index(accessor, "count"), offset = OptionalIndex(accessor, "byteOffset").value_or(0);
    if (WidthOf(TextMember(accessor, "type")) != width)
        Fail("accessor " + std::to_string(index) + " has another width");
    // Dividing keeps `count * width` from overflowing. This has to come before the first `take`,
    // which allocates.
    if (count > room / width) Fail("it claims too many numbers");
    room -= count * width;
    size_t itemSize = width * type.Size();

    auto readItem = [&](size_t item, const char* from) {
        for (size_t i = 0; i < width; i++) take(count, item * width + i, type.Read(from + i * type.Size()));
    };
    take(count, size_t(-1), 0); // makes room, full of zeros: what a sparse accessor doesn't list stays that
    if (auto view = OptionalIndex(accessor, "bufferView")) {
        // Without a stride of its own, a view has its items packed one after another.
        size_t stride = OptionalIndex(Item("bufferViews", *view), "byteStride").value_or(itemSize);
        Run run(View(*view), offset, stride, count, itemSize);
        for (size_t i = 0; i < count; i++) readItem(i, run.At(i));
    }
    // Comes after the plain numbers, since its values replace some of them.
    if (auto* sparse = Member(accessor, "sparse")) {
        size_t changes = Index(*sparse, "count");
        auto& places = sparse->at("indices");
        auto& values = sparse->at("values");
        NumberType placeType(Index(places, "componentType"), false);
        auto start = [](const Json& part) { return OptionalIndex(part, "byteOffset").value_or(0); };
        Run placeRun(View(Index(places, "bufferView")), start(places), placeType.Size(), changes, placeType.Size());
        Run valueRun(View(Index(values, "bufferView")), start(values), itemSize, changes, itemSize);
        for (size_t i = 0; i < changes; i++) {
            double place = placeType.Read(placeRun.At(i));
            // Written as a negation so that NaN, which a place of a float type could be, fails as
            // well.
            if (!(place >= 0 && place < static_cast<double>(count))) Fail("a sparse accessor changes what it lacks");
            readItem(static_cast<size_t>(place), valueRun.At(i));
        }
    }
}

// The callback returns early on the first call, which only sets the size and leaves zeros.
std::vector<float> GltfFile::Numbers(size_t accessor, size_t width) const {
    std::vector<float> numbers;
    Read(accessor, width, [&](size_t count, size_t place, double value) {
        if (place == size_t(-1)) return numbers.resize(count * width);
        if (!std::isfinite(value)) Fail("a number is none");
        numbers[place] = static_cast<float>(value);
    });
    return numbers;
}

std::vector<uint32_t> GltfFile::Indices(size_t accessor) const {
    std::vector<uint32_t> indices;
    Read(accessor, 1, [&](size_t count, size_t place, double value) {
        if (place == size_t(-1)) return indices.resize(count);
        // Also refuses NaN. Whether an index leads to a vertex isn't known here; that is for
        // whoever builds the mesh.
        if (!(value >= 0 && value <= std::numeric_limits<uint32_t>::max())) Fail("an index is none");
        indices[place] = static_cast<uint32_t>(value);
    });
    return indices;
}

}
