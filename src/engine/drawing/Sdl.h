#pragma once

// Only for source files that have to do with the window and the loudspeakers.
#include <SDL2/SDL.h>

#include "engine/core/LateFunction.h"

namespace merivo {

/// Without one, nothing below is called, but by who opens it or a page of the system's browser.
bool HasWindow();

// The library brings all that windows need, thirty others, and a run without a window none of it. So nobody links to
// it: within this namespace the names mean the functions below. One that is missing here is missed by the linker.
#define MERIVO_SDL(name) inline constinit LateFunction<decltype(::name)> name{"libSDL2-2.0.so.0", #name};
MERIVO_SDL(SDL_CloseAudioDevice)
MERIVO_SDL(SDL_CreateColorCursor)
MERIVO_SDL(SDL_CreateRGBSurfaceWithFormatFrom)
MERIVO_SDL(SDL_CreateWindow)
MERIVO_SDL(SDL_Delay)
MERIVO_SDL(SDL_DestroyWindow)
MERIVO_SDL(SDL_DisableScreenSaver)
MERIVO_SDL(SDL_EnableScreenSaver)
MERIVO_SDL(SDL_FreeCursor)
MERIVO_SDL(SDL_FreeSurface)
MERIVO_SDL(SDL_GL_CreateContext)
MERIVO_SDL(SDL_GL_DeleteContext)
MERIVO_SDL(SDL_GL_GetDrawableSize)
MERIVO_SDL(SDL_GL_SetAttribute)
MERIVO_SDL(SDL_GL_SetSwapInterval)
MERIVO_SDL(SDL_GL_SwapWindow)
MERIVO_SDL(SDL_GetAudioDeviceStatus)
MERIVO_SDL(SDL_GetClipboardText)
MERIVO_SDL(SDL_GetCurrentDisplayMode)
MERIVO_SDL(SDL_GetCurrentVideoDriver)
MERIVO_SDL(SDL_GetDefaultCursor)
MERIVO_SDL(SDL_GetDisplayMode)
MERIVO_SDL(SDL_GetDisplayUsableBounds)
MERIVO_SDL(SDL_GetError)
MERIVO_SDL(SDL_GetMouseState)
MERIVO_SDL(SDL_GetNumDisplayModes)
MERIVO_SDL(SDL_GetPerformanceCounter)
MERIVO_SDL(SDL_GetPerformanceFrequency)
MERIVO_SDL(SDL_GetRelativeMouseMode)
MERIVO_SDL(SDL_GetWindowDisplayIndex)
MERIVO_SDL(SDL_GetWindowFlags)
MERIVO_SDL(SDL_GetWindowSize)
MERIVO_SDL(SDL_HasScreenKeyboardSupport)
MERIVO_SDL(SDL_Init)
MERIVO_SDL(SDL_InitSubSystem)
MERIVO_SDL(SDL_OpenAudioDevice)
MERIVO_SDL(SDL_OpenURL)
MERIVO_SDL(SDL_PauseAudioDevice)
MERIVO_SDL(SDL_PollEvent)
MERIVO_SDL(SDL_Quit)
MERIVO_SDL(SDL_RaiseWindow)
MERIVO_SDL(SDL_RestoreWindow)
MERIVO_SDL(SDL_SetClipboardText)
MERIVO_SDL(SDL_SetCursor)
MERIVO_SDL(SDL_SetHint)
MERIVO_SDL(SDL_SetRelativeMouseMode)
MERIVO_SDL(SDL_SetTextInputRect)
MERIVO_SDL(SDL_SetWindowFullscreen)
MERIVO_SDL(SDL_SetWindowSize)
MERIVO_SDL(SDL_ShowCursor)
MERIVO_SDL(SDL_StartTextInput)
MERIVO_SDL(SDL_StopTextInput)
MERIVO_SDL(SDL_WaitEventTimeout)
MERIVO_SDL(SDL_free)
#undef MERIVO_SDL

}
