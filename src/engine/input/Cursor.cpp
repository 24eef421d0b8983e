/*
 * Sets the lock, visibility and picture of the mouse pointer through SDL, and remembers the first
 * two so that they have an answer without a window. With a window, the lock is asked of SDL, while
 * visibility is still read from the remembered value.
 */
#include "engine/input/Cursor.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sdl.h"

namespace merivo {

namespace {

/// What holds without a window too.
struct CursorState {
    bool isLocked = false, isVisible = true;
    std::unique_ptr<SDL_Cursor, LateFunction<void(SDL_Cursor*)>> image{nullptr, SDL_FreeCursor};
};
PerRun<CursorState> cursorState;

}

bool Cursor::IsLocked() { return HasWindow() ? SDL_GetRelativeMouseMode() == SDL_TRUE : cursorState->isLocked; }

void Cursor::SetLocked(bool value) {
    cursorState->isLocked = value;
    if (HasWindow()) SDL_SetRelativeMouseMode(value ? SDL_TRUE : SDL_FALSE);
}

bool Cursor::IsVisible() { return cursorState->isVisible; }

void Cursor::SetVisible(bool value) {
    cursorState->isVisible = value;
    if (HasWindow()) SDL_ShowCursor(value ? SDL_ENABLE : SDL_DISABLE);
}

void Cursor::SetImage(const Ref<Texture>& image, Vector2 hotSpot) {
    if (!HasWindow()) return;
    std::vector<Color32> pixels;
    if (image) { // the window system counts its rows from the top
        auto rows = image->Pixels();
        // Takes whole rows from the end: of 12 pixels with a width of 4, first 8 to 11, then 4 to
        // 7, then 0 to 3.
        for (size_t end = rows.size(), width = image->Width(); end > 0; end -= width)
            pixels.insert(pixels.end(), rows.begin() + (end - width), rows.begin() + end);
    }
    SDL_Cursor* made = nullptr;
    if (!pixels.empty()) {
        auto* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), image->Width(), image->Height(), 32,
                                                           image->Width() * 4, SDL_PIXELFORMAT_RGBA32);
        made = SDL_CreateColorCursor(surface, static_cast<int>(hotSpot.x), static_cast<int>(hotSpot.y));
        SDL_FreeSurface(surface);
    }
    // Switched before the reset below frees the old cursor, so that the one being freed is no
    // longer in use.
    SDL_SetCursor(made ? made : SDL_GetDefaultCursor());
    cursorState->image.reset(made);
}

}
