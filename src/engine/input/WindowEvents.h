#pragma once

union SDL_Event;

namespace merivo {

/// Hands what a window's mouse, keyboard and touch screen do to `Input`. Events of other kinds are left alone.
void TakeWindowEvent(const SDL_Event& event);

}
