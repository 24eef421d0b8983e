#pragma once

#include <string>

namespace merivo {

/// What was copied last, in this app or, while there is a window, in any other.
class Clipboard {
public:
    static std::string Text();
    static void SetText(const std::string& text);
};

}
