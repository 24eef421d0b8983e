#pragma once

#include <string>
#include <string_view>

namespace merivo {

/// A typeface with its regular, bold and italic faces. What it lacks, a face or a script, is found or made elsewhere.
class FontFamily {
public:
    /// From the packaged fonts, else from the system; the default family when neither has it.
    /// Families live as long as the process. Their files are read when a character first needs them.
    static const FontFamily& Named(std::string_view name);
    static const FontFamily& Default();

    const std::string& Name() const { return name; }

private:
    friend class FontFaces;
    explicit FontFamily(std::string name) : name(std::move(name)) {}

    std::string name;
    mutable const class FontFace* faces[4] = {}; ///< regular, bold, italic, both
};

}
