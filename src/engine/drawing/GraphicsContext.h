#pragma once

#include <functional>

namespace merivo {

/// The connection to the graphics driver. It stays until the process ends: it takes longer to make than most tests run.
class GraphicsContext {
public:
    /// Loads the driver while the caller goes on: a program that will draw has much to read until then. Without a
    /// window it also makes the context there, and lets `prepare` use it before the caller's first `Require`.
    static void LoadDriver(std::function<void()> prepare = {});
    /// Before the program ends: a driver that still loads then would wait for what is gone, and the program for it.
    static void AwaitDriver();
    /// Makes one without a screen unless there is one. Throws when the machine has no driver at all.
    static void Require();
    /// Whether the processor does the work of a graphics card.
    static bool IsSoftware();
    /// The window has made its own, and keeps it current.
    static void UseThatOfWindow() { isHere = true; }

private:
    static inline thread_local bool isHere = false;
};

}
