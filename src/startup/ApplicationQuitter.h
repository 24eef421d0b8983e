#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Ends the app in order.
class ApplicationQuitter final : public Component {
    TYPE(ApplicationQuitter, Component)
    static void Describe(TypeBuilder<ApplicationQuitter>& type);

public:
    static void StaticQuit();
    /// Signs out, and doesn't wait for the backend.
    static void StaticForgetMeAndQuit();
    /// The backend hasn't answered to that yet.
    static bool IsSigningOut();

    // For buttons.
    void Quit() { StaticQuit(); }
    void ForgetMeAndQuit() { StaticForgetMeAndQuit(); }
};

}
