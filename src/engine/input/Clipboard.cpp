#include "engine/input/Clipboard.h"

#include <SDL.h>

#include <memory>

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::string> own;

std::string Clipboard::Text() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return *own;
    std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const std::string& text) {
    *own = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}
