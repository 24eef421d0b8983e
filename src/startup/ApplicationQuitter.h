#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Ends the app in order.
class ApplicationQuitter final : public Component {
    TYPE(ApplicationQuitter, Component)
    static void Describe(TypeBuilder<ApplicationQuitter>& type);

public:
    static void StaticQuit();
    /// Signs out before, for which the app waits some seconds at most.
    static void StaticForgetMeAndQuit();

    // For buttons.
    void Quit() { StaticQuit(); }
    void ForgetMeAndQuit() { StaticForgetMeAndQuit(); }
};

}
