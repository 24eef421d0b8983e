#pragma once

#include <memory>
#include <string>

namespace merivo {

class Engine;

/// The app's window. While there is one, each step of the engine ends by drawing into it.
class Window {
public:
    /// Sizes are in points. Throws where there is no screen.
    Window(const std::string& title, int width, int height);
    ~Window();

    /// Tells the engine what has happened since the last call. False when the window was closed.
    bool TakeEvents();
    /// To the front, as far as the system allows it.
    void ComeForward();
    /// Until it is time for the next frame. True when it was a longer rest, since nothing goes on.
    bool Rest();
    /// Whether nothing was drawn since the last `TakeEvents`.
    bool IsStill() const;

private:
    void FitScreen();
    /// Then nothing is drawn.
    void SetHidden(bool value);
    void Present();

    struct Handles;
    std::unique_ptr<Handles> handles;
};

}
