#pragma once

#include "engine/types/Value.h"

namespace merivo {

/// How numbers on the screen are written, which follows the learner's language. Documents have their own rules.
class Culture {
public:
    /// "nb-NO", or "en-US" unless somebody has set another one.
    static const std::string& Name();
    static void SetName(std::string value);

    /// "2,5" in Norwegian; what is no fraction has the same text everywhere.
    static std::string ToText(const Value& value);
    /// "60%", and "60 %" in Norwegian.
    static std::string Percent(long number);
    /// A number that was written so, as `Convert` reads it.
    static std::string ToPlainNumber(std::string text);
};

}
