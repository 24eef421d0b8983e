/*
 * Keeps a copy of what the app itself has copied, beside the system's clipboard, and reads that
 * copy only while there is no window.
 */
#include "engine/input/Clipboard.h"

#include <memory>

#include "engine/core/PerRun.h"
#include "engine/drawing/Sdl.h"

namespace merivo {

static PerRun<std::string> own;

std::string Clipboard::Text() {
    if (!HasWindow()) return *own;
    std::unique_ptr<char, LateFunction<void(void*)>> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const std::string& text) {
    *own = text;
    if (HasWindow()) SDL_SetClipboardText(text.c_str());
}

}
