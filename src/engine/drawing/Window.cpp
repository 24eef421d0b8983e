#include "engine/drawing/Window.h"

#include <GLES3/gl3.h>

#include "engine/Engine.h"
#include "engine/core/Exceptions.h"
#include "engine/device/Closing.h"
#include "engine/device/Device.h"
#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Sdl.h"
#include "engine/http/HttpRequest.h"
#include "engine/input/WindowEvents.h"

namespace merivo {

static bool isThere = false;

bool HasWindow() { return isThere; }

struct Window::Handles {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    Uint64 frameStart = 0, lastEvent = 0, lastSign = 0; ///< of life: an event, or something new on the screen
    bool isHidden = false;
    bool keepsSurface = false; ///< the next frame begins with what the last one has shown
    int width = 0, height = 0; ///< of the surface that has it

    double SecondsSince(Uint64 time) const {
        return static_cast<double>(SDL_GetPerformanceCounter() - time) /
               static_cast<double>(SDL_GetPerformanceFrequency());
    }

    ~Handles() {
        isThere = false;
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        SDL_Quit();
    }
};

/// Drivers that draw by the processor have one surface and copy it to the screen, which none of them promises. Those
/// with several would show another colour here; nobody sees that they aren't black.
static bool KeepsSurface(SDL_Window* window) {
    if (!GraphicsContext::IsSoftware()) return false;
    for (uint8_t color : {1, 2, 3, 4}) {
        uint8_t pixel[4] = {};
        glClearColor(static_cast<float>(color) / 255, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        SDL_GL_SwapWindow(window);
        glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
        if (pixel[0] != color) return false;
    }
    return true;
}

static void Check(bool succeeded, const char* wanted) {
    if (!succeeded)
        throw NotSupportedException(std::string("There is no ") + wanted + " to show the app: " + SDL_GetError());
}

/// With its title, in the middle of what the system's panels leave free.
static SDL_Rect PlaceFor(int width, int height) {
    constexpr int titleBar = 40;
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0)
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height};
    // On a laptop the buttons at the lower end would lie below the screen. What is shaped like a phone stays so.
    const int most = room.h - titleBar;
    if (height > most) {
        width = width * most / height;
        height = most;
    }
    return {room.x + (room.w - width) / 2, room.y + (most - height) / 2, width, height};
}

Window::Window(const std::string& title, int width, int height) : handles(std::make_unique<Handles>()) {
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");    // EGL on every platform
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1"); // and without a look at what came before it
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that brings the window to the front counts
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // that event is the system's alone
    Check(SDL_Init(SDL_INIT_VIDEO) == 0, "screen");
    isThere = true;
    // Without a display the library settles for drivers that nobody sees.
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy") && !std::getenv("SDL_VIDEODRIVER"))
        throw NotSupportedException("There is no screen to show the app.");
    const SDL_Rect place = PlaceFor(width, height);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    handles->window = SDL_CreateWindow(title.c_str(), place.x, place.y, place.w, place.h,
                                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    Check(handles->window, "window");
    handles->context = SDL_GL_CreateContext(handles->window);
    Check(handles->context, "OpenGL ES 3 driver");
    GraphicsContext::UseThatOfWindow();
    Renderer::Prepare();
    handles->keepsSurface = KeepsSurface(handles->window);
    SDL_GL_SetSwapInterval(1);

    Screen::Display display;
    SDL_DisplayMode mode;
    int index = SDL_GetWindowDisplayIndex(handles->window);
    for (int i = SDL_GetNumDisplayModes(index) - 1; i >= 0; i--) // the largest comes first
        if (SDL_GetDisplayMode(index, i, &mode) == 0)
            display.resolutions.push_back({mode.w, mode.h, mode.refresh_rate});
    if (SDL_GetCurrentDisplayMode(index, &mode) == 0 && mode.refresh_rate > 0) display.refreshRate = mode.refresh_rate;
    display.change = [window = handles->window](int width, int height, bool isFullScreen) {
        SDL_SetWindowFullscreen(window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        if (!isFullScreen) SDL_SetWindowSize(window, width, height);
    };
    display.changeSleep = [](SleepTimeout value) {
        if (value == SleepTimeout::Never) SDL_DisableScreenSaver();
        else SDL_EnableScreenSaver();
    };
    Screen::SetDisplay(std::move(display));
    FitScreen();
    SetHidden(false);
}

Window::~Window() {
    Renderer::SetPresent(nullptr);
    Screen::SetDisplay({});
}

void Window::SetHidden(bool value) {
    handles->isHidden = value;
    Renderer::SetPresent(value ? std::function<void()>() : [this] { Present(); });
}

void Window::FitScreen() {
    int points, width, height;
    SDL_GetWindowSize(handles->window, &points, nullptr);
    SDL_GL_GetDrawableSize(handles->window, &width, &height);
    Screen::Resize(width, height, static_cast<float>(width) / static_cast<float>(std::max(1, points)));
}

void Window::Present() {
    int width, height;
    SDL_GL_GetDrawableSize(handles->window, &width, &height);
    // Another size is another surface.
    const bool isSame = std::exchange(handles->width, width) == width && handles->height == height;
    handles->height = height;
    Renderer::CopyToWindow(width, height, handles->keepsSurface && isSame);
    SDL_GL_SwapWindow(handles->window);
    handles->lastSign = SDL_GetPerformanceCounter();
}

bool Window::TakeEvents() {
    handles->frameStart = SDL_GetPerformanceCounter();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        handles->lastSign = handles->lastEvent = handles->frameStart;
        if (event.type == SDL_QUIT) return false;
        TakeWindowEvent(event);
        if (event.type != SDL_WINDOWEVENT) continue;
        switch (event.window.event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                FitScreen();
                Renderer::DrawAgain(); // there may have been other sizes in between
                break;
            case SDL_WINDOWEVENT_CLOSE:
                if (Closing::Request()) return false;
                ComeForward(); // somebody has a question
                break;
            case SDL_WINDOWEVENT_EXPOSED:
                Renderer::DrawAgain();
                break;
            case SDL_WINDOWEVENT_FOCUS_GAINED:
                Engine::SetFocused(true);
                break;
            case SDL_WINDOWEVENT_FOCUS_LOST:
                Engine::SetFocused(false);
                break;
        }
    }
    bool isHidden = SDL_GetWindowFlags(handles->window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED);
    if (isHidden != handles->isHidden) {
        SetHidden(isHidden);
        if (!Device::RunsInBackground()) Engine::SetPaused(isHidden);
    }
    return true;
}

void Window::ComeForward() {
    if (SDL_GetWindowFlags(handles->window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(handles->window);
    SDL_RaiseWindow(handles->window);
}

bool Window::IsStill() const { return handles->lastSign <= handles->frameStart; }

bool Window::Rest() {
    // While nobody does anything and nothing moves, a few steps a second are enough for timers. An event ends the rest.
    constexpr double Quiet = 0.5, LongRest = 0.1;
    if ((handles->isHidden || handles->SecondsSince(handles->lastSign) > Quiet) && !HttpClient::IsBusy()) {
        SDL_WaitEventTimeout(nullptr, static_cast<int>(LongRest * 1000));
        return true;
    }
    // A frame that drew has waited for the display already; one that had nothing to draw has not.
    // Until something new is seen or done, every other frame is enough.
    const bool isCalm = IsStill() || (Renderer::IsCalm() && handles->SecondsSince(handles->lastEvent) > Quiet);
    double left =
        (isCalm ? 2.0 : 1.0) / Screen::CurrentResolution().refreshRate - handles->SecondsSince(handles->frameStart);
    if (left > 0) SDL_WaitEventTimeout(nullptr, static_cast<int>(left * 1000));
    return false;
}

}
