#pragma once

namespace merivo {

/// The connection to the graphics driver. It stays until the process ends: it takes longer to make than most tests run.
class GraphicsContext {
public:
    /// Loads the driver while the caller goes on: a program that will draw has much to read until then.
    static void LoadDriver();
    /// Before the program ends: a driver that still loads then would wait for what is gone, and the program for it.
    static void AwaitDriver();
    /// Makes one without a screen unless there is one. Throws when the machine has no driver at all.
    static void Require();
    /// Whether the processor does the work of a graphics card.
    static bool IsSoftware();
    /// The window has made its own, and keeps it current.
    static void UseThatOfWindow() { exists = true; }

private:
    static inline bool exists = false;
};

}
