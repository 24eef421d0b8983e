#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

struct LocalizedStringElement {
    static void Describe(TypeBuilder<LocalizedStringElement>& type);
    operator const std::string&() const { return value; }
    std::string language, value;
};

/// A text that a content record carries in several languages at once.
struct LocalizedString {
    static void Describe(TypeBuilder<LocalizedString>& type);

    /// In the learner's language, else in the fallback language, else in the first one.
    std::string Value() const;
    std::string ToText() const { return Value(); }
    operator std::string() const { return Value(); }

    std::vector<LocalizedStringElement> elements;
};

}
