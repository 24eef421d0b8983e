#pragma once

#include <array>

#include "engine/math/Matrix.h"
#include "engine/resources/JsonFile.h"

namespace merivo {

/// A binary glTF file (.glb): a JSON document, and the numbers that it names. Models are downloaded, and libraries
/// leave it to their callers to check what a file claims; here nothing is read beyond its end. Whatever doesn't fit
/// throws a FormatException that says what.
class GltfFile {
public:
    explicit GltfFile(std::string_view file);

    const Json& Document() const { return document; }
    /// The member of a list of the document, such as mesh 2.
    const Json& Item(const char* list, size_t index) const;
    const Json& Items(const char* list) const;
    /// The bytes of a picture.
    std::string_view View(size_t index) const;

    /// All numbers of an accessor, those of one item side by side. Normalized ones go from 0 or -1 to 1.
    std::vector<float> Numbers(size_t accessor, size_t width) const;
    std::vector<uint32_t> Indices(size_t accessor) const;

    // Of an object of the document. What is missing has the second value, what is wrong throws.
    static size_t Index(const Json& object, const char* key);
    static std::optional<size_t> OptionalIndex(const Json& object, const char* key);
    static float Number(const Json& object, const char* key, float otherwise);
    template <size_t Count>
    static std::array<float, Count> Numbers(const Json& object, const char* key, std::array<float, Count> otherwise) {
        auto* list = Member(object, key);
        if (!list) return otherwise;
        if (!list->is_array() || list->size() != Count) Fail(std::string(key) + " has the wrong length");
        for (size_t i = 0; i < Count; i++) otherwise[i] = Finite((*list)[i]);
        return otherwise;
    }
    static const Json& List(const Json& object, const char* key);
    /// None when it has no such extension.
    static const Json* Extension(const Json& object, const char* name);

    [[noreturn]] static void Fail(const std::string& problem);

private:
    template <class Take>
    void Read(size_t accessor, size_t width, Take take) const;
    static float Finite(const Json& number);
    std::string_view Bytes(size_t buffer, size_t offset, size_t size) const;
    std::string_view Unpacked(size_t view, const Json& compressed) const;

    Json document;
    std::string_view bytes;
    mutable std::map<size_t, std::vector<uint32_t>> unpacked; ///< what was compressed, by view
    /// How many numbers may still be read: more than any room has. A file of a few bytes could claim any count.
    mutable size_t room = 32 << 20;
};

}
