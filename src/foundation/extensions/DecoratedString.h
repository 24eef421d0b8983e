#pragma once

#include <string>

#include "engine/math/Color.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

/// A text whose tags are only written when it was made with decoration. They stay with the part they were put on.
class DecoratedString {
public:
    explicit DecoratedString(std::string text, bool isDecorated = false)
        : text(std::move(text)), isDecorated(isDecorated) {}

    DecoratedString B() const { return Wrapped(WrapWithTag(text, "b")); }
    DecoratedString I() const { return Wrapped(WrapWithTag(text, "i")); }
    DecoratedString C(Color color) const;
    DecoratedString operator+(const DecoratedString& other) const {
        return DecoratedString(text + other.text, isDecorated || other.isDecorated);
    }
    operator const std::string&() const { return text; }

private:
    DecoratedString Wrapped(std::string wrapped) const {
        return isDecorated && !text.empty() ? DecoratedString(std::move(wrapped), true) : *this;
    }

    std::string text;
    bool isDecorated;
};

/// The first step: `StringFormattingExtensions::B("Petter").C(C::Red)`. The text stays plain unless `alsoInBuilds`.
class StringFormattingExtensions {
public:
    static DecoratedString F(std::string text, bool alsoInBuilds = false) {
        return DecoratedString(std::move(text), alsoInBuilds);
    }
    static DecoratedString B(std::string text, bool alsoInBuilds = false) {
        return F(std::move(text), alsoInBuilds).B();
    }
    static DecoratedString I(std::string text, bool alsoInBuilds = false) {
        return F(std::move(text), alsoInBuilds).I();
    }
    static DecoratedString C(std::string text, Color color, bool alsoInBuilds = false) {
        return F(std::move(text), alsoInBuilds).C(color);
    }
};

}
